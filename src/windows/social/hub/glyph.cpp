/*
 * Draws the hub's icons, frames and discs as squares of coverage bytes, without any image files.
 * Small functions give the distance from a point to a shape, and larger shapes are built from
 * them: min joins two, max keeps what they have in common. Paint asks for the distance at the
 * middle of every pixel and turns it into a byte, which gives smooth edges.
 */
#include "windows/social/hub/glyph.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <initializer_list>

#include "base/numbers.h"
#include "base/vectors.h"

namespace ZoMobile::SocialHubGlyph {

namespace {

using std::max;
using std::min;

// Distances in pixels, negative inside.

float Circle(Vec2 p, Vec2 center, float radius) { return glm::distance(p, center) - radius; }

float Box(Vec2 p, Vec2 center, Vec2 half, float radius) {
    // The half size includes the rounding. With half {25, 18} and radius 10, the point 25 to the
    // right of the center has q = {10, -8}, and 0 + 10 - 10 = 0 puts it on the edge.
    const Vec2 q = glm::abs(p - center) - half + radius;
    return min(max(q.x, q.y), 0.0f) + glm::length(glm::max(q, 0.0f)) - radius;
}

float Line(Vec2 p, Vec2 a, Vec2 b, float width) {
    // Clamping to the ends of the segment makes them round. The points a and b must differ, as
    // their squared distance is the divisor.
    const float along = Clamp01(glm::dot(p - a, b - a) / glm::dot(b - a, b - a));
    return glm::length(p - a - along * (b - a)) - width / 2;
}

float Bend(Vec2 p, Vec2 a, Vec2 b, Vec2 c, float width) {
    return min(Line(p, a, b, width), Line(p, b, c, width));
}

float Polygon(Vec2 p, std::initializer_list<Vec2> points) {
    float nearest = 1e9f;
    bool inside = false;
    Vec2 a = *(points.end() - 1);
    for (Vec2 b : points) {
        nearest = min(nearest, Line(p, a, b, 0));
        // Each edge crossed to the right of the point flips inside, so an odd number means within.
        // The first comparison also skips level edges, for which the division would be by 0.
        if ((p.y < b.y) != (p.y < a.y) && p.x < a.x + (p.y - a.y) * (b.x - a.x) / (b.y - a.y))
            inside = !inside;
        a = b;
    }
    return inside ? -nearest : nearest;
}

float Ring(float distance, float width) { return std::abs(distance) - width / 2; }
float Cut(float distance, float hole) { return max(distance, -hole); }
float Outline(float distance, float width) {
    // Keeps a band that reaches inwards from the edge. For width 2, a distance of -1 stays -1, but
    // -3 becomes 1 and is left empty.
    return width > 0 ? max(distance, -(distance + width)) : distance;
}

float Distance(SocialGlyph icon, Vec2 p) {
    using enum SocialGlyph;
    switch (icon) {
        case People: {
            const float front = min(Circle(p, {25, 42}, 10), max(Circle(p, {25, 7}, 19), 9 - p.y));
            // The limit on p.y cuts the shoulders off flat at the bottom.
            const float behind = min(Circle(p, {45, 44}, 8), max(Circle(p, {46, 9}, 15), 11 - p.y));
            // Taking 3.5 from the distance widens the front figure before it is cut out, which
            // leaves a gap of 3.5 pixels between the two.
            return min(front, Cut(behind, front - 3.5f));
        }
        case Chat:
            return Cut(
                min(Box(p, {32, 37}, {25, 18}, 10), Polygon(p, {{17, 23}, {31, 23}, {14, 7}})),
                min({Circle(p, {21, 37}, 3.4f), Circle(p, {32, 37}, 3.4f), Circle(p, {43, 37}, 3.4f)}));
        case Mail:
            return Cut(Box(p, {32, 32}, {25, 18}, 5), Bend(p, {9, 46}, {32, 28}, {55, 46}, 4.5f));
        case Search:
            return min(Ring(Circle(p, {27, 37}, 15), 6.5f), Line(p, {39, 25}, {54, 10}, 7.5f));
        case Send:
            // Subtracting from a distance makes the shape larger by that much and rounds its
            // corners.
            return Polygon(p, {{8, 55}, {57, 32}, {8, 9}, {19, 32}}) - 1.5f;
        case Close:
            return min(Line(p, {16, 16}, {48, 48}, 7.5f), Line(p, {16, 48}, {48, 16}, 7.5f));
        case ChevronLeft:
            return Bend(p, {40, 53}, {22, 32}, {40, 11}, 8);
        case ChevronRight:
            return Bend(p, {24, 53}, {42, 32}, {24, 11}, 8);
        case ArrowDown:
            return Bend(p, {15, 40}, {32, 22}, {49, 40}, 8);
        case Block:
            return min(Ring(Circle(p, {32, 32}, 22), 6.5f), Line(p, {17, 47}, {47, 17}, 6.5f));
        case Mute:
            return min({Polygon(p, {{7, 24}, {19, 24}, {33, 12}, {33, 52}, {19, 40}, {7, 40}}) - 1,
                        Line(p, {42, 24}, {57, 40}, 5.5f), Line(p, {42, 40}, {57, 24}, 5.5f)});
        case Profile:
            return min(Circle(p, {32, 44}, 12), max(Circle(p, {32, 4}, 25), 8 - p.y));
        case Plus:
            return min(Line(p, {32, 13}, {32, 51}, 8), Line(p, {13, 32}, {51, 32}, 8));
    }
    // A distance of 1 lies outside, so an unknown icon comes out empty.
    return 1;
}

/// `distance` gets the middle of each pixel, and half the side.
template <class Shape>
Coverage Paint(int side, Shape distance) {
    Coverage coverage{side, {}};
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) {
            // The edge is one pixel wide: -0.5 or less gives 255, 0.5 or more gives 0, and a
            // distance of 0 gives 128.
            const float covered = Clamp01(0.5f - distance(Vec2(x, y) + 0.5f, static_cast<float>(side) / 2));
            coverage.pixels.push_back(static_cast<std::uint8_t>(covered * 255 + 0.5f));
        }
    return coverage;
}

}  // namespace

