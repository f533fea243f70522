/*
 * Runs two events through the same course: Open starts the registration, Register keeps the names,
 * and Begin moves those who joined into the arena and later sends everybody there home. One event_
 * serves both, so they can't overlap. The border war is a script of timed messages from
 * PlayBorder, whereas the bridge reacts to a kill. OnEntered tells arrivals the time left and
 * sends home those who missed the end.
 */
#include <set>

#include "realm/events/calendar.h"
#include "realm/world/rules.h"
#include "session/events/border.h"
#include "session/events/event_sub.h"

namespace ZoMobile::Realm {

namespace {

using namespace EventSub;

constexpr u16 RegistrationSeconds = 25, MatchSeconds = 80;
constexpr u8 BorderZone = BorderFamily::BorderZone, TolvennZone = BorderFamily::TolvennZone;

/// The border defence war, which plays itself, and the bridge of Tolvenn, which falls with its guard.
class NationWars final : public Feature {
public:
    explicit NationWars(GameWorld& world) : Feature(world), calendar_(world.Get<Calendar>()) {
        calendar_.Add("Sınır Savunması", 18202, [this] { Open(BorderWar); });
        calendar_.Add("Tolvenn Köprüleri", 18203, [this] { Open(MountainBridges); });
        On(WizEvent, Join, &NationWars::Register<Join>);
        On(WizEvent, Cancel, &NationWars::Register<Cancel>);
        On(Varlock, 0x92, &NationWars::TellRewards);

        Creature bridge = MakeTownsman("Köprü", 1190, {512, 12.4f, 236}),
                 guard = MakeCreature("", 103, 0, {518, 12.4f, 228}, 300, 3);
        bridge.picture = 6700;
        bridge.zone = guard.zone = TolvennZone;
        bridge_ = &world.Add(bridge);
        world.Add(guard);
    }

private:
    void Open(i16 event) {
        // A beginning is dropped while another event is in registration or play, since both share
        // the names, the times and the arena.
        if (event_ != 0) return;
        event_ = event;
        joined_.clear();
        // Set before the counts are told, as TellCounts can send the time left to register.
        closesAt_ = calendar_.Now() + RegistrationSeconds;
        calendar_.Announce(0, WizEvent, Timer, event, RegistrationSeconds, u8(0), u8(1));
        TellCounts();
        calendar_.After(RegistrationSeconds, [this] { Begin(); });
    }

    template <u8 sub>
    void Register(Hero& hero, ZoByteBuffer&) {
        constexpr u8 TooLate = 2, NoPoints = 5;
        // Before the first event closesAt_ is 0, so a request then is also answered as too late.
        if (calendar_.Until(closesAt_) == 0) return hero.Say(WizEvent, sub, u8(0), event_, TooLate);
        if (hero.loyalty == 0) return hero.Say(WizEvent, sub, u8(0), event_, NoPoints);
        // The set holds names, so joining twice counts once. The casts to void give both branches
        // one type, as insert and erase return different ones.
        sub == Join ? void(joined_.insert(hero.name)) : void(joined_.erase(hero.name));
        hero.Say(WizEvent, sub, u8(1), event_);
        TellCounts();
    }

    void TellCounts() {
        // The counts start at 3 and 4 before any player is added. Nation 2 adds to the second and
        // others to the first: two of nation 1 and one of nation 2 make 5 and 5.
        std::array<u16, 2> counts{3, 4};
        for (const std::string& name : joined_)
            if (const Hero* hero = world_.FindHero(name)) ++counts[hero->nation == 2];
        if (event_ == BorderWar)
            calendar_.Announce(0, WizEvent, Counts, BorderWar, counts[0], counts[1]);
        else
            calendar_.Announce(0, Varlock, u8(0xE2), counts[0], counts[1], calendar_.Until(closesAt_));
    }

