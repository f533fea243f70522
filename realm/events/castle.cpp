/*
 * Runs a siege in three phases and a scripted tournament, both begun by the calendar. BeginSiege
 * queues the whole course at once, and Enter changes the phase and tells the heroes in the castle
 * zone through OnEntered, which also serves those who arrive later. The phase decides what the
 * other handlers do: ranks are told while a siege is on, and the lever moves nothing during the
 * war. The tournament shares no state with the siege.
 */
#include "realm/events/calendar.h"

namespace ZoMobile::Realm {

namespace {

constexpr u8 CastleZone = 30;
constexpr i16 Door = 561, Lever = 571;
constexpr u16 Owner = 900, PreparationSeconds = 20, WarSeconds = 120;
constexpr auto OwnerName = "Boz Muhafızlar";

/// The siege of Cairnhold with its door and lever, and a tournament to look at.
class Castle final : public Feature {
public:
    explicit Castle(GameWorld& world) : Feature(world), calendar_(world.Get<Calendar>()) {
        calendar_.Add("Kale Kuşatması", 18204, [this] { BeginSiege(); });
        calendar_.Add("Turnuva", 18205, [this] { ShowTournament(); });
        On(WizSiege, 5, &Castle::TellRanks);
        On(WizObjectEvent, &Castle::Pull);
        Creature door = MakeTownsman("", Door, {506, 80, 712}, 50),
                 lever = MakeTownsman("", Lever, {512, 80, 704}, 55);
        door.zone = lever.zone = CastleZone;
        door.hp = door.maxHp = 600;
        door.power = 0;
        door_ = &world.Add(door);
        lever_ = &world.Add(lever);
    }

private:
    enum Phase : u8 { Closed, Preparation, War };

    void BeginSiege() {
        // A second beginning is ignored while a siege is on; otherwise the steps still queued from
        // the first would end the new one early.
        if (phase_ != Closed) return;
        kills_ = 0;
        Enter(Preparation, PreparationSeconds);
        calendar_.After(PreparationSeconds, [this] { Enter(War, WarSeconds); });
        // Both delays count from the beginning of the siege, so it closes after 20 + 120 = 140
        // seconds.
        calendar_.After(PreparationSeconds + WarSeconds, [this] { Enter(Closed, 0); });
    }

    void Enter(Phase phase, u16 seconds) {
        // The phase and its end are set before the heroes are told, because OnEntered reads both.
        phase_ = phase;
        endsAt_ = calendar_.Now() + seconds;
        for (Hero* hero : world_.Players()) OnEntered(*hero);
    }

    void OnEntered(Hero& hero) override {
        if (hero.zone != CastleZone) return;
        if (phase_ == Closed) return hero.Say(Varlock, u8(0xE1), u8(1));
        hero.Say(WizSiege, u8(2), u8(0), Owner, u16(0), u8(0), u8(3));
        hero.Say(Varlock, u8(0xE1), u8(0), u32(calendar_.Until(endsAt_)), ShortGameText{OwnerName}, phase_,
                 u32(2));
    }

    // Adds one for a killer in the castle zone, whatever the victim or the phase; BeginSiege sets
    // the count back to zero.
    void OnKilled(Being& killer, Being&) override { kills_ += killer.zone == CastleZone; }

    void TellRanks(Hero& hero, ZoByteBuffer&) {
        if (phase_ == Closed) return;
        const bool clan = hero.clan.ClanId != 0;
        // The number of rows is 1, or 2 for a hero with a clan, and has to match the row appended
        // below.
        auto ranks = ZoByteBuffer::Of(u8(5), u8(2), u16(1 + clan), Owner, u16(0), GameText{OwnerName}, u8(0),
                                      u16(12), u8(0), u8(1));
        if (clan)
            ranks.Append(ZoByteBuffer::Of(hero.clan.ClanId, hero.clan.ClanMarkVersion,
                                          GameText{hero.clan.ClanName}, u8(0), kills_, u8(0), u8(2))
                             .View());
        hero.SayPayload(WizSiege, ranks);
    }

    /// In the war the lever is the owner's alone.
    bool Pull(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 Switch = 3;
        if (in.ReadUInt16() != Lever) return false;
        // The lever is answered with a refusal here, yet the result is true because the request
        // was meant for it.
        if (phase_ == War) return hero.Say(WizObjectEvent, Switch, u8(0)), true;
        for (Creature* part : {door_, lever_}) {
            // Flips between 0 and 1; door and lever change in the same pull, so they stay in step.
            part->gateState ^= 1;
            world_.Tell(*part, WizObjectEvent, Switch, u8(1), part->id, part->gateState);
        }
        return true;
    }

    void ShowTournament() {
        constexpr u8 Scores = 18, Victory = 19, RedWins = 2;
        constexpr u16 Seconds = 30;
        // The flag stays set until the last step below, so two tournaments can't mix their scores.
        if (std::exchange(tournament_, true)) return;
        for (u16 second = 0; second < Seconds; ++second)
            calendar_.After(second, [=, this] {
                // The scores follow from the second alone: at 20 they are 5 and 3, with 10 seconds
                // left and a last field of 1.
                calendar_.Announce(0, WizBattleEvent, Scores, u8(2), u16(second / 4), u16(second / 6),
                                   u32(Seconds - second), u8(1 + second / 10 % 2));
            });
        calendar_.After(Seconds, [=, this] {
            calendar_.Announce(0, WizBattleEvent, Scores, u8(3));
            calendar_.Announce(0, WizBattleEvent, Victory, u8(1), RedWins);
            tournament_ = false;
        });
    }

    Calendar& calendar_;
    Creature *door_, *lever_;
    Phase phase_ = Closed;
    double endsAt_ = 0;
    u16 kills_ = 0;
    bool tournament_ = false;
};

}  // namespace

void AddCastle(GameWorld& world) { world.Install<Castle>(); }

}  // namespace ZoMobile::Realm
