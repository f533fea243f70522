/*
 * Plays server packets and taps into the quest, event and labour windows, then compares what is
 * shown with what is sent. Reading rig.Sent() also empties it, so an expectation covers the
 * packets since the previous read. The order of packets, clicks and frames is therefore part of a
 * test. The last tests leave the windows aside and put castle gates, doors and bridges into a
 * scene, where walls and positions are checked both right after a change of state and some frames
 * later.
 */
#include <thread>

#include "actors/labourers.h"
#include "base/settings.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/draw/shapes.h"
#include "engine/physics/collider.h"
#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "quality/layers.h"
#include "session/items/items.h"
#include "session/self/self.h"
#include "session/self/zones.h"
#include "tests/windows/quests/quests_rig.h"
#include "ui/hud_place.h"
#include "windows/events/border_score.h"
#include "windows/events/collection_race_window.h"
#include "windows/events/registration_window.h"
#include "windows/events/siege_window.h"
#include "windows/items/loot/drop_search.h"
#include "windows/quests/labour_controller.h"
#include "windows/quests/npc_menu.h"
#include "windows/quests/quest_catalog.h"
#include "windows/quests/quest_tracker.h"
#include "windows/quests/warp_window.h"
#include "world/entities/mountain_bridge.h"
#include "world/objects/castle_gates.h"

namespace ZoMobile {

TEST_F(QuestsTest, ABadLineCostsOnlyItself) {
    // Row 5 has two spaces after 21 and is never offered, yet the rows behind it still load. Row 6
    // has 8 as its third field and row 7 has 8 as its twelfth, so the later report on quest 8
    // withdraws the one and brings in the other.
    Deliver("quest_helper",
            "5 0 9 1 1 21  1 7 5 3 0 0 1 1\n6 0 8 1 1 21 0 7 5 3 0 0 1 1\n7 0 4 1 1 21 0 7 5 3 0 8 1 1\n");
    auto offered = [&] { return ZoQuestHelperCatalog::Eligible(&*rig, 7); };
    ASSERT_EQ(offered().size(), 1u);
    EXPECT_EQ(offered()[0].Index, 6u);
    rig.Receive(WizQuest, u8(2), u16(8), u8(2));
    ASSERT_EQ(offered().size(), 1u);
    EXPECT_EQ(offered()[0].Index, 7u);
}

TEST_F(QuestsTest, AMenuAnswersWithThePlaceOfItsButtonAndOnlyAPromptResultGetsADialog) {
    With<ZoQuestMenuWindow>();
    rig.Receive(WizSelectMsg, u16(9), u8(0), i32(0), i32(18100), i32(1), i32(-1), i32(777), Bytes(36, 0xFF),
                ShortLatinText{"a"});
    EXPECT_EQ(Text("btn_1"), "#777");
    // The answer carries 2, the place of 777 counted from zero in 1, -1, 777. It is neither the id
    // 777 nor the number in the name btn_1.
    Click("btn_1");
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizSelectMsg, u8(2), ShortLatinText{"a"}, u8(0xFF))));
    rig.Receive(WizQuest, u8(2), u16(1), u8(1));
    EXPECT_EQ(Text("txt_talk"), "Kapıdaki Kurtlar\n\nGri Kurt : 0/2");
    Click("btn_1");
    // Six steps of one second lie between the two reports, and the second one must not bring the
    // dialog back.
    Frames(6, 1);
    rig.Receive(WizQuest, u8(2), u16(1), u8(2));
    EXPECT_FALSE(Seen("re_Quest_Npc_Menu"));
}

TEST_F(QuestsTest, AMenuStaysBehindWithItsNpc) {
    With<ZoQuestMenuWindow>();
    rig.Receive(WizSelectMsg, u16(9), u8(0), i32(0), i32(18100), i32(1), i32(-1), i32(777), Bytes(36, 0xFF),
                ShortLatinText{"a"});
    ASSERT_TRUE(Seen("re_Quest_Npc_Menu"));
    // The menu is still unanswered here, so nothing but the zone change can have closed it.
    Enter(21);
    EXPECT_FALSE(Seen("re_Quest_Npc_Menu"));
}

