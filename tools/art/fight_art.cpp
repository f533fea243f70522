/*
 * Paints the marks for a target and the frames of the hotbar, each 256 pixels square. The two
 * marks are formulas of brightness that PaintLight samples pixel by pixel. The rims and the
 * chevron are layers of shapes, where a later layer covers the earlier ones, so their order
 * matters. PaintFightArt runs them all and packs the results.
 */
#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "base/numbers.h"
#include "tools/drawing/painting.h"
#include "tools/pack/pack.h"
#include "ui/farholt_theme.h"

namespace ZoMobile::Tools {

namespace {

constexpr int Size = 256;
constexpr Vec2 Middle(Size / 2.0f);

/// Light that is added to the world: black is nothing. The formula gets places from -1 to 1.
Bytes PaintLight(const std::function<float(Vec2)>& light) {
    Painting picture(Size, Size, Color(0, 0, 0, 1));
    picture.Paint(Box({-1, -1, Size + 2, Size + 2}), [&](Vec2 pixel) {
        // Pixel 192 becomes (192 - 128) / 128 = 0.5. A formula may add up to more than 1, as the
        // clamp cuts it.
        return Color(Vec3(Clamp01(light((pixel - Middle) / (Size / 2.0f)))), 1);
    });
    return picture.Png();
}

float Glow(float away, float width) { return std::exp(-away * away / (width * width)); }

/// A square on the ground with open sides and strong corners.
float GroundSquare(Vec2 at) {
    const Vec2 from = glm::abs(at);
    const float edge = std::abs(std::max(from.x, from.y) - 0.82f);
    // In the middle of a side the smaller coordinate is 0 and the edge stays dark; its light
    // begins at 0.42 and is full from 0.52 on.
    const float corner = Clamp01((std::min(from.x, from.y) - 0.42f) / 0.1f);
    const float inside = std::max(from.x, from.y) < 0.82f ? 0.04f + 0.08f * glm::dot(at, at) : 0;
    return corner * (Glow(edge, 0.035f) + 0.45f * Glow(edge, 0.12f)) +
           inside * Clamp01((0.98f - from.x) * 20);
}

/// An arrow that points down at a head; the sign shows it upside down.
float HeadArrow(Vec2 at) {
    at.y = -at.y;
    const float side = std::abs(at.x);
    // This is zero along a V with its point at tip, so the glow follows both arms; 0.9 sets their
    // slope.
    auto chevron = [&](float tip) { return at.y - tip - side * 0.9f; };
    const float within = Clamp01((0.85f - side) * 8);
    return within * (Glow(chevron(-0.7f), 0.13f) + 0.6f * Glow(chevron(-0.25f), 0.08f));
}

/// A gilded rim around a clear middle, lit from above.
Bytes PaintRim(const Shape& outline) {
    using Theme = FarholtTheme;
    Painting picture(Size, Size);
    auto metal = [](float dark) {
        return [dark](Vec2 pixel) {
            const float light = Clamp01(pixel.y / Size);
            return Color(glm::mix(Vec3(Theme::PrimaryBot) * dark, Vec3(Theme::Gold), light), 1);
        };
    };
    // Distances are negative inside a shape, so adding to them pulls the outline inward by that
    // many pixels. The returned lambda keeps copies because it outlives this call.
    auto inner = [&](float by) -> Shape { return [outline, by](Vec2 p) { return outline(p) + by; }; };
    picture.Paint(Ring(inner(8), 16), Color(0.02f, 0.02f, 0.03f, 0.95f));
    picture.Paint(Ring(inner(5), 6), metal(0.7f));
    picture.Paint(Ring(inner(13), 2.5f), metal(0.5f));
    picture.Paint(Ring(inner(21), 14), Color(0, 0, 0, 0.28f));
    return picture.Png();
}

Bytes PaintChevron() {
    Painting picture(Size, Size);
    auto arrow = [](float grown) {
        const Shape upper = Line({168, 206}, {92, 128}, 26 + grown),
                    lower = Line({92, 128}, {168, 50}, 26 + grown);
        return Both(upper, lower);
    };
    picture.Paint(arrow(14), Color(0.02f, 0.02f, 0.03f, 0.9f));
    // The same arrow, 14 narrower, goes on top and leaves a dark rim of the first.
    picture.Paint(arrow(0), [](Vec2 pixel) {
        return glm::mix(FarholtTheme::PrimaryBot, FarholtTheme::Gold, Clamp01(pixel.y / Size));
    });
    return picture.Png();
}

}  // namespace

void PaintFightArt(Pack& pack) {
    pack.Add("ZoTargetSymbol/target_symbol_plane.png", PaintLight(GroundSquare));
    pack.Add("ZoTargetSymbol/target_symbol.png", PaintLight(HeadArrow));
    const std::string hotbar = "UI/Hotbar/Premium-v2/";
    // It keeps 4 pixels from each side, like the disc of radius 124 around 128.
    const Rect all{4, 4, Size - 8, Size - 8};
    pack.Add(hotbar + "slot-round.png", PaintRim(Disc(Middle, Size / 2 - 4)));
    pack.Add(hotbar + "slot-rounded.png", PaintRim(Box(all, 50)));
    pack.Add(hotbar + "slot-square.png", PaintRim(Box(all, 14)));
    pack.Add(hotbar + "page-chevron.png", PaintChevron());
}

}  // namespace ZoMobile::Tools
