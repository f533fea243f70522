/*
 * Paints, shapes and animates two small models and adds them to the pack with the two texts that
 * name them. Each builder draws one picture, cuts cards or a turned body out of parts of it, hangs
 * these on nodes and gives the nodes looping channels. Pieces and channels refer to nodes by
 * index, so the order in which nodes are added matters.
 */
#include <numbers>

#include "tools/drawing/icon_brush.h"
#include "tools/worn/sheets.h"
#include "tools/worn/wing_writer.h"

// A fairy, and a sign that floats behind the head. Both move by channels of their own.
namespace ZoMobile::Tools {

namespace {

using Channel = WingSource::Channel;
constexpr float Round = 2 * std::numbers::pi_v<float>;

/// `at` gets the share of the time that has passed.
Channel Keys(int node, Channel::Path path, float seconds, int count, const std::function<Vec4(float)>& at) {
    // Both ends are written, so a count of 24 gives 25 keys, and the loop closes without a jump
    // only when at(0) and at(1) agree. The count must be above zero.
    Channel channel{node, path};
    for (int key = 0; key <= count; ++key) {
        channel.times.push_back(seconds * float(key) / float(count));
        channel.values.push_back(at(float(key) / float(count)));
    }
    return channel;
}

Vec4 Turn(Vec3 degrees) {
    const Quat turn = FromEuler(degrees);
    return {turn.x, turn.y, turn.z, turn.w};
}

MeshData Card(const Rect& area, const Rect& picture) {
    MeshData mesh;
    AddSheet(mesh, 2, 2, [&](int column, int row) {
        const Vec2 share(column, 1 - row);
        return SheetPoint{Vec3(area.Min() + share * area.Size(), 0), picture.Min() + share * picture.Size()};
    });
    mesh.ComputeNormals();
    return mesh;
}

Bytes Fairy() {
    // A wing on the left; on the right the body, from the hair down to the hem.
    IconBrush brush(128);
    for (const Shape& wing : {Taper({1, 15}, {15, 24}, 1, 13), Taper({1, 14}, {12, 6}, 1, 9)})
        brush.Fill(wing, [&](Vec2 p) {
            return glm::mix(Rgb(0xE6FFFB), Rgb(0x46C8D8), glm::smoothstep(-2.0f, 0.0f, wing(p)));
        });
    // Each box covers the top of the one before, so the order counts: green stays below 16, skin
    // from 16 to 24 and hair above.
    brush.Flat(Box({24, -1, 9, 34}), Rgb(0x58C878));
    brush.Flat(Box({24, 16, 9, 17}), Rgb(0xFFE0C4));
    brush.Flat(Box({24, 24, 9, 9}), Rgb(0xF5C542));

    WingSource fairy{.images = {brush.Picture().Png()}, .materials = {{}}};
    constexpr Vec3 Beside{0.52f, 0.42f, 0.05f};
    constexpr int Body = 1;
    constexpr float Seconds = 3;
    fairy.nodes.push_back({"Body", 0, {.position = Beside}});
    MeshData body;
    // Picture height goes by outline step, not by metres: the fifth of the nine points gets share
    // 0.5, which is unit 16 of 32, where green meets skin.
    AddTurned(body,
              {{0, 0.115f},
               {0.026f, 0.104f},
               {0.033f, 0.08f},
               {0.024f, 0.057f},
               {0.007f, 0.047f},
               {0.022f, 0.034f},
               {0.012f, 0},
               {0.04f, -0.06f},
               {0, -0.1f}},
              8, {0.85f, 0.02f, 0.1f, 0.96f});
    body.ComputeNormals();
    fairy.pieces.push_back({Body, 0, body});
    // Height swings twice for each swing sideways, which draws a figure of eight.
    fairy.channels.push_back(Keys(Body, Channel::Position, Seconds, 24, [&](float share) {
        return Vec4(Beside + Vec3(0.04f * std::cos(Round * share), 0.05f * std::sin(2 * Round * share),
                                  0.06f * std::sin(Round * share)),
                    0);
    }));
    for (float side : {1.0f, -1.0f}) {
        const int node = int(fairy.nodes.size());
        fairy.nodes.push_back(
            {side > 0 ? "RightWing" : "LeftWing", Body, {.position = {0, 0.025f, -0.015f}}});
        // A negative width mirrors the left card about the body, while it shows the same part of
        // the picture.
        fairy.pieces.push_back({node, 0, Card({0, -0.09f, 0.14f * side, 0.2f}, {0, 0, 0.72f, 1})});
        // Twelve beats over 24 keys put each key on an extreme, so the angle alternates between 63
        // and 7 degrees; with 12 keys it would stay at 63.
        fairy.channels.push_back(Keys(node, Channel::Rotation, Seconds, 24, [&](float share) {
            return Turn({0, side * (35 + 28 * std::cos(12 * Round * share)), 0});
        }));
    }
    return fairy.File();
}

Bytes Sign() {
    constexpr Vec2 Middle{16, 16};
    constexpr Color Gold = Rgb(0xFFD76A);
    IconBrush brush(128);
    brush.Flat(Without(Star(Middle, 12, 15.6f, 11), Disc(Middle, 11.4f)), Gold);
    brush.Flat(Both(Ring(Disc(Middle, 11.4f), 1.2f), Ring(Disc(Middle, 9), 0.8f)), Toned(Gold, 0.5f));

    WingSource sign{.images = {brush.Picture().Png()}, .materials = {{}}};
    sign.nodes.push_back({"Sign", 0, {.position = {0, 0.14f, -0.2f}}});
    sign.pieces.push_back({1, 0, Card({-0.27f, -0.27f, 0.54f, 0.54f}, {0, 0, 1, 1})});
    // Keys 45 degrees apart are needed, as 0 and 360 are the same rotation and two keys alone
    // would show no turn.
    sign.channels.push_back(Keys(1, Channel::Rotation, 16, 8, [](float share) {
        return Turn({0, 0, 360 * share});
    }));
    return sign.File();
}

}  // namespace

// The file names in both texts must match the paths added here, without folder and ending.
void AddCosmetics(Pack& pack) {
    pack.Add("ZoWings/spring_fairy.bytes", Fairy());
    pack.Add("ZoWings/sun_sign.bytes", Sign());
    AddText(pack, "ZoWings/fairy_manifest.txt", "# item, file\n810180000\tspring_fairy\n");
    AddText(pack, "ZoCosmetics/catalog.json", R"({"entries": [
  {"id": 810180000, "file": "spring_fairy", "joint": 2, "fx": [{"bundle": "cos:fairy_dust", "joint": 0}]},
  {"id": 810181000, "file": "sun_sign", "joint": 14, "fx": [{"bundle": "cos:sun_glow", "joint": 0}]}
]}
)");
}

}  // namespace ZoMobile::Tools
