#include "engine/canvas/label.h"

#include <cmath>

#include "engine/canvas/glyph_atlas.h"
#include "engine/canvas/ui_rect.h"

namespace ZoMobile {
inline namespace Engine {

void Label::Forget() {
    laidFor_ = Vec2(-1);
    Redraw();
}

void Label::SetText(std::string text) {
    if (text == text_) return;
    text_ = std::move(text);
    Forget();
}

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

float Label::PreferredWidth() const { return TextWidth(text_, style_); }
float Label::PreferredHeight() const { return HeightAt(Rectangle().Width()); }
float Label::HeightAt(float width) const { return TextHeight(text_, style_, width); }
const TextLayout& Label::Layout() const { return LayoutFor(Rectangle().Size()); }

const TextLayout& Label::LayoutFor(Vec2 size) const {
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

    for (const TextLayout::Glyph& glyph : layout.glyphs) {
        Vec2 pen = topLeft + Vec2(glyph.pen.x, -glyph.pen.y);
        float shift = 0;
        if (upright) {
            Vec2 pixel = toScreen * pen;
            float thirds = std::round(pixel.x * 3), whole = std::floor(thirds / 3);
            shift = (thirds - whole * 3) / 3;
            pen = (Vec2(whole, std::round(pixel.y)) - toScreen.origin) * unit;
        }
        GlyphAtlas::Picture picture = GlyphAtlas::Get(glyph.shape, glyph.size * scaleY, shift);
        if (picture.size.x <= 0) continue;
        Vec2 low = pen + picture.corner * unit, size = picture.size * unit;
        Color color = glyph.colored ? glyph.color * Color(1, 1, 1, GetColor().a) : GetColor();
        out.Quad({low.x, low.y, size.x, size.y}, color, picture.uv);
    }
}

void Label::CopyTo(SceneObject& copy) const {
    auto& label = copy.Add<Label>();
    label.text_ = text_;
    label.style_ = style_;
    Graphic::CopyTo(copy);
}

}  // namespace Engine
}  // namespace ZoMobile
