#include "realm/events/calendar.h"
#include "realm/items/belongings.h"

namespace ZoMobile::Realm {

namespace {

enum Sub : u8 { Stone = 6, Finish = 10, Enter = 33, List, Room, Expulsion, Finished, Town };
constexpr u8 StoneZone = 81, TowerZone = 95, TowerMenu = 54, ExitSeconds = 20, Entries = 3;
constexpr i16 Keeper = 1183;
constexpr u16 MissionSeconds = 120;
constexpr Vec3 Entrance{64, 5, 46};

/// The room of a monster stone and the tower: one monster each, against the clock.
class MonsterRooms final : public Feature {
public:
    explicit MonsterRooms(GameWorld& world) : Feature(world), calendar_(world.Get<Calendar>()) {
        On(WizEvent, Stone, &MonsterRooms::UseStone);
        On(WizEvent, List, &MonsterRooms::TellTower);
        On(WizEvent, Enter, &MonsterRooms::EnterTower);
        world.Add(MakeTownsman("Kule Bekçisi", Keeper, {791, 4.8f, 521}));
        NpcMenus& menus = world.Get<NpcMenus>();
        menus.OnTalk(Keeper, [&menus](Hero& hero, Creature&) { menus.Offer(hero, 18300, {}, TowerMenu); });
        for (const u8 zone : {StoneZone, TowerZone}) {
            Creature monster = MakeCreature("", 103, 0, {64, 5, 66}, 500, 4);
            monster.zone = zone;
            world.Add(monster);
        }
    }

private:
    void UseStone(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 NoStone = 5, Wounded = 9;
        const u32 stone = in.ReadUInt32();
        if (hero.hp * 2 < hero.maxHp) return hero.Say(WizEvent, Stone, Wounded);
        for (std::size_t place = 0; place < BagSize && hero.zone != StoneZone; ++place) {
            ZoItemSlot& slot = *BagPlace(hero, place);
            if (slot.Id != stone || stone == 0) continue;
            if (--slot.Count == 0) slot = {};
            TellBagPlace(hero, int(place));
            return Begin(hero, StoneZone);
        }
        hero.Say(WizEvent, Stone, NoStone);
    }

    void TellTower(Hero& hero, ZoByteBuffer&) {
        constexpr std::size_t EmptyRow = 10;
        const Run& run = runs_[hero.name];
        hero.Say(WizEvent, List, u8(1), ShortLatinText{"Kestrin"}, u32(48), u32(2),
                 ByteSpan(Bytes(4 * EmptyRow)), u8(2), ShortLatinText{hero.name}, run.best, u32(1), u32(2),
                 u32(Entries - run.entries));
    }

    void EnterTower(Hero& hero, ZoByteBuffer& in) {
        constexpr u32 NoEntries = 5;
        Run& run = runs_[hero.name];
        if (run.entries == Entries) return hero.Say(WizEvent, Enter, NoEntries);
        ++run.entries;
        in.Skip(4);
        run.floor = in.ReadUInt8();
        Begin(hero, TowerZone);
    }

    void Begin(Hero& hero, u8 zone) {
        runs_[hero.name].beganAt = calendar_.Now();
        runs_[hero.name].done = false;
        world_.ChangeZone(hero, zone, Entrance);
        LeaveAfter(hero, MissionSeconds);
    }

    void LeaveAfter(const Hero& hero, double seconds) {
        calendar_.After(seconds, [this, name = hero.name, zone = hero.zone, turn = ++runs_[hero.name].turn] {
            Hero* still = world_.FindHero(name);
            if (still && still->zone == zone && runs_[name].turn == turn)
                world_.ChangeZone(*still, 21, TownSquare);
        });
    }

    void OnEntered(Hero& hero) override {
        const Run& run = runs_[hero.name];
        if (hero.zone == StoneZone)
            hero.Say(WizOstreval, u8(5), calendar_.Until(run.beganAt + MissionSeconds));
        if (hero.zone == TowerZone)
            hero.Say(WizEvent, Room, u16(0), run.floor, u16(1), u32(MissionSeconds), u32(0));
    }

    void OnKilled(Being& killer, Being&) override {
        auto* hero = dynamic_cast<Hero*>(&killer);
        if (!hero || (hero->zone != StoneZone && hero->zone != TowerZone)) return;
        Run& run = runs_[hero->name];
        if (std::exchange(run.done, true)) return;
        LeaveAfter(*hero, ExitSeconds);
        if (hero->zone == StoneZone) return hero->Say(WizEvent, Finish, u16(0), u8(0), ExitSeconds);
        const u32 seconds = u32(calendar_.Now() - run.beganAt);
        run.best = std::min(run.best, seconds);
        hero->Say(WizEvent, Finished, u16(0), run.floor, u16(1), seconds);
        hero->Say(WizEvent, Expulsion);
    }

    struct Run {
        double beganAt = 0;
        u32 best = 3600, turn = 0;
        u16 floor = 1, entries = 0;
        bool done = false;
    };
    Calendar& calendar_;
    std::map<std::string, Run> runs_;
};

}  // namespace

void AddMonsterRooms(GameWorld& world) { world.Install<MonsterRooms>(); }

}  // namespace ZoMobile::Realm
