/*
 * Starts events by talking to the herald in town, then visits the zones that belong to them and
 * tries what is special there. Travel has the realm move the character, and Arrive holds the
 * script until session, scene and loading screen agree that the journey is over. Some journeys
 * have no Travel because the game itself makes them: the border event, the tower keeper and the
 * stone. The order matters, since windows opened and events begun early are used again later.
 */
#include "actors/local_player.h"
#include "control/walking/camera_rig.h"
#include "realm/world/rules.h"
#include "session/items/items.h"
#include "session/self/labour.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "tests/tours/townsfolk.h"
#include "ui/hud_actions.h"
#include "world/entities/mountain_bridge.h"
#include "world/entities/session_bridge.h"
#include "world/objects/castle_gates.h"
#include "world/terrain/ground.h"

// Has the herald begin the events, and visits their zones.
#include "login/loading/loading_screen.h"
#include "realm/items/belongings.h"
#include "session/social/chat.h"
#include "windows/hotbar/hotbar.h"

namespace ZoMobile::Driver {

namespace {

constexpr std::int16_t Herald = 1182, TowerKeeper = 1183;
constexpr std::uint32_t Stone = 300144036;

Routine Arrive(Visit& visit, int zone, std::string scene) {
    // The session may know the new zone before its scene is ready, so both are asked for. The
    // bridge is searched for at each poll, because it can be absent while scenes change.
    co_await Await(scene, [&] {
        const auto* bridge = ZoClientContext::Find<OnlineSessionBridge>();
        return visit.session->Zones().SelectedZone() == zone && bridge && bridge->WorldReady() &&
               bridge->Owner().InScene().Name() == scene;
    });
    // Joystick walks and taps on places in the world count on this fixed direction of view.
    visit.View().SetYaw(0);
    co_await Await("a clear sight", [] { return !ZoLoadingScreen::Visible(); });
}

Routine Travel(Visit& visit, std::uint8_t zone, Vec3 place, std::string scene) {
    visit.realm.Do(
        [&](Realm::GameWorld& world) { world.ChangeZone(*world.FindHero("Selvora"), zone, place); });
    co_await Arrive(visit, zone, scene);
}

Routine Begin(Visit& visit, std::string event) {
    co_await TapNpc(visit, Herald);
    // The name is used twice, to wait for the entry in the herald's menu and then to tap it. The
    // entry must therefore carry the event's exact text.
    const std::string steps = fmt::format("wait \"{0}\"\ntap \"{0}\"", event);
    co_await visit.Do(steps);
}

Routine Tour(Visit& visit) {
    visit.StandAt("Selvora", {811, 4.8f, 517});
    co_await visit.Enter();
    visit.View().SetYaw(0);
    co_await Begin(visit, "Sınır savunması");
    co_await visit.Do(
        "wait \"Can İksiri\"\ntap BorderJoin\ntap BorderJoin\nwait \"Cancel\"\npicture "
        "events-1-registration\ntap "
        "BorderExpand\ngone \"Winner\"\ndrag bd_top -420,-160");
    co_await Begin(visit, "Kale kuşatması");
    co_await Begin(visit, "Koleksiyon yarışı");
    co_await visit.Do(
        "wait ZoCollectionRace/btn_min\npause 0.5\npicture events-2-race\ntap ZoCollectionRace/btn_min");
    co_await Begin(visit, "Turnuva");
    // The race window was minimised above and is opened again afterwards. Its counter must then
    // read "2 / 2", matching the two kills made here.
    Slay(visit, 102, 2);
    co_await visit.Do(
        "tap ZoCollectionRace/btn_max\nwait \"2 / 2\"\ntap ZoEventListIcon\nwait txt_server_time\npicture "
        "events-3-list\nkey Escape\ngone "
        "txt_server_time");
    HudActions::Run(HudAction::DailyQuests);
    co_await visit.Do(
        "wait \"Waiting\"\ntap btn_selectquest00\nwait quest_rewards\npicture events-3-tasks\ntap "
        "btn_cancel");

    co_await visit.Do("tap ZoCollectionRace/btn_close\nwait CollectionRaceReopen");
    // There is no Travel before this: having joined the border defence, the character is carried
    // to zone 84 by the event.
    co_await Arrive(visit, 84, "World_Zone84");
    co_await visit.Do("wait \"Kestrin\"\nwait Img_Action_2\npause 0.8\npicture events-4-border");

    co_await Travel(visit, 30, {511, 80, 694}, "World_Cairnhold_Zone30");
    co_await visit.Do(
        "wait RankButton\npicture events-5-siege\ntap RankButton\nwait \"(Kale)\"\npicture events-6-ranking");
    Check(ZoCswMapObject::TryGet(561) && ZoCswMapObject::TryGet(561)->Target, "the door to follow its NPC");
    std::string notice;
    // Subscribed before the tap, so that a quick answer is not missed. Only the latest message is
    // kept, and the poll looks for one that begins with "Obje".
    Subscription listening = visit.session->Chat().OnInfoMessage.Subscribe(
        [&](const std::string& text, auto, auto) { notice = text; });
    // Clears the windows away first, as one lying over the lever could take the tap.
    co_await visit.Do("tap ZoCswRank/Title/Close\ntap btn_siegewarfare_situation\ngone RankButton");
    co_await TapAt(visit, {512, 81, 704});
    co_await Await(
        "the lever to refuse", [&] { return notice.starts_with("Obje"); }, 5);
    listening.End();

    co_await Travel(visit, 87, {512, 12.4f, 222}, "World_Tolvenn_Zone87");
    co_await Await("the bridge", [] { return ZoClientContext::Find<ZoTolvennBridge>() != nullptr; });
    visit.realm.Do([](Realm::GameWorld& world) {
        // Those to be slain are told by their zone and full life of 300. Blows repeat until each
        // has died, since a single one need not be enough.
        for (const auto& [id, being] : world.Everybody())
            while (being->zone == 87 && being->maxHp == 300 && being->Alive())
                world.Hit(*world.FindHero("Selvora"), *being, 1000);
    });
    // The character arrives at a height of 12.4, so ground above 15 at this point means that the
    // deck is there to walk on. Walking earlier could miss it.
    co_await Await("its deck to carry", [] {
        float height = 0;
        return WorldGround::TryGetHeight(512, 247, height) && height > 15;
    });
    visit.Picture("events-7-bridge");
    // With the view at yaw 0, pushing the stick forward leads to greater z: from 222 across the
    // deck to beyond 258.
    co_await visit.Do("thumb Joystick 0,120");
    co_await Await(
        "the far side", [] { return Visit::At().z > 258 && Visit::At().y > 18; }, 20);
    co_await visit.Do("lift\nthumb Joystick 0,-120");
    co_await Await(
        "the way back", [] { return Visit::At().z < 255; }, 20);
    co_await visit.Do("lift");

    visit.realm.Do([](Realm::GameWorld& world) {
        world.FindHero("Selvora")->items[6] = Realm::NewItem(LabourFamily::GoldenFishingRodId);
    });
    // The realm's record was changed by plain assignment, which tells the client nothing, so the
    // client's own inventory gets the same rod. Both sides must agree before fishing starts.
    visit.session->Items().Inventory().Slot(ZoInventory::RightHand) =
        Realm::NewItem(LabourFamily::GoldenFishingRodId);
    co_await Travel(visit, 2, {890, 5, 1095}, "World_Aurenth_Zone2");
    co_await visit.Do(
        "tap ZoFishingButton\nwait \"DURDUR\"\npause 0.4\npicture events-8-fishing\ntap "
        "ZoFishingButton\nwait \"BALIK\"");

    visit.realm.Change("Selvora",
                       [](Realm::Hero& hero) { hero.items[6] = Realm::NewItem(LabourFamily::MattockId); });
    // As with the rod, the client's side is set by hand to match the realm.
    visit.session->Items().Inventory().Slot(ZoInventory::RightHand) = Realm::NewItem(LabourFamily::MattockId);
    co_await Travel(visit, 21, {630, 5, 370}, "World_Havelmere_Mobile");
    co_await visit.Do(
        "wait ZoMiningButton\ntap ZoMiningButton\ntap ZoMiningButton\nwait \"DURDUR\"\npause 0.4\npicture "
        "events-8-mining\n"
        "tap ZoMiningButton\nwait \"KAZI\"");

    co_await Travel(visit, 21, {790, 4.8f, 515}, "World_Havelmere_Mobile");
    // The character is already in zone 21, so Arrive can be satisfied before the move has
    // happened. The x coordinate, 630 before and 790 after, tells the two places apart.
    co_await Await("the square", [] { return Visit::At().x > 780 && !ZoLoadingScreen::Visible(); });
    co_await TapNpc(visit, TowerKeeper);
    co_await visit.Do("wait \"1. kattan gir\"\ntap btn_0");
    co_await Arrive(visit, 95, "World_Vosker_Zone95");
    visit.Picture("events-9-tower");

    visit.realm.Do([](Realm::GameWorld& world) {
        Realm::Hero& hero = *world.FindHero("Selvora");
        *Realm::BagPlace(hero, 0) = Realm::NewItem(Stone);
        // Here the realm does report the change, so the script waits for the stone to reach the
        // client's bag instead of writing it there.
        Realm::TellBagPlace(hero, 0);
    });
    co_await Await("the stone", [&] { return visit.session->Items().Inventory().BagSlot(0).Id == Stone; });
    Check(ZoHotbar::SelectInventoryItem(Stone), "the hotbar to take the stone");
    // The first tap puts the chosen stone into the slot and the second uses it, which leads to
    // zone 81.
    co_await visit.Do("tap SkillSlot_1\npause 0.5\ntap SkillSlot_1");
    co_await Arrive(visit, 81, "World_MonsterStone_Zone81");
    visit.Picture("events-9-stone");
}

}  // namespace

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "events_tour", ZoMobile::Driver::Tour);
}