TEST_F(QuestsTest, TheTrackerPagesAndStaysClosedUntilAQuestIsTaken) {
    With<ZoQuestTipsBox>();
    for (u16 quest = 11; quest <= 14; ++quest) rig.Receive(WizQuest, u8(2), quest, u8(1));
    Frames(2, 0.3);
    Click("btn_nextpage");
    Frames(1);
    // Three quests fill a page: 11 to 13 are on the first, and 14 stands alone on the second,
    // where rows count from 0 again.
    EXPECT_EQ(Named("MiniBar_List_0").FindBelow("szText")->Get<Label>()->Text(), "Quest 14  [Under way]");
    EXPECT_FALSE(Seen("MiniBar_List_1"));
    Click("btn_close");
    // An update to a quest that was already taken must not reopen a tracker the player has closed.
    // A newly taken one, quest 1 below, does.
    rig.Receive(WizQuest, u8(2), u16(11), u8(3));
    Frames(2, 0.3);
    EXPECT_FALSE(Seen("MiniBar_List_0"));
    rig.Receive(WizQuest, u8(2), u16(1), u8(1));
    Frames(2, 0.3);
    EXPECT_TRUE(Seen("MiniBar_List_0"));
}

TEST_F(QuestsTest, TheTrackerPagesRatherThanLieOnTheOwnCharacter) {
    // Above the character there is room for one quest, and at its left for two.
    for (const Rect& area :
         {Rect{0, 870, 1920, 210}, {1310, 0, 610, 870}, {760, 0, 550, 290}, {0, 0, 760, 760}}) {
        // Measured from the bottom left of a 1920 by 1080 area, this leaves x 760 to 1310 with y
        // 290 to 870 free, and a strip 110 high at the left, from y 760 to 870.
        Image& taken = AddImage(*canvas, "Taken", Place::At(Corner::BottomLeft, area.Min(), area.Size()));
        StandOnHud(taken.Rectangle(), HudPlace::StateBar);
    }
    With<ZoQuestTipsBox>();
    for (u16 quest = 11; quest <= 13; ++quest) rig.Receive(WizQuest, u8(2), quest, u8(1));
    Frames(4, 0.3);
    EXPECT_TRUE(Seen("MiniBar_List_0"));
    EXPECT_FALSE(Seen("MiniBar_List_1"));
}

TEST_F(QuestsTest, AnOpenWarpWindowSwallowsTapsAndNamesItsGate) {
    With<ZoWarpWindow>();
    auto& window = *HudParts::Current<ZoWarpWindow>();
    window.Open(4013, 0);
    std::vector<WarpDestination> places(10);
    places[9].Id = 77;
    rig->Zones().OnWarpListReceived(places);
    // The window is still open for 4013, so this tap must neither send a second object event nor
    // change the gate that is named in the answer.
    window.Open(4014, 0);
    // Place 9 has to end up in row 0: nine places fill the first page, and the second WarpNext
    // must stay on the last page instead of running past it.
    for (const char* button : {"WarpNext", "WarpNext", "str_warp0"}) Click(button);
    rig->Zones().OnWarpListReceived(places);  // the gate had been tapped twice
    // The choice made before the list came a second time has to survive it, or the id sent would
    // not be 77.
    Click("Btn_Ok");
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizObjectEvent, u16(4013), u16(0)),
                                        Packet(WizWarpList, u16(4013), u16(77))));
    rig->Zones().OnWarpFailed("Olmaz.");
    EXPECT_EQ(Text("WarpResult"), "Olmaz.");
}

