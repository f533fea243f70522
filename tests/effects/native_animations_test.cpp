/*
 * Writes small motion tables and empty, named clips into a test folder, then asks the static
 * catalog for times and clips. Times come from frame numbers and the row's rate; clips are found
 * by a related name or by race and motion number. The catalog is reset before and after each test,
 * so that nothing read from one table reaches the next test.
 */
#include "effects/skills/native_animations.h"

#include <gtest/gtest.h>

#include "tests/catalogs/content_for_tests.h"

namespace ZoMobile {
namespace {

using Catalog = ZoNative2383AnimationCatalog;

/// Motions of race 12, and clips that do nothing but have names.
class NativeAnimations : public testing::Test {
protected:
    NativeAnimations() {
        Catalog::Reset();
        // The text of a clip file becomes the clip's name, and Clip writes the name there, so
        // Found can tell which file was chosen.
        AssetStore::Register<AnimationClip>({".anim"}, [](const AssetFile& file) {
            std::string name(AsText(file.bytes));
            return [name] { return MakeAsset<AnimationClip>(name, std::vector<ClipTrack>{}); };
        });
    }
    ~NativeAnimations() override { Catalog::Reset(); }

    void Table(const std::string& rows) { content.Write("UI/ZO/animation_2383.txt", rows); }
    void Clip(const std::string& folder, const std::string& name) {
        content.Write(folder + "/" + name + ".anim", name);
    }
    // After the name, rest holds the first frame, the last frame, the frames per second, one more
    // value and the frame of the strike.
    static std::string Motion(int id, const std::string& rest) {
        return "upc_aurenth_rm\t" + std::to_string(id) + "\t" + rest + "\t0\r\n";
    }
    static std::string Found(int id) {
        auto clip = Catalog::Resolve(12, id);
        return clip ? clip->Name() : "";
    }
    ContentForTests content;
};

TEST_F(NativeAnimations, TellWhenThingsHappen) {
    // Motion 1 lasts (40 - 10) / 30 = 1 s and strikes at (25 - 10) / 30 = 0.5 s. Motion 2 has an
    // unreadable rate, which keeps the row but makes its times 0. The row for 3 is one column
    // short and is dropped.
    Table(Motion(1, "attack\t10\t40\t30\t0.2\t25") + Motion(2, "still\t10\t40\tx\t0\t5") +
          "upc_aurenth_rm\t3\tshort\t0\t1\t1\t0\t0\n" + "upc_aurenth_rm\tx\tattack\t0\t1\t1\t0\t0\t0\n");
    ASSERT_TRUE(Catalog::TryGet(12, 1));
    EXPECT_FLOAT_EQ(Catalog::TryGet(12, 1)->Duration(), 1);
    EXPECT_FLOAT_EQ(Catalog::TryGet(12, 1)->StrikeTime(), 0.5f);
    EXPECT_EQ(Catalog::TryGet(12, 2)->Duration(), 0);
    EXPECT_EQ(Catalog::TryGet(12, 2)->StrikeTime(), 0);
    EXPECT_FALSE(Catalog::TryGet(12, 3));
    EXPECT_FALSE(Catalog::TryGet(13, 1));
}

TEST_F(NativeAnimations, AShotLiesInsideItsDrawOrAfterIt) {
    Table(Motion(26, "draw\t0\t30\t30\t0\t0") + Motion(27, "inside\t10\t40\t30\t0\t24") +
          Motion(28, "after\t30\t40\t30\t0\t35") + Motion(29, "at once\t0\t20\t30\t0\t1"));
    // Release is counted from the start of the draw: 24 / 30 = 0.8 s. Motion 27 strikes before the
    // draw ends at frame 30, motion 28 after it at 35. Motion 29 strikes at frame 1 and yields no
    // release, like the unknown motion 99.
    auto inside = Catalog::TryGetShotRelease(12, 26, 27), after = Catalog::TryGetShotRelease(12, 26, 28);
    ASSERT_TRUE(inside && after);
    EXPECT_TRUE(inside->insideDraw);
    EXPECT_FLOAT_EQ(inside->seconds, 0.8f);
    EXPECT_FALSE(after->insideDraw);
    EXPECT_FALSE(Catalog::TryGetShotRelease(12, 26, 29));
    EXPECT_FALSE(Catalog::TryGetShotRelease(12, 26, 99));
}

TEST_F(NativeAnimations, TheBestNameWins) {
    Table(Motion(1, "attack_sword0_B\t0\t1\t1\t0\t0") + Motion(2, "magic2_7\t0\t1\t1\t0\t0") +
          Motion(3, "Shoot_Arrow_B\t0\t1\t1\t0\t0") + Motion(4, "Shoot_Arrow_A\t0\t1\t1\t0\t0") +
          Motion(5, "dance\t0\t1\t1\t0\t0") + Motion(6, "attack_axe\t0\t1\t1\t0\t0"));
    // Both sword1 clips could serve motion 1; the shared ending B decides.
    for (const char* name :
         {"attack_Bow1_A", "attack_Bow0_B", "attack_sword1_A", "attack_sword1_B", "magic_heal_0"})
        Clip("ZoSkillAnimations", name);
    // Motions 4 and 6 each have a clip of their own race, but only 6, which no shared clip fits,
    // takes it.
    Clip("ZO2383Motions/motion_12", "x_ZO2383_12_6");
    Clip("ZO2383Motions/motion_12", "x_ZO2383_12_4");
    EXPECT_EQ(Found(1), "attack_sword1_B");
    EXPECT_EQ(Found(2), "magic_heal_0");
    EXPECT_EQ(Found(3), "attack_Bow0_B");
    EXPECT_EQ(Found(4), "attack_Bow1_A");  // never the race's own clip
    EXPECT_EQ(Found(5), "");
    EXPECT_EQ(Found(6), "x_ZO2383_12_6");
    EXPECT_EQ(Found(7), "");
}

}  // namespace
}  // namespace ZoMobile
