/*
 * Gives `HUDController` the bars, frame and buttons of a scene and checks how it drives them.
 * Vitals reach the life bar, the selector's target fills the target frame, and the skill wheel
 * takes the place of the scene's buttons. The fixture assigns the parts before it lets the first
 * frame pass.
 */
#include "control/targets/target_selector.h"
#include "hud/hud.h"
#include "tests/hud/hud_rig.h"

namespace ZoMobile {

/// A HUD with the bars and buttons that a scene may bring.
struct SceneHud : HudTest {
    SceneHud() {
        selector = &player->Owner().Add<TargetSelector>();
        root = &AddElement(*canvas, "SceneHud", Place::Fill()).Owner().Add<HUDController>();
        root->hpFill = &AddImage(*root, "HP", Place::Fill());
        root->targetFrameRoot = &AddElement(*root, "Frame", Place::Fill()).Owner();
        root->targetHpFill = &AddImage(*root->targetFrameRoot, "TargetHP", Place::Fill());
        root->attackButton = &AddButton(*root, "Attack", Place::Fill(), {}, [] {});
        root->skillButton = &AddButton(*root, "Skill", Place::Fill(), {}, [] {});
        AddLabel(*root, "PlayerNameLabel", Place::Fill(), "");
        Frames(1);
    }
    Ref<HUDController> root;
    Ref<TargetSelector> selector;
};

TEST_F(SceneHud, BarsAndNameFollowTheCharacter) {
    // No frame passes before the checks, so the bar and its text must follow the change at once.
    stats->SetServerVitals(250, 1000, 0, 0);
    EXPECT_EQ(root->hpFill->Amount(), 0.25f);
    EXPECT_EQ(Text("HPValue"), "HP 250/1000");
    root->SetPlayerIdentity("Selvora", "Dawn", "Warrior", true);
    EXPECT_EQ(Text("PlayerNameLabel"), "Selvora  Clan: Dawn  Warrior  [ONLINE]");
    // With an empty clan name the whole "Clan:" part is left out.
    root->SetPlayerIdentity("Selvora", "", "Warrior", false);
    EXPECT_EQ(Text("PlayerNameLabel"), "Selvora  Warrior  [LOCAL]");
}

TEST_F(SceneHud, TheFrameShowsATargetWhileItLives) {
    EXPECT_FALSE(root->targetFrameRoot->Active());
    NetworkTarget& wolf = AddTarget(10, "Wolf", true);
    selector->SetTarget(&wolf);
    wolf.SetHP(30, 60);
    Frames(1);
    EXPECT_TRUE(root->targetFrameRoot->Active());
    EXPECT_EQ(root->targetHpFill->Amount(), 0.5f);
    // The wolf is still selected, but with no life left its frame is hidden on the next frame.
    wolf.SetHP(0, 60);
    Frames(1);
    EXPECT_FALSE(root->targetFrameRoot->Active());
}

TEST_F(HudTest, TheScenesButtonsLieInFrontOfTheDragArea) {
    UiRect& place = AddElement(*canvas, "SceneHud", Place::Fill());
    int taps = 0;
    // Only a tap that gets through to the button is counted; a drag area lying in front would take
    // it and leave 0.
    AddButton(place, "Attack", Place::At(Corner::Right, {-50, 0}, {90, 90}), {}, [&taps] { ++taps; });
    place.Owner().Add<HUDController>();
    Frames(1);
    Tap(Named("Attack"));
    EXPECT_EQ(taps, 1);
}

TEST_F(SceneHud, ButtonsComeBackAsTheSceneHadThem) {
    // The scene had switched this button off. The wheel hides both, and when it goes only the
    // attack button may return.
    root->skillButton->Owner().SetActive(false);
    root->SetMobileSkillWheelActive(true);
    EXPECT_FALSE(root->attackButton->Owner().Active());
    root->SetMobileSkillWheelActive(false);
    EXPECT_TRUE(root->attackButton->Owner().Active());
    EXPECT_FALSE(root->skillButton->Owner().Active());
}

}  // namespace ZoMobile
