/*
 * Takes Selvora through two wolves and checks her bag after each. Play first gives her a known
 * bag, since the later checks compare exact counts. Meet puts a wolf into the realm and waits for
 * the client to know it, Kill slays it there, and Carried reads the result from the client's
 * inventory. The first box is emptied by hand; the drop filter and the automatic looting, both set
 * through the windows, decide about the second. Disassemble comes last and uses the bow packed at
 * the beginning.
 */
#include <fmt/core.h>

#include <ctime>

#include "actors/local_player.h"
#include "base/settings.h"
#include "control/walking/camera_rig.h"
#include "core/client_context.h"
#include "engine/draw/camera.h"
#include "login/characters/character_selection.h"
#include "realm/realm.h"
#include "realm/world/rules.h"
#include "session/items/items.h"
#include "session/session.h"
#include "tests/driver/seen.h"
#include "tests/driver/visit.h"
#include "world/entities/world_sync.h"

// What a hunter gets: the list of what a wolf drops, a box opened by hand, one emptied automatically, a
// unique item; and the reminder of what will expire.

namespace ZoMobile::Driver {

namespace {

constexpr std::uint32_t UniqueRing = 330'910'000;

Routine TapWorld(Visit& visit, Vec3 place) {
    // The point is projected with the camera as it stands now, so it must be in view and whatever
    // is to be hit must not have moved since its position was taken.
    const Vec3 pixel = ZoClientContext::Camera()->ToScreen(place);
    co_await visit.Do(fmt::format("tap {},{}", int(pixel.x), int(pixel.y)));
}

/// A black wolf comes, and stands so far beside the player.
Routine Meet(Visit& visit, float right, std::uint16_t& id) {
    // The offsets run along the world's axes, so "right" and "ahead" fit the screen only with the
    // yaw of 0 that Play sets.
    const Vec3 place = visit.At() + Vec3(right, 0, 3);
    visit.realm.Do(
        [&](Realm::GameWorld& world) { id = world.Add(Realm::MakeCreature("", 103, 0, place, 300, 0)).id; });
    // The realm has the wolf at once, the client only after being told; a tap before that would
    // find nothing.
    co_await Await("a wolf",
                   [&id] { return ZoClientContext::Find<NetworkWorldSync>()->FindNpc(id) != nullptr; });
    co_await Seconds(0.4f);
}

void Kill(Visit& visit, std::uint16_t id) {
    // Both look-ups are dereferenced unchecked: the wolf's id must still be in the world and
    // Selvora must have entered it.
    visit.realm.Do([id](Realm::GameWorld& world) {
        while (world.Find(id)->Alive()) world.Hit(*world.FindHero("Selvora"), *world.Find(id), 1000, false);
        world.Find(id)->backAt = 1e12;
    });
}

int Carried(Visit& visit, std::uint32_t item) {
    int count = 0;
    // Stacks of the same item add up, and an item not carried gives 0.
    for (const ZoItemSlot& slot : visit.session->Items().Inventory().Slots())
        count += slot.Id == item ? slot.Count : 0;
    return count;
}

Routine Disassemble(Visit& visit) {
    const Vec3 place = visit.At() + Vec3(0, 0, 4);
    std::uint16_t id = 0;
    visit.realm.Do([&](Realm::GameWorld& world) {
        for (const auto& [number, being] : world.Everybody())
            if (being->name == "Sökücü") world.Walk(*world.Find(id = number), place, 0, 0);
    });
    auto* sync = ZoClientContext::Find<NetworkWorldSync>();
    // The client's copy lags behind the realm's, so the wait is for the copy to come within 1 of
    // the place he was sent to.
    co_await Await("the NPC", [&] {
        return sync->FindNpc(id) && glm::distance(sync->FindNpc(id)->Position(), place) < 1;
    });
    // The second tap is made only if the window has not opened 0.6 seconds after the first. The
    // NPC's position is read again each time, and the height of 1.5 aims at the body, not the
    // feet.
    for (int taps = 0; taps < 2 && !FindSeen("a_crash"); ++taps) {
        co_await TapWorld(visit, sync->FindNpc(id)->Position() + Vec3(0, 1.5f, 0));
        co_await Seconds(0.6f);
    }
    co_await visit.Do(
        "wait a_crash\ntap a_slot_0\ntap btn_start\npause 0.2\npicture loot-6-spinning\ntap btn_stop\n"
        "wait \"50\"\npause 0.3\npicture loot-7-parts\ntap a_m_0\nwait \"Please put\"");
    Check(Carried(visit, Realm::Arrow) == 50 && Carried(visit, Realm::Bow) == 0, "the bow was not broken up");
}

Routine Play(Visit& visit) {
    visit.realm.Change("Selvora", [](Realm::Hero& hero) {
        // Without an empty bag the exact counts checked later, such as 50 arrows and no bow, would
        // depend on what she carried before.
        std::fill_n(hero.items.begin() + Realm::BagStart, Realm::BagSize, ZoItemSlot());
        hero.Pack(Realm::NewItem(Realm::Bow));
        // 3500 seconds to the hour keeps each item just short of its full hours: 1 gives 58 min 20
        // s, 80 gives about 77.8 h. The ids follow hours % 4, that is 1, 1, 2 and 0, so the first
        // two items are of the same kind.
        for (std::uint32_t hours : {1, 5, 30, 80})
            hero.Pack({.Id = 216'001'000 + hours % 4 * 1000,
                       .Duration = 6000,
                       .Count = 1,
                       .Expiration = std::uint32_t(std::time(nullptr)) + hours * 3500});
    });
    // Nobody shall stroll into a tap.
    visit.realm.Do([](Realm::GameWorld& world) {
        for (const auto& [id, being] : world.Everybody())
            if (dynamic_cast<Realm::Hero*>(being)) {
                being->walksAround = 0;
                // Position, home and goal become one point 20 further along z, which leaves nobody
                // a way to walk.
                being->position = being->home = being->goal = being->home + Vec3(0, 0, 20);
            }
    });
    // The script below taps Window/Skip; a choice kept from an earlier run could hold the list
    // back, so it is cleared before entering.
    Settings::Delete("ZO.TempItems.Skip.Selvora");
    co_await visit.Enter();
    visit.View().SetYaw(0);
    co_await visit.Do(
        "wait ZoTempItemList\ntap Window/Skip\npicture loot-0-timed\ntap Row1\npause 0.3\npicture "
        "loot-1-timed\ntap "
        "Window/Close\ngone ZoTempItemList");

    std::uint16_t wolf = 0;
    co_await Meet(visit, 2.5f, wolf);
    co_await TapWorld(visit, visit.At() + Vec3(2.5f, 0.6f, 3));
    co_await visit.Do(
        "wait Btn_Drops\ntap Btn_Drops\nwait \"50.00%\"\ntap bArea2\ntap btn_save\nwait \"kaydedildi\"\n"
        "tap MonsterSearch\ntype \"domuz\"\nkey Return\ntap MonsterSearch\ntype \"kurt\"\nkey Return\nwait "
        "Monster_101\npicture loot-2-drops\n"
        "tap MonsterSearch\ntap Monster_101\nwait \"12.50%\"\ntap btn_close");

    // Read before the kill, because the check below expects exactly 120 more.
    const std::uint32_t gold = visit.session->Items().Inventory().Gold();
    Kill(visit, wolf);
    co_await Await("a box", [] { return ZoClientContext::FindNamed("ZO_ItemBox_1") != nullptr; });
    co_await Seconds(1.5f);
    co_await TapWorld(visit, ZoClientContext::FindNamed("ZO_ItemBox_1")->Position() + Vec3(0, 0.5f, 0));
    co_await visit.Do("wait LootSlot_1\npicture loot-3-box\ntap LootSlot_1\ntap LootSlot_0\ngone ZO_LootBox");
    Check(Carried(visit, Realm::LifePotion) == 2 && visit.session->Items().Inventory().Gold() == gold + 120,
          "the loot has not come");

    co_await visit.Do(
        "tap settings\nwait ZoVisualSizeWindow\ntap \"Aç / Kapat\"\nwait \"AÇIK\"\ntap Button_Kaydet");
    co_await Meet(visit, -2.5f, wolf);
    Kill(visit, wolf);
    // The ring shows that the second box has been emptied, so the potion count below is final:
    // still the 2 taken by hand.
    co_await Await("the ring", [&] { return Carried(visit, UniqueRing) == 1; });
    co_await visit.Do("wait \"Item was obtained.\"\npause 0.4\npicture loot-4-unique");
    Check(Carried(visit, Realm::LifePotion) == 2, "blocked potions were picked up");

    visit.realm.Change("Selvora", [](Realm::Hero& hero) {
        // This only sends her the message about the two items; nothing is packed into her bag, so
        // the arrows counted in Disassemble still start from none.
        for (std::uint32_t item : {Realm::SoulStone, Realm::Arrow})
            hero.Say(0xE9, std::uint8_t(0xBA), std::uint8_t(0), item);
    });
    co_await visit.Do(
        "wait ZoDropResultIcon\ntap ZoDropResultIcon\nwait \"Auto Mining\"\npicture loot-5-mined");
    co_await visit.Do("gone ZoUniqueItemNotice");
    co_await Disassemble(visit);
    co_await visit.Do("tap btn_close\ntap menu\ntap btn_exit\nwait Row2\npicture loot-8-exit\ntap Chr");
    co_await Await("the list of characters",
                   [] { return ZoClientContext::Find<CharacterSelection>() != nullptr; });
}

}  // namespace

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "loot_tour", ZoMobile::Driver::Play);
}
