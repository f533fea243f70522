/*
 * Checks how text becomes lines and glyphs: wrapping, aligning, cutting, shrinking to fit, tags
 * and carets. Each test calls the layout with a style and an area and looks at the result; no
 * canvas is involved. Areas are mostly computed from measured widths and heights, so the tests do
 * not depend on the exact measures of the font. Lines, glyphs and carets refer to the source text
 * by byte offsets, which is how the results are traced back to letters.
 */
#include <gmock/gmock.h>

#include "base/text.h"
#include "engine/canvas/text/text_layout.h"

namespace ZoMobile {

using testing::ElementsAre;

// Cuts the source text into the laid out lines, from the first byte up to but without the end.
static std::vector<std::string> Lines(std::string_view text, const TextLayout& layout) {
    std::vector<std::string> lines;
    for (const auto& line : layout.lines) lines.emplace_back(text.substr(line.first, line.end - line.first));
    return lines;
}

TEST(TextLayout, WrapsAtBlanksAndBreaksWhatIsTooLong) {
    std::string text = "one two three\n\nfour";
    float width = TextWidth("one two", {});
    TextLayout layout = LayOutText(text, {}, {width, 500});
    // The blank at which a line wraps stays with that line, though it no longer fits the width.
    // The empty line between the two breaks counts as a line of its own.
    EXPECT_THAT(Lines(text, layout), ElementsAre("one two ", "three", "", "four"));
    EXPECT_EQ(layout.size.y, TextHeight(text, {}, width));
    EXPECT_FLOAT_EQ(layout.size.y, 4 * layout.lines[0].height);

    // A word without blanks is broken inside, as only about four of its letters fit in a line.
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
    // Left and top are measured from the upper left corner of the area, so the last line at the
    // bottom right starts at the area's size less its own.
    EXPECT_FLOAT_EQ(right.left, 200 - right.width);
    EXPECT_FLOAT_EQ(right.top, 100 - right.height);
}

TEST(TextLayout, CutsWholeLinesAndKeepsTheFirst) {
    float line = TextHeight("a", {}, 0);
    TextStyle style{.cut = true};
    EXPECT_EQ(LayOutText("a\nb\nc", style, {100, line * 2.5f}).lines.size(), 2u);
    // Even when half a line is all the space there is, the first line is kept.
    EXPECT_EQ(LayOutText("a\nb\nc", style, {100, line / 2}).lines.size(), 1u);
}

TEST(TextLayout, TakesTheLargestWholeSizeThatFits) {
    TextStyle style{.size = 40, .smallestSize = 8};
    Vec2 area{150, 30};
    float size = LayOutText("Some longer words", style, area).fontSize;
    EXPECT_EQ(size, std::floor(size));
    // The result must fit while one size more does not, which together prove that it is the
    // largest.
    auto fits = [&](float at) {
        TextStyle fixed{.size = at};
        return TextHeight("Some longer words", fixed, area.x) <= area.y;
    };
    EXPECT_TRUE(fits(size));
    EXPECT_FALSE(fits(size + 1));
    // When even the smallest size does not fit, it is used all the same. With plenty of room the
    // size asked for is the upper limit.
    EXPECT_EQ(LayOutText("Some longer words", style, {20, 5}).fontSize, 8);
    EXPECT_EQ(LayOutText("A", style, {500, 500}).fontSize, 40);
}

TEST(TextLayout, GetsSmallerInItsPlaceAndThenEndsWithDots) {
    const std::string name = "Kumandan Mahmutpasa";
    TextStyle style{.size = 20, .fits = true};
    // Width and height of the name on one line at full size; the areas below are multiples of
    // these.
    const float width = TextWidth(name, style), line = TextHeight(name, style, 0);
    struct Case {
        std::string text;
        float share;  ///< of the name's width
        float lines;  ///< that its place is high
        bool wrap;
        std::string shown;
        float smallest, largest;  ///< shares of its size
    };
    const std::string number = "1.234.567.890.123.456";
    // A text first wraps if its place is high enough, then shrinks to no less than 0.6 of its
    // size, and then ends with dots. Amounts at the end, such as 13/20, stay behind the dots. A
    // number is never cut and shrinks further instead. A place without height sets no limit, and a
    // text with its own line break keeps its size.
    for (const Case& c : std::initializer_list<Case>{
             {name, 1.01f, 0.5f, true, name, 1, 1},
             {name, 0.7f, 1.2f, true, name, 0.6f, 0.7f},
             {name, 0.7f, 1.2f, false, name, 0.6f, 0.7f},
             {name, 0.6f, 2.1f, true, name, 1, 1},
             {name, 0.6f, 0, true, name, 1, 1},
             {name, 0, 0, true, name, 1, 1},
             {name, 0.4f, 1.1f, true, "Kumandan M.*…", 0.6f, 0.6f},
             {name + ' ' + name, 0.5f, 1.1f, true, "Kumandan M.*…", 0.6f, 0.6f},
             {name + " : 13/20", 0.5f, 1, true, "Kum.*… : 13/20", 0.6f, 0.6f},
             {name + " x2 alındı", 0.5f, 1, false, "Kum.*… x2 alındı", 0.6f, 0.6f},
             {"Kumandanmahmutpasakumandan", 0.5f, 3.1f, true, "Kumandanmahmutpasakumandan", 0.8f, 1},
             {number, 0.4f, 3, true, number, 0.1f, 0.5f},
             {name + '\n' + name, 0.4f, 1, true, name + '\n' + name, 1, 1}}) {
        style.wrap = c.wrap;
        const TextLayout layout = LayOutText(c.text, style, {c.share * width, c.lines * line});
        SCOPED_TRACE(c.text + " in " + std::to_string(c.share));
        std::string shown;
        // Puts the shown text together again from the glyphs. The dots are known by their shape,
        // as the source text does not hold them. Other letters are read at their source offset,
        // with two bytes when the first has its top bit set, as ı has.
        for (const auto& glyph : layout.glyphs)
            shown += glyph.shape.index == Font::Default()->Find(U'…', false, false).index
                         ? "…"
                         : c.text.substr(glyph.source, c.text[glyph.source] & 0x80 ? 2 : 1);
        // Line breaks have no glyph, so they are removed before comparing. The expected text is a
        // pattern, since where exactly a name is cut depends on the font.
        std::string expected = c.shown;
        std::erase(expected, '\n');
        EXPECT_THAT(shown, testing::MatchesRegex(expected));
        EXPECT_GE(layout.fontSize / style.size, c.smallest - 0.001f);
        EXPECT_LE(layout.fontSize / style.size, c.largest + 0.001f);
        // Only a shrunk text must keep to the width; one left at full size may run over it.
        if (layout.fontSize < style.size) EXPECT_LE(layout.size.x, c.share * width + 0.1f);
    }
}

TEST(TextLayout, ReadsTagsOnlyWhereTheyAreOn) {
    // Holds nested tags, an unknown one and a closing tag without an opening. The last two are
    // shown as plain text.
    std::string text = "a<color=#FF000080>b<b>c</b></color><i>d</i> <x> </b>";
    TextStyle tags{.wrap = false, .tags = true};
    TextLayout layout = LayOutText(text, tags, {500, 20});
    std::string shown;
    for (const auto& glyph : layout.glyphs) shown += text[glyph.source];
    EXPECT_EQ(shown, "abcd <x> </b>");
    EXPECT_FALSE(layout.glyphs[0].colored);
    // The alpha comes from the last two digits of the tag: hexadecimal 80 is 128.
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
    // Offsets count bytes. The ğ takes bytes 1 and 2, so 2 is no place for a caret; 5 begins the
    // second line and 7 is the end of the text.
    for (std::size_t at : {0u, 1u, 3u, 5u, 6u, 7u}) {
        auto caret = layout.CaretAt(at);
        // One unit below the top of the line, so the point lies inside it and not on the border to
        // the line above.
        EXPECT_EQ(layout.SourceAt({caret.x, layout.lines[caret.line].top + 1}), at) << at;
    }
}

TEST(Font, HasEverySignThatTheGameShows) {
    // Index 0 is the glyph a font shows for a missing sign, so each sign must have another one, in
    // normal and in bold.
    Ref<Font> font = Font::Default();
    for (char32_t sign : ToCodePoints("ğışİöüçĞŞÖÜÇ●·•…–—−×‹›←↑→↓▲▼“”±≥※↻⌕"))
        for (bool bold : {false, true})
            EXPECT_NE(font->Find(sign, bold, false).index, 0u) << std::uint32_t(sign);
    EXPECT_THROW(Font::Read("broken", Bytes(100)), DataError);
}

}  // namespace ZoMobile
