#include "tools/figures/piece.h"

#include <algorithm>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/gtc/constants.hpp>
#include <map>

#include "base/numbers.h"
#include "engine/draw/pictures.h"
#include "tools/drawing/painting.h"
#include "tools/figures/surface.h"

// Pictures lie around a piece like labels around bottles: each arm, leg, trunk and head has a band of the
// picture, across it goes around, upwards along it. Arms share a band, and so do legs.

namespace ZoMobile::Tools {

namespace {

enum Band { TrunkBand, ArmBand, LegBand, HeadBand, BandCount };

/// Upwards along a standing body. Beyond `top` and `bottom` it closes like a dome, where the angle to there
/// counts; `radius` is about how thick the body is.
float Along(Vec3 place, float bottom, float top, float radius) {
    const float end = Clamp(place.y, bottom, top);
    return end + radius * std::atan2(place.y - end, std::hypot(place.x, place.z));
}

/// Where a point is on its label: around, -1 to 1 with 0 at the front, and along, in metres.
Vec2 OnLabel(Band band, Vec3 place) {
    const Vec3 right(std::abs(place.x), place.y, place.z);
    const auto around = [](float side, float front) { return std::atan2(side, front) / glm::pi<float>(); };
    switch (band) {
        case ArmBand: {
            const Bone& shoulder = ReferenceBones()[RightShoulder];
            const Vec3 from = right - shoulder.place;
            const Vec3 up(0.70710678f, 0.70710678f, 0);
            return {around(from.z, glm::dot(from, up)), glm::dot(from, ArmDirection)};
        }
        case LegBand: {
            // The foot is seen from its ankle, which lies behind its middle.
            const float foot = Clamp01((0.12f - place.y) / 0.08f);
            return {around(right.x - 0.1f, place.z - 0.03f * foot), place.y};
        }
        case HeadBand: {
            // The face gets more room than the back of the head.
            const float turn = around(place.x, place.z - 0.01f);
            return {turn * (1.65f - 0.65f * std::abs(turn)), Along(place, 1.67f, 1.67f, 0.1f)};
        }
        default:
            return {around(place.x, place.z), Along(place, 1.0f, 1.36f, 0.16f)};
    }
}

Band BandOf(Vec3 center, const Piece& piece) {
    if (piece.aroundHead || center.y > 1.53f) return HeadBand;
    if (ArmShare(center) > 0.5f) return ArmBand;
    return center.y < 0.93f && center.y < 0.9f + std::abs(center.x) * 0.2f ? LegBand : TrunkBand;
}

/// Calls `visit` for each pixel that a triangle covers, with the shares of its corners.
template <class Visit>
void Cover(const std::array<Vec2, 3>& corners, int size, const Visit& visit) {
    std::array<Vec2, 3> on;
    for (std::size_t i = 0; i < 3; ++i) on[i] = corners[i] * float(size) - 0.5f;
    const Vec2 low = glm::min(glm::min(on[0], on[1]), on[2]), high = glm::max(glm::max(on[0], on[1]), on[2]);
    const auto cross = [](Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; };
    const float area = cross(on[1] - on[0], on[2] - on[0]);
    if (std::abs(area) < 1e-6f) return;
    constexpr float margin = 0.02f;  // so that no gap stays between neighbours
    for (int y = std::max(int(low.y), 0); y <= std::min(int(high.y) + 1, size - 1); ++y)
        for (int x = std::max(int(low.x), 0); x <= std::min(int(high.x) + 1, size - 1); ++x) {
            const Vec2 p(x, y);
            Vec3 shares(cross(on[1] - p, on[2] - p), cross(on[2] - p, on[0] - p),
                        cross(on[0] - p, on[1] - p));
            shares /= area;
            if (std::min({shares.x, shares.y, shares.z}) >= -margin)
                visit(std::uint32_t(y * size + x), shares);
        }
}

/// Lets the colours run a little into the empty space, where smaller copies of the picture mix them.
void Spread(std::vector<Color>& pixels, int size) {
    const auto before = pixels;
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            if (before[std::size_t(y * size + x)].a > 0) continue;
            Color sum(0);
            for (int j = std::max(y - 1, 0); j <= std::min(y + 1, size - 1); ++j)
                for (int i = std::max(x - 1, 0); i <= std::min(x + 1, size - 1); ++i)
                    sum += before[std::size_t(j * size + i)] * before[std::size_t(j * size + i)].a;
            if (sum.a > 0) pixels[std::size_t(y * size + x)] = sum / sum.a;
        }
}

/// Smooth noise around 0, with a grain of so many metres.
float Grain(Vec3 place, float size) {
    const Vec3 at = place / size + 100.0f;
    return Noise({at.x + at.z * 0.7f, at.y}, 512) + Noise({at.z + 31, at.y - at.x * 0.7f}, 512) - 1;
}

/// 1 in the open, less in hollows.
float Openness(const Body& body, Vec3 place, Vec3 outwards) {
    float open = 1, weight = 0.5f;
    for (float away : {0.014f, 0.045f}) {
        open -= weight * Clamp01(1 - body(place + outwards * away) / away);
        weight *= 0.6f;
    }
    return Clamp01(open);
}

struct Relief {
    float open = -1, edge = 0;
};

/// How much room there is around a point, outside and inside.
Relief ReliefAt(const Body& body, Vec3 place, Vec3 outwards) {
    constexpr float thick = 0.012f;
    const float inside = -body(place - outwards * thick) / thick;
    return {Openness(body, place, outwards), Clamp01((0.86f - inside) * 2.2f)};
}

}  // namespace

