/*
 * Covers what surrounds a selected target: the buttons for players and monsters, the sum that
 * moves a panel out of the way, and the list of nearby monsters. Actions are replaced by recorders
 * that note whom they were asked about. The clearance test needs no HUD, as it works on plain
 * rectangles.
 */
#include "base/settings.h"
#include "control/targets/target_selector.h"
#include "hud/target/clearance.h"
#include "hud/target/target_bar.h"
#include "hud/target/target_list.h"
#include "hud_rig.h"
#include "ui/hud_place.h"

namespace ZoMobile {

TEST_F(HudTest, APlayerHasActionsAndAMonsterItsDrops) {
    std::vector<std::string> asked;
    for (std::string_view action :
         {HudAction::PartyWith, HudAction::Whisper, HudAction::PlayerMenu, HudAction::TargetDrops})
        HudActions::Set(action, [&asked, action](const HudSubject& whom) {
            asked.push_back(std::string(action) + " " + whom.name + " " + std::to_string(whom.id));
        });
    HudParts::Current<ZoTargetBar>();
    // What would stand there covers none of them.
    StandOnHud(
        AddImage(*canvas, "Panel", Place::At(Corner::Top, {0, -6}, {250, 90}), {.touch = true}).Rectangle(),
        HudPlace::GmButton);
    Select(&AddTarget(5, "Marisk").Owner());
    Frames(2);
    for (const char* button : {"Btn_Party", "Btn_Whisper", "Btn_View"}) Tap(Named(button));
    NetworkTarget& wolf = AddTarget(10005, "Kurt", true);
    // The drops are asked for by this number and not by the wolf's id, hence "Kurt 101" below.
    wolf.DropProtoId = 101;
    Select(&wolf.Owner());
    Frames(2);
    EXPECT_FALSE(Named("PlayerActions").Active());
    Tap(Named("Btn_Drops"));
    EXPECT_THAT(asked, ElementsAre("party with Marisk 5", "whisper Marisk 5", "player menu Marisk 5",
                                   "target drops Kurt 101"));
    HudActions::Set(HudAction::TargetDrops, [] {});
}

TEST(Clearance, APanelTakesTheShortestWayThatStaysOnTheScreen) {
    constexpr Rect Bar{400, 600, 200, 100}, Wide{0, 0, 1000, 720}, Narrow{0, 0, 700, 720};
    // The panel keeps a gap of 6. The bar ends at 600, so moving from 590 to 606 takes 16, the
    // shortest way.
    EXPECT_EQ(WayClearOf(Bar, {590, 620, 100, 50}, Wide), Vec2(16, 0));
    // Moved by 16 the panel would end at 706, beyond 700. The next shortest way lowers its top
    // from 670 to 594, which is 76.
    EXPECT_EQ(WayClearOf(Bar, {590, 620, 100, 50}, Narrow), Vec2(0, -76));
    // Going left and going down both take 56 here, and the way to the side wins.
    EXPECT_EQ(WayClearOf(Bar, {350, 600, 100, 50}, Wide), Vec2(-56, 0));
    // Touching edges do not count as covering, so there is nothing to move.
    EXPECT_EQ(WayClearOf(Bar, {600, 620, 100, 50}, Wide), std::nullopt);
}

TEST_F(HudTest, TheListHasTheSixNearestLivingMonsters) {
    Settings::Reset();
    auto& selector = player->Owner().Add<TargetSelector>();
    // The one at 3 is dead and is passed over. Of the eight others the six nearest remain, which
    // leaves out 50 and 51.
    for (int metres : {51, 50, 5, 30, 20, 10, 40, 45, 3}) {
        NetworkTarget& monster = AddTarget(u16(10000 + metres), std::to_string(metres), true);
        monster.Owner().SetPosition(player->Owner().Position() + Vec3(metres, 0, 0));
        // Only the two nearest are given life values; the others show a dash.
        if (metres <= 5) monster.SetHP(metres == 3 ? 0 : 7, 9);
    }
    hud->Owner().Add<NearbyTargetList>();
    Tap(*hud->Owner().Child("TargetListButton"));
    Frames(1);
    std::vector<std::string> rows;
    for (const Label* row : Named("NearbyTargetList").AllBelow<Label>()) rows.push_back(row->Text());
    EXPECT_THAT(rows, ElementsAre("5  7/9", "10  —", "20  —", "30  —", "40  —", "45  —"));
    EXPECT_EQ(Settings::GetInt("ZO.TargetList.Open"), 1);
    // The second row is the monster at 10, whose id is 10000 + 10.
    Tap(*Named("NearbyTargetList").Children()[1]);
    EXPECT_EQ(selector.CurrentNetworkTarget()->Id, 10010);
}

}  // namespace ZoMobile