TEST_F(QuestsTest, PanelsComeBackOntoTheScreenAndGoWithTheirEvents) {
    // A stored position far outside the screen, which the window must correct when it is shown.
    Settings::SetFloat("ZoBorder.X", 9000);
    With<ZoBorderDefenceWindow, ZoBorderScorePanel, ZoCswWindow>();
    rig.Receive(WizEvent, u8(7), i16(4), u16(120), u8(0), u8(1));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(Varlock, u8(0x92), u16(9))));
    EXPECT_LE(UiRect::Of(Named("ZoBorderDefenceWindow"))->ScreenArea().Max().x, device.screenSize.x + 1);
    // Entering the event's zone ends the registration and brings the score panel; the next zone
    // takes that panel away again.
    Enter(84);
    Frames(1);
    EXPECT_FALSE(Seen("ZoBorderDefenceWindow"));
    EXPECT_TRUE(Seen("ZO_BorderScore"));
    Enter(30);
    rig.Receive(Varlock, u8(0xE1), u8(0), u32(65), ShortGameText{"Boz"}, u8(2));
    Click("RankButton");
    Frames(1);
    EXPECT_FALSE(Seen("ZO_BorderScore"));
    // 65 is split at 60: once 60 and 5 left over, shown as 1 : 5.
    EXPECT_EQ(Text("str_info_1"), "Castle Siege Time : [ 1 : 5]");
    EXPECT_TRUE(Seen("ZoCswRank"));
    rig->Disconnect();
    EXPECT_FALSE(Seen("ZoCswRank") || Seen("RankButton") || Seen("btn_siegewarfare_situation"));
}

TEST_F(QuestsTest, TheScorePanelKeepsItsLayoutsColoursAndStaysUnderTheFinger) {
    ZoUif::Node layout = ZoUif::Open("UI/ZO/re_borderdff");
    for (ZoUif::Node& node : layout.children)
        if (node.id == "str_dorvakscore") node.color = Color(1, 0, 0, 1);
    Files::Replace(rig.folder.Path() / "UI/ZO/re_borderdff.bytes", ZoUif::Write(layout));
    // The shipped assets are left unmounted, so the layout with the red score is the one that gets
    // loaded.
    AssetStore::Reset();
    AssetStore::Mount(rig.folder.Path());
    With<ZoBorderScorePanel>();
    Enter(84);
    Frames(2);
    EXPECT_EQ(Named("str_dorvakscore").Get<Label>()->GetColor(), Color(1, 0, 0, 1));

    // Below 1, canvas units and screen pixels differ. Without that, a drag that mixed the two up
    // would still pass.
    ASSERT_LT(canvas->Factor(), 1);
    const UiRect& panel = *UiRect::Of(Named("ZO_BorderScore"));
    const Vec2 from = panel.ScreenArea().Center(), way(-300, -150);
    Input::Push({.kind = InputEvent::Kind::PointerDown, .pointer = 0, .position = from});
    Frames(1);
    Input::Push({.kind = InputEvent::Kind::PointerMove, .pointer = 0, .position = from + way});
    Frames(1);
    // The finger went down on the centre of the panel, so the centre must end within one pixel of
    // where the finger is now.
    EXPECT_LT(glm::distance(panel.ScreenArea().Center(), from + way), 1);
}

TEST_F(QuestsTest, TheBridgesHaveARegistrationOfTheirOwn) {
    With<ZoBorderDefenceWindow, ZoTolvennWindow>();
    // Both windows are there to hear this, and the number 100 decides which opens. The 4 sent in
    // the border defence test opens the other one, and the query that goes out then holds 9
    // instead of 11.
    rig.Receive(WizEvent, u8(7), i16(100), u16(120));
    EXPECT_TRUE(Seen("ZoTolvennWindow"));
    EXPECT_FALSE(Seen("ZoBorderDefenceWindow"));
    Click("BorderJoin");
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(Varlock, u8(0x92), u16(11)), Packet(WizEvent, u8(8))));
    Enter(87);
    EXPECT_FALSE(Seen("ZoTolvennWindow"));
}

