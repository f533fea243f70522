/*
 * Checks how items and skills get their pictures and how small pictures are enlarged. Item icons
 * are cells cut from a shared sheet, with a sharp variant three times as large, while skills are
 * looked up in a catalogue first. Both keep what they have loaded in static state, so the fixture
 * has to clear it around each case. The sharpening is checked on its own with a picture made in
 * memory.
 */
#include "base/log.h"
#include "ui/widgets/icon_sharpen.h"
#include "ui/widgets/item_icons.h"
#include "ui/widgets/skill_icons.h"
#include "ui_rig.h"

namespace ZoMobile {

namespace {

// Forgets on both sides: before, so that nothing loaded earlier is reused, and after, so that the
// broken index of one case does not reach the next.
struct IconTest : UiTest {
    IconTest() { Forget(); }
    ~IconTest() override { Forget(); }
    static void Forget() {
        ZoItemIcons::Reset();
        ZoSkillIcons::Reset();
        ZoSkillCatalog::Reset();
    }
};

}  // namespace

TEST_F(IconTest, ItemsHaveACellOfTheirSheet) {
    auto sword = ZoItemIcons::Get(149111071), potion = ZoItemIcons::Get(389010000);
    ASSERT_TRUE(sword && potion);
    EXPECT_EQ(sword->Pixels().Size(), Vec2(45));
    // Pixels count from below, so the first cell of the top row begins at the height less 45.
    EXPECT_EQ(sword->Pixels().Min(), Vec2(0, sword->Picture()->Height() - 45));
    EXPECT_NE(sword->Pixels(), potion->Pixels());
    EXPECT_EQ(ZoItemIcons::GetSharp(149111071)->Picture()->Width(), 135);
    EXPECT_EQ(ZoItemIcons::Get(149111071), sword);

    Log::Capture log;
    EXPECT_FALSE(ZoItemIcons::Get(0));
    // 19 unknown items yield 12 lines: the complaints are capped, so that a lack of content does
    // not flood the log.
    for (std::uint32_t unknown = 1; unknown < 20; ++unknown)
        EXPECT_FALSE(ZoItemIcons::GetSharp(unknown * 1000));
    auto lines = log.Lines();
    EXPECT_EQ(std::count_if(lines.begin(), lines.end(),
                            [](const std::string& line) { return line.find("ICON_MISSING") != line.npos; }),
              12);
}

TEST_F(IconTest, CountsAreReadableOverAnyPicture) {
    Label& count = AddLabel(canvas, "Count", Place::Fill(), "12");
    // Styled twice on purpose. The second call has to change the outline that is there instead of
    // adding another.
    for (float scale : {1.0f, 1.5f}) StyleCount(count, scale);
    EXPECT_EQ(count.Style().size, 20);  // 19.5 goes to the even number
    EXPECT_EQ(count.Owner().GetAll<Outline>().size(), 1u);
}

TEST_F(IconTest, ABrokenIndexShowsNothing) {
    Files::TemporaryFolder folder;
    // Each row is broken in its own way: a cell below zero, one of 9999, none at all, and one that
    // is no number. The line ends are mixed as well. Items then have no icon, and nothing is
    // thrown.
    Files::Replace(folder.Path() / "UI/ItemIcons/itemicons_index.txt",
                   "9_0000_00_0\t0\t-1\r\n9_0001_00_0\t0\t9999\n9_0002_00_0\t0\n9_0003_00_0\t0\tx\n");
    AssetStore::Mount(folder.Path());
    for (std::uint32_t item : {149111000, 121101000, 111311000, 1111110000})
        EXPECT_FALSE(ZoItemIcons::Get(item)) << item;
}

TEST_F(IconTest, SkillsOfAClassLineShareTheirPictures) {
    auto icon = [](std::uint32_t skill) { return ZoSkillIcons::Get(*ZoSkillCatalog::TryGet(skill)); };
    EXPECT_EQ(icon(101505)->Width(), 256);
    EXPECT_EQ(icon(101505), icon(206505));
    EXPECT_NE(icon(101505), icon(102505));
    EXPECT_EQ(ZoSkillIcons::Get({.Id = 109999})->name, "ZoSkillIcons/skillicon_noimage_sharp");
}

TEST(IconSharpen, KeepsPlainColoursAndOpacity) {
    Bytes pixels;
    // The left two columns are opaque and the right two transparent, all in one colour, so only
    // the opacity may change across the edge.
    for (int i = 0; i < 16; ++i)
        pixels.insert(pixels.end(), {200, 100, 50, std::uint8_t(i % 4 < 2 ? 255 : 0)});
    auto small = Texture::Make(4, 4, pixels);
    // An area 1.5 wide does not lie on whole pixels and is refused, as is a missing picture.
    EXPECT_FALSE(ZoIconSharpen::Upscale(small, {0, 0, 1.5f, 4}, 3, 0.5f));
    EXPECT_FALSE(ZoIconSharpen::Upscale(nullptr, {0, 0, 4, 4}, 3, 0.5f));
    auto large = ZoIconSharpen::Upscale(small, {0, 0, 4, 4}, 3, 0.5f);
    ASSERT_EQ(large->Size(), Vec2(12));
    // Enlarged by 3, column 5 is the last one over the opaque half. It is softened by its
    // neighbour but stays more than half opaque.
    const Color left = large->Pixel(0, 6), right = large->Pixel(11, 6), edge = large->Pixel(5, 6);
    EXPECT_NEAR(left.r * 255, 200, 0.1f);
    EXPECT_NEAR(left.b * 255, 50, 0.1f);
    EXPECT_EQ(left.a, 1);
    EXPECT_EQ(right.a, 0);
    EXPECT_GT(edge.a, 0.5f);
    EXPECT_LT(edge.a, 1);
}

}  // namespace ZoMobile
