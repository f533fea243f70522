/*
 * Plays one class per run: main picks a Fight method by the first argument, and Play runs it as a
 * coroutine. The character's deeds are pushed as pointer events, except for moving items between
 * bag and hands, while the realm is changed directly to bring monsters near, keep them dead or
 * make them strong. Outcomes are read from the realm for monsters' lives and from the client for
 * selection, the friend and the own character. A target must be selected before an attack, and the
 * hotbar filled before its slots are tapped.
 */
#include <algorithm>
#include <cstdio>
#include <map>

#include "actors/character_stats.h"
#include "actors/local_player.h"
#include "actors/network_target.h"
#include "base/clock.h"
#include "base/errors.h"
#include "control/skills/skill_casting.h"
#include "control/targets/target_selector.h"
#include "control/walking/camera_rig.h"
#include "core/client_context.h"
#include "engine/draw/camera.h"
#include "engine/platform/input.h"
#include "realm/realm.h"
#include "realm/world/game_world.h"
#include "realm/world/rules.h"
#include "session/items/items.h"
#include "session/session.h"
#include "tests/driver/seen.h"
#include "tests/driver/visit.h"

// Fights as a player does, by taps alone: kills a monster by hand and by skill, dies to another one and comes
// back; shoots, casts, and raises a friend.

namespace ZoMobile::Driver {

namespace {

using Kind = InputEvent::Kind;

// Holds no state of its own besides the visit; what a step leaves behind lives in the realm and
// the client. Its routines use the object across waits, so it must outlive them.
class Fight {
public:
    explicit Fight(Visit& visit) : visit_(visit) {}

    // Uses three monsters in turn: 0 falls by hand, 1 by skills, and 2 kills the character. A
    // fallen one is kept away, so later steps cannot count on it.
    Routine AsWarrior() {
        co_await visit_.Enter();
        visit_.View().SetYaw(0);
        co_await TakeOn(0, 9);
        visit_.Picture("fight-1-selected");
        co_await Tap("BasicAttack");
        // Life is a fraction of the maximum, so a value below 1 means that some blow has landed.
        co_await Await("the first blow", [this] { return Life(0) < 1; });
        co_await visit_.Pictures("fight-2-strike", 8, 0.1f);
        co_await Await("a kill by hand", [this] { return Fallen(0); });
        co_await Seconds(0.5f);
        visit_.Picture("fight-3-killed");

        co_await FillHotbar();
        co_await TakeOn(1, 8);
        co_await Tap("SkillSlot_1");
        co_await Await("the first skill to hit", [this] { return Life(1) < 1; });
        co_await visit_.Pictures("fight-6-skill", 8, 0.1f);
        co_await Finish(1, {"SkillSlot_1", "SkillSlot_2"});
        visit_.Picture("fight-7-killed-by-skill");
        co_await Die();
    }

    Routine AsMage() {
        co_await visit_.Enter("Marisk");
        visit_.View().SetYaw(0);
        co_await FillHotbar("mage");
        co_await TakeOn(0, 12);
        co_await Tap("SkillSlot_1");
        co_await visit_.Pictures("mage-3-cast", 14, 0.1f);
        co_await Finish(0, {"SkillSlot_1", "SkillSlot_2"});
        co_await Storm();
    }

    Routine AsRogue() {
        co_await visit_.Enter("Tuvarin", "deneme2", "cinar17");
        visit_.View().SetYaw(0);
        co_await TakeBow();
        co_await FillHotbar("rogue");
        co_await TakeOn(0, 14);
        // One tap is enough here: the attack has to go on by itself until the monster is dead.
        co_await Tap("BasicAttack");
        co_await visit_.Pictures("rogue-3-shot", 14, 0.1f);
        co_await Await(
            "a kill by the bow", [this] { return Fallen(0); }, 60);
        visit_.Picture("rogue-4-killed");
    }

