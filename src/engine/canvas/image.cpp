/*
 * Turns a sprite or a texture into triangles that fill an element's area, and can let the sprite's
 * pixels decide whether a touch lands. A sprite set for a state replaces the own one in drawing,
 * measuring and touching alike, since these all ask Shown. A whole picture with a border becomes
 * nine quads; others become one quad, cut down for a partial reveal, or a fan around the middle.
 */
#include "engine/canvas/image.h"

#include <array>
#include <cmath>
#include <numbers>

#include "base/numbers.h"
#include "engine/canvas/ui_rect.h"

namespace ZoMobile {
inline namespace Engine {

ImageStyle Image::Style() const {
    // Colour and touch live in the base class, whose setters do not reach the copies in style_, so
    // both are read from there.
    ImageStyle style = style_;
    style.color = GetColor();
    style.touch = TakesTouches();
    return style;
}

void Image::SetStyle(const ImageStyle& style) {
    style_ = style;
    SetColor(style.color);
    SetTakesTouches(style.touch);
    // SetColor asks for a drawing only when the colour differs, but the sprite or the reveal may
    // have changed without it.
    Redraw();
}

void Image::SetSprite(Ref<Sprite> sprite) {
    if (sprite.Id() == style_.sprite.Id()) return;
    style_.sprite = std::move(sprite);
    Redraw();
}

void Image::SetStateSprite(Ref<Sprite> sprite) {
    if (sprite.Id() == stateSprite_.Id()) return;
    stateSprite_ = std::move(sprite);
    Redraw();
}

void Image::SetAmount(float amount) {
    if (amount == style_.amount) return;
    style_.amount = amount;
    Redraw();
}

Vec2 Image::SpriteSize() const {
    const Ref<Sprite>& sprite = Shown();
    // A sprite 64 pixels wide measures 64 at 100 pixels per unit and 128 at 50.
    return sprite ? sprite->Pixels().Size() * (100 / sprite->PixelsPerUnit()) : Vec2(0);
}

/// As large as fits into an area in the sprite's proportions.
static Rect Contained(const Rect& area, Vec2 picture) {
    if (picture.x <= 0 || picture.y <= 0) return area;
    // The tighter side decides: a picture of 50 by 50 in an area of 200 by 100 is scaled by 2, not
    // 4, and stands 50 from the left edge.
    float scale = std::min(area.width / picture.x, area.height / picture.y);
    Vec2 size = picture * scale, low = area.Center() - size / 2.0f;
    return {low.x, low.y, size.x, size.y};
}

bool Image::Touches(Vec2 point) const {
    if (!Graphic::Touches(point)) return false;
    // Without a threshold or pixels to read, the whole rectangle takes the touch.
    if (style_.touchAlpha <= 0 || !Shown() || !Shown()->Picture() || !Shown()->Picture()->Readable())
        return true;
    Rect area = Rectangle().Area();
    if (style_.keepAspect) area = Contained(area, SpriteSize());
    // The touch margin and the strips beside a picture that keeps its proportions let points lie
    // outside the area; they are tested against the nearest edge of the picture.
    Vec2 share = glm::clamp((point - area.Min()) / area.Size(), Vec2(0), Vec2(1));
    const Texture& texture = *Shown()->Picture();
    Vec2 pixel = Shown()->Pixels().Min() + share * Shown()->Pixels().Size();
    return texture
               .Pixel(Clamp(static_cast<int>(pixel.x), 0, texture.Width() - 1),
                      Clamp(static_cast<int>(pixel.y), 0, texture.Height() - 1))
               .a >= style_.touchAlpha;
}

// ---- Shapes

/// Nine quads: the corners keep their size, the edges stretch one way, the middle both.
static void FillSliced(Triangles& out, const Color& color, const Sprite& sprite, const Rect& area) {
    float scale = 100 / sprite.PixelsPerUnit();
    Vec4 border = sprite.Border() * scale;
    // Borders that do not fit side by side shrink.
    float shrinkX = std::min(1.0f, area.width / std::max(border.x + border.z, 0.001f));
    // Borders of 30 and 30 in a height of 40 shrink to 20 each, which leaves the middle row no
    // height. The small floor avoids dividing by zero where there is no border.
    float shrinkY = std::min(1.0f, area.height / std::max(border.y + border.w, 0.001f));
    Rect uv = sprite.Uv();
    Vec2 perPixel = uv.Size() / sprite.Pixels().Size();
    std::array<Vec2, 4> at{area.Min(), area.Min() + Vec2(border.x * shrinkX, border.y * shrinkY),
                           area.Max() - Vec2(border.z * shrinkX, border.w * shrinkY), area.Max()};
    // The cuts in the texture use the full borders even where those on the screen shrink, so a
    // corner is squeezed and not cropped.
    std::array<Vec2, 4> from{uv.Min(), uv.Min() + Vec2(sprite.Border().x, sprite.Border().y) * perPixel,
                             uv.Max() - Vec2(sprite.Border().z, sprite.Border().w) * perPixel, uv.Max()};
    for (std::size_t row = 0; row < 3; ++row)
        for (std::size_t column = 0; column < 3; ++column) {
            Vec2 low{at[column].x, at[row].y}, high{at[column + 1].x, at[row + 1].y};
            Vec2 uvLow{from[column].x, from[row].y}, uvHigh{from[column + 1].x, from[row + 1].y};
            // A missing border or a middle squeezed to nothing gives cells without extent.
            if (high.x <= low.x || high.y <= low.y) continue;
            out.Quad({low.x, low.y, high.x - low.x, high.y - low.y}, color,
                     {uvLow.x, uvLow.y, uvHigh.x - uvLow.x, uvHigh.y - uvLow.y});
        }
}

/// A sector around the middle, cut along the rectangle's edge.
static void FillAround(Triangles& out, const Color& color, const Rect& uv, const Rect& area, float amount,
                       float direction) {
    if (amount >= 1) return out.Quad(area, color, uv);
    // Angles from the top, in the direction of growth; the corners lie at those of a square.
    constexpr float Turn = 2 * std::numbers::pi_v<float>;
    // Dividing by the larger part of the direction carries the point to the edge of a square: at
    // an eighth of a turn both parts are equal, which gives the share (1, 1), a corner. The same
    // share serves position and texture, and a direction of -1 mirrors it to the left.
    auto edge = [&](float angle) {
        Vec2 way{std::sin(angle) * direction, std::cos(angle)};
        Vec2 share = Vec2(0.5f) + way * (0.5f / std::max(std::abs(way.x), std::abs(way.y)));
        return out.Vertex(area.Min() + share * area.Size(), color, uv.Min() + share * uv.Size());
    };
    std::uint32_t middle = out.Vertex(area.Center(), color, uv.Center());
    std::uint32_t last = edge(0);
    float end = amount * Turn;
    // Each corner that the sector passes needs a vertex, or the fan would cut straight across it.
    // An amount of 0.5 passes those at 45 and 135 degrees and ends at 180, which makes three
    // triangles.
    for (float corner = Turn / 8; corner < end; corner += Turn / 4) {
        std::uint32_t next = edge(corner);
        out.Triangle(middle, last, next);
        last = next;
    }
    out.Triangle(middle, last, edge(end));
}

void Image::Fill(Triangles& out) const {
    const Ref<Sprite>& sprite = Shown();
    Rect area = out.area, uv{0, 0, 1, 1};
    float amount = Clamp01(style_.amount);
    if (sprite && sprite->Picture()) {
        out.texture = sprite->Picture();
        uv = sprite->Uv();
        if (style_.keepAspect) area = Contained(area, SpriteSize());
        // Slicing is only for whole pictures; a partial reveal stretches a bordered sprite like
        // any other.
        if (sprite->Border() != Vec4(0) && style_.reveal == Reveal::Whole)
            return FillSliced(out, GetColor(), *sprite, area);
    }
    if (area.width <= 0 || area.height <= 0 || (amount == 0 && style_.reveal != Reveal::Whole)) return;

    // Area and texture are cut by the same share, so the picture is uncovered and not squeezed.
    // From the right, an amount of 0.25 on a width of 200 starts at 150 and is 50 wide.
    auto part = [amount](Rect rect, bool across, bool fromHigh) {
        float& at = across ? rect.x : rect.y;
        float& length = across ? rect.width : rect.height;
        if (fromHigh) at += length * (1 - amount);
        length *= amount;
        return rect;
    };
    switch (style_.reveal) {
        case Reveal::Whole:
            return out.Quad(area, GetColor(), uv);
        case Reveal::FromLeft:
            return out.Quad(part(area, true, false), GetColor(), part(uv, true, false));
        case Reveal::FromRight:
            return out.Quad(part(area, true, true), GetColor(), part(uv, true, true));
        case Reveal::FromBottom:
            return out.Quad(part(area, false, false), GetColor(), part(uv, false, false));
        case Reveal::FromTop:
            return out.Quad(part(area, false, true), GetColor(), part(uv, false, true));
        case Reveal::Clockwise:
            return FillAround(out, GetColor(), uv, area, amount, 1);
        case Reveal::Counterclockwise:
            return FillAround(out, GetColor(), uv, area, amount, -1);
    }
}

// ---- Textures

void TextureImage::SetTexture(Ref<Texture> texture) {
    if (texture.Id() == texture_.Id()) return;
    texture_ = std::move(texture);
    Redraw();
}

void TextureImage::Fill(Triangles& out) const {
    out.texture = texture_;
    out.Quad(out.area, GetColor(), uv_);
}

}  // namespace Engine
}  // namespace ZoMobile
