/*
 * Paints pictures from shapes, which are functions giving the distance of a point from an edge in
 * pixels, negative inside. Small shapes combine into larger ones, Paint turns distances into
 * coverage, and Cover blends the colour into each pixel. Noise and Clouds supply repeating random
 * patterns for colours.
 */
#include "tools/drawing/painting.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "base/numbers.h"
#include "engine/draw/pictures.h"

namespace ZoMobile::Tools {

Shape Disc(Vec2 center, float radius) {
    return [=](Vec2 p) { return glm::length(p - center) - radius; };
}

Shape Box(const Rect& area, float corner) {
    return [=](Vec2 p) {
        // Shrinks the box by the corner radius and takes it off again at the end, which rounds the
        // corners. In a box 10 by 6 with a corner of 1, a point 7 right of the centre gives (3,
        // -2), then 3 - 1 = 2 outside.
        Vec2 beyond = glm::abs(p - area.Center()) - area.Size() * 0.5f + corner;
        return glm::length(glm::max(beyond, Vec2(0))) + std::min(std::max(beyond.x, beyond.y), 0.0f) - corner;
    };
}

float DistanceToLine(Vec2 p, Vec2 from, Vec2 to) {
    Vec2 way = to - from;
    // Clamping holds the nearest point between the ends, so lines get round caps. The lower limit
    // turns a line of no length into a dot.
    float share = Clamp01(glm::dot(p - from, way) / std::max(glm::dot(way, way), 1e-6f));
    return glm::length(p - from - way * share);
}

Shape Line(Vec2 from, Vec2 to, float width) {
    return [=](Vec2 p) { return DistanceToLine(p, from, to) - width / 2; };
}

Shape Polygon(std::vector<Vec2> corners) {
    return [corners = std::move(corners)](Vec2 p) {
        float nearest = 1e9f;
        bool inside = false;
        for (std::size_t i = 0, j = corners.size() - 1; i < corners.size(); j = i++) {
            Vec2 a = corners[i], b = corners[j];
            nearest = std::min(nearest, DistanceToLine(p, a, b));
            // Counts the edges crossed to the right of the point; an odd number means inside. The
            // uneven comparison counts a corner shared by two edges once and skips level edges,
            // which would divide by zero.
            if ((a.y > p.y) != (b.y > p.y) && p.x < (b.x - a.x) * (p.y - a.y) / (b.y - a.y) + a.x)
                inside = !inside;
        }
        return inside ? -nearest : nearest;
    };
}

Shape Ring(Shape shape, float width) {
    return [=](Vec2 p) { return std::abs(shape(p)) - width / 2; };
}
// The smaller distance joins two shapes, the larger keeps what they share, and a negated one cuts
// its shape out.
Shape Both(Shape a, Shape b) {
    return [=](Vec2 p) { return std::min(a(p), b(p)); };
}
Shape Shared(Shape a, Shape b) {
    return [=](Vec2 p) { return std::max(a(p), b(p)); };
}
Shape Without(Shape a, Shape b) {
    return [=](Vec2 p) { return std::max(a(p), -b(p)); };
}

Painting::Painting(int width, int height, Color color)
    : width_(width), height_(height), pixels_(static_cast<std::size_t>(width * height), color) {}

// Colours are not multiplied by alpha, so the mix is divided by the new alpha. Half coverage over
// an empty pixel keeps the full colour with alpha 0.5; if both are empty, the check avoids
// dividing by zero.
static void Cover(Color& below, const Color& top, float covered) {
    float alpha = top.a * covered, left = below.a * (1 - alpha), sum = alpha + left;
    if (sum > 0) below = Color((Vec3(top) * alpha + Vec3(below) * left) / sum, sum);
}

void Painting::Paint(const Shape& shape, Color color) {
    Paint(shape, [=](Vec2) { return color; });
}

void Painting::Paint(const Shape& shape, const std::function<Color(Vec2)>& color) {
    for (int y = 0; y < height_; ++y)
        for (int x = 0; x < width_; ++x) {
            Vec2 point(static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f);
            // Measured at the middle of the pixel: a distance of 0 covers half, -0.5 covers all
            // and 0.5 nothing, which smooths edges over one pixel.
            float covered = Clamp01(0.5f - shape(point));
            if (covered <= 0) continue;
            Cover(At(x, y), color(point), covered);
        }
}

void Painting::Lay(const Painting& picture, int left, int bottom) {
    for (int y = 0; y < picture.height_; ++y)
        for (int x = 0; x < picture.width_; ++x)
            Cover(At(left + x, bottom + y), picture.pixels_[static_cast<std::size_t>(y * picture.width_ + x)],
                  1);
}

Bytes Painting::Png() const {
    Bytes bytes;
    bytes.reserve(pixels_.size() * 4);
    for (const Color& pixel : pixels_)
        for (int i = 0; i < 4; ++i)
            bytes.push_back(static_cast<std::uint8_t>(RoundToInt(Clamp01(pixel[i]) * 255)));
    return WritePng(width_, height_, bytes);
}

Vec3 Mixed(Vec3 from, Vec3 to, float share) { return glm::mix(from, to, Clamp01(share)); }

static float Corner(int x, int y, int period, std::uint32_t seed) {
    // The remainder of a negative number is negative in C++, hence the second step: -1 with a
    // period of 4 becomes 3. The period must be above 0.
    auto wrap = [=](int value) { return static_cast<std::uint32_t>((value % period + period) % period); };
    std::uint32_t hash = wrap(x) * 0x9E3779B1u ^ wrap(y) * 0x85EBCA77u ^ seed * 0xC2B2AE3Du;
    hash = (hash ^ hash >> 15) * 0x2C1B3C6Du;
    hash = (hash ^ hash >> 12) * 0x297A2D39u;
    return static_cast<float>((hash ^ hash >> 15) & 0xFFFF) / 65535;
}

float Noise(Vec2 point, int period, std::uint32_t seed) {
    Vec2 floor = glm::floor(point), share = point - floor;
    // Flattens the slope at whole numbers, so cells join without creases; 0.25 becomes about 0.16.
    share = share * share * (3.0f - 2.0f * share);
    int x = static_cast<int>(floor.x), y = static_cast<int>(floor.y);
    return glm::mix(glm::mix(Corner(x, y, period, seed), Corner(x + 1, y, period, seed), share.x),
                    glm::mix(Corner(x, y + 1, period, seed), Corner(x + 1, y + 1, period, seed), share.x),
                    share.y);
}

float Clouds(Vec2 point, int period, int layers, std::uint32_t seed) {
    float sum = 0, weight = 1, total = 0;
    // Period and point double together, so finer layers still repeat where the first one does.
    // Dividing by the total weight keeps the result from 0 to 1; at least one layer is needed.
    for (int layer = 0; layer < layers; ++layer, weight /= 2, point *= 2, period *= 2) {
        sum += weight * Noise(point, period, seed + static_cast<std::uint32_t>(layer));
        total += weight;
    }
    return sum / total;
}

}  // namespace ZoMobile::Tools
