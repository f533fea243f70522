/*
 * Lets a hero into one of two rooms for a limited time, either by using up a stone or by spending
 * an entry to the tower. Both ways lead to Begin, which starts the clock of the hero's Run and
 * changes the zone. A kill inside finishes the run and sets a new, short time to leave. Step sends
 * home those whose time is up, and Return those who ask for it.
 */
#include "realm/events/calendar.h"
#include "realm/items/belongings.h"
#include "session/events/event_sub.h"

namespace ZoMobile::Realm {

namespace {

using namespace EventSub;

constexpr u8 StoneZone = 81, TowerZone = 95, TowerMenu = 54, ExitSeconds = 20, Entries = 3;
constexpr u16 MissionSeconds = 120;
constexpr Vec3 Entrance{64, 5, 46};

/// The room of a monster stone and the tower: one monster each, against the clock.
class MonsterRooms final : public Feature {
public:
    explicit MonsterRooms(GameWorld& world) : Feature(world), calendar_(world.Get<Calendar>()) {
        On(WizEvent, UseStone, &MonsterRooms::Use);
        On(WizEvent, TowerList, &MonsterRooms::TellTower);
        On(WizEvent, EnterTower, &MonsterRooms::Climb);
        On(WizEvent, LeaveTower, &MonsterRooms::Return);
        world.Get<NpcMenus>().Serve(MakeTownsman("Kule Bekçisi", 1183, {791, 4.8f, 521}), TowerMenu, 18300);
        for (const u8 zone : {StoneZone, TowerZone}) {
            Creature monster = MakeCreature("", 103, 0, {64, 5, 66}, 500, 4);
            monster.zone = zone;
            world.Add(monster);
        }
    }

private:
    static bool InRoom(const Hero& hero) { return hero.zone == StoneZone || hero.zone == TowerZone; }

    void Use(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 NoStone = 5, Wounded = 9;
        const u32 stone = in.ReadUInt32();
        // Exactly half the health is enough: with 50 of 100 the hero may enter, with 49 not.
        if (hero.hp * 2 < hero.maxHp) return hero.Say(WizEvent, UseStone, Wounded);
        // A hero who is already in the stone room skips the search, so no stone is used up and the
        // answer is NoStone.
        for (std::size_t place = 0; place < BagSize && hero.zone != StoneZone; ++place) {
            ZoItemSlot& slot = *BagPlace(hero, place);
            // Id 0 is refused because it would match an empty slot.
            if (slot.Id != stone || stone == 0) continue;
            // The last stone of a stack clears the whole slot, so no item with a count of zero is
            // left in the bag.
            if (--slot.Count == 0) slot = {};
            TellBagPlace(hero, int(place));
            return Begin(hero, StoneZone);
        }
        hero.Say(WizEvent, UseStone, NoStone);
    }

    void TellTower(Hero& hero, ZoByteBuffer&) {
        constexpr std::size_t EmptyRow = 10;
        const Run& run = runs_[hero.id];
        hero.Say(WizEvent, TowerList, u8(1), ShortLatinText{"Kestrin"}, u32(48), u32(2),
                 ByteSpan(Bytes(4 * EmptyRow)), u8(2), ShortLatinText{hero.name}, run.best, u32(1), u32(2),
                 u32(Entries - run.entries));
    }

    void Climb(Hero& hero, ZoByteBuffer& in) {
        constexpr u32 NoEntries = 5;
        Run& run = runs_[hero.id];
        // Entries are counted for as long as this feature lives; the fourth request is turned down
        // before anything is read or changed.
        if (run.entries == Entries) return hero.Say(WizEvent, EnterTower, NoEntries);
        ++run.entries;
        in.Skip(4);
        run.floor = in.ReadUInt8();
        Begin(hero, TowerZone);
    }

    void Begin(Hero& hero, u8 zone) {
        Run& run = runs_[hero.id];
        // The run is written before the change of zone, since OnEntered and Step judge a hero in
        // the room by it.
        run.beganAt = calendar_.Now();
        run.endsAt = run.beganAt + MissionSeconds;
        run.done = false;
        world_.ChangeZone(hero, zone, Entrance);
    }

    void Return(Hero& hero, ZoByteBuffer&) {
        if (InRoom(hero)) world_.ChangeZone(hero, 21, TownSquare);
    }

    void Step(double now) override {
        // An end of 0 belongs to a hero who is in the room without a run; such a hero is left
        // there.
        for (Hero* hero : world_.Players())
            if (InRoom(*hero) && runs_[hero->id].endsAt > 0 && now >= runs_[hero->id].endsAt)
                world_.ChangeZone(*hero, 21, TownSquare);
    }

    void OnEntered(Hero& hero) override {
        const Run& run = runs_[hero.id];
        if (hero.zone == StoneZone)
            hero.Say(WizOstreval, u8(5), calendar_.Until(run.beganAt + MissionSeconds));
        if (hero.zone == TowerZone)
            hero.Say(WizEvent, TowerRoom, u16(0), run.floor, u16(1), u32(MissionSeconds), u32(0));
    }

    void OnKilled(Being& killer, Being&) override {
        auto* hero = dynamic_cast<Hero*>(&killer);
        if (!hero || !InRoom(*hero)) return;
        Run& run = runs_[hero->id];
        // The first kill finishes the run; later ones change neither the time to leave nor the
        // record.
        if (std::exchange(run.done, true)) return;
        // Replaces the end of the mission, which can also lengthen the stay: a kill at 110 seconds
        // moves the end from 120 to 130.
        run.endsAt = calendar_.Now() + ExitSeconds;
        if (hero->zone == StoneZone) return hero->Say(WizEvent, StoneFinished, u16(0), u8(0), ExitSeconds);
        // Fractions are cut off, so 12.9 seconds count as 12.
        const u32 seconds = u32(calendar_.Now() - run.beganAt);
        run.best = std::min(run.best, seconds);
        hero->Say(WizEvent, TowerFinished, u16(0), run.floor, u16(1), seconds);
        hero->Say(WizEvent, Expulsion);
    }

    struct Run {
        double beganAt = 0, endsAt = 0;
        // Higher than the 120 seconds of a mission, so the first finished run in the tower takes
        // its place.
        u32 best = 3600;
        u16 floor = 1, entries = 0;
        bool done = false;
    };
    Calendar& calendar_;
    std::map<u16, Run> runs_;
};

}  // namespace

void AddMonsterRooms(GameWorld& world) { world.Install<MonsterRooms>(); }

}  // namespace ZoMobile::Realm
