/*
 * Builds walls, towers, gatehouses and keeps from the plan's entries. BuildCastle looks up the
 * builder by kind; the builder calls Stand with a ground point and a turn, and what follows is
 * given in metres from there, with windows facing negative z. Visible parts go in as blocks,
 * columns and faces, while named walls add plain boxes for collision. Foundations reach 4 to 6
 * metres below the ground point, to cover sloping land.
 */
#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/gtc/constants.hpp>
#include <map>

#include "tools/zones/things.h"

namespace ZoMobile::Tools {

namespace {

constexpr Vec3 Grey{0.93f, 0.89f, 0.81f}, Dark{0.1f, 0.1f, 0.12f}, Oak{0.36f, 0.25f, 0.17f};

/// Teeth along the edge of a wall's top, from one end to the other.
void Battlement(Masonry& masonry, Vec3 from, Vec3 to, float thickness) {
    const float length = glm::distance(from, to);
    // At 24 metres this gives 12 teeth, 2 metres apart. A tooth covers the part from 0.22 to 0.78
    // of its step, and half the thickness is added at each end.
    const int teeth = std::max(2, int(length / 1.9f));
    const Vec3 step = (to - from) / float(teeth), half(thickness / 2, 0, thickness / 2);
    // Sorting the corners allows the edge to run either way. It must still lie along x or z, or
    // the box between the corners would swell far beyond the wall.
    const Vec3 low = glm::min(from, to) - half, high = glm::max(from, to) + half;
    masonry.Block(Surface::Stone, low, high + Vec3(0, 0.55f, 0), Grey);
    for (int tooth = 0; tooth < teeth; ++tooth) {
        const Vec3 a = from + step * (float(tooth) + 0.22f), b = from + step * (float(tooth) + 0.78f);
        masonry.Block(Surface::Stone, glm::min(a, b) - half + Vec3(0, 0.55f, 0),
                      glm::max(a, b) + half + Vec3(0, 1.25f, 0), Grey * 1.03f);
    }
}

/// A narrow window, with a frame around it.
void Slit(Masonry& masonry, Vec3 at, float halfWidth, float height) {
    // The given point is the middle of the opening's lower edge. The dark pane lies 0.03 further
    // out than the frame, so the frame cannot cover it.
    auto panel = [&](float grown, float outward, Surface surface, Vec3 color) {
        const float x = halfWidth + grown, low = at.y - grown, high = at.y + height + grown,
                    z = at.z - outward;
        masonry.Face(surface, {at.x - x, low, z}, {at.x - x, high, z}, {at.x + x, high, z},
                     {at.x + x, low, z}, color);
    };
    panel(0.16f, 0.03f, Surface::Stone, Grey * 0.8f);
    panel(0, 0.06f, Surface::Cloth, Dark);
}

void WallRun(const ZonePlan::Thing& thing, const Land& land, Masonry& masonry) {
    const float half = std::max(thing.size.y, 1.0f) / 2;
    // Adding to i, rather than subtracting from the size, keeps an empty list from wrapping round;
    // fewer than two points build nothing.
    for (std::size_t i = 0; i + 1 < thing.points.size(); ++i) {
        const Vec2 from = thing.points[i], way = thing.points[i + 1] - from;
        // Pieces are at most 24 metres long and each finds its own ground: 60 metres become three
        // of 20. Two equal points still give one piece, which avoids a division by zero.
        const int pieces = std::max(1, int(std::ceil(glm::length(way) / 24)));
        const float turn = glm::degrees(std::atan2(-way.y, way.x)), l = glm::length(way) / float(pieces) / 2;
        for (int piece = 0; piece < pieces; ++piece) {
            masonry.Stand(land.On(from + way * ((float(piece) + 0.5f) / float(pieces))), turn);
            masonry.Block(Surface::Stone, {-l, -4, -half}, {l, thing.height, half}, Grey);
            masonry.Block(Surface::Stone, {-l, -4, -half - 0.25f}, {l, 1.1f, half + 0.25f}, Grey * 0.85f);
            masonry.Block(Surface::Stone, {-l, thing.height - 0.45f, -half - 0.2f},
                          {l, thing.height, half + 0.2f}, Grey * 0.9f);
            for (float side : {-1.0f, 1.0f})
                Battlement(masonry, {-l, thing.height, side * half}, {l, thing.height, side * half}, 0.45f);
            masonry.Wall("Collision_Wall", {-l, -4, -half - 0.2f}, {l, thing.height + 1.2f, half + 0.2f});
        }
    }
}

void Tower(const ZonePlan::Thing& thing, const Land& land, Masonry& masonry) {
    masonry.Stand(land.On(thing.at), thing.turn);
    const float radius = thing.size.x / 2, h = thing.height;
    constexpr int sides = 12;
    masonry.Column(Surface::Stone, {0, -4, 0}, 5.2f, radius + 0.45f, radius + 0.2f, sides, Grey * 0.86f);
    masonry.Column(Surface::Stone, {0, 0, 0}, h, radius, radius * 0.97f, sides, Grey);
    masonry.Column(Surface::Stone, {0, h - 1.7f, 0}, 0.8f, radius, radius + 0.55f, sides, Grey * 0.85f);
    masonry.Column(Surface::Stone, {0, h - 0.9f, 0}, 1.7f, radius + 0.55f, radius + 0.55f, sides, Grey);
    // The teeth start at h + 0.8, the parapet's top, one for each of the tower's sides.
    for (int tooth = 0; tooth < sides; ++tooth) {
        const float angle = glm::two_pi<float>() * float(tooth) / sides;
        const Vec3 at(std::sin(angle) * (radius + 0.3f), h + 0.8f, std::cos(angle) * (radius + 0.3f));
        masonry.Column(Surface::Stone, at, 0.85f, 0.42f, 0.42f, 4, Grey * 1.03f);
    }
    // White means no roof, so the tower stays open.
    if (thing.roof.rgb != Vec3(1)) {
        masonry.Column(Surface::Stone, {0, h + 0.5f, 0}, 2, radius * 0.8f, radius * 0.8f, sides, Grey * 0.9f);
        masonry.Column(Surface::Timber, {0, h + 1.8f, 0}, 0.5f, radius * 0.8f, radius * 1.08f, sides, Oak);
        // The cone's height follows the radius: with radius 4 and h 12 it runs from 14.3 to 24.3,
        // and the pole starts 0.2 below its tip to leave no gap.
        masonry.Column(Surface::Roof, {0, h + 2.3f, 0}, radius * 2.5f, radius * 1.08f, 0.01f, sides,
                       thing.roof.rgb);
        masonry.Column(Surface::Timber, {0, h + 2.1f + radius * 2.5f, 0}, 2.2f, 0.05f, 0.03f, 4, Oak);
    }
    for (float up = 4; up < h - 3; up += 4.5f) Slit(masonry, {0, up, -radius * 0.985f}, 0.18f, 1.3f);
    masonry.Wall("Collision_Tower", {-radius * 0.86f, -4, -radius * 0.86f},
                 {radius * 0.86f, h + 2, radius * 0.86f});
}

void Gatehouse(const ZonePlan::Thing& thing, const Land& land, Masonry& masonry) {
    masonry.Stand(land.On(thing.at), thing.turn);
    // Here open is half the passage: 2.6 metres, or less in a narrow house so that 1.5 metres of
    // stone stay on each side. The width must therefore exceed 3 metres.
    const float w = thing.size.x / 2, d = thing.size.y / 2, h = thing.height, open = std::min(2.6f, w - 1.5f),
                arch = 5.4f;
    for (float side : {-1.0f, 1.0f}) {
        const float a = std::min(side * open, side * w), b = std::max(side * open, side * w);
        masonry.Block(Surface::Stone, {a, -4, -d}, {b, h, d}, Grey);
        masonry.Block(Surface::Stone, {a - 0.12f, -4, -d - 0.2f}, {b + 0.12f, 1.2f, d + 0.2f}, Grey * 0.85f);
        masonry.Wall("Collision_Gatehouse", {a, -4, -d}, {b, h + 1, d});
        for (float up = 6; up < h - 2.5f; up += 3.8f) Slit(masonry, {(a + b) / 2, up, -d}, 0.2f, 1.3f);
    }
    masonry.Block(Surface::Stone, {-open, arch, -d}, {open, h, d}, Grey * 0.98f);
    masonry.Face(Surface::Stone, {-open, arch, d}, {-open, arch, -d}, {open, arch, -d}, {open, arch, d},
                 Grey * 0.5f);
    // The round of the arch
    constexpr int steps = 5;
    for (float face : {-1.0f, 1.0f})
        for (float side : {-1.0f, 1.0f})
            for (int step = 0; step < steps; ++step) {
                // Follows a quarter circle from the side of the passage up to its middle: with
                // open at 2.6 it starts 2.8 metres up and ends at 5.4.
                auto rim = [&](int i) {
                    const float angle = glm::half_pi<float>() * float(i) / steps;
                    return Vec3(side * open * std::cos(angle), arch - open * (1 - std::sin(angle)),
                                face * (d + 0.02f));
                };
                const Vec3 corner(side * open, arch, face * (d + 0.02f)), a = rim(step), b = rim(step + 1);
                const bool clockwise = side * face > 0;
                // Repeating a corner makes the four-cornered face a triangle. Mirroring by side or
                // by face reverses the winding, hence the swap.
                masonry.Face(Surface::Stone, corner, clockwise ? b : a, clockwise ? b : a, clockwise ? a : b,
                             Grey * 0.92f);
            }
    for (float side : {-1.0f, 1.0f})  // the gate's wings stand open
        masonry.Block(Surface::Timber, {side * open - 0.09f, 0, -d - 2.4f}, {side * open + 0.09f, 4.3f, -d},
                      Oak);
    masonry.Block(Surface::Stone, {-w - 0.25f, h - 0.5f, -d - 0.25f}, {w + 0.25f, h, d + 0.25f},
                  Grey * 0.88f);
    Battlement(masonry, {-w, h, -d}, {w, h, -d}, 0.5f);
    Battlement(masonry, {-w, h, d}, {w, h, d}, 0.5f);
    Battlement(masonry, {-w, h, -d}, {-w, h, d}, 0.5f);
    Battlement(masonry, {w, h, -d}, {w, h, d}, 0.5f);
    // This box starts at the arch, which leaves the passage below it open.
    masonry.Wall("Collision_Gatehouse", {-open, arch, -d}, {open, h + 1, d});
}

void Keep(const ZonePlan::Thing& thing, const Land& land, Masonry& masonry) {
    masonry.Stand(land.On(thing.at), thing.turn);
    const float w = thing.size.x / 2, d = thing.size.y / 2, h = thing.height;
    masonry.Block(Surface::Stone, {-w, -6, -d}, {w, h, d}, Grey);
    // With h at 20 the floors come at 5, 9.6 and 14.2; the limit keeps the windows, 2 metres high,
    // below the top.
    for (float up = 5; up < h - 2; up += 4.6f) {
        masonry.Block(Surface::Stone, {-w - 0.12f, up - 1.1f, -d - 0.12f}, {w + 0.12f, up - 0.85f, d + 0.12f},
                      Grey * 0.85f);
        for (float x = -w + 2.5f; x < w - 2; x += 3.6f) Slit(masonry, {x, up, -d}, 0.42f, 2);
    }
    for (float side : {-1.0f, 1.0f}) Battlement(masonry, {-w, h, side * d}, {w, h, side * d}, 0.5f);
    for (float side : {-1.0f, 1.0f}) Battlement(masonry, {side * w, h, -d}, {side * w, h, d}, 0.5f);
    // A steep roof behind the teeth
    const float l = w - 1, v = d - 1, top = h + v * 1.5f;
    const Vec3 roof = thing.roof.rgb;
    // The two passes are half turns of one another, so the winding holds. The ridge is 0.72 as
    // long as the eaves, and the ends close with triangles, made by repeating the ridge's corner.
    for (float s : {-1.0f, 1.0f}) {
        masonry.Face(Surface::Roof, {s * l, h, s * v}, {s * l * 0.72f, top, 0}, {-s * l * 0.72f, top, 0},
                     {-s * l, h, s * v}, roof);
        masonry.Face(Surface::Roof, {s * l, h, -s * v}, {s * l * 0.72f, top, 0}, {s * l * 0.72f, top, 0},
                     {s * l, h, s * v}, roof);
    }
    masonry.Wall("Collision_Keep", {-w, -6, -d}, {w, h + 1, d});
}

}  // namespace

// Returns false, with nothing built, when the kind is none of these, so that a caller can tell and
// try something else.
bool BuildCastle(const ZonePlan::Thing& thing, const Land& land, Masonry& masonry) {
    static const std::map<std::string_view, void (*)(const ZonePlan::Thing&, const Land&, Masonry&)> kinds = {
        {"wall", WallRun}, {"tower", Tower}, {"gatehouse", Gatehouse}, {"keep", Keep}};
    const auto kind = kinds.find(thing.kind);
    if (kind == kinds.end()) return false;
    kind->second(thing, land, masonry);
    return true;
}

}  // namespace ZoMobile::Tools