    Routine AsPriest() {
        co_await visit_.Enter("Ildemar", "deneme2", "cinar17");
        visit_.View().SetYaw(0);
        const std::string friendly = "Avelune";
        std::uint16_t id = 0;
        const Vec3 inSight = visit_.At() + Vec3(1.5f, 0, 6);
        visit_.realm.Do([&](Realm::GameWorld& world) {
            Realm::Hero& hero = *world.FindHero(friendly);
            // The realm finds the friend by name, but the client's targets are known by id, so the
            // id is carried over for the checks below.
            id = hero.id;
            hero.walksAround = 0;
            world.Walk(hero, inSight, 45, 1);
            hero.home = hero.position;
        });
        co_await Await("a friend",
                       [inSight, id] { return glm::distance(TargetOf(id).Owner().Position(), inSight) < 1; });
        // The blow comes from the first monster and is far beyond what a hero can bear. Setting
        // the return so far off keeps the realm from raising the friend, which would make the
        // revival prove nothing.
        visit_.realm.Do([&](Realm::GameWorld& world) {
            world.Hit(*world.Find(10002), *world.Find(id), 100'000, false);
            world.Find(id)->backAt = 1e12;
        });
        auto fallen = [id] { return !TargetOf(id).IsAlive(); };
        co_await Await("a friend's fall", fallen);
        co_await Seconds(2);
        visit_.Picture("priest-1-fallen-friend");
        // Aims 0.3 above the ground instead of the usual 1, because the body is lying down.
        co_await TapWorld(TargetOf(id), 0.3f);
        const auto* selector = TargetSelector::Current();
        Check(selector->CurrentNetworkTarget() == &TargetOf(id), "a fallen friend cannot be selected");
        co_await OpenSkills();
        co_await Tap("btn_cleric0");
        co_await Await("the skills of the tree", [] { return FindSeen("\"Diriliş") != nullptr; });
        // A tap on a skill followed by one on a slot stores it there while the window is open.
        // After closing, the same slot casts it on the friend selected before.
        co_await Tap("\"Diriliş");
        co_await Tap("SkillSlot_1");
        co_await CloseSkills();
        co_await Tap("SkillSlot_1");
        co_await visit_.Pictures("priest-2-revival", 6, 0.5f);
        co_await Await("the friend's return", [fallen] { return !fallen(); });
        co_await Seconds(1);
        visit_.Picture("priest-3-risen");
    }

private:
    // ---- Fingers

    Routine Tap(std::string element) {
        co_await TapAt(PlaceOf(element));
        co_await Seconds(0.15f);
    }
    /// Within one frame, which may take long without a graphics card.
    static Routine TapAt(Vec2 pixel) {
        for (Kind kind : {Kind::PointerDown, Kind::PointerUp})
            Input::Push({.kind = kind, .pointer = 0, .position = pixel});
        // The first frame takes in the press and release; the second gives the client time to
        // react before the caller looks.
        co_await NextFrame();
        co_await NextFrame();
    }
    static Routine Drag(Vec2 from, Vec2 to, std::function<void()> before = nullptr) {
        constexpr int steps = 10;
        Input::Push({.kind = Kind::PointerDown, .pointer = 0, .position = from});
        // Counting from 1 makes the last move end exactly on the goal. A drag by 20, 30 advances
        // by 2, 3 per frame.
        for (int i = 1; i <= steps; ++i) {
            co_await NextFrame();
            Input::Push({.kind = Kind::PointerMove,
                         .pointer = 0,
                         .position = from + (to - from) * (float(i) / steps)});
        }
        co_await Seconds(0.4f);
        // Runs while the finger is still down, so a picture taken here shows the drag in progress.
        if (before) before();
        Input::Push({.kind = Kind::PointerUp, .pointer = 0, .position = to});
        co_await Seconds(0.2f);
    }
    static Routine TapWorld(const NetworkTarget& target, float height = 1) {
        // Projects a point of the body onto the screen, so the target must be in view and should
        // stand still until the tap.
        const Vec3 at = ZoClientContext::Camera()->ToScreen(target.Owner().Position() + Vec3(0, height, 0));
        co_await TapAt(Vec2(at));
    }

    // ---- Monsters

    /// The realm counts them from there; 0 is the first one that fights.
    static std::uint16_t IdOf(int monster) { return std::uint16_t(10002 + monster); }
    // Throws for an unknown id instead of returning null. Callers need the client to know the
    // target already, which is why TakeOn does its own search while its monster is still on the
    // way.
    static NetworkTarget& TargetOf(std::uint16_t id) {
        for (const auto& target : Targetables::All())
            if (auto* known = dynamic_cast<NetworkTarget*>(target.Get()); known && known->Id == id)
                return *known;
        throw DataError("there is nobody with the id " + std::to_string(id));
    }
    // Asks the realm, not the client's display, and gives a value from 0 for dead to 1 for unhurt.
    float Life(int monster) {
        float life = 0;
        visit_.realm.Do([&](Realm::GameWorld& world) {
            const Realm::Being& being = *world.Find(IdOf(monster));
            life = float(being.hp) / float(being.maxHp);
        });
        return life;
    }
    /// It stays away then.
    bool Fallen(int monster) {
        if (Life(monster) > 0) return false;
        // Asking has this effect once the monster is dead, so a wait for a death should poll
        // Fallen rather than compare Life with zero. Otherwise the monster might return in the
        // meantime.
        visit_.realm.Do([&](Realm::GameWorld& world) { world.Find(IdOf(monster))->backAt = 1e12; });
        return true;
    }

    /// One comes near, and is selected by a tap.
    Routine TakeOn(int monster, float metres) {
        const Vec3 place = visit_.At() + Vec3(1.5f, 0, metres);
        visit_.realm.Do([&](Realm::GameWorld& world) {
            Realm::Being& being = *world.Find(IdOf(monster));
            // Without wandering, and with its home at the new place, it has no reason to leave
            // before the tap.
            being.walksAround = 0;
            being.home = place;
            world.Walk(being, place, 45, 1);
            // The second call, with zeros, ends the walk, so that the client shows the monster
            // standing.
            world.Walk(being, place, 0, 0);
        });
        // The realm has moved it already; this waits until the client shows it within two metres
        // of the place.
        co_await Await("a monster", [monster, place] {
            for (const auto& target : Targetables::All())
                if (const auto* known = dynamic_cast<NetworkTarget*>(target.Get());
                    known && known->Id == IdOf(monster))
                    return glm::distance(known->Owner().Position(), place) < 2;
            return false;
        });
        // Lets the shown position settle, since the tap aims at where the client draws the
        // monster.
        co_await Seconds(0.5f);
        co_await TapWorld(TargetOf(IdOf(monster)));
        Check(TargetSelector::Current()->CurrentNetworkTarget() == &TargetOf(IdOf(monster)),
              "a tap on the monster does not select it");
        co_await Seconds(0.5f);
    }

    Routine Finish(int monster, std::vector<std::string> slots) {
        const double end = Clock::RealSeconds() + 90;
        // Goes round the slots, 0, 1, 0, 1 with two of them, and asks before each tap whether the
        // monster has fallen. The list must not be empty, as its size is the divisor. The limit of
        // 90 seconds is measured in real time.
        for (std::size_t i = 0; !Fallen(monster); ++i) {
            Check(Clock::RealSeconds() < end, "the monster does not fall to skills");
            co_await Tap(slots[i % slots.size()]);
            co_await Seconds(0.4f);
        }
        co_await Seconds(0.5f);
    }

    // ---- Skills

    Routine OpenSkills() {
        co_await Tap("SkillTree");
        co_await Await("the skill window", [] { return FindSeen("btn_reset_skill") != nullptr; });
    }
    Routine CloseSkills() {
        co_await Tap("Sheet/btn_close");
        co_await Seconds(0.2f);
    }

    /// Of the skills that come with the level.
    static std::string Cell(int number) {
        for (const auto& skill : SkillCasting::Current()->Skills())
            if (skill.Category == 0 && number-- == 0) return "SkillName_" + std::to_string(skill.Id);
        throw DataError("the class has too few skills");
    }

    /// By taps on a skill and a slot, and by a drag from one to the other.
    Routine FillHotbar(std::string name = "fight") {
        co_await OpenSkills();
        co_await Tap(Cell(0));
        co_await Tap("SkillSlot_1");
        visit_.Picture(name + "-4-skills");
        // Both places are looked up before the finger goes down, and the picture is taken before
        // it lifts over the slot.
        co_await Drag(PlaceOf(Cell(1)), PlaceOf("SkillSlot_2"),
                      [this, name] { visit_.Picture(name + "-5-dragged"); });
        co_await CloseSkills();
        visit_.Picture(name + "-5-hotbar");
    }

    /// Dragged from its slot to the ground.
    Routine Storm() {
        // The skill goes into slot 3, as FillHotbar has taken the first two. The window must close
        // before TakeOn, whose tap has to reach the world.
        co_await OpenSkills();
        co_await Tap("btn_mage1");
        co_await Tap("\"Buz Fırtınası");
        co_await Tap("SkillSlot_3");
        co_await CloseSkills();
        // Monster 1 has not been fought by the mage so far, so any loss of life found at the end
        // comes from the storm.
        co_await TakeOn(1, 9);
        const Vec2 slot = PlaceOf("SkillSlot_3");
        co_await Drag(slot, slot + Vec2(20, 30), [this] { visit_.Picture("mage-6-aim"); });
        co_await visit_.Pictures("mage-7-storm", 8, 0.35f);
        Check(Life(1) < 1, "the storm has hit nobody");
    }

    /// With both hands free, as bows need them.
    Routine TakeBow() {
        ItemsFamily& items = visit_.session->Items();
        const ZoInventory& bag = items.Inventory();
        auto find = [&bag](std::uint32_t item) {
            // Searches for the first place with this id. Asking for 0 finds an empty place, and a
            // full bag ends the run with an error.
            for (int place = 0; place < ZoInventory::HaveMax; ++place)
                if (bag.BagSlot(place).Id == item) return std::uint8_t(place);
            throw DataError("nothing like that is in the bag");
        };
        for (int hand : {ZoInventory::LeftHand, ZoInventory::RightHand}) {
            if (bag.Slots()[std::size_t(hand)].IsEmpty()) continue;
            items.RequestItemMove(ZoInventory::DirSlotInven, std::uint8_t(hand), find(0));
            // Waits for the bag to change before the next hand is emptied; otherwise the search
            // could offer the same empty place twice.
            co_await Await("an empty hand",
                           [&bag, hand] { return bag.Slots()[std::size_t(hand)].IsEmpty(); });
        }
        items.RequestItemMove(ZoInventory::DirInvenSlot, find(Realm::Bow), ZoInventory::RightHand);
        co_await Await("the bow in hand",
                       [&bag] { return bag.Slots()[ZoInventory::RightHand].Id == Realm::Bow; });
        co_await Seconds(1);
    }

    // ---- The end

    Routine Die() {
        visit_.realm.Do([](Realm::GameWorld& world) {
            // Strong enough to kill, and with life enough to outlast the character's own blows.
            world.Find(IdOf(2))->power = 1200;
            world.Find(IdOf(2))->hp = world.Find(IdOf(2))->maxHp = 20000;
        });
        co_await TakeOn(2, 6);
        // Draws the monster into the fight, which then has to end with the character's death.
        co_await Tap("BasicAttack");
        // Taken once and read through both death and return, so the player's object must stay the
        // same across the two.
        const auto& stats = *visit_.Player().Owner().Get<CharacterStats>();
        co_await Await("the own death", [&stats] { return !stats.IsAlive(); });
        co_await visit_.Pictures("fight-8-fall", 8, 0.15f);
        co_await Await("the way back", [] { return FindSeen("\"Kasabada doğ") != nullptr; });
        visit_.Picture("fight-9-dead");
        co_await Tap("\"Kasabada doğ");
        co_await Await("the own return", [&stats] { return stats.IsAlive(); });
        co_await Seconds(1);
        visit_.Picture("fight-10-back");
        // Being alive is not enough: the lock on walking has to be lifted as well.
        Check(!visit_.Player().MovementLocked, "the character cannot walk again");
    }

    Visit& visit_;
};

Routine Play(Visit& visit, Routine (Fight::*as)()) {
    // Lives in this coroutine's frame, and so until the chosen routine has finished.
    Fight fight(visit);
    co_await (fight.*as)();
}

}  // namespace

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    using namespace ZoMobile::Driver;
    static const std::map<std::string, ZoMobile::Routine (Fight::*)()> classes = {
        {"warrior", &Fight::AsWarrior},
        {"mage", &Fight::AsMage},
        {"rogue", &Fight::AsRogue},
        {"priest", &Fight::AsPriest}};
    // A missing argument becomes an empty name, which is not in the map and so leads to the usage
    // text and the exit code 2.
    const auto as = classes.find(count > 1 ? arguments[1] : "");
    if (as == classes.end()) {
        std::fprintf(stderr, "usage: fight_tour warrior|mage|rogue|priest [client options]\n");
        return 2;
    }
    // Drops the program's name, so that the class takes its place and the client options begin at
    // index 1. With "fight_tour mage x", Run gets a count of 2 and "mage" first.
    return Run(count - 1, arguments + 1, "fight_tour",
               [as = as->second](Visit& visit) { return Play(visit, as); });
}
