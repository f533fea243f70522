/*
 * Works the help window as a player would, by clicking its boxes, arrows, sliders and menu, and
 * compares what it shows with the options that result. The window owns none of these values: they
 * live in the performance settings and the music player, and the window has to follow them.
 * Quality protection is switched off at the start, as it would refuse several of the changes.
 */
#include "base/settings.h"
#include "control/walking/gyro_look.h"
#include "music/bgm_player.h"
#include "settings/help_window.h"
#include "settings/option_edits.h"
#include "tests/hud/hud_rig.h"

namespace ZoMobile {

struct HelpWindow : HudTest {
    using Options = ZoPerformanceOptions;
    HelpWindow() {
        // The stored settings go first and the copies in memory after them; the other way round,
        // old values could be read back. The window opens last and so starts from clean ones.
        Settings::Reset();
        ZoPerformanceSettings::ResetStatics();
        ZoCameraMotionSettings::ResetStatics();
        ChangeOptions([](Options& options) { options.preserveVisualQuality = false; });
        window = HudParts::Current<ZoSeedHelperWindow>();
        window->Open();
        Frames(1);
    }
    static const Options& Chosen() { return ZoPerformanceSettings::Current(); }
    void Click(const char* id, int times = 1) {
        while (times--) Named(id).Get<Button>()->Click();
    }
    // A box has no state to ask for; it counts as checked when its image wears the sprite of the
    // pressed look.
    bool Checked(const char* id) {
        return Named(id).Get<Image>()->GetSprite() ==
               std::get<ControlSprites>(Named(id).Get<Button>()->Look()).pressed;
    }
    Slider& SliderOf(const char* id) { return *Named(id).GetBelow<Slider>(Among::All); }

    Ref<ZoSeedHelperWindow> window;
};

TEST_F(HelpWindow, EachBoxFlipsItsOptionAndShowsIt) {
    const struct {
        const char* id;
        bool Options::*flag;
        bool inverted;
    } boxes[] = {
        {"btn_state_shadow", &Options::shadows}, {"btn_state_weaponeffect", &Options::hideItemGlow, true},
        {"btn_Lod_auto", &Options::enabled},     {"btn_Sha", &Options::mapReflections},
        {"btn_Trr", &Options::mapShowDecor},     {"btn_fxnpc_view", &Options::hideSkillFx, true}};
    for (const auto& box : boxes) {
        Options expected = Chosen();
        // The whole set of options is compared, so a box that changes a second option fails as
        // well.
        Flip(box.flag)(expected);
        Click(box.id);
        // Forgets the copy in memory, so what is read next must have been stored by the click.
        ZoPerformanceSettings::ResetStatics();
        EXPECT_EQ(Chosen(), expected) << box.id;
        Click("btn_option");
        // An inverted box stands for the opposite of its option: with hideItemGlow on, the box for
        // the glow is empty.
        EXPECT_EQ(Checked(box.id), Chosen().*box.flag != box.inverted) << box.id;
    }
    Click("btn_state_bgm");
    EXPECT_FALSE(ZoBgmPlayer::Enabled() || Checked("btn_state_bgm"));
    EXPECT_FALSE(Named("btn_tool_up").Get<Button>()->Usable());
}

TEST_F(HelpWindow, ArrowsStopAtTheirEndsAndProtectionHolds) {
    // More clicks than there are steps, so the row has to stop at its end instead of starting
    // over.
    Click("btn_right_resolution", 6);
    EXPECT_EQ(Text("str_output_resolution"), "1080p");
    Click("btn_left_resolution", 6);
    EXPECT_EQ(Text("str_output_resolution"), "Screen");
    Click("Btn_LOD_left", 3);
    EXPECT_EQ(Text("str_LOD"), "Low");
    Click("btn_clan_max");
    // Only the clan's size moves; the nick keeps its 16 and its middle box.
    EXPECT_EQ(std::pair(Chosen().nickFontSize, Chosen().clanFontSize), std::pair(16, 20));
    EXPECT_TRUE(Checked("btn_id_mid") && Checked("btn_clan_max") && !Checked("btn_clan_mid"));

    ChangeOptions(Flip(&Options::preserveVisualQuality));
    Click("Btn_LOD_left");
    // Under protection the row shows High although Low was chosen above, and the arrow cannot
    // lower it.
    EXPECT_EQ(Text("str_LOD"), "High");
    Click("btn_state_hdr");
    EXPECT_FALSE(Chosen().dynamicResolution);
}

TEST_F(HelpWindow, SlidersSnapStepAndKeepARateThatTheDisplayCanShow) {
    Tap(SliderOf("scroll_sight").Owner());
    EXPECT_NEAR(Chosen().viewDistance, 275, 5);
    // A value between two steps goes to the nearest: 203 becomes 200. The arrow then takes off 10.
    SliderOf("scroll_sight").Set(203);
    EXPECT_EQ(SliderOf("scroll_sight").Value(), 200);
    Tap(*Named("scroll_sight").Children()[0]);
    EXPECT_EQ(Chosen().viewDistance, 190);
    Tap(*Named("scroll_mouse_roate").Children()[1]);
    EXPECT_EQ(Text("text_speed"), "1.1");
    SliderOf("btn_state_effectsound_vol").Set(0.33f);
    EXPECT_EQ(ZoBgmPlayer::EffectsVolume(), 0.33f);

    SliderOf("scroll_frame").Set(35);
    EXPECT_EQ(Chosen().fps, 30);
    SliderOf("scroll_frame").Set(70);
    // On a phone 95 is cut to 60, and the handle must move back too, or it would show a rate that
    // is not in use.
    device.phone = true;
    SliderOf("scroll_frame").Set(95);
    EXPECT_EQ(Chosen().fps, 60);
    EXPECT_EQ(SliderOf("scroll_frame").Value(), 60);
}

TEST_F(HelpWindow, ItsPageStaysWhileTheMenuLeadsElsewhere) {
    // Static, so that the action needs no capture; set to 0 by hand, as it would keep its count if
    // the test ran twice.
    static int opened;
    opened = 0;
    HudActions::Set(HudAction::Performance, [] { ++opened; });
    Tap(Named("menu_3"));
    Tap(Named("menu_6"));
    EXPECT_EQ(opened, 1);
    EXPECT_FALSE(window->Visible());
    window->Open();
    // The window was hidden, not built anew, so it still shows the sound page.
    EXPECT_TRUE(Named("group_option_sound").Active() && !Named("group_option_grapic").Active());
    EXPECT_NE(Named("menu_3").Get<Image>()->Style().color, Named("menu_6").Get<Image>()->Style().color);
}

}  // namespace ZoMobile
