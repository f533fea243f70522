/*
 * Paints the vendors' boards and builds the three counters that differ only in name and cloth.
 * Each counter gets a picture of its own, half wood and half cloth, and a list of vertices and
 * indices that picks the half by its texture coordinates. The division of the picture and those
 * coordinates therefore have to change together. The three meshes go into one JSON file.
 */
#include "base/json.h"
#include "tools/merchants/sheet.h"
#include "tools/pack/pack.h"

namespace ZoMobile::Tools {

namespace {

/// The boards over the heads of vendors, where windows/merchants/stalls/stall_signs.cpp cuts them.
Painting Boards() {
    Sheet sheet(512, 512);
    // Slots stand in rows of four: number 5 lies 39 to the right of the first and 40 below it.
    // Without a sign the board stays plain at its ends.
    auto board = [&](Vec2 corner, Vec2 size, Vec2 first, int slots, const char* sign) {
        sheet.Lay("tooltip", int(corner.x), int(corner.y), int(size.x), int(size.y));
        for (int i = 0; i < slots; ++i)
            sheet.Lay("slot", int(corner.x + first.x) - 2 + i % 4 * 39,
                      int(corner.y + first.y) - 2 + i / 4 * 40, 36, 36);
        // Both signs keep 4 from the edge: on a board 206 wide the right one starts at 182 and
        // ends at 202.
        for (float x : {4.0f, size.x - 24})
            if (sign) sheet.Lay(sign, int(corner.x + x), int(corner.y) + 17, 20, 20);
    };
    board({4, 69}, {206, 54}, {28, 10}, 4, "sign-merchant");
    board({5, 14}, {206, 54}, {28, 11}, 4, "sign-bag");
    board({213, 2}, {195, 128}, {22, 26}, 8, nullptr);
    return sheet.art;
}

/// Wood in its left half, striped cloth in its right.
Painting WoodAndCloth(Color cloth) {
    Painting art(64, 64);
    // Every sixteenth row is a dark seam between planks; the noise is stretched along x as grain.
    // The cloth has a stripe at x = 36, 44, 52 and 60.
    for (int y = 0; y < 64; ++y)
        for (int x = 0; x < 64; ++x)
            art.At(x, y) =
                x < 32       ? Color(Vec3(Rgb(0x7A5632)) *
                                         (y % 16 ? 0.8f + 0.4f * Noise(Vec2(x / 16.0f, y / 2.0f), 32) : 0.5f),
                                     1)
                : x % 8 == 4 ? Rgb(0xE3B341)
                             : cloth;
    return art;
}

/// A low table with a cloth over it.
JsonValue Counter(const char* kind) {
    JsonValue::Array vertices, indices;
    // Takes half the size on each axis, and in left the start of the texture half: 0 for wood, 0.5
    // for cloth.
    auto box = [&](Vec3 middle, Vec3 half, float left) {
        for (int face = 0; face < 6; ++face) {
            // Faces 0 and 1 look along x, 2 and 3 along y, 4 and 5 along z. A vertex is five
            // numbers, hence the division.
            const int axis = face / 2, first = int(vertices.size() / 5);
            const float side = face % 2 ? 1 : -1;
            for (Vec2 corner : {Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)}) {
                Vec3 at;
                at[axis] = side;
                // Mirrored on the negative side, so that the corners run the same way round on all
                // faces when seen from outside.
                at[(axis + 1) % 3] = (corner.x * 2 - 1) * side;
                at[(axis + 2) % 3] = corner.y * 2 - 1;
                at = middle + at * half;
                // The half is used only from 0.02 to 0.48 of the width, which keeps filtering from
                // mixing in the other material.
                for (double value : {at.x, at.y, at.z, left + 0.02f + corner.x * 0.46f, corner.y})
                    vertices.emplace_back(value);
            }
            for (int corner : {0, 1, 2, 0, 2, 3}) indices.emplace_back(first + corner);
        }
    };
    box({0, 0.42f, 0}, {0.7f, 0.04f, 0.32f}, 0);
    // Reaches 0.01 beyond the board above, in front and behind, so that the two surfaces do not
    // flicker through each other.
    box({0, 0.35f, 0}, {0.42f, 0.12f, 0.33f}, 0.5f);
    // The legs end at 0.38, just where the board begins; the small box below stands on its top at
    // 0.46.
    for (float x : {-0.6f, 0.6f}) box({x, 0.19f, 0}, {0.04f, 0.19f, 0.26f}, 0);
    box({0.55f, 0.54f, 0.05f}, Vec3(0.08f), 0);
    return JsonValue::Members{{"name", kind}, {"tex", kind}, {"v", vertices}, {"i", indices}};
}

}  // namespace

void PaintStalls(Pack& pack) {
    const std::string folder = "UI/FarholtZO/Merchant/";
    pack.Add(folder + "ak_re_trade.png", Boards().Png());
    JsonValue::Array parts;
    for (auto [kind, cloth] : {std::pair("sell", 0x9A2F2Au), {"gold", 0xC9A227u}, {"buy", 0x2B568Fu}}) {
        pack.Add(folder + "Counter/" + kind + ".png", WoodAndCloth(Rgb(cloth)).Png());
        // The mesh names its texture by the same word that names the picture, so the two must stay
        // equal.
        parts.push_back(Counter(kind));
    }
    const std::string json = ToJsonText(JsonValue::Members{{"parts", parts}});
    pack.Add(folder + "Counter/merchant_counter.json", Bytes(json.begin(), json.end()));
}

}  // namespace ZoMobile::Tools
