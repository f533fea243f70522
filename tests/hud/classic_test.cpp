/*
 * Tries three faces of the HUD on the shared rig: the layout taskbar, and, with the `Is1098`
 * switch on, the state bar and the bar that `TaskbarChoice` brings. The fixture swaps the
 * inventory and store actions for recorders that write into `ran`, so a tap is judged by what it
 * asked for. Each test builds its part through `HudParts::Current`, lets frames pass and then
 * reads labels, sizes and fill amounts by element name.
 */
#include "content/client_profile.h"
#include "hud/classic/layout_taskbar.h"
#include "hud/classic/taskbar_1098.h"
#include "hud/state/state_bar.h"
#include "hud/taskbar/taskbar_choice.h"
#include "hud_rig.h"
#include "tests/engine/draw/screen.h"

namespace ZoMobile {

struct ClassicTest : HudTest {
    ClassicTest() {
        AddImage(*canvas, "Docked", Place::At(Corner::Bottom, {0, 10}, Vec2(20)));
        for (std::string_view action : {HudAction::Inventory, HudAction::Store})
            HudActions::Set(action, [this, action] { ran.emplace_back(action); });
    }
    // The profile switch and the actions are global. An action left in place would write into
    // `ran` after the fixture is gone.
    ~ClassicTest() override {
        ZoClientProfile::Is1098 = false;
        for (std::string_view action : {HudAction::Inventory, HudAction::Store})
            HudActions::Set(action, [] {});
    }
    void Save(const std::string& name) {
        Graphics::Clear();
        for (Canvas* part : Canvas::InOrder()) Graphics::Draw(part->Drawing());
        screen.Save(name);
    }
    TestScreen screen{1280, 720};
    std::vector<std::string> ran;
};

TEST_F(ClassicTest, TheLayoutBarOpensWindowsTellsAndFadesTheHud) {
    HudParts::Current<LayoutTaskbar>();
    Frames(1);
    // 960 / 560 * 55 is about 94.29, so the docked image rises from 10 to about 104.29.
    EXPECT_NEAR(ZoTaskbar::ReservedHeight(), 960.0 / (100 + 460) * 55, 0.01);
    EXPECT_EQ(UiRect::Of(Named("Docked"))->Position().y, 10 + ZoTaskbar::ReservedHeight());
    rig->Self().OnSelfExpChanged(3, 8, 70);
    EXPECT_EQ(Text("str_exp"), "EXP:37.50%");
    Tap(Named("btn_06"));
    EXPECT_THAT(ran, ElementsAre("inventory"));
    ZoTaskbar::Notify("Merhaba");
    // The notice outlives two steps of 1 and is gone after the third.
    Frames(2, 1);
    EXPECT_EQ(Text("str_usernotice"), "Merhaba");
    Save("hud-layout-taskbar");
    Frames(1, 1);
    EXPECT_EQ(Text("str_usernotice"), "");
    // The alpha is read from the group of the whole canvas, so it is the HUD that fades and not
    // just the bar.
    for (int i = 0; i < 9; ++i) Named("Center").GetBelow<Button>()->Click();
    EXPECT_FLOAT_EQ(canvas->Owner().Get<UiGroup>()->Alpha(), 0.3f);
}

TEST_F(ClassicTest, TheOtherProfileShowsExperienceInItsStateBar) {
    ZoClientProfile::Is1098 = true;
    HudParts::Current<ZoStateBar>();
    rig->Self().OnSelfExpChanged(3, 8, 70);
    Frames(4, 0.5);
    EXPECT_EQ(Text("text_Nick"), rig->Self().SelfInfo().Name);
    EXPECT_EQ(Text("text_Level"), "Level : 70");
    EXPECT_EQ(Text("str_exp"), "37.50%");
    // 3 of 8 is 37.5 percent. The first bar shows the 37 whole percents as 0.37, and the second
    // shows the half percent left over as 0.5.
    EXPECT_FLOAT_EQ(Named("progress_exp").AllBelow<Image>().back()->Amount(), 0.37f);
    EXPECT_FLOAT_EQ(Named("progress_Sexp").AllBelow<Image>().back()->Amount(), 0.5f);
    EXPECT_EQ(ZoStateBar::ReporterRect(), UiRect::Of(Named("img_mail_normal")));
    EXPECT_EQ(ZoStateBar::FpsRect()->Owner().Parent(), &Named("img_mail_normal"));
    EXPECT_FLOAT_EQ(UiRect::Of(Named("ZoStateBar"))->Width(), 531.3f);
    Save("hud-classic-state");
}

TEST_F(ClassicTest, TheOtherProfileHasItsOwnBarAndMenu) {
    ZoClientProfile::Is1098 = true;
    HudParts::Current<TaskbarChoice>();
    UiRect& panel = AddElement(*canvas, "Panel", Place::TopLeft(0, 0, 300, 100));
    // Attaching twice must leave one child in the panel.
    for (int i = 0; i < 2; ++i) ZoHpMenu1098::Attach(panel, 1.65f);
    Frames(1);
    EXPECT_EQ(panel.Owner().Children().size(), 1u);
    EXPECT_NEAR(ZoTaskbar::ReservedHeight(), 62 * 1.6, 0.01);
    ZoTaskbar::Notify("Merhaba");
    EXPECT_EQ(Text("Notice"), "Merhaba");
    // These buttons run neither recorded action; each answers with a notice that replaces the one
    // before.
    for (auto [button, notice] : {std::pair{"btn_attack", "Mobilde bu işlem dokunmatik kontrollerle yapılır"},
                                  {"btn_map", "Harita penceresi 1098'de henüz yok"},
                                  {"btn_wof", "Şans çarkı mobilde henüz yok"}}) {
        Tap(Named(button));
        EXPECT_EQ(Text("Notice"), notice);
    }
    Tap(Named("btn_inventory"));
    Tap(Named("btn_pus"));
    EXPECT_THAT(ran, ElementsAre("inventory", "store"));
    Save("hud-classic-profile");
}

}  // namespace ZoMobile
