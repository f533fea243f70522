/*
 * Taps through the panel of visual sizes and checks that its rows show what the settings behind
 * them hold.
 */
#include "base/settings.h"
#include "control/walking/gyro_look.h"
#include "quality/visual_sizes.h"
#include "settings/visual_size_window.h"
#include "tests/hud/hud_rig.h"

namespace ZoMobile {

struct SettingsPanel : HudTest {
    SettingsPanel() {
        // Everything is reset before the panel opens, and the frame afterwards lets it fill its
        // rows.
        Settings::Reset();
        ZoVisualSizeSettings::ResetStatics();
        ZoCameraMotionSettings::ResetStatics();
        ZoVisualSizeWindow::Toggle();
        Frames(1);
    }
    std::string Step(const char* row, const char* button) {
        Tap(*Named(row).Child(button));
        return Value(row);
    }
    std::string Value(const char* row) { return Named(row).FindBelow("Value")->Get<Label>()->Text(); }
};

TEST_F(SettingsPanel, ItShowsWhatTheOwnersOfTheValuesHave) {
    EXPECT_EQ(Step("Klan kolluk yeri", "Button_+"), "El");
    EXPECT_EQ(Step("Klan kolluk yeri", "Button_+"), "Üst kol");
    // Changed behind the panel's back: two steps of 5% down, and the row shows 90% without being
    // tapped.
    ZoVisualSizeSettings::Nudge(VisualSize::Character, -2);
    EXPECT_EQ(Value("Karakter boyutu"), "90%");
    Tap(Named("Button_Varsayılan"));
    // The reset covers sizes and places together; both values are joined into one text here.
    EXPECT_EQ(Value("Karakter boyutu") + Value("Klan kolluk yeri"), "100%Ön kol");
    Tap(*Named("General").Child("Button_Aç / Kapat"));
    EXPECT_EQ(Settings::GetInt("ZO.AutoLoot"), 1);
}

// Without a sensor only the switch is disabled. The sensitivities can still be set, each on its
// own: the vertical one goes to 0.9 while the horizontal one stays at 1.0.
TEST_F(SettingsPanel, ItsPageStaysAndWorksWithoutASensor) {
    Tap(Named("Button_Kamera / Jiroskop"));
    ZoVisualSizeWindow::Toggle();
    EXPECT_FALSE(Named("ZoVisualSizeWindow").Active());
    ZoVisualSizeWindow::Toggle();
    EXPECT_EQ(Value("Motion"), "Bu cihazda sensör desteklenmiyor");
    EXPECT_FALSE(Named("Motion").Child("Button_Aç / Kapat")->Get<Button>()->Usable());
    EXPECT_EQ(Step("Dikey hassasiyet", "Button_−"), "0.9×");
    EXPECT_EQ(Value("Yatay hassasiyet"), "1.0×");
}

}  // namespace ZoMobile
