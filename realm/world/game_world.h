#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <random>

#include "net/packet.h"
#include "realm/world/beings.h"

namespace ZoMobile::Realm {

class Feature;

/// Everybody in the practice realm, and what they do to each other.
class GameWorld {
public:
    GameWorld();
    ~GameWorld();

    // Features (feature.h).
    template <class T>
    T& Install() {
        return static_cast<T&>(*features_.emplace_back(std::make_unique<T>(*this)));
    }
    /// For a feature that another one, or a test, has to reach; such a one has a header.
    template <class T>
    T& Get() {
        for (auto& feature : features_)
            if (T* wanted = dynamic_cast<T*>(feature.get())) return *wanted;
        throw std::logic_error("the practice realm lacks a feature");
    }
    using Handler = std::function<bool(Hero&, ZoByteBuffer&)>;
    void Answer(std::uint8_t opcode, Handler handler) { handlers_[opcode].push_back(std::move(handler)); }
    void Hear(Hero& hero, std::uint8_t opcode, ZoByteBuffer& payload);
    void Furnish(Hero& hero);

    /// Somebody whom the realm plays; who is in that zone sees it come.
    Hero& Add(Hero neighbour);
    Creature& Add(Creature creature);

    void Enter(Hero& hero);
    void Leave(Hero& hero);
    /// The hero leaves, and enters there when its client has loaded the zone.
    void ChangeZone(Hero& hero, std::uint8_t zone, const Vec3& place);
    bool IsPlaying(std::string_view account) const;

    void Walk(Being& being, const Vec3& to, std::int16_t speed, std::uint8_t flag);
    void Turn(Being& being, std::int16_t facing);
    /// To everybody in its zone.
    void Speak(const Being& being, std::uint8_t type, std::string_view text);
    /// What is said, as it travels.
    static ZoByteBuffer Line(const Being& being, std::uint8_t type, std::string_view text);
    /// A blow or the effect of a skill. It may miss, and is never twice the same; who is hit strikes back, if
    /// the realm plays it.
    void Hit(Being& attacker, Being& target, int damage, bool blow = true);
    /// How much life it has now.
    void TellLife(const Being& being);
    /// Everybody alive around a place, but for the hero.
    std::vector<Being*> Near(const Hero& hero, Vec3 place, float radius);
    void Revive(Hero& hero, const Vec3& place);
    /// To another place of the zone, at once.
    void Warp(Hero& hero, const Vec3& place);
    /// It may reach the next level.
    void GiveExperience(Hero& hero, std::int64_t points);
    /// Everything that the hero sees, as after entering the zone.
    void ShowZone(Hero& hero);

    /// To everyone who plays in the being's zone, but for `except`.
    void TellPayload(const Being& about, std::uint8_t opcode, const ZoByteBuffer& payload,
                     const Being* except = nullptr);
    template <class... Fields>
    void Tell(const Being& about, std::uint8_t opcode, const Fields&... fields) {
        TellPayload(about, opcode, ZoByteBuffer::Of(fields...));
    }

    Being* Find(std::uint16_t id);
    Hero* FindHero(std::string_view name);
    /// All whom a client plays.
    std::vector<Hero*> Players();
    const std::map<std::uint16_t, Being*>& Everybody() const { return everybody_; }
    /// Tells those in its zone that it has come, or how it looks now; and that it has gone.
    void Appear(const Being& being);
    void Vanish(const Being& being);

    /// Lets those act that no client plays.
    void Step(double now);

private:
    void Add(Being& being, std::uint16_t id);
    void Act(Being& being, double now);
    void Stroll(Being& being, double now);
    bool BumpsIntoSomebody(const Being& being, const Vec3& next) const;
    void Fight(Being& being, double now);
    void Die(Being& killer, Being& victim);
    float Random(float most) { return std::uniform_real_distribution<float>(-most, most)(random_); }

    std::deque<Hero> neighbours_;
    std::deque<Creature> creatures_;
    std::map<std::uint16_t, Being*> everybody_;
    std::uint16_t nextHeroId_ = 1;
    std::vector<std::unique_ptr<Feature>> features_;
    std::map<std::uint8_t, std::vector<Handler>> handlers_;
    std::mt19937 random_{7};
};

}  // namespace ZoMobile::Realm
