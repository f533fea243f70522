/*
 * Tests how performance settings are loaded, upgraded, mended, stored and announced. The record
 * lives as JSON text in Settings and is read when the settings are first used after
 * ResetStatics(), which lets Started() play a new start of the program with any stored text. The
 * fixture puts its own device in place, because the starting values depend on whether it is a
 * phone.
 */
#include <gtest/gtest.h>

#include "base/settings.h"
#include "engine/platform/device.h"
#include "quality/performance_settings.h"

using namespace ZoMobile;
using Quality = ZoPerformanceSettings;

namespace {

class QualitySettings : public testing::Test {
protected:
    QualitySettings() {
        Device::Use(&device);
        Settings::Reset();
        Quality::ResetStatics();
    }
    ~QualitySettings() override {
        // The device is a member and dies with the fixture, so it must be taken out of use first.
        Device::Use(nullptr);
        Settings::Reset();
        Quality::ResetStatics();
    }
    /// As if the program had been started with that record stored.
    const ZoPerformanceOptions& Started(std::string_view stored) {
        Settings::SetText("ZO.Performance.v1", stored);
        // The reset has to come between storing and reading; without it Current() could answer
        // with what was loaded earlier.
        Quality::ResetStatics();
        return Quality::Current();
    }
    Device device;
};

}  // namespace

// The first reading also writes: the record stored at the end equals the options just handed out.
TEST_F(QualitySettings, ANewPlayerOnAPhoneStartsLight) {
    device.phone = true;
    const ZoPerformanceOptions& options = Quality::Current();
    EXPECT_EQ(options.preset, ZoPerformancePreset::Custom);
    EXPECT_EQ(options.mapGroundHd, 1);
    EXPECT_EQ(options.mapWater, ZoDetail::High);
    EXPECT_EQ(options.renderHeight, 720);
    EXPECT_EQ(options.viewDistance, 100);
    EXPECT_EQ(options.fps, 60);
    EXPECT_EQ(ReadJson<ZoPerformanceOptions>(Settings::GetText("ZO.Performance.v1")), options);
}

// A record without version numbers counts as the oldest and ends at versions 6 and 3. Its mapDecor
// of 0 becomes High, its view distance stays and the unknown key does no harm.
TEST_F(QualitySettings, OldRecordsPassEveryUpgrade) {
    const ZoPerformanceOptions& desk = Started(R"({"viewDistance": 220, "mapDecor": 0, "future": 1})");
    EXPECT_EQ(desk.viewDistance, 220);
    EXPECT_EQ(desk.mapDecor, ZoDetail::High);
    EXPECT_EQ(desk.mapGroundHd, 2);
    EXPECT_EQ(desk.mapQualityVersion, 6);
    EXPECT_EQ(desk.renderPolicyVersion, 3);
    EXPECT_EQ(desk.preset, ZoPerformancePreset::Custom);

    // Decor that was switched off stays so.
    EXPECT_FALSE(Started(R"({"mapQualityVersion": 1, "mapDecor": 0})").mapShowDecor);

    device.phone = true;
    // The display must manage 120 for the stored rate to survive. The view distance of 400 does
    // not: on this phone the upgrade brings it down to 100.
    device.refreshRate = 120;
    const ZoPerformanceOptions& phone =
        Started(R"({"mapQualityVersion": 2, "nickFontSize": 20, "fps": 120, "viewDistance": 400})");
    EXPECT_EQ(phone.nickFontSize, 20);
    EXPECT_EQ(phone.fps, 120);
    EXPECT_EQ(phone.viewDistance, 100);
}

// A list is valid JSON but no record, and one field of the wrong type discards the whole text.
TEST_F(QualitySettings, BrokenRecordsStartAnew) {
    for (const char* stored : {"", "{", "[]", R"({"fps": "many"})"})
        EXPECT_EQ(Started(stored), Quality::StartDefaults()) << stored;
}

TEST_F(QualitySettings, OddValuesAreMended) {
    ZoPerformanceOptions options;
    // While quality is preserved the height is forced to 1080, as the end of this test shows, so
    // the height cases need this off.
    options.preserveVisualQuality = false;
    struct {
        int ZoPerformanceOptions::*field;
        int value, mended;
    } cases[] = {{&ZoPerformanceOptions::renderHeight, 300, 540},
                 {&ZoPerformanceOptions::renderHeight, 600, 600},
                 {&ZoPerformanceOptions::renderHeight, 2000, 1440},
                 {&ZoPerformanceOptions::maxCharacters, 3, 5},
                 {&ZoPerformanceOptions::maxCharacters, 0, 0},
                 {&ZoPerformanceOptions::maxCharacters, 250, 100},
                 {&ZoPerformanceOptions::nickFontSize, 0, 16},
                 {&ZoPerformanceOptions::clanFontSize, 40, 28},
                 {&ZoPerformanceOptions::hdFpsFloor, 7, 15},
                 {&ZoPerformanceOptions::fps, 61, 60},
                 {&ZoPerformanceOptions::fps, -1, -1}};
    for (const auto& c : cases) {
        // A fresh copy for each case keeps one odd value from affecting the next.
        ZoPerformanceOptions odd = options;
        odd.*c.field = c.value;
        Quality::Validate(odd);
        EXPECT_EQ(odd.*c.field, c.mended) << c.value;
    }
    options.preserveVisualQuality = true;
    options.renderHeight = 600;
    Quality::Validate(options);
    EXPECT_EQ(options.renderHeight, 1080);
}

// The listener looks into the store while it is being called, so storing must come before telling.
// Two presets and one change make three calls. Set() turns the balanced preset into a custom one,
// whose 77 and 40 then survive the full picture preset.
TEST_F(QualitySettings, ChangesAreStoredAndTold) {
    int told = 0;
    Quality::Changed.Subscribe([&] {
        ++told;
        EXPECT_NE(Settings::GetText("ZO.Performance.v1"), "");
    });
    Quality::ApplyPreset(ZoPerformancePreset::Balanced);
    ZoPerformanceOptions mine = Quality::Current();
    mine.viewDistance = 77;
    mine.maxCharacters = 40;
    Quality::Set(mine, true);
    EXPECT_EQ(Quality::Current().preset, ZoPerformancePreset::Custom);
    // Full picture quality keeps what else the player chose.
    Quality::ApplyPreset(ZoPerformancePreset::FullHd);
    EXPECT_EQ(Quality::Current().viewDistance, 77);
    EXPECT_EQ(Quality::Current().maxCharacters, 40);
    EXPECT_EQ(Quality::Current().renderHeight, 1080);
    EXPECT_EQ(told, 3);
}