Bytes MadePiece::Painted(const Paint& paint) const {
    std::vector<Color> colors(std::size_t(pixels * pixels), Color(0));
    Vec3 middle(0);
    for (const Spot& spot : spots) {
        Vec3 color = paint(spot);
        // Hollows are not grey but deeper in colour.
        color *= glm::mix(Vec3(1), Vec3(0.38f, 0.32f, 0.36f) + color * 0.25f, 1 - spot.open);
        colors[spot.pixel] = Color(color, 1);
        middle += color / float(spots.size());
    }
    for (int i = 0; i < 6; ++i) Spread(colors, pixels);
    Bytes bytes;
    bytes.reserve(colors.size() * 4);
    for (const Color& pixel : colors) {
        const Vec3 color = pixel.a > 0 ? Vec3(pixel) : middle;
        for (int i = 0; i < 3; ++i) bytes.push_back(std::uint8_t(RoundToInt(Clamp01(color[i]) * 255)));
        bytes.push_back(255);
    }
    return WritePng(pixels, pixels, bytes);
}

MadePiece Make(const Piece& piece) {
    const Surface skin =
        Simplified(SkinOf(piece.body, piece.low, piece.high, piece.cell), piece.tolerance, 0.075f);
    struct Cornered {
        std::array<std::uint32_t, 3> corners;
        Band band;
        std::array<Vec2, 3> label;
    };
    std::vector<Cornered> triangles;
    std::array<Vec2, BandCount> reach;  // lowest and highest of each band
    reach.fill({1e9f, -1e9f});
    for (const auto& corners : skin.triangles) {
        Vec3 center(0);
        for (std::uint32_t corner : corners) center += skin.places[corner] / 3.0f;
        if (piece.only && piece.only(center) > 0) continue;
        Cornered triangle{corners, BandOf(center, piece), {}};
        const Vec2 middle = OnLabel(triangle.band, center);
        for (std::size_t i = 0; i < 3; ++i) {
            Vec2 label = OnLabel(triangle.band, skin.places[corners[i]]);
            if (label.x - middle.x > 1) label.x -= 2;
            if (label.x - middle.x < -1) label.x += 2;
            triangle.label[i] = label;
            reach[triangle.band] = {std::min(reach[triangle.band].x, label.y),
                                    std::max(reach[triangle.band].y, label.y)};
        }
        triangles.push_back(triangle);
    }

    // Bands lie one above the other, as high as what they cover is long.
    std::array<float, BandCount> start{}, share{};
    float total = 0;
    for (std::size_t band = 0; band < BandCount; ++band) {
        share[band] =
            std::max(reach[band].y - reach[band].x, 0.0f) + (reach[band].y > reach[band].x ? 0.02f : 0.0f);
        start[band] = total;
        total += share[band];
    }
    constexpr float border = 0.012f, around = 0.46f;  // a little more than once around fits across
    const auto onPicture = [&](Band band, Vec2 label) {
        const float height = share[band] / total - 2 * border;
        const float up = (label.y - reach[band].x) / (reach[band].y - reach[band].x);
        return Vec2(0.5f + label.x * around, start[band] / total + border + up * height);
    };

    MadePiece made;
    made.pixels = piece.pixels;
    std::vector<Relief> reliefs(std::size_t(piece.pixels * piece.pixels / 4));
    std::map<std::tuple<std::uint32_t, int, int>, std::uint32_t> known;
    for (const Cornered& triangle : triangles) {
        std::array<Vec2, 3> uv;
        for (std::size_t i = 0; i < 3; ++i) {
            const std::uint32_t corner = triangle.corners[i];
            uv[i] = onPicture(triangle.band, triangle.label[i]);
            // Where a label meets itself or another one, a point is there once for each.
            const std::tuple key(corner, int(triangle.band), RoundToInt(triangle.label[i].x * 64));
            auto [place, fresh] = known.try_emplace(key, std::uint32_t(made.mesh.vertices.size()));
            if (fresh) {
                made.mesh.vertices.push_back(skin.places[corner]);
                made.mesh.normals.push_back(skin.normals[corner]);
                made.mesh.uvs.push_back(uv[i]);
                made.mesh.skin.push_back(piece.weights(skin.places[corner]));
            }
            made.mesh.indices.push_back(place->second);
        }
        Cover(uv, piece.pixels, [&](std::uint32_t pixel, Vec3 shares) {
            Vec3 place(0), outwards(0);
            for (std::size_t i = 0; i < 3; ++i) {
                place += skin.places[triangle.corners[i]] * shares[int(i)];
                outwards += skin.normals[triangle.corners[i]] * shares[int(i)];
            }
            outwards = Normalized(outwards);
            // Hollows are soft: one look is enough for four pixels.
            const auto across = std::uint32_t(piece.pixels);
            Relief& relief = reliefs[pixel / across / 2 * (across / 2) + pixel % across / 2];
            if (relief.open < 0) relief = ReliefAt(piece.body, place, outwards);
            // Between its corners a triangle lies below the surface, where another layer may be.
            if (piece.layerAt) place -= outwards * piece.body(place);
            const auto [layer, rim] = piece.layerAt ? piece.layerAt(place) : std::pair(0, 0.0f);
            made.spots.push_back({pixel, place, outwards, relief.open, relief.edge,
                                  Grain(place * Vec3(1, 0.4f, 1), 0.035f), Grain(place, 0.006f), layer, rim});
        });
    }
    return made;
}

}  // namespace ZoMobile::Tools
