/*
 * Supplies shapes, colour helpers and an icon painter on top of Painting. A Shape is a function
 * giving a point's distance from the edge, negative inside, so the builders here turn, bend or
 * join shapes by wrapping that function. IconBrush takes shapes in units of its sheet; Solid,
 * Flat, Outline and Glow all end in Fill, which converts to pixels. Later strokes cover earlier
 * ones, so callers paint from back to front.
 */
#include "tools/drawing/icon_brush.h"

#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

#include "base/errors.h"
#include "base/numbers.h"

namespace ZoMobile::Tools {

namespace {
constexpr Color Ink = Rgb(0x0A0C12);
}

Color HexColor(const std::string& hex) {
    std::uint32_t value = 0;
    for (char c : hex) {
        // Letters must be capitals: a small one is not found and ends in DataError.
        auto digit = std::string_view("0123456789ABCDEF").find(c);
        if (digit == std::string_view::npos || hex.size() != 6) throw DataError("no colour: " + hex);
        value = value << 4 | std::uint32_t(digit);
    }
    return Rgb(value);
}

Color Toned(const Color& color, float tone) {
    return Color(glm::mix(Vec3(color), Vec3(tone > 0 ? 1 : 0), std::abs(tone)), color.a);
}

Shape Turned(Shape shape, Vec2 about, float degrees) {
    // The point is turned the other way before the shape is asked, which makes the shape itself
    // turn counterclockwise for positive degrees.
    const float angle = glm::radians(-degrees), c = std::cos(angle), s = std::sin(angle);
    return [=](Vec2 p) {
        Vec2 from = p - about;
        return shape(about + Vec2(from.x * c - from.y * s, from.x * s + from.y * c));
    };
}

Shape Taper(Vec2 from, Vec2 to, float width, float endWidth) {
    return [=](Vec2 p) {
        const Vec2 way = to - from;
        // The floor of 1e-6 avoids a division by zero when both ends meet; the result is then a
        // disc with the starting width as its diameter.
        const float share = Clamp01(glm::dot(p - from, way) / std::max(glm::dot(way, way), 1e-6f));
        return glm::length(p - from - way * share) - Lerp(width, endWidth, share) / 2;
    };
}

Shape Curve(const std::vector<Vec2>& points, float width, float endWidth) {
    constexpr int steps = 8;
    std::vector<Vec2> path;
    // The ends have no outer neighbour, so the first and the last point stand in for it.
    auto at = [&](int i) { return points[std::size_t(Clamp(i, 0, int(points.size()) - 1))]; };
    for (int i = 0; i + 1 < int(points.size()); ++i)
        for (int step = 0; step < steps; ++step) {
            // Through all points, smoothly.
            const float t = float(step) / steps;
            const Vec2 a = at(i - 1), b = at(i), c = at(i + 1), d = at(i + 2);
            path.push_back(0.5f * (2.0f * b + (c - a) * t + (2.0f * a - 5.0f * b + 4.0f * c - d) * t * t +
                                   (3.0f * b - a - 3.0f * c + d) * t * t * t));
        }
    // The steps stop at t = 7/8, so the end is added here. Four points make 24 pieces; a single
    // point makes none, and nothing is drawn.
    path.push_back(points.back());
    std::vector<Shape> pieces;
    for (std::size_t i = 0; i + 1 < path.size(); ++i) {
        auto thick = [&](std::size_t place) {
            return Lerp(width, endWidth, float(place) / float(path.size() - 1));
        };
        pieces.push_back(Taper(path[i], path[i + 1], thick(i), thick(i + 1)));
    }
    return [pieces](Vec2 p) {
        float nearest = 1e9f;
        for (const Shape& piece : pieces) nearest = std::min(nearest, piece(p));
        return nearest;
    };
}

Shape Crescent(Vec2 center, float radius, Vec2 bite, float biteRadius) {
    return Without(Disc(center, radius), Disc(bite, biteRadius));
}

Shape Star(Vec2 center, int points, float outer, float inner, float turned) {
    std::vector<Vec2> corners;
    for (int i = 0; i < points * 2; ++i) {
        const float angle = glm::radians(90 + turned + 180.0f * float(i) / float(points));
        corners.push_back(center + Vec2(std::cos(angle), std::sin(angle)) * (i % 2 ? inner : outer));
    }
    return Polygon(corners);
}

void IconBrush::Fill(const Shape& shape, const std::function<Color(Vec2)>& color) {
    // The distance is scaled back as well, because Painting measures in pixels.
    picture_.Paint([&](Vec2 p) { return shape(p / unit_) * unit_; },
                   [&](Vec2 p) { return color(p / unit_); });
}

void IconBrush::Flat(const Shape& shape, const Color& color) {
    Fill(shape, [&](Vec2) { return color; });
}

void IconBrush::Outline(const Shape& shape, float width) {
    // Subtracting from the distance grows the shape. The body must be painted afterwards, so that
    // only a rim of this stays visible.
    Flat([&](Vec2 p) { return shape(p) - width; }, Ink);
}

void IconBrush::Solid(const Shape& shape, const Color& color, float round) {
    Outline(shape);
    Fill(shape, [&](Vec2 p) {
        constexpr float step = 0.15f;
        const float depth = -shape(p);
        const Vec2 slope(shape(p + Vec2(step, 0)) - shape(p - Vec2(step, 0)),
                         shape(p + Vec2(0, step)) - shape(p - Vec2(0, step)));
        // 1 at the edge and 0 from round inwards: with round 2, a depth of 0.5 gives 0.75. The
        // test keeps a vanishing slope, as in the middle of a disc, away from normalize.
        const float steep = glm::length(slope) > 1e-5f ? Clamp01(1 - depth / round) : 0;
        const float lit =
            steep > 0 ? glm::dot(glm::normalize(slope), glm::normalize(Vec2(-0.55f, 0.85f))) : 0;
        // A little lighter above, as everything in the game.
        return Toned(color, lit * steep * 0.5f + (p.y / Units - 0.5f) * 0.22f);
    });
}

void IconBrush::Glow(const Shape& shape, const Color& color, float reach) {
    Fill(Box({0, 0, Units, Units}), [&](Vec2 p) {
        // Full strength inside the shape; at half the reach, squaring leaves a quarter.
        const float near = Clamp01(1 - std::max(shape(p), 0.0f) / reach);
        return Color(Vec3(color), color.a * near * near);
    });
}

}  // namespace ZoMobile::Tools