    void TellRewards(Hero& hero, ZoByteBuffer& in) {
        hero.Say(Varlock, u8(0x92), in.ReadUInt16(), u8(3), u8(1), SoulStone, u32(2), u8(1), LifePotion,
                 u32(20), u8(0), LifePotion, u32(5), u32(5000), u32(200), u32(0), u32(25'000), u32(1000),
                 u32(50), u32(0), u32(0));
    }

    void Begin() {
        const bool border = event_ == BorderWar;
        arena_ = border ? BorderZone : TolvennZone;
        calendar_.Announce(0, WizEvent, Timer, event_, u16(0));
        // The arena and the end are known before anybody is moved, because OnEntered reads them
        // for those who arrive.
        endsAt_ = calendar_.Now() + MatchSeconds;
        bridge_->gateState = 0;
        for (const std::string& name : joined_)
            if (Hero* hero = world_.FindHero(name))
                world_.ChangeZone(*hero, arena_, border ? Vec3(64, 5, 46) : Vec3(512, 12.4f, 216));
        // With nobody registered the event ends at once, and no step is left behind that could
        // disturb the next one.
        if (joined_.empty()) return void(event_ = 0);
        if (border) PlayBorder();
        // Comes 8 seconds after the match, so the result of the border war, sent at 80 seconds, is
        // seen before the way home at 88.
        calendar_.After(MatchSeconds + 8, [this] {
            calendar_.SendHome(arena_);
            event_ = 0;
        });
    }

    void PlayBorder() {
        constexpr u8 Kind = 2;
        for (u32 round = 0; round < 3; ++round) {
            // The rounds begin at 8, 32 and 56 seconds. The last altar rises at 56 + 18 = 74,
            // before the result at 80.
            const double at = 8 + 24.0 * round;
            calendar_.After(at, [=, this] {
                calendar_.Announce(BorderZone, WizEvent, FlagTaken,
                                   ShortGameText{round == 1 ? "Orvane" : "Kestrin"}, u8(1 + round % 2));
            });
            calendar_.After(at + 8, [=, this] {
                // The whole-number divisions give 20 and 0 after the first round, 20 and 20 after
                // the second, 40 and 20 after the third.
                calendar_.Announce(BorderZone, WizEvent, Scores, 20 * (round / 2 + 1),
                                   20 * ((round + 1) / 2));
                calendar_.Announce(BorderZone, WizEvent, AltarDown, u16(10));
            });
            calendar_.After(at + 18, [=, this] { calendar_.Announce(BorderZone, WizEvent, AltarUp, Kind); });
        }
        calendar_.After(MatchSeconds, [=, this] {
            calendar_.Announce(BorderZone, WizEvent, Result, Kind, u8(0), u8(1), u32(8));
        });
    }

    void OnEntered(Hero& hero) override {
        // It was away when the match ended.
        if (event_ == 0 && hero.zone == arena_ && joined_.contains(hero.name))
            return calendar_.After(1, [this] { calendar_.SendHome(arena_); });
        // Once the match is over, or before the first one, the time sent here is 0.
        if (hero.zone == BorderZone || hero.zone == TolvennZone)
            hero.Say(WizOstreval, u8(5), calendar_.Until(endsAt_));
        if (hero.zone != BorderZone) return;
        hero.Say(WizEvent, Entered);
        hero.Say(WizEvent, AltarUp, u8(2));
    }

    void OnKilled(Being&, Being& victim) override {
        // Any creature that falls in this zone will do, whoever killed it and whether or not a
        // match is on; Begin sets the state back to 0.
        if (victim.zone != TolvennZone || !dynamic_cast<Creature*>(&victim)) return;
        bridge_->gateState = 1;
        world_.Tell(*bridge_, WizObjectEvent, u8(1), u8(1), bridge_->id, bridge_->gateState);
    }

    Calendar& calendar_;
    Creature* bridge_;
    // Zero means that no event is on, which is what Open and OnEntered test.
    i16 event_ = 0;
    u8 arena_ = 0;  ///< of the last match
    // Kept after the match until the next Open, so that OnEntered can still recognise who took
    // part.
    std::set<std::string> joined_;
    double closesAt_ = 0, endsAt_ = 0;
};

}  // namespace

void AddNationWars(GameWorld& world) { world.Install<NationWars>(); }

}  // namespace ZoMobile::Realm
