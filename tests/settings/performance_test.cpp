/*
 * Taps the rows of the performance window and checks the options they change, the words they show
 * and what is stored. A tap goes from the row to the settings, and the row is read again
 * afterwards, so each text compared has made the whole round. Rows can refuse a tap, because of
 * quality protection or because the device cannot do it. What is shown also depends on the
 * surroundings: some rows exist only in a world, and the ground rows tell the level in use next to
 * the one chosen.
 */
#include "base/settings.h"
#include "quality/automatic/hd_auto.h"
#include "quality/performance_manager.h"
#include "settings/option_edits.h"
#include "settings/performance_window.h"
#include "tests/hud/hud_rig.h"

namespace ZoMobile {

struct PerformanceWindow : HudTest {
    using Options = ZoPerformanceOptions;
    PerformanceWindow() {
        Settings::Reset();
        ZoPerformanceSettings::ResetStatics();
        ZoHdAuto::ResetStatics();
        // The known starting point of each test. This preset has quality protection on, which the
        // test of the refusals relies on.
        ZoPerformanceSettings::ApplyPreset(ZoPerformancePreset::FullHd);
    }
    void Open() {
        ZoPerformanceWindow::Open();
        Frames(1);
    }
    // The window counts as being in a world only with a main camera there, so it is made first and
    // given two frames before the window opens.
    void OpenInAWorld() {
        auto& camera = SceneObject::Make("Camera");
        camera.SetTag("MainCamera");
        camera.Add<Camera>();
        Frames(2, 2);
        Open();
    }
    static const Options& Chosen() { return ZoPerformanceSettings::Current(); }
    std::string Value(const char* row) { return Named(row).Child("Value")->GetBelow<Label>()->Text(); }
    /// What it shows after each tap.
    std::string Taps(const char* row, int count = 1, const char* button = "Value") {
        std::string shown;
        while (count--) {
            Named(row).Child(button)->Get<Button>()->Click();
            // Joins the texts with a bar and leaves it out after the last, as count has already
            // been lowered: three taps give a|b|c.
            shown += Value(row) + (count ? "|" : "");
        }
        return shown;
    }
};

// Pairs the label of each row with the name of its option in the stored text. A row that is wired
// to another option leaves its own unchanged and fails under its label.
TEST_F(PerformanceWindow, EveryRowChangesItsOwnOptionAndIsRemembered) {
    OpenInAWorld();
    // Switches protection off before the starting options are copied; with it on, several rows
    // below would refuse and seem broken.
    Taps("Görsel kaliteyi koru");
    const Options start = Chosen();
    const std::pair<const char*, const char*> rows[] = {{"Optimizasyon", "enabled"},
                                                        {"Akıcılık önceliği", "smoothMode"},
                                                        {"Yaratık ayrıntısı", "characterDetail"},
                                                        {"Animasyon LOD", "animationLod"},
                                                        {"Uzak efektler", "distantEffects"},
                                                        {"Parçacık kalitesi", "particles"},
                                                        {"Gölgeler", "shadows"},
                                                        {"Çevre ayrıntısı", "environment"},
                                                        {"FPS sınırı", "fps"},
                                                        {"Efekt havuzu", "effectPooling"},
                                                        {"Uyarlanabilir 3D çözünürlük", "dynamicResolution"},
                                                        {"Skill FX", "hideSkillFx"},
                                                        {"Item parlaması", "hideItemGlow"},
                                                        {"3D çözünürlük sınırı", "renderHeight"},
                                                        {"Tüm harita objeleri", "mapShowProps"},
                                                        {"Obje HD kalitesi", "mapObjectHd"},
                                                        {"Ağaçlar / yaprak", "mapShowTrees"},
                                                        {"Yapılar (bina/çadır/duvar)", "mapShowBuildings"},
                                                        {"Dekor (çit / ağ / süs)", "mapShowDecor"},
                                                        {"Harita suyu", "mapWater"},
                                                        {"Harita yansımaları", "mapReflections"},
                                                        {"Ekrandaki oyuncu sayısı", "maxCharacters"},
                                                        {"Parlama (Blur)", "screenBloom"},
                                                        {"Kenar yumuşatma (MSAA)", "msaaOff"},
                                                        {"Mob efektleri", "hideMobFx"},
                                                        {"HD harita", "mapGroundHd"},
                                                        {"Çim", "mapGrass"},
                                                        {"HD FPS koruması", "hdFpsFloor"},
                                                        {"Bölge atmosferi", "zoneAtmosphere"},
                                                        {"Hızlı zemin (deneme)", "groundFast"}};
    for (const auto& [row, field] : rows) {
        // Back to the same start for each row, or one row could undo or block what another has
        // done.
        ZoPerformanceSettings::Set(start, true);
        Taps(row);
        // Read from the stored text and not from the options in memory, so the change must also
        // have been saved.
        const JsonValue stored = ParseJson(Settings::GetText("ZO.Performance.v1")), before = ToJson(start);
        EXPECT_NE(ToJsonText(stored[field]), ToJsonText(before[field])) << row;
    }
}

TEST_F(PerformanceWindow, RowsStepThroughTheirValues) {
    Open();
    // Four taps go once round all profiles and end at the first, Full HD.
    EXPECT_EQ(Taps("Genel profil", 4), "Performans|Dengeli|Kalite|Full HD");
    EXPECT_EQ(Taps("Skill FX"), "Kapalı");
    // A single option changed by hand turns the profile into a custom one; the next tap on the
    // profile leads back to Full HD.
    EXPECT_EQ(Value("Genel profil"), "Özel");
    EXPECT_EQ(Taps("Genel profil"), "Full HD");
    // Values between or near the ends of the steps: 165 moves up to 240, then to unlimited, then
    // round to 30, and 7 players become 10. The font size does not go round but stops at 28.
    ChangeOptions(
        [](Options& options) { options.fps = 165, options.maxCharacters = 7, options.nickFontSize = 26; });
    EXPECT_EQ(Taps("FPS sınırı", 3), "240|Sınırsız|30");
    EXPECT_EQ(Taps("Ekrandaki oyuncu sayısı", 2), "10 en yakın|15 en yakın");
    EXPECT_EQ(Taps("Nick yazı boyutu", 2, "More"), "28|28");
    EXPECT_EQ(Taps("Nick yazı boyutu", 1, "Less"), "26");
    // A row that the device cannot support answers with a message in place of a value.
    EXPECT_EQ(Taps("Home tuşunda küçük pencere"), "Bu cihazda desteklenmiyor");
    // The label rounds to whole metres.
    Named("Distance").Get<Slider>()->Set(222.4f);
    EXPECT_EQ(Text("Distance text"), "Görüş mesafesi: 222 m");
    // From here on the limit of a phone holds: two taps show 60 both times, with no way to the
    // higher rates above.
    device.phone = true;
    EXPECT_EQ(Taps("FPS sınırı", 2), "60|60");
}

// All six rows are tapped first and the options compared as a whole, so a refused tap may not
// change anything on the side either. Putting smoothness first then switches protection off and
// leaves optimisation on, and the resolution row moves again.
TEST_F(PerformanceWindow, ProtectedRowsRefuseUntilSmoothnessComesFirst) {
    OpenInAWorld();
    const Options before = Chosen();
    // Without protection the taps below would all be allowed, so there is no point in going on.
    ASSERT_TRUE(before.preserveVisualQuality);
    for (const char* row : {"Yaratık ayrıntısı", "Uzak efektler", "Parçacık kalitesi", "Çevre ayrıntısı",
                            "Uyarlanabilir 3D çözünürlük", "3D çözünürlük sınırı"})
        Taps(row);
    EXPECT_EQ(Chosen(), before);
    Taps("Optimizasyon");
    Taps("Akıcılık önceliği");
    EXPECT_EQ(Value("Optimizasyon") + Value("Görsel kaliteyi koru"), "AçıkKapalı");
    EXPECT_EQ(Taps("3D çözünürlük sınırı", 2), "Ekran çözünürlüğü|540p (3D)");
}

TEST_F(PerformanceWindow, GroundRowsTellWhatTheLadderShowsNow) {
    Open();
    ChangeOptions(
        [](Options& o) { o.mapGroundHd = 2, o.mapGrass = 3, o.hdFpsFloor = 30, o.groundFast = true; });
    // Frames of 0.1 seconds are 10 a second, well under the floor of 30, so the quality is taken
    // down step by step until the HD ground is gone. The 300 seconds only keep the loop from
    // running for ever if it is not.
    for (float now = 0; now < 300 && ZoHdAuto::Hd(Chosen()) > 0; now += 0.1f) {
        Frames(1, 0.1);
        ZoHdAuto::Tick(Chosen(), Clock::UnscaledTime(), true);
    }
    // The choice stays in front and the level in use follows it, so the player sees that his
    // setting has not been lost.
    EXPECT_EQ(Value("HD harita"), "Yüksek → şu an Klasik");
    EXPECT_EQ(Value("Çim"), "Sık → şu an Yok");
    EXPECT_EQ(Value("Hızlı zemin (deneme)"), "Açık");
    // With the floor at 0 nothing holds the HD ground down any more, and the fast ground has to
    // wait as long as that is on.
    ChangeOptions([](Options& o) { o.hdFpsFloor = 0; });
    EXPECT_EQ(Value("Hızlı zemin (deneme)"), "HD açıkken beklemede");
}

TEST_F(PerformanceWindow, OutsideAWorldItSaysSoAndIsBuiltOnce) {
    // The rig's own manager is taken away, which leaves the window with nobody to carry out its
    // settings.
    ZoPerformanceManager::Instance()->Destroy();
    Open();
    const std::size_t elements = canvas->Owner().Children().size();
    Tap(Named("Close"));
    EXPECT_FALSE(Named("ZoPerformanceWindow").Active());
    Open();
    // Closing only hides the window. A second one built on top of the first would raise this
    // number.
    EXPECT_EQ(canvas->Owner().Children().size(), elements);
    EXPECT_EQ(Text("Status"), "Performans yönetimi oyun haritasında etkinleşir.");
    // Left out altogether outside a world, not just disabled.
    EXPECT_FALSE(canvas->Owner().FindBelow("Uyarlanabilir 3D çözünürlük"));
    // The window hangs on the canvas but belongs to the HUD, and has to go when the HUD does.
    hud->Owner().Destroy();
    EXPECT_FALSE(canvas->Owner().FindBelow("ZoPerformanceWindow"));
}

}  // namespace ZoMobile
