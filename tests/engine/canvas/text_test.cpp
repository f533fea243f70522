#include <gmock/gmock.h>

#include "base/text.h"
#include "engine/canvas/text/text_layout.h"

namespace ZoMobile {

using testing::ElementsAre;

static std::vector<std::string> Lines(std::string_view text, const TextLayout& layout) {
    std::vector<std::string> lines;
    for (const auto& line : layout.lines) lines.emplace_back(text.substr(line.first, line.end - line.first));
    return lines;
}

TEST(TextLayout, WrapsAtBlanksAndBreaksWhatIsTooLong) {
    std::string text = "one two three\n\nfour";
    float width = TextWidth("one two", {});
    TextLayout layout = LayOutText(text, {}, {width, 500});
    EXPECT_THAT(Lines(text, layout), ElementsAre("one two ", "three", "", "four"));
    EXPECT_EQ(layout.size.y, TextHeight(text, {}, width));
    EXPECT_FLOAT_EQ(layout.size.y, 4 * layout.lines[0].height);

    EXPECT_GT(LayOutText("Unbreakable", {}, {TextWidth("Unbr", {}), 500}).lines.size(), 2u);
    EXPECT_EQ(LayOutText(text, {.wrap = false}, {width, 500}).lines.size(), 3u);
}

TEST(TextLayout, LiesWhereItIsAligned) {
    TextStyle style{.size = 20, .align = Corner::TopLeft};
    auto left = LayOutText("ab", style, {200, 100}).lines[0];
    style.align = Corner::BottomRight;
    auto right = LayOutText("ab", style, {200, 100}).lines[0];
    EXPECT_EQ(left.left, 0);
    EXPECT_EQ(left.top, 0);
    EXPECT_FLOAT_EQ(right.left, 200 - right.width);
    EXPECT_FLOAT_EQ(right.top, 100 - right.height);
}

TEST(TextLayout, CutsWholeLinesAndKeepsTheFirst) {
    float line = TextHeight("a", {}, 0);
    TextStyle style{.cut = true};
    EXPECT_EQ(LayOutText("a\nb\nc", style, {100, line * 2.5f}).lines.size(), 2u);
    EXPECT_EQ(LayOutText("a\nb\nc", style, {100, line / 2}).lines.size(), 1u);
}

TEST(TextLayout, TakesTheLargestWholeSizeThatFits) {
    TextStyle style{.size = 40, .smallestSize = 8};
    Vec2 area{150, 30};
    float size = LayOutText("Some longer words", style, area).fontSize;
    EXPECT_EQ(size, std::floor(size));
    auto fits = [&](float at) {
        TextStyle fixed{.size = at};
        return TextHeight("Some longer words", fixed, area.x) <= area.y;
    };
    EXPECT_TRUE(fits(size));
    EXPECT_FALSE(fits(size + 1));
    EXPECT_EQ(LayOutText("Some longer words", style, {20, 5}).fontSize, 8);
    EXPECT_EQ(LayOutText("A", style, {500, 500}).fontSize, 40);
}

TEST(TextLayout, KeepsALongNameOnItsLine) {
    TextStyle style{.size = 20, .keepsWord = true};
    const float width = TextWidth("Kumandanmahmutpasa", style);
    auto lines = [&](const char* text, float share, float height) {
        return LayOutText(text, style, {share * width, height}).lines.size();
    };
    EXPECT_EQ(lines("Kumandanmahmutpasa", 0.7f, 24), 1u);
    EXPECT_EQ(lines("Kumandanmahmutpasa", 0.4f, 24), 3u) << "too small to read";
    EXPECT_EQ(lines("Kumandanmahmutpasa", 0.7f, 60), 2u) << "there is room";
    EXPECT_EQ(lines("Kumandan mahmutpasa", 0.7f, 24), 2u) << "words may part";
}

TEST(TextLayout, ReadsTagsOnlyWhereTheyAreOn) {
    std::string text = "a<color=#FF000080>b<b>c</b></color><i>d</i> <x> </b>";
    TextStyle tags{.wrap = false, .tags = true};
    TextLayout layout = LayOutText(text, tags, {500, 20});
    std::string shown;
    for (const auto& glyph : layout.glyphs) shown += text[glyph.source];
    EXPECT_EQ(shown, "abcd <x> </b>");
    EXPECT_FALSE(layout.glyphs[0].colored);
    EXPECT_EQ(layout.glyphs[2].color, Rgb(0xFF0000, 128 / 255.0f));
    EXPECT_NE(layout.glyphs[2].shape.face, layout.glyphs[1].shape.face);
    EXPECT_EQ(LayOutText(text, {}, {0, 20}).glyphs.size(), text.size());
    // A line begins at its first character in the source text, tags included.
    EXPECT_EQ(LayOutText("<b>a</b>\n<b>b</b>", tags, {500, 90}).lines[1].first, 12u);
}

TEST(TextLayout, FindsCaretsAndTheirPlaces) {
    std::string text = "ağa bb";
    TextLayout layout = LayOutText(text, {.align = Corner::TopLeft}, {TextWidth("ağa", {}), 100});
    ASSERT_EQ(layout.lines.size(), 2u);
    for (std::size_t at : {0u, 1u, 3u, 5u, 6u, 7u}) {
        auto caret = layout.CaretAt(at);
        EXPECT_EQ(layout.SourceAt({caret.x, layout.lines[caret.line].top + 1}), at) << at;
    }
}

TEST(Font, HasEverySignThatTheGameShows) {
    Ref<Font> font = Font::Default();
    for (char32_t sign : ToCodePoints("ğışİöüçĞŞÖÜÇ●·•…–—−×‹›←↑→↓▲▼“”±≥※↻⌕"))
        for (bool bold : {false, true})
            EXPECT_NE(font->Find(sign, bold, false).index, 0u) << std::uint32_t(sign);
    EXPECT_THROW(Font::Read("broken", Bytes(100)), DataError);
}

}  // namespace ZoMobile
