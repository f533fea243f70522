/*
 * Paints a box texture, a laurel, window parts and icons, builds the mesh of the box, and puts
 * them in the pack under fixed asset paths. PaintLootArt is the way in: it calls the helpers,
 * encodes the finished paintings as PNG and adds them. BoxPicture and BoxMesh belong together,
 * because the mesh's texture rectangles pick the planks, the latch and the plain brass out of the
 * picture; a new layout in one needs the same change in the other. Paintings count y upwards from
 * the lower edge, while Put takes units from the upper left.
 */
#include <cmath>
#include <glm/geometric.hpp>

#include "tools/drawing/icon_brush.h"
#include "tools/drawing/signs.h"
#include "tools/drawing/skin.h"
#include "tools/pack/pack.h"

namespace ZoMobile::Tools {

namespace {

constexpr Color Gold = Rgb(0xE3B341);

/// Planks in a frame of brass, and plain brass in the upper right corner.
Painting BoxPicture() {
    Painting picture(128, 128, Gold);
    auto planks = [&](const Rect& area) {
        picture.Paint(Box(area), [](Vec2 at) {
            // Every 15 pixels a seam of 1.5 pixels is darkened by half. Noise is sampled at x / 24
            // but y / 1.5, so the grain runs sixteen times longer along the planks than across
            // them.
            const float seam = std::fmod(at.y, 15.0f) < 1.5f ? -0.5f : 0;
            return Toned(Rgb(0x8A5A30), seam + 0.4f * (Noise({at.x / 24, at.y / 1.5f}, 64) - 0.5f));
        });
        picture.Paint(Ring(Box(area), 3), Toned(Gold, -0.45f));
    };
    planks({7, 8, 76, 55});
    planks({8, 76, 66, 44});
    picture.Paint(Both(Disc({97, 116}, 3.5f), Line({97, 116}, {97, 108}, 3)), Rgb(0x2A1E0A));
    return picture;
}

/// A chest with a round lid, as the client reads boxes: z and v count the other way round.
Bytes BoxMesh() {
    ByteWriter vertices, triangles;
    std::uint16_t count = 0;
    // Corners clockwise from the lower left, as seen from outside.
    auto face = [&](std::array<Vec3, 4> corners, const Rect& uv) {
        // The first three corners must span an area, or normalize divides by zero. The end caps of
        // the lid repeat their last corner, which leaves this product intact and only makes the
        // second triangle empty.
        const Vec3 normal = glm::normalize(glm::cross(corners[1] - corners[0], corners[2] - corners[0]));
        const Vec2 at[] = {uv.Min(), {uv.x, uv.Max().y}, uv.Max(), {uv.Max().x, uv.y}};
        for (std::size_t i = 0; i < 4; ++i)
            for (float value : {corners[i].x, corners[i].y, -corners[i].z, normal.x, normal.y, -normal.z,
                                at[i].x, 1 - at[i].y})
                vertices.Put(value);
        // Negating z turns the winding round, so the order is 0, 2, 1 rather than 0, 1, 2; that
        // way it agrees with the normal written above.
        for (int corner : {0, 2, 1, 0, 3, 2}) triangles.Put(static_cast<std::uint16_t>(count + corner));
        count += 4;
    };
    constexpr Rect Side{0, 0.02f, 0.7f, 0.52f}, Latch{0.66f, 0.8f, 0.2f, 0.19f},
        Brass{0.9f, 0.1f, 0.05f, 0.05f};
    constexpr float X = 0.42f, Y = 0.4f, Z = 0.28f;
    constexpr int Staves = 6;
    // Negating x and z together is a half turn and not a mirror, so the corners stay clockwise on
    // the opposite wall.
    for (float s : {1.0f, -1.0f}) {
        face({{{-X * s, 0, -Z * s}, {-X * s, Y, -Z * s}, {X * s, Y, -Z * s}, {X * s, 0, -Z * s}}}, Side);
        face({{{X * s, 0, -Z * s}, {X * s, Y, -Z * s}, {X * s, Y, Z * s}, {X * s, 0, Z * s}}}, Side);
        // The latch stands 0.01 off the wall; in one plane the two would flicker.
        const float z = -(Z + 0.01f) * s, x = 0.07f * s;
        face({{{-x, 0.27f, z}, {-x, 0.45f, z}, {x, 0.45f, z}, {x, 0.27f, z}}}, Latch);
    }
    auto rim = [](int stave, float x) {
        const float angle = 3.14159f * float(stave) / Staves;
        return Vec3(x, Y + 0.22f * std::sin(angle), -Z * std::cos(angle));
    };
    for (int i = 0; i < Staves; ++i) {
        face({rim(i, -X), rim(i + 1, -X), rim(i + 1, X), rim(i, X)},
             {0.02f, 0.55f + 0.43f * float(i) / Staves, 0.6f, 0.43f / Staves});
        face({rim(i, X), rim(i + 1, X), {X, Y, 0}, {X, Y, 0}}, Brass);
        face({rim(i + 1, -X), rim(i, -X), {-X, Y, 0}, {-X, Y, 0}}, Brass);
    }
    ByteWriter file;
    // Six faces for walls and latches and eighteen for the lid make 24, so the header says 96
    // vertices and 24 * 6 = 144 indices.
    for (std::uint32_t word : {0u, 0u, 0u, std::uint32_t{count}, count / 4u * 6, 0u, 0u}) file.Put(word);
    file.Append(vertices.Release());
    file.Append(triangles.Release());
    return file.Release();
}

Painting Laurel() {
    Painting picture(168, 97);
    const Vec2 middle(79, 34);
    picture.Paint(Ring(Disc(middle, 52), 3), Rgb(0xCDB273));
    for (float side : {-1.0f, 1.0f})
        for (int leaf = 0; leaf < 7; ++leaf) {
            const float angle = -0.5f + 0.2f * float(leaf);
            const Vec2 out(side * std::cos(angle), std::sin(angle)),
                up(-side * std::sin(angle), std::cos(angle));
            // Leaves start at radius 59, clear of the ring at 52, and lean along the circle
            // because up is out turned by a quarter.
            const Vec2 root = middle + out * 59.0f;
            picture.Paint(Taper(root + out * 4.0f + up * 3.0f, root + out * 15.0f + up * 11.0f, 6, 1),
                          Rgb(0xCDB273));
            picture.Paint(Taper(root, root + up * 12.0f, 5, 1), Rgb(0xE8D49A));
        }
    return picture;
}

/// In units from the upper left corner.
void Put(Painting& picture, const char* part, int x, int y, int width, int height,
         SkinState state = SkinState::Normal) {
    // The lower edge is what Lay needs: a part at y 20 and 38 high ends 58 units below the top.
    picture.Lay(PaintSkin(part, width, height, state), x * SkinPixels,
                picture.Height() - (y + height) * SkinPixels);
}

void AddTimedItems(Pack& pack) {
    auto add = [&](const char* name, const Painting& picture) {
        pack.Add(std::string("UI/TempItems/") + name + ".png", picture.Png());
    };
    Painting window = PaintSkin("window", 540, 520);
    Put(window, "title", 90, 20, 360, 38);
    Put(window, "list", 44, 103, 422, 333);
    Put(window, "field", 469, 136, 22, 267);
    Put(window, "up", 466, 102, 28, 30);
    Put(window, "down", 466, 406, 28, 30);
    // Saved before the close button and the slot go on, since the same painting is then continued
    // for the next picture.
    add("ExitWindow", window);
    Put(window, "close", 470, 17, 44, 44);
    Put(window, "slot", 451, 450, 28, 28);
    add("Window", window);
    add("Row", PaintSkin("panel", 54, 103));
    add("Thumb", PaintSkin("fill-teal", 18, 172));
    add("Button", PaintSkin("button", 30, 34));
    Painting frame(192, 192);
    const Shape hole = Box({52, 50, 90, 90});
    frame.Paint(Without(Box({42, 40, 110, 110}, 8), hole), Rgb(0x1A1404));
    frame.Paint(Without(Box({45, 43, 104, 104}, 6), hole),
                [](Vec2 at) { return Toned(Gold, at.y / 160 - 0.7f); });
    add("IconFrame", frame);
}

}  // namespace

void PaintLootArt(Pack& pack) {
    pack.Add("UI/ZO/itembox_mesh.bytes", BoxMesh());
    for (const char* name : {"UI/ZO/itembox.png", "UI/ZO/itembox2022_b01.png"})
        pack.Add(name, BoxPicture().Png());
    pack.Add("UI/Loot/laurel.png", Laurel().Png());

    Painting strip(4 * 96, 96);
    for (int state = 0; state < 4; ++state) {
        // Cells are 96 pixels wide but Put counts units, so 48 per state lines up only while
        // SkinPixels is 2. Columns follow the numeric values of SkinState.
        Put(strip, "button", 48 * state, 0, 48, 48, SkinState{state});
        strip.Lay(PaintSign("drops", 76), 96 * state + 10, 10);
    }
    pack.Add("UI/ZO/drop_result_icon.png", strip.Png());
    pack.Add("UI/ZO/itemicon_noimage.png", PaintSign("help", 90).Png());
    Painting tube = PaintSkin("panel", 20, 41);
    tube.Paint(Disc({20, 48}, 15), Gold);
    tube.Paint(Disc({20, 48}, 12),
               [](Vec2 at) { return Toned(Rgb(0x3B82F6), 0.6f - glm::distance(at, Vec2(16, 53)) / 16); });
    pack.Add("UI/ZO/buff_tube.png", tube.Png());
    AddTimedItems(pack);
}

}  // namespace ZoMobile::Tools