TEST_F(QuestsTest, ARandomRewardShowsItsPoolUntilTheRaceEnds) {
    With<ZoCollectionRaceWindow>();
    rig.Receive(Varlock, u8(0xD0), u8(4), u16(1), u8(3), u32(389132000));
    rig.Receive(Varlock, u8(0xAF), u8(0), u16(101), u16(5), Bytes(8), u32(900004000), u32(1), u8(0), u8(3),
                Bytes(90), u32(60), u16(0), u16(9), u8(0), GameText{"Av"}, u8(21));
    Named("requital_0").FindBelow("btn_return")->Get<Button>()->Click();
    Frames(2);
    // The reference is read again after the race has ended, so the preview has to be hidden then
    // and not destroyed.
    const auto& preview = *Named("CollectionRaceRewardPreview").Get<ZoDropSearchWindow>();
    EXPECT_TRUE(preview.Visible());
    rig.Receive(Varlock, u8(0xAF), u8(4));
    EXPECT_FALSE(preview.Visible() || Seen("ZoCollectionRace"));
}

TEST_F(QuestsTest, MiningNeedsItsToolAndEndsWithTheFirstStep) {
    player->Owner().SetTag("Player");
    player->PlaceAt({610, 10, 350});
    With<ZoMiningController>();
    Click("ZoMiningButton");
    EXPECT_THAT(rig.Sent(), IsEmpty());
    rig->Items().Inventory().Slot(ZoInventory::RightHand) = {.Id = 389132000, .Duration = 5, .Count = 1};
    Click("ZoMiningButton");
    // The first request is still unanswered, so a second click must not send another.
    Click("ZoMiningButton");
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizMining, u8(1))));
    // Losing the connection drops the unanswered request. Otherwise the next click would stay
    // blocked.
    for (auto stage : {SessionStage::Reconnecting, SessionStage::InWorld}) {
        rig->SetStage(stage);
        Frames(1);
    }
    Click("ZoMiningButton");
    rig.Receive(WizMining, u8(1), u16(1), rig->Self().OwnUserId());
    Frames(9, 1);
    Click("ZoMiningButton");
    Frames(4, 1);
    player->PlaceAt({610.4f, 10, 350});
    Frames(20);
    // In order: the click after the reconnect, the work during the nine seconds, the click that
    // stops, and the step of 0.4. That step sends a stop again because the first was never
    // answered.
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizMining, u8(1)), Packet(WizMining, u8(2)),
                                        Packet(WizMining, u8(3)), Packet(WizMining, u8(3))));

    // Somebody else begins before their figure is there, and goes on until they come back without working.
    player->PlaceAt({100, 10, 100});
    auto appear = [&] {
        rig.Receive(WizUserInout, u8(1), u8(0), u16(900), Realm::PlayerRecord(Player(900)).View());
    };
    appear();
    rig.Receive(WizMining, u8(1), u16(1), u16(900));
    // The figure needs real time to appear, which frames alone do not give. After 3000 tries, at
    // least six seconds of sleep, the loop gives up and the assertion below fails.
    for (int left = 3000; left > 0 && !sync->FindPlayer(900); --left) {
        Frames(1);
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    ASSERT_TRUE(sync->FindPlayer(900));
    EXPECT_TRUE(Labourers::Here().mining.contains(900));
    // The same player enters once more with a record that shows no work, which must clear the
    // entry kept from before.
    appear();
    EXPECT_THAT(Labourers::Here().mining, IsEmpty());
}

