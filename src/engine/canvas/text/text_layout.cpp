/*
 * Sets a text into an area and maps between source offsets and points. LayOutText reads the signs,
 * has them set in lines at a chosen size, cuts what is too low and then moves lines and pens to
 * their alignment. CaretAt and SourceAt work on the finished layout, so they expect points in the
 * same aligned units. TextWidth and TextHeight measure at full size and ignore fitting and
 * cutting.
 */
#include "engine/canvas/text/text_layout.h"

#include <algorithm>
#include <cmath>

#include "engine/canvas/text/text_setter.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

/// The largest whole size that fits, found by halving.
TextLayout Fitted(TextSetter& setter, const TextStyle& style, Vec2 area, float wrapWidth) {
    // From 8 to 14, if 14 is too large, 11 is tried; if it fits, 12 is next, and if that fails 11
    // is the answer. The smallest size is returned even where it does not fit.
    int low = std::min(style.smallestSize, static_cast<int>(style.size)), high = static_cast<int>(style.size);
    auto at = [&](int size) { return setter.Set(static_cast<float>(size) / style.size, wrapWidth); };
    TextLayout best = at(high);
    // BrokeWord takes no layout and speaks for the setter, so call this right after the `at` that
    // made the layout, before another one.
    auto fits = [&](const TextLayout& layout) {
        return layout.size.y <= area.y + TextSlack && layout.size.x <= area.x + TextSlack &&
               !setter.BrokeWord();
    };
    if (fits(best)) return best;
    best = at(low);
    while (high - low > 1) {
        int middle = (low + high) / 2;
        TextLayout layout = at(middle);
        if (fits(layout)) {
            low = middle;
            best = std::move(layout);
        } else {
            high = middle;
        }
    }
    return best;
}

/// Whole lines only; the first one always stays.
void Cut(TextLayout& layout, float height) {
    auto& lines = layout.lines;
    while (lines.size() > 1 && lines.back().top + lines.back().height > height + TextSlack) lines.pop_back();
    if (lines.empty()) return;
    // Glyphs stand in the order of their lines, so those of the dropped lines are at the end. The
    // height is set anew because the alignment is reckoned from it.
    layout.glyphs.resize(lines.back().firstGlyph + lines.back().glyphCount);
    layout.size.y = lines.back().top + lines.back().height;
}

}  // namespace

TextLayout LayOutText(std::string_view text, const TextStyle& style, Vec2 area) {
    std::vector<RichSign> signs = ReadRichText(text, style);
    TextSetter setter(signs, style, text.size());
    float wrapWidth = style.wrap ? area.x : 0;
    // A smallest size goes before `fits`. Below size 1 there would be no whole size to try.
    bool fit = style.smallestSize > 0 && area.x > 0 && area.y > 0 && style.size >= 1;
    TextLayout layout = fit          ? Fitted(setter, style, area, wrapWidth)
                        : style.fits ? FitText(signs, style, text.size(), area)
                                     : setter.Set(1, wrapWidth);
    if (style.cut) Cut(layout, area.y);

    // An align.y of 1 is the top, 0 the bottom. A text 40 high in an area of 20 gets -10 when
    // centred and runs out evenly above and below.
    float down = (area.y - layout.size.y) * (1 - style.align.y);
    for (auto& line : layout.lines) {
        line.left = (area.x - line.width) * style.align.x;
        line.top += down;
        for (std::size_t at = 0; at < line.glyphCount; ++at)
            layout.glyphs[line.firstGlyph + at].pen += Vec2(line.left, down);
    }
    return layout;
}

float TextWidth(std::string_view text, const TextStyle& style) {
    std::vector<RichSign> signs = ReadRichText(text, style);
    return TextSetter(signs, style, text.size()).Set(1, 0).size.x;
}

float TextHeight(std::string_view text, const TextStyle& style, float width) {
    std::vector<RichSign> signs = ReadRichText(text, style);
    return TextSetter(signs, style, text.size()).Set(1, style.wrap ? width : 0).size.y;
}

TextLayout::Caret TextLayout::CaretAt(std::size_t source) const {
    if (lines.empty()) return {};
    std::size_t index = 0;
    while (index + 1 < lines.size() && lines[index + 1].first <= source) ++index;
    const Line& line = lines[index];
    float x = line.left;
    for (std::size_t at = 0; at < line.glyphCount; ++at) {
        const Glyph& glyph = glyphs[line.firstGlyph + at];
        // An offset inside a tag gives the next character of the line; one behind the last glyph
        // gives that glyph's right edge.
        if (glyph.source >= source) return {glyph.pen.x, index};
        x = glyph.pen.x + glyph.shape.advance * glyph.size;
    }
    return {x, index};
}

std::size_t TextLayout::SourceAt(Vec2 point) const {
    if (lines.empty()) return 0;
    std::size_t index = 0;
    while (index + 1 < lines.size() && lines[index + 1].top <= point.y) ++index;
    const Line& line = lines[index];
    for (std::size_t at = 0; at < line.glyphCount; ++at) {
        const Glyph& glyph = glyphs[line.firstGlyph + at];
        // The left half of a glyph means before it, the right half goes on to the next: at 12
        // units wide, 5 picks this one and 7 does not.
        if (point.x < glyph.pen.x + glyph.shape.advance * glyph.size / 2) return glyph.source;
    }
    // Behind the last character; on a wrapped line that is before the blank that broke it.
    bool wrapped = index + 1 < lines.size() && lines[index + 1].first == line.end && line.glyphCount > 0;
    // CaretAt would put line.end of a wrapped line at the start of the next one, so the last
    // glyph's offset is given instead.
    return wrapped ? glyphs[line.firstGlyph + line.glyphCount - 1].source : line.end;
}

}  // namespace Engine
}  // namespace ZoMobile
