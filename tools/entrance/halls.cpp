/*
 * Paints the surfaces of a hall, builds its geometry and packs both into one model for each of the
 * two nations. A Style holds what differs between the halls, and the geometry is shared. BuildHall
 * lets BuildNave, BuildThrone and BuildFinery add sheets, blocks, columns and lamps to one
 * LitPlace, which is turned into a mesh only when everything is in it. Surfaces name their
 * material by a number from Materials, and the pictures are added to the model in that same order.
 */
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "base/numbers.h"
#include "tools/drawing/crest.h"
#include "tools/drawing/lit_place.h"
#include "tools/drawing/painting.h"
#include "tools/pack/pack.h"

// The two halls in which the characters of an account wait to be chosen. The hero stands at the origin and
// looks south, at the camera; the nave runs north to the throne.

namespace ZoMobile::Tools {

namespace {

// The colours of light may exceed 1, as they are strengths and not paint.
struct Style {
    Nation nation;
    Color wall, floorLight, floorDark;
    Color daylight, fire;
    Vec3 ambient;
};
const Style AurenthHall{.nation = Aurenth,
                        .wall = Rgb(0xD9CDB8),
                        .floorLight = Rgb(0xCFC4B2),
                        .floorDark = Rgb(0x8C8496),
                        .daylight = Color(1.1f, 0.98f, 0.78f, 1),
                        .fire = Color(1.9f, 1.05f, 0.42f, 1),
                        .ambient = {0.06f, 0.08f, 0.14f}};
const Style DorvakHall{.nation = Dorvak,
                       .wall = Rgb(0x9B8B82),
                       .floorLight = Rgb(0x8E7F78),
                       .floorDark = Rgb(0x5B4C4C),
                       .daylight = Color(1.25f, 0.42f, 0.2f, 1),
                       .fire = Color(2.3f, 1.0f, 0.34f, 1),
                       .ambient = {0.09f, 0.05f, 0.07f}};

// Scales the colour but leaves alpha alone, so shading never changes what is cut out later.
Color Shaded(const Color& color, float light) { return {Vec3(color) * light, color.a}; }

// ---- Pictures

Bytes Stone(const Color& color, std::uint32_t seed) {
    constexpr int Size = 256, Rows = 4;
    Painting picture(Size, Size);
    for (int y = 0; y < Size; ++y)
        for (int x = 0; x < Size; ++x) {
            const Vec2 at = Vec2(x, y) / float(Size);
            const int row = int(at.y * Rows);
            // Two stones fill a row, and odd rows are shifted by half a stone to give a bond.
            const float across = at.x * 2 + float(row % 2) * 0.5f;
            const Vec2 in{across - std::floor(across), at.y * Rows - float(row)};
            // Distance to the nearest edge in pixels, as a stone covers 128 by 64 of them. The
            // joint below darkens the outermost 2.2 pixels.
            const Vec2 edge = glm::min(in, 1.0f - in) * Vec2(128, 64);
            const float joint = Clamp01(std::min(edge.x, edge.y) / 2.2f);
            // Numbers the stones so that each has one tone. The remainder joins the halves cut by
            // the picture's border: in row 1 the left end has across 0.7 and the right end 2.3,
            // and both come to stone 2. The picture can therefore repeat without a seam.
            const int stone = int(std::floor(across)) % 2 + row * 2;
            const float tone = 0.9f + 0.12f * Noise(Vec2(stone * 3 + 1, 7), 64, seed);
            const float grain = 0.8f + 0.32f * Clouds(at * 8.0f, 8, 5, seed);
            picture.At(x, y) = Shaded(color, tone * grain * glm::mix(0.55f, 1.0f, joint));
        }
    return picture.Png();
}

Bytes Floor(const Style& style) {
    constexpr int Size = 256;
    Painting picture(Size, Size);
    for (int y = 0; y < Size; ++y)
        for (int x = 0; x < Size; ++x) {
            // Runs from 0 to 2, giving two tiles each way. That is the smallest checkerboard that
            // still alternates when the picture repeats.
            const Vec2 at = Vec2(x, y) / float(Size) * 2.0f;
            const Vec2 in = at - glm::floor(at);
            const bool dark = (int(at.x) + int(at.y)) % 2 != 0;
            const Vec2 edge = glm::min(in, 1.0f - in) * 128.0f;
            const float joint = Clamp01(std::min(edge.x, edge.y) / 1.6f);
            // The value is 0 where the noise crosses its middle, which draws thin dark lines. The
            // root taken below keeps them narrow. Dark and light tiles use different seeds, so
            // veins stop at the joints.
            const float veins = std::abs(Clouds(at * 3.0f, 6, 5, dark ? 4 : 9) - 0.5f) * 2;
            picture.At(x, y) = Shaded(dark ? style.floorDark : style.floorLight,
                                      (0.82f + 0.3f * std::sqrt(veins)) * glm::mix(0.6f, 1.0f, joint));
        }
    return picture.Png();
}

Bytes Banner(const Style& style) {
    constexpr int Width = 128, Height = 384;
    Painting picture(Width, Height);
    // Its lower end is a swallowtail.
    const Shape cloth =
        Polygon({{2, Height - 1}, {Width - 2, Height - 1}, {Width - 2, 4}, {Width / 2, 52}, {2, 4}});
    // Returns a brush that shades a colour with upright folds and some unevenness. The colour is
    // captured by value, since callers pass temporaries.
    auto weave = [&](const Color& color) {
        return [&, color](Vec2 p) {
            const float fold = 0.82f + 0.2f * std::sin(p.x / Width * 12.5f) + 0.14f * Clouds(p / 32.0f, 4, 3);
            return Shaded(color, fold);
        };
    };
    picture.Paint(cloth, weave(style.nation.metal));
    // A shape gives a distance that is negative inside, so adding 6 draws the outline in by 6
    // pixels and leaves a hem of metal.
    const Shape inner = [cloth](Vec2 p) { return cloth(p) + 6; };
    // The colour changes with height, so the brush is made anew for each pixel. It goes from dark
    // at the bottom to the full cloth colour at about three quarters of the height.
    picture.Paint(inner, [&](Vec2 p) {
        return weave(glm::mix(style.nation.clothDark, style.nation.cloth, Clamp01(p.y / Height * 1.3f)))(p);
    });
    picture.Paint(Crest(style.nation, {Width / 2, Height * 0.62f}, 40), weave(style.nation.metal));
    for (float y : {Height * 0.34f, Height * 0.9f})
        picture.Paint(Box({12, y, Width - 24, 4}), weave(style.nation.metal));
    return picture.Png();
}

Bytes Carpet(const Style& style) {
    constexpr int Size = 256;
    Painting picture(Size, Size);
    for (int y = 0; y < Size; ++y)
        for (int x = 0; x < Size; ++x) {
            // Counts from the nearer long side only. The stripes thus run along y without a break
            // when the carpet repeats lengthwise.
            const float edge = std::min(x, Size - 1 - x);
            const bool border = edge < 6 || (edge > 26 && edge < 32);
            // Steps across plus steps along from the middle, whose lines of equal value are
            // diamonds. Values from 75 to 81 draw the outline, those below 10 the small one in the
            // centre.
            const float diamond = std::abs(x - Size / 2) + std::abs(y - Size / 2);
            const bool figure = edge > 32 && (std::abs(diamond - 78) < 4 || diamond < 10);
            const Color& color = border || figure ? style.nation.metal
                                 : edge < 32      ? style.nation.clothDark
                                                  : style.nation.cloth;
            picture.At(x, y) = Shaded(color, 0.7f + 0.4f * Clouds(Vec2(x, y) / 16.0f, 16, 3));
        }
    return picture.Png();
}

/// Set into the floor below the hero.
Bytes Medallion(const Style& style) {
    constexpr int Size = 512;
    const Vec2 middle(Size / 2);
    Painting picture(Size, Size);
    auto polished = [&](const Color& color) {
        return [color](Vec2 p) { return Shaded(color, 0.72f + 0.4f * Clouds(p / 32.0f, 16, 5)); };
    };
    // Painted from the outside in, each disc covering the middle of what came before.
    picture.Paint(Disc(middle, Size / 2 - 2), polished(style.floorDark));
    picture.Paint(Ring(Disc(middle, Size / 2 - 10), 9), polished(style.nation.metal));
    picture.Paint(Ring(Disc(middle, Size / 2 - 52), 5), polished(style.nation.metal));
    for (int i = 0; i < 24; ++i) {
        const float turn = float(i) / 24 * 6.2831853f;
        // The 24 studs sit at radius 225, halfway between the two rings at 246 and 204. Large
        // metal ones alternate with small ones of stone.
        const Vec2 at = middle + Vec2(std::sin(turn), std::cos(turn)) * (Size / 2.0f - 31);
        picture.Paint(Disc(at, i % 2 ? 4 : 8), polished(i % 2 ? style.floorLight : style.nation.metal));
    }
    picture.Paint(Disc(middle, Size / 2 - 58), polished(style.nation.cloth));
    picture.Paint(Crest(style.nation, middle, 130), polished(style.nation.metal));
    return picture.Png();
}

/// The great window behind the throne, or the mouth of the forge.
Bytes Window(const Style& style) {
    constexpr int Width = 256, Height = 512;
    Painting picture(Width, Height);
    const Vec2 middle(Width / 2, Height * 0.68f);
    // A box with a round head. The radius of 114 is half the box's width of 228, so the curve
    // meets the sides without a step.
    const Shape opening =
        Both(Box({14, 10, Width - 28, Height * 0.74f}), Disc({Width / 2, Height * 0.755f}, 114));
    picture.Paint(opening, [&](Vec2 p) {
        const float glow = 1.25f - glm::length(p - middle) / 420 + 0.25f * Clouds(p / 40.0f, 8, 4, 3);
        // Panes of 28 by 40 pixels. Each takes its brightness from the noise of its cell, and a
        // few turn blue. The horned nation has no panes, just one fiery glow.
        const Vec2 cell = glm::floor(p / Vec2(28, 40));
        const float pane = style.nation.horned ? 1 : 0.86f + 0.24f * Noise(cell, 64, 5);
        const Color tone = style.nation.horned ? Color(1.0f, 0.45f, 0.16f, 1) : Color(1.0f, 0.93f, 0.74f, 1);
        const Color glass =
            !style.nation.horned && Noise(cell, 64, 8) > 0.62f ? Color(0.55f, 0.72f, 1.0f, 1) : tone;
        return Shaded(glass, glow * pane);
    });
    const Color lead = Rgb(0x2A2220);
    // Lines are clipped to the opening, so the bars below can be drawn longer than needed and
    // still don't stick out.
    auto paint = [&](const Shape& shape) { picture.Paint(Shared(shape, opening), lead); };
    paint(Ring(opening, 14));
    for (int i = 1; i < 4; ++i) {
        const float x = float(i) * Width / 4;
        paint(Box({x - 3, 0, 6, Height * 0.6f}));
    }
    for (int i = 1; i < 6; ++i) paint(Box({0, float(i) * 58, Width, 4}));
    paint(Ring(Disc(middle, 74), 9));
    paint(Ring(Crest(style.nation, middle, 54), 5));
    return picture.Png();
}

// ---- The hall

enum Materials {
    // The numbers are used as places in the model's list of materials. A new entry needs a surface
    // call at the same place in BuildHall.
    StoneWork,
    FloorWork,
    MetalWork,
    ClothWork,
    CarpetWork,
    MedallionWork,
    WindowWork,
    MaterialCount
};

// Half widths are measured from the middle of the nave. Springing is the height at which the
// arches start, and the vault rests on NaveWallTop.
constexpr float NaveHalf = 3.1f, AisleWall = 6.1f, Springing = 4.4f, NaveWallTop = 6.6f;
constexpr float South = -5.5f, North = 12.6f, Bay = 3.6f;
constexpr int Bays = 5;
// Gives z of a row of columns. Bay 0 is at -5 and bay 1 at -1.4; five bays need six rows, so loops
// over columns run up to and including Bays.
float ColumnAt(int bay) { return -5.0f + float(bay) * Bay; }

void BuildNave(LitPlace& hall) {
    const LitPlace::Surface stone{.material = StoneWork, .tile = 1.7f},
        floor{.material = FloorWork, .tile = 2.4f};
    // A sheet is given by a function from u and v, both 0 to 1, to a place in the hall.
    hall.AddSheet(
        floor,
        [](float u, float v) {
            return Vec3(glm::mix(-AisleWall, AisleWall, u), 0, glm::mix(South, North, v));
        },
        0.3f);
    for (float side : {-1.0f, 1.0f}) {
        auto upright = [&](float x, float low, float high) {
            hall.AddSheet(
                stone,
                [=](float u, float v) {
                    // Mirroring a wall would also turn its face round. Running u the other way on
                    // one side undoes this, so both walls face the nave. The hangings, the aisle
                    // ceilings and the walls over the arches do the same.
                    return Vec3(x, glm::mix(low, high, v),
                                side > 0 ? glm::mix(North, South, u) : glm::mix(South, North, u));
                },
                0.5f);
        };
        upright(side * AisleWall, 0.5f, 4.5f);
        upright(side * AisleWall, 4.75f, 5.6f);
        // A plinth and a cornice break up the outer walls, with a hanging in each bay.
        const float wall = side * (AisleWall - 0.06f);
        hall.AddBlock(stone, {wall - 0.12f, 0, South}, {wall + 0.12f, 0.5f, North});
        hall.AddBlock(stone, {wall - 0.1f, 4.5f, South}, {wall + 0.1f, 4.75f, North});
        for (int bay = 0; bay < Bays; ++bay)
            hall.AddSheet({.material = ClothWork, .tile = 0}, [=](float u, float v) {
                const float along = (side > 0 ? 0.5f - u : u - 0.5f) * 1.3f;
                // The waves stay between 0.01 and 0.09 in front of the wall, so the cloth never
                // dips into it. In height it fits between plinth and cornice, from 0.75 to 4.35.
                return Vec3(wall - side * (0.05f + 0.04f * std::sin(u * 12)), 0.75f + v * 3.6f,
                            ColumnAt(bay) + Bay / 2 + along);
            });
        hall.AddSheet(
            stone,
            [=](float u, float v) {
                return Vec3(side * glm::mix(NaveHalf, AisleWall, side > 0 ? u : 1 - u), 5.6f,
                            glm::mix(North, South, v));
            },
            0.5f);
        for (int bay = 0; bay <= Bays; ++bay) {
            const float z = ColumnAt(bay);
            hall.AddBlock(stone, {side * NaveHalf - 0.52f, 0, z - 0.52f},
                          {side * NaveHalf + 0.52f, 0.28f, z + 0.52f});
            // Pairs of height above the base and radius. The last height, 3.85, ends at 4.13,
            // where the block on top begins; changing one means changing the other.
            hall.AddColumn(stone, {side * NaveHalf, 0.28f, z},
                           {{0, 0.5f},
                            {0.12f, 0.5f},
                            {0.2f, 0.4f},
                            {0.34f, 0.37f},
                            {3.35f, 0.33f},
                            {3.45f, 0.4f},
                            {3.75f, 0.52f},
                            {3.85f, 0.52f}});
            hall.AddBlock(stone, {side * NaveHalf - 0.55f, 4.13f, z - 0.55f},
                          {side * NaveHalf + 0.55f, Springing, z + 0.55f});
            // The last row of columns has no neighbour to span an arch to.
            if (bay == Bays) break;
            // The wall over the arch between two columns.
            constexpr float Inner = Bay / 2 - 0.42f;
            const float middle = z + Bay / 2;
            hall.AddArch(stone, {side * NaveHalf, Springing, middle}, Inner, Inner + 0.3f, 0.8f, true);
            hall.AddSheet(stone, [=](float u, float v) {
                const float along = (side > 0 ? 1 - u : u) * 2 - 1;
                const float at = along * Bay / 2;
                // Height of the arch above its springing. In the middle it is 1.38, so the wall
                // starts at 5.78. Beyond the arch the difference turns negative, and the limit of
                // 0 keeps the root valid and starts the wall at the springing.
                const float round = std::sqrt(std::max(0.0f, Inner * Inner - at * at));
                return Vec3(side * (NaveHalf - 0.3f), glm::mix(Springing + round, NaveWallTop, v),
                            middle + at);
            });
        }
    }
    // A round vault with a rib over each pair of columns.
    hall.AddSheet(
        stone,
        [](float u, float v) {
            // Half a circle from one wall to the other, slightly flattened: the crown is at 6.6 +
            // 2.79 = 9.39.
            const float turn = u * 3.14159265f;
            return Vec3(-std::cos(turn) * NaveHalf, NaveWallTop + std::sin(turn) * NaveHalf * 0.9f,
                        glm::mix(North, South, v));
        },
        0.5f);
    // The ribs reach down to 9.1 at the crown, so they stand out about 0.29 below the vault.
    for (int bay = 0; bay <= Bays; ++bay)
        hall.AddArch(stone, {0, NaveWallTop - 0.1f, ColumnAt(bay)}, NaveHalf * 0.84f, NaveHalf, 0.5f, false);
}

void BuildThrone(LitPlace& hall) {
    const LitPlace::Surface stone{.material = StoneWork, .tile = 2.2f}, metal{.material = MetalWork},
        carpet{.material = CarpetWork, .tile = 2.2f}, cloth{.material = CarpetWork, .tile = 1.2f};
    constexpr float Foot = 7.6f, Step = 0.17f;
    // Each of the four steps starts 0.42 further back and is 0.2 narrower on either side. All of
    // them run on to the north wall, so no gap opens between them.
    for (int i = 0; i < 4; ++i) {
        const float edge = Foot + float(i) * 0.42f, wide = 3.0f - float(i) * 0.2f;
        hall.AddBlock(stone, {-wide, float(i) * Step, edge}, {wide, float(i + 1) * Step, North});
        // The carpet covers the front of a step and then its top. It lies 0.012 clear of the
        // stone, because surfaces in the same plane would flicker through each other.
        hall.AddSheet(carpet, [=](float u, float v) {
            return Vec3(glm::mix(-1.1f, 1.1f, u), glm::mix(float(i), float(i + 1), v) * Step, edge - 0.012f);
        });
        hall.AddSheet(carpet, [=](float u, float v) {
            // On the top step it goes on for 1.6, to 10.46, and so ends under the throne that
            // starts at 10.4.
            return Vec3(glm::mix(-1.1f, 1.1f, u), float(i + 1) * Step + 0.012f,
                        edge + v * (i < 3 ? 0.42f : 1.6f));
        });
    }
    hall.AddSheet(carpet, [](float u, float v) {
        // Starts at 1.9, just past the medallion, whose edge is at 1.7.
        return Vec3(glm::mix(-1.1f, 1.1f, u), 0.012f, glm::mix(1.9f, Foot, v));
    });
    // The top of the steps, 0.68, on which the whole throne stands.
    const float y = 4 * Step, z = 10.4f;
    hall.AddBlock(stone, {-0.75f, y, z}, {0.75f, y + 0.5f, z + 0.9f});
    hall.AddBlock(cloth, {-0.5f, y + 0.5f, z - 0.02f}, {0.5f, y + 0.6f, z + 0.7f});
    for (float side : {-1.0f, 1.0f}) {
        hall.AddBlock(metal, {side * 0.65f - 0.11f, y + 0.5f, z - 0.05f},
                      {side * 0.65f + 0.11f, y + 0.92f, z + 0.8f});
        hall.AddColumn(metal, {side * 0.65f, y, z + 0.85f},
                       {{0, 0.12f}, {2.5f, 0.1f}, {2.6f, 0.2f}, {2.75f, 0.16f}, {3.1f, 0.01f}}, 10);
    }
    hall.AddBlock(stone, {-0.62f, y, z + 0.8f}, {0.62f, y + 2.2f, z + 1.0f});
    hall.AddArch(metal, {0, y + 2.2f, z + 0.9f}, 0.46f, 0.66f, 0.24f, false);
}

void BuildFinery(LitPlace& hall, const Style& style) {
    const LitPlace::Surface metal{.material = MetalWork}, cloth{.material = ClothWork, .tile = 0};
    // Lies 0.004 above the floor for the same reason as the carpet.
    hall.AddSheet(
        {.material = MedallionWork, .tile = 0},
        [](float u, float v) { return Vec3(u - 0.5f, 0.004f, v - 0.5f) * Vec3(3.4f, 1, 3.4f); }, 0.2f);
    // Banners hang on the columns, where the hero's visitors see them.
    for (int bay = 1; bay <= Bays; ++bay)
        for (float side : {-1.0f, 1.0f}) {
            // Just in front of the block on top of the column, which reaches out 0.55.
            const float x = side * NaveHalf, z = ColumnAt(bay) - 0.56f;
            hall.AddSheet(
                cloth,
                [=](float u, float v) {
                    // The sway fades to nothing at the top, where v is 1, so the cloth stays on
                    // its rod. Its upper edge at 4.1 lies inside the rod, which spans 4.08 to
                    // 4.14.
                    return Vec3(x + (u - 0.5f) * 0.85f, 1.55f + v * 2.55f,
                                z - 0.05f * std::sin(u * 9 + v * 3) * (1 - v));
                },
                0.2f);
            hall.AddBlock(metal, {x - 0.5f, 4.08f, z - 0.04f}, {x + 0.5f, 4.14f, z + 0.04f});
        }
    // Hangs 0.04 in front of the end wall, which is solid behind it. That wall is 10 high and so
    // closes the vault completely.
    hall.AddSheet({.material = WindowWork, .tile = 0, .glow = 1},
                  [](float u, float v) { return Vec3((u - 0.5f) * 3.6f, 2.3f + v * 6.0f, North - 0.04f); });
    hall.AddSheet(
        {.material = StoneWork, .tile = 2.2f},
        [](float u, float v) { return Vec3(glm::mix(-AisleWall, AisleWall, u), v * 10, North); }, 0.5f);
    // Fire bowls; their flames are no part of the building.
    for (float side : {-1.0f, 1.0f})
        for (float z : {2.7f, 6.6f}) {
            // The profile turns back down after the rim at 1.16 and runs inwards, which makes the
            // bowl hollow.
            hall.AddColumn(metal, {side * 1.95f, 0, z},
                           {{0, 0.3f},
                            {0.06f, 0.28f},
                            {0.12f, 0.07f},
                            {0.85f, 0.05f},
                            {0.95f, 0.12f},
                            {1.1f, 0.34f},
                            {1.16f, 0.36f},
                            {1.12f, 0.3f},
                            {1.05f, 0.02f}},
                           14);
            // One lamp above each bowl, higher than the rim so that the bowl doesn't shade the
            // room from it.
            hall.lamps.push_back(
                {.at = {side * 1.95f, 1.6f, z}, .color = style.fire, .range = 9, .size = 0.15f});
        }
}

Bytes BuildHall(const Style& style) {
    LitPlace hall;
    hall.ambient = style.ambient;
    BuildNave(hall);
    BuildThrone(hall);
    BuildFinery(hall, style);
    // Light from the window, placed 1.2 in front of it and three times as strong as the style's
    // daylight. The weaker lamps after it brighten the south end and the aisles.
    hall.lamps.push_back(
        {.at = {0, 5.6f, North - 1.2f}, .color = style.daylight * 3.0f, .range = 20, .size = 1.2f});
    hall.lamps.push_back({.at = {0, 3.4f, -4.2f}, .color = style.fire * 0.45f, .range = 10, .size = 0.6f});
    for (float side : {-1.0f, 1.0f})
        for (float z : {0.4f, 7.6f})
            hall.lamps.push_back(
                {.at = {side * 5.2f, 3.8f, z}, .color = style.daylight * 0.35f, .range = 7, .size = 0.5f});

    Model model;
    // The indices of the new materials are not kept, so the calls below must follow the order of
    // Materials. Materials are unlit, and the lamps reach the model only through the mesh that
    // hall.Build returns.
    auto surface = [&model](const char* name, Bytes picture, float cutoff = 0) {
        model.AddMaterial({.name = name,
                           .texture = std::move(picture),
                           .alphaCutoff = cutoff,
                           .bothSides = true,
                           .unlit = true});
    };
    surface("stone", Stone(style.wall, 1));
    surface("floor", Floor(style));
    // Metal borrows the stone picture with another seed and a brighter tint.
    surface("metal", Stone(Shaded(style.nation.metal, 1.15f), 2));
    // A cutoff is given where the picture has empty parts around its shape: banner, medallion and
    // window.
    surface("banner", Banner(style), 0.5f);
    surface("carpet", Carpet(style));
    surface("medallion", Medallion(style), 0.5f);
    surface("window", Window(style), 0.5f);
    std::vector<int> materials;
    // Surface number i of the mesh uses material i of the model.
    for (int i = 0; i < MaterialCount; ++i) materials.push_back(i);
    // Everything has to be in the hall by now, lamps included, as nothing added later would get
    // into the mesh.
    model.AddMesh(model.AddNode({.name = "Hall"}), hall.Build(MaterialCount), materials);
    return model.Glb();
}

}  // namespace

void BuildHalls(Pack& pack) {
    for (const Style* style : {&AurenthHall, &DorvakHall})
        pack.Add("ZoChrSelect/Halls/" + std::string(style->nation.name) + "_hall.glb", BuildHall(*style));
}

}  // namespace ZoMobile::Tools