TEST_F(QuestsTest, TheMapsDoorFollowsItsNpcAndOpensWhenThatDies) {
    Enter(30);
    SceneObject& door = SceneObject::Make("Door");
    auto& wall = door.Add<BoxCollider>();
    door.Add<ZoCswMapObject>();  // with event id 0
    NetworkTarget& npc = AddTarget(5, "Door");
    auto& gate = npc.Owner().Add<ZoCswGate>();
    gate.Apply(1, false);
    // The first state is applied at once: no frame has run and the door already hangs at its open
    // height of 8.
    EXPECT_EQ(door.Position().y, 8);
    gate.Apply(3, false);
    // The wall is there as soon as the gate shuts, while the door itself still needs frames to
    // come down to 0.
    EXPECT_TRUE(wall.Enabled());
    Frames(20);
    EXPECT_EQ(door.Position().y, 0);
    // A dead gate counts as open although its last state was 3.
    npc.Dead = true;
    Frames(20);
    EXPECT_FALSE(wall.Enabled());
    EXPECT_EQ(door.Position().y, 8);
}

TEST_F(QuestsTest, EachWorldHasItsOwnDoors) {
    const auto& own = SceneObject::Make("Door").Add<ZoCswMapObject>();
    {
        World::Scope second(Scenes::Create("World_Second").InWorld());
        const auto& other = SceneObject::Make("Door").Add<ZoCswMapObject>();
        // Both doors have event id 0. The scope decides which is found, and its end must bring the
        // first world's door back.
        EXPECT_EQ(ZoCswMapObject::TryGet(0), &other);
    }
    EXPECT_EQ(ZoCswMapObject::TryGet(0), &own);
}

/// Whether the camera and skills that are aimed at the ground meet a wall there.
static bool Walled(Vec3 from, Vec3 to) {
    // Asks for one layer, so colliders on other layers, such as those of characters, cannot make
    // this true.
    return Physics::Here().Blocked(from, to, {.layers = LayerBit(MapObjectLayer)});
}

TEST_F(QuestsTest, AShutGateIsAWall) {
    NetworkTarget& npc = AddTarget(5, "Gate");
    npc.Owner().SetPosition({100, 10, 100});
    auto& gate = npc.Owner().Add<ZoCswGate>();
    gate.Apply(3, false);
    EXPECT_TRUE(Walled({100, 11, 95}, {100, 11, 105}));
    gate.Apply(1, false);
    EXPECT_FALSE(Walled({100, 11, 95}, {100, 11, 105}));
}

TEST_F(QuestsTest, ABridgeFallsWhereAShutOneHasJustGone) {
    auto bridge = [](u8 state) -> SceneObject& {
        SceneObject& npc = SceneObject::Make("Bridge");
        npc.SetPosition({512, 10, 236});
        SceneObject& deck = SceneObject::Make("Plank", &SceneObject::Make("NpcModel", &npc));
        deck.SetLocalPosition({0, 0, 10});
        deck.SetLocalScale({6, 0.5f, 20});
        deck.Add<MeshRenderer>().mesh = Shapes::Cube();
        npc.Add<ZoTolvennBridge>().Apply(state);
        return npc;
    };
    bridge(0).Destroy();
    // Lets the destroyed bridge leave the scene before the next one is put in its place.
    Frames(1);
    SceneObject& falling = bridge(1);
    // The deck still stands upright, so a ray four units above the bridge's origin runs into it.
    // Once it has fallen, the ray passes over it.
    EXPECT_TRUE(Walled({512, 14, 230}, {512, 14, 250}));
    Frames(90);
    EXPECT_FALSE(Walled({512, 14, 230}, {512, 14, 250})) << "one aims across it";
    // The far end of the deck: its centre is at z 10 and half its length of 20 is another 10.
    // Unmoved, that point would be at (512, 10, 256); the fall must end 9 higher and 0.6 further
    // on.
    const Vec3 top = TransformPoint(falling.FindBelow("NpcModel")->ToWorld(), {0, 0, 20});
    EXPECT_LT(glm::distance(top, Vec3(512.05f, 19, 256.6f)), 0.01f);
    Frames(7, 1);
    // The shut bridge has been gone for seconds, so this open one has nothing to fall from and
    // must bear weight before a single frame has run.
    EXPECT_TRUE(bridge(1).FindBelow("BridgeDeck")->Get<Collider>()->Enabled());
}

}  // namespace ZoMobile
