/*
 * Supplies the hotbar's sprites: some are painted pixel by pixel from a formula, others are cut
 * from loaded pictures. Each getter makes its sprite at the first request and keeps it in a
 * static, so later callers share the same one. A shape number picks between round, rounded and
 * square, and numbers outside 0 to 2 go to the nearest of these.
 */
#include "windows/hotbar/hotbar_art.h"

#include <algorithm>
#include <array>
#include <functional>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <string>

#include "base/numbers.h"
#include "content/content_resources.h"
#include "engine/draw/renderers/sprite.h"

namespace ZoMobile {

namespace {

constexpr Color Rim(0.37f, 0.32f, 0.23f, 1), Groove(0.13f, 0.14f, 0.16f, 1), Ground(0.045f, 0.055f, 0.07f, 1);

/// A square picture whose pixels stay readable: touches count only where it is seen. The formula gets a place
/// around the middle.
Ref<Sprite> Paint(std::string name, int size, const std::function<Color(Vec2)>& color) {
    Bytes pixels;
    pixels.reserve(std::size_t(size) * std::size_t(size) * 4);
    // For 96 pixels this is 47.5, so the formula sees places from -47.5 to 47.5 and the picture is
    // symmetrical.
    const float middle = float(size - 1) / 2;
    for (int row = 0; row < size; ++row)
        for (int column = 0; column < size; ++column) {
            const Color at = color(Vec2(column, row) - middle);
            for (int channel = 0; channel < 4; ++channel)
                pixels.push_back(std::uint8_t(RoundToInt(Clamp01(at[channel]) * 255)));
        }
    auto picture = Texture::Make(size, size, std::move(pixels));
    picture->name = std::move(name);
    return Sprite::Whole(picture);
}

// Clamps the alpha, so formulas can pass a plain slope that runs below 0 or above 1.
Color Faded(const Color& color, float alpha) { return {Vec3(color), Clamp01(alpha)}; }

Ref<Sprite> PaintRing() {
    return Paint("ZoSkillDarkRing", 96, [](Vec2 at) {
        const float away = glm::length(at);
        // Solid up to 45.5 from the middle and gone at 47, which smooths the outer edge.
        return Faded(away > 43 ? Rim : away > 38 ? Groove : Ground, (47 - away) / 1.5f);
    });
}

/// Below 0 inside a square with such corners.
float OutsideSquare(Vec2 at, float corner) {
    // The result is the distance to the edge. With corner 4, the place (46, 0) gives 0, the middle
    // gives -46, and (46, 46) gives about 1.7, as the corner is rounded off.
    constexpr float half = 46;
    const Vec2 out = glm::abs(at) - (half - corner);
    return std::min(std::max(out.x, out.y), 0.0f) + glm::length(glm::max(out, Vec2(0))) - corner;
}

// Frame and mask share one outline, so a picture cut by the mask ends where its frame does.
Ref<Sprite> PaintSquare(int shape, bool frame) {
    const float corner = shape == 1 ? 18 : 4;
    const std::string name = (frame ? "ZoSkillSlotFrame_" : "ZoSkillSlotMask_") + std::to_string(shape);
    return Paint(name, 96, [=](Vec2 at) {
        constexpr float rim = 5;
        const float outside = OutsideSquare(at, corner);
        // The edge fades over one pixel, half a pixel to each side of the outline; the rim is the
        // outermost 5.
        return Faded(!frame ? Color(1) : outside > -rim ? Rim : Ground, 0.5f - outside);
    });
}

using ByShape = std::array<Ref<Sprite>, 3>;
std::size_t Index(int shape) { return std::size_t(Clamp(shape, 0, 2)); }

/// A part of a picture, by shares of its size.
Ref<Sprite> WholePicture(const char* name, const Rect& part) {
    // A missing picture gives null. The getters then keep nothing and try again on the next call.
    auto picture = ZoContentResources::Load<Texture>(std::string("UI/Hotbar/Premium-v2/") + name);
    if (!picture) return nullptr;
    const Vec2 size = picture->Size();
    // For a picture of 100 by 100, shares of 0.12, 0.08, 0.76 and 0.84 cut 76 by 84 pixels
    // starting at (12, 8).
    auto sprite =
        Sprite::Make(picture, {part.x * size.x, part.y * size.y, part.width * size.x, part.height * size.y});
    sprite->name = std::string("Hotbar_") + name;
    return sprite;
}

}  // namespace

Ref<Sprite> HotbarArt::Frame(int shape) {
    static ByShape frames;
    auto& frame = frames[Index(shape)];
    if (!frame) frame = shape <= 0 ? PaintRing() : PaintSquare(int(Index(shape)), true);
    return frame;
}

Ref<Sprite> HotbarArt::Mask(int shape) {
    static ByShape masks;
    auto& mask = masks[Index(shape)];
    // The round mask is solid up to 29 from the middle and gone at 31, just inside its 64 pixels.
    if (!mask)
        mask = shape > 0 ? PaintSquare(int(Index(shape)), false) : Paint("ZoSkillDisc", 64, [](Vec2 at) {
            return Faded(Color(1), (31 - glm::length(at)) / 2);
        });
    return mask;
}

// Unlike the round mask it has a hard edge and reaches the border of its picture.
Ref<Sprite> HotbarArt::Disc() {
    static Ref<Sprite> disc;
    if (!disc)
        disc = Paint("ZoSkillCooldown", 64,
                     [](Vec2 at) { return glm::length(at) <= 31.5f ? Color(1) : Color(0); });
    return disc;
}

Ref<Sprite> HotbarArt::PremiumFrame(int shape) {
    // In the order of the shape numbers, since Index() picks the name.
    static constexpr const char* names[] = {"slot-round", "slot-rounded", "slot-square"};
    static ByShape frames;
    auto& frame = frames[Index(shape)];
    if (!frame) frame = WholePicture(names[Index(shape)], {0, 0, 1, 1});
    return frame;
}

Ref<Sprite> HotbarArt::PageArrow() {
    static Ref<Sprite> arrow;
    // Takes just the inner part of the picture, without the strips along its borders.
    if (!arrow) arrow = WholePicture("page-chevron", {0.12f, 0.08f, 0.76f, 0.84f});
    return arrow;
}

}  // namespace ZoMobile
