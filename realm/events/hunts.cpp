/*
 * Counts killed monsters for a timed race and for three daily quests, and pays their rewards. The
 * calendar begins a race, which then runs until endsAt_ with no step to close it: the methods ask
 * whether time is left. OnKilled finds the kind of prey and passes it to CountDaily and, for the
 * first two kinds, to CountRace. Progress is kept by hero id, and OnEntered tells it to a hero who
 * arrives.
 */
#include "realm/events/calendar.h"
#include "realm/items/belongings.h"
#include "realm/world/rules.h"

namespace ZoMobile::Realm {

namespace {

constexpr u8 Race = 0xAF, Daily = 0xD3;
constexpr u16 RaceSeconds = 150, Needed = 2;
/// The race wants the first two; each has a daily quest of another type.
constexpr std::array<u16, 3> Prey{101, 102, 103};
constexpr const char* DailyNames[] = {"Kurt Nöbeti", "Tarla Bekçisi", "Karanlıktaki Gölge"};
constexpr u32 RandomReward = 900'004'000, RaceGold = 5000, DailyGold = 800;

/// What counts the monsters that are killed: the collection race and the daily quests.
class Hunts final : public Feature {
public:
    explicit Hunts(GameWorld& world) : Feature(world), calendar_(world.Get<Calendar>()) {
        calendar_.Add("Koleksiyon Yarışı", 18201, [this] {
            // Has to be set before the players are told, as TellRace sends the time that is left.
            endsAt_ = calendar_.Now() + RaceSeconds;
            race_.clear();
            winners_ = 0;
            for (Hero* hero : world_.Players()) TellRace(*hero);
        });
    }

private:
    void OnEntered(Hero& hero) override {
        if (calendar_.Until(endsAt_) > 0) TellRace(hero);
        auto quests = ZoByteBuffer::Of(Daily, u8(0), u16(Prey.size())),
             progress = ZoByteBuffer::Of(Daily, u8(1), u16(Prey.size()));
        for (u8 id = 0; id < Prey.size(); ++id) {
            quests.Append(ZoByteBuffer::Of(id, id, u8(2), Prey[id], Needed, GoldItem, DailyGold,
                                           ByteSpan(Bytes(3 * 12)), u8(21), u32(1), u8(1), u8(83),
                                           GameText{DailyNames[id]}, u8(0))
                              .View());
            // A hero who is not known yet gets an entry of zeros here, which reads as an open
            // quest without kills.
            const Progress& own = daily_[hero.id][id];
            const u16 wait = calendar_.Until(own.opensAt);
            // A finished quest is told as 1, one that is still waiting as 0 and an open one as 2.
            // Finished is tested first.
            progress.Append(ZoByteBuffer::Of(id,
                                             u8(own.kills == Needed ? 1
                                                : wait > 0          ? 0
                                                                    : 2),
                                             own.kills, u16(0), u32(0), u32(wait))
                                .View());
        }
        hero.SayPayload(Varlock, quests);
        hero.SayPayload(Varlock, progress);
    }

    void TellRace(Hero& hero) {
        const auto& kills = race_[hero.id];
        hero.Say(Varlock, u8(0xD0), u8(4), u16(2), u8(1), ManaPotion, u8(1), SoulStone);
        hero.Say(Varlock, Race, u8(1), Prey[0], Needed, kills[0], Prey[1], Needed, kills[1],
                 ByteSpan(Bytes(6)), GoldItem, RaceGold, u16(0), RandomReward, u32(1), u8(0), u8(1),
                 ByteSpan(Bytes(8 * 10)), u32(calendar_.Until(endsAt_)), winners_, u16(3), u8(0),
                 GameText{"Büyük Av"}, u8(21));
    }

    void OnKilled(Being& killer, Being& victim) override {
        auto* hero = dynamic_cast<Hero*>(&killer);
        auto* monster = dynamic_cast<Creature*>(&victim);
        // The index in Prey is also the id of the daily quest and the place in the race's counts.
        for (u8 kind = 0; hero && monster && hero->zone == 21 && kind < Prey.size(); ++kind) {
            if (Prey[kind] != monster->prototype) continue;
            CountDaily(*hero, kind);
            // The race has two counts per hero, so the third kind must not get through to it.
            if (kind < 2 && calendar_.Until(endsAt_) > 0) CountRace(*hero, kind);
        }
    }

    void CountDaily(Hero& hero, u8 id) {
        constexpr u8 Timed = 1, Once = 2;
        Progress& own = daily_[hero.id][id];
        // Kills are not counted for a finished quest, nor before its time has come.
        if (own.kills == Needed || calendar_.Until(own.opensAt) > 0) return;
        hero.Say(Varlock, Daily, u8(2), id, Prey[id]);
        if (++own.kills < Needed) return;
        ChangeGold(hero, DailyGold);
        // Quest 2 keeps its full count and so stays finished. Quest 1 starts again from zero after
        // 3600 seconds, and quest 0 at once, because its opening time is 0.
        if (id != Once) own = {0, id == Timed ? calendar_.Now() + 3600 : 0};
    }

    void CountRace(Hero& hero, u8 kind) {
        auto& kills = race_[hero.id];
        // A full count takes no more kills. The sum below therefore reaches 2 * 2 = 4 when both
        // kinds are complete, and no later kill in that race can pay the hero again.
        if (kills[kind] == Needed) return;
        ++kills[kind];
        hero.Say(Varlock, Race, u8(2), Prey[kind], kills[0], kills[1], u16(0));
        if (kills[0] + kills[1] < 2 * Needed) return;
        ChangeGold(hero, RaceGold);
        // winners_ is still the number of earlier winners: the first gets a SoulStone, the second
        // a ManaPotion. With a full bag the item is left out, but the gold has been paid.
        if (const int place = Stow(hero, NewItem(winners_ % 2 ? ManaPotion : SoulStone)); place >= 0)
            TellBagPlace(hero, place);
        calendar_.Announce(0, Varlock, Race, u8(3), ++winners_, u16(3));
    }

    struct Progress {
        u16 kills = 0;
        double opensAt = 0;
    };
    Calendar& calendar_;
    std::map<u16, std::array<Progress, 3>> daily_;
    std::map<u16, std::array<u16, 2>> race_;
    double endsAt_ = 0;
    u16 winners_ = 0;
};

}  // namespace

void AddHunts(GameWorld& world) { world.Install<Hunts>(); }

}  // namespace ZoMobile::Realm
