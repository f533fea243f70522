/*
 * Makes mottled textures and eight-sided pedestals, and adds them to the pack as PNG pictures and
 * JSON meshes. Mottled mixes two colours by a pattern; Turned sweeps an outline around the y axis
 * into vertices, normals, uv and triangles. AddPedestal joins a stone body and a coloured band
 * into one JSON file for a nation and rank. The parts name their textures by text, so those names
 * must match the pictures that AddTownArt adds.
 */
#include <fmt/format.h>

#include <cmath>
#include <glm/geometric.hpp>
#include <numbers>

#include "base/json.h"
#include "tools/drawing/painting.h"
#include "tools/pack/pack.h"

namespace ZoMobile::Tools {

namespace {

constexpr int Size = 64;

/// Between two colours, by a pattern from 0 to 1 over the picture's shares.
Bytes Mottled(Vec3 dark, Vec3 light, const std::function<float(Vec2)>& pattern) {
    Painting picture(Size, Size);
    for (int y = 0; y < Size; ++y)
        for (int x = 0; x < Size; ++x)
            picture.At(x, y) = Color(Mixed(dark, light, pattern(Vec2(x, y) / float(Size))), 1);
    return picture.Png();
}

/// Eight sides around an outline of radii and heights.
JsonValue Turned(const std::vector<Vec2>& outline, const std::string& texture) {
    constexpr int sides = 8;
    JsonValue::Array vertices, normals, uv, triangles;
    auto add = [](JsonValue::Array& list, Vec3 v) {
        // Rounds to three decimals, which keeps the JSON text short.
        for (int axis = 0; axis < 3; ++axis) list.emplace_back(std::round(v[axis] * 1000.0) / 1000);
    };
    auto at = [](Vec2 point, int side) {
        // Half a side of offset turns a flat face, not a corner, towards each axis. Radii are
        // measured to the corners: 2.6 gives faces about 2.4 from the middle. Side 8 falls on side
        // 0 again and closes the ring.
        const float angle = (float(side) + 0.5f) * 2 * std::numbers::pi_v<float> / sides;
        return Vec3(point.x * std::cos(angle), point.y, point.x * std::sin(angle));
    };
    int first = 0;
    for (std::size_t i = 0; i + 1 < outline.size(); ++i)
        for (int side = 0; side < sides; ++side, first += 4) {
            const Vec3 corners[] = {at(outline[i], side), at(outline[i + 1], side),
                                    at(outline[i + 1], side + 1), at(outline[i], side + 1)};
            // Up along the outline crossed with the way around points outwards; on a ledge that
            // runs inwards it points up.
            const Vec3 out = glm::normalize(glm::cross(corners[1] - corners[0], corners[3] - corners[0]));
            for (const Vec3 corner : corners) {
                add(vertices, corner);
                add(normals, out);
                // The texture is laid on by position, one repeat for two units, with height added
                // to both shares so that upright faces are not smeared.
                uv.insert(uv.end(), {double(corner.x + corner.y) / 2, double(corner.z + corner.y) / 2});
            }
            for (int corner : {0, 1, 2, 0, 2, 3}) triangles.emplace_back(first + corner);
        }
    return JsonValue::Members{{"pivot", JsonValue::Array{0, 0, 0}},
                              {"vertices", vertices},
                              {"normals", normals},
                              {"uv", uv},
                              {"triangles", triangles},
                              {"texture", texture}};
}

void AddPedestal(Pack& pack, const std::string& nation, int rank) {
    // The seats are 3.0, 2.6 and 2.2 high for ranks 1 to 3. The outline above 0.9 and the band
    // above 1.1 hang on this, so a much lower seat would fold them over.
    const float seat = 3.4f - 0.4f * float(rank);
    const std::string name = fmt::format("havelranker_{}_a{}", nation, rank);
    // The foot starts at -0.5, below the origin, and the last point on the axis closes the top.
    const JsonValue stone = Turned({{2.6f, -0.5f},
                                    {2.6f, 0.4f},
                                    {2.1f, 0.4f},
                                    {2.1f, 0.9f},
                                    {1.6f, 0.9f},
                                    {1.5f, seat - 0.4f},
                                    {1.9f, seat - 0.2f},
                                    {1.9f, seat},
                                    {0, seat}},
                                   "stone");
    // Slightly wider than the shaft, 1.65 against about 1.6, so that it lies in front of the
    // stone.
    const JsonValue band = Turned({{1.65f, 1.1f}, {1.6f, seat - 0.6f}}, "band_" + nation);
    const std::string text = ToJsonText(JsonValue::Members{{"name", name},
                                                           {"seatHeight", double(seat)},
                                                           {"rotation", JsonValue::Array{0, 0, 0, 1}},
                                                           {"scale", JsonValue::Array{1, 1, 1}},
                                                           {"parts", JsonValue::Array{stone, band}}});
    pack.Add("HavelmereStatues/" + name + ".json", Bytes(text.begin(), text.end()));
}

}  // namespace

void AddTownArt(Pack& pack) {
    auto clouds = [](Vec2 at) { return Clouds(at * 4.0f, 4, 3); };
    pack.Add("HavelmereStatues/stone.png", Mottled({0.5f, 0.48f, 0.45f}, {0.78f, 0.75f, 0.7f}, clouds));
    pack.Add("HavelmereStatues/band_dorvak.png",
             Mottled({0.45f, 0.09f, 0.08f}, {0.62f, 0.15f, 0.12f}, clouds));
    pack.Add("HavelmereStatues/band_aurenth.png",
             Mottled({0.09f, 0.2f, 0.48f}, {0.15f, 0.3f, 0.66f}, clouds));
    for (const char* nation : {"dorvak", "aurenth"})
        for (int rank : {1, 2, 3}) AddPedestal(pack, nation, rank);

    const std::string costume = "streaming/ZoNpcCostumes/npc_scarecrow_tex/scarecrow_";
    pack.Add(costume + "head.png", Mottled({0.8f, 0.7f, 0.35f}, {1, 1, 0.75f},
                                           [](Vec2 at) { return Noise(at * Vec2(32, 0), 32); }));
    pack.Add(costume + "body.png", Mottled({0.2f, 0.4f, 0.9f}, {0.5f, 0.8f, 1}, clouds));
    pack.Add(costume + "leg.png", Mottled({0.5f, 0.45f, 0.4f}, {0.8f, 0.75f, 0.7f}, clouds));
}

}  // namespace ZoMobile::Tools
