#pragma once

#include "realm/quests/npc_menus.h"

namespace ZoMobile::Realm {

/// Begins the realm's events in turn; the herald in the town begins any of them at once.
class Calendar final : public Feature {
public:
    explicit Calendar(GameWorld& world);

    /// Under that name in the schedule, and that caption in the herald's menu.
    void Add(std::string name, i32 caption, std::function<void()> begin);
    void BeginAll() {
        for (const Entry& event : events_) event.begin();
    }
    void After(double seconds, std::function<void()> step) {
        later_.emplace(now_ + seconds, std::move(step));
    }
    /// Whole seconds until that time of Now.
    u16 Until(double time) const { return time > now_ ? u16(std::ceil(time - now_)) : 0; }
    double Now() const { return now_; }

    /// To all whom a client plays; in one zone only, unless that is 0.
    template <class... Fields>
    void Announce(u8 zone, u8 opcode, const Fields&... fields) {
        for (Hero* hero : world_.Players())
            if (zone == 0 || hero->zone == zone) hero->Say(opcode, fields...);
    }
    /// Everybody in that zone returns to the town.
    void SendHome(u8 zone);

private:
    void Step(double now) override;
    void OnEntered(Hero& hero) override;
    static void Equip(Hero& hero);

    struct Entry {
        std::string name;
        i32 caption;
        std::function<void()> begin;
    };
    std::vector<Entry> events_;
    std::multimap<double, std::function<void()>> later_;
    double now_ = 0, nextAt_ = 0;
    std::size_t next_ = 0;
};

}  // namespace ZoMobile::Realm
