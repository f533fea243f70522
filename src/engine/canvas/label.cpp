/*
 * Sets a text into lines and glyphs when they are asked for, and draws these as quads cut from the
 * glyph atlas. Setters that change the text or its style drop the kept layout through Forget, and
 * LayoutFor makes it again at the next request. Fill takes the layout for the area it is given,
 * lets FillCaret put selection and caret down first, then adds the glyphs near the seen part. The
 * colour is held by the base class, and the caret changes only the drawing, never the layout.
 */
#include "engine/canvas/label.h"

#include <cmath>
#include <span>

#include "engine/canvas/text/glyph_atlas.h"
#include "engine/canvas/ui_rect.h"

namespace ZoMobile {
inline namespace Engine {

// A size of -1 matches no real rectangle, so the next LayoutFor sets the text anew.
void Label::Forget() {
    laidFor_ = Vec2(-1);
    Redraw();
}

void Label::SetText(std::string text) {
    if (text == text_) return;
    text_ = std::move(text);
    Forget();
}

// The colour in style_ is stale after a later SetColor, so the current one is put in.
TextStyle Label::Style() const {
    TextStyle style = style_;
    style.color = GetColor();
    return style;
}
void Label::SetStyle(const TextStyle& style) {
    style_ = style;
    SetColor(style.color);
    Forget();
}
void Label::SetFontSize(float size) {
    if (size == style_.size) return;
    style_.size = size;
    Forget();
}
void Label::SetAlign(Vec2 align) {
    style_.align = align;
    Forget();
}

void Label::SetCaret(const std::optional<Caret>& caret) {
    if (!caret && !caret_) return;
    caret_ = caret;
    Redraw();
}

float Label::PreferredWidth() const { return TextWidth(text_, style_); }
float Label::PreferredHeight() const { return HeightAt(Rectangle().Width()); }
float Label::HeightAt(float width) const { return TextHeight(text_, style_, width); }
const TextLayout& Label::Layout() const { return LayoutFor(Rectangle().Size()); }

// The reference is to the one kept layout, which a call with another size overwrites.
const TextLayout& Label::LayoutFor(Vec2 size) const {
    // A text that begins at the top is not set anew when its rectangle grows with it.
    if (style_.align.y == 1 && !style_.cut && !style_.fits && style_.smallestSize == 0) size.y = 0;
    if (size != laidFor_) {
        layout_ = LayOutText(text_, style_, size);
        laidFor_ = size;
    }
    return layout_;
}

void Label::Fill(Triangles& out) const {
    const TextLayout& layout = LayoutFor(out.area.Size());
    out.texture = GlyphAtlas::Sheet();
    Vec2 topLeft{out.area.x, out.area.y + out.area.height};
    const Flat& toScreen = out.toScreen;
    float scaleX = glm::length(toScreen.x), scaleY = glm::length(toScreen.y);
    if (scaleX <= 0 || scaleY <= 0) return;
    // Letters that stand upright meet the pixels of the screen exactly.
    bool upright = toScreen.x.y == 0 && toScreen.y.x == 0 && toScreen.x.x > 0 && toScreen.y.y > 0;
    Vec2 unit = Vec2(1 / scaleX, 1 / scaleY);

    if (caret_) FillCaret(out, layout);
    // Of a long text in a list only a few lines are seen. One more on each side leaves room for its effects.
    const float above = topLeft.y - out.seen.y - out.seen.height, below = topLeft.y - out.seen.y;
    auto line = layout.lines.begin();
    while (line != layout.lines.end() && line->top + 2 * line->height < above) ++line;
    const std::size_t first = line == layout.lines.end() ? layout.glyphs.size() : line->firstGlyph;
    while (line != layout.lines.end() && line->top - line->height <= below) ++line;
    const std::size_t end = line == layout.lines.end() ? layout.glyphs.size() : line->firstGlyph;
    for (const TextLayout::Glyph& glyph : std::span(layout.glyphs).subspan(first, end - first)) {
        Vec2 pen = topLeft + Vec2(glyph.pen.x, -glyph.pen.y);
        float shift = 0;
        if (upright) {
            Vec2 pixel = toScreen * pen;
            // Sideways a letter snaps to thirds of a pixel: 10.4 gives 31 thirds, so whole is 10
            // and the atlas draws the letter shifted by 1/3. At 10.9 it is 33 thirds, whole 11 and
            // no shift.
            float thirds = std::round(pixel.x * 3), whole = std::floor(thirds / 3);
            shift = (thirds - whole * 3) / 3;
            pen = (Vec2(whole, std::round(pixel.y)) - toScreen.origin) * unit;
        }
        GlyphAtlas::Picture picture = GlyphAtlas::Get(glyph.shape, glyph.size * scaleY, shift);
        if (picture.size.x <= 0) continue;
        Vec2 low = pen + picture.corner * unit, size = picture.size * unit;
        // Coloured glyphs keep their own colour but still fade with the label.
        Color color = glyph.colored ? glyph.color * Color(1, 1, 1, GetColor().a) : GetColor();
        out.Quad({low.x, low.y, size.x, size.y}, color, picture.uv);
    }
}

void Label::FillCaret(Triangles& out, const TextLayout& layout) const {
    constexpr float Width = 1.5f, SelectionAlpha = 0.3f;
    if (layout.lines.empty()) {  // the caret stands where a first letter would
        TextLayout letter = LayOutText("|", style_, out.area.Size());
        letter.lines[0].left += letter.lines[0].width * style_.align.x;
        return FillCaret(out, letter);
    }
    // A picture area without size gives all corners the same white point, so bars share the
    // glyphs' texture.
    Rect white{GlyphAtlas::White().x, GlyphAtlas::White().y, 0, 0};
    auto bar = [&](const TextLayout::Line& line, float left, float right, float alpha) {
        float top = out.area.y + out.area.height - line.top;
        out.Quad({out.area.x + left, top - line.height, right - left, line.height},
                 GetColor() * Color(1, 1, 1, alpha), white);
    };
    if (caret_->from != caret_->to) {
        TextLayout::Caret from = layout.CaretAt(caret_->from), to = layout.CaretAt(caret_->to);
        // Over several lines the first is marked from the selection's start, those between in
        // full, the last up to its end. The start must not lie after the end.
        for (std::size_t i = from.line; i <= to.line; ++i) {
            const TextLayout::Line& line = layout.lines[i];
            bar(line, i == from.line ? from.x : line.left, i == to.line ? to.x : line.left + line.width,
                SelectionAlpha);
        }
    }
    TextLayout::Caret at = layout.CaretAt(caret_->at);
    if (caret_->visible) bar(layout.lines[at.line], at.x, at.x + Width, 1);
}

}  // namespace Engine
}  // namespace ZoMobile