Coverage Render(SocialGlyph icon) {
    // The icons' coordinates are written for a side of 64, so another Size would crop them or
    // leave a margin instead of scaling them.
    return Paint(Size, [icon](Vec2 p, float) { return Distance(icon, p); });
}

Coverage Round(int radius) { return Frame(radius, 0); }

Coverage Frame(int radius, float width) {
    // Radius 12 gives a side of 32 and a box of half size 15, which leaves one free pixel all
    // round for the soft edge and 6 straight pixels between the corners.
    return Paint(2 * radius + 8, [=](Vec2 p, float half) {
        return Outline(Box(p, Vec2(half), Vec2(half - 1), static_cast<float>(radius)), width);
    });
}

Coverage Tab(int radius, float frameWidth) {
    return Paint(2 * radius + 8, [=](Vec2 p, float half) {
        // The box begins far to the left of the image, so its left corners and left edge are never
        // drawn. With radius 12 it reaches from -63 to 31.
        return Outline(Box(p, {-half, half}, {3 * half - 1, half - 1}, static_cast<float>(radius)),
                       frameWidth);
    });
}

Coverage Disc(int size, float soft) {
    return Paint(size, [soft](Vec2 p, float half) {
        const float distance = Circle(p, Vec2(half), half - 1 - soft);
        // Paint then yields 1 - distance / soft. For size 32 and soft 4 the disc is full up to 11
        // pixels from the center, half covered at 13 and gone at 15.
        return soft > 0 ? distance / soft - 0.5f : distance;
    });
}

}  // namespace ZoMobile::SocialHubGlyph
