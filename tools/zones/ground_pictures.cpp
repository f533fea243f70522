/*
 * Tints grey pictures with a plan's colours and adds the results to the pack as PNG files. A
 * picture from ZonePicture is multiplied by its tint, Relief turns one channel into a normal map,
 * Shaded paints that relief's light into the colours, and GrainyPng or Png encodes the result. The
 * paving's relief and the tiles of each set of colours stay in statics, so later maps reuse them.
 */
#include "tools/zones/ground_pictures.h"

#include <fmt/format.h>
#include <glm/geometric.hpp>

#include "tools/zones/daylight.h"
#include "tools/zones/files.h"
#include "tools/zones/pictures.h"

namespace ZoMobile::Tools {

namespace {

const std::string Folder = "ZoTerrainHD/";

// Wraps a step past an edge to the opposite side, so reliefs join where a picture repeats. The
// width is added first because the remainder of a negative x would be negative.
Color& Around(Painting& picture, int x, int y) {
    return picture.At((x + picture.Width()) % picture.Width(), (y + picture.Height()) % picture.Height());
}

/// Grain hides fewer shades, and they halve the file.
Bytes GrainyPng(Painting picture) {
    const Color shades(42, 42, 42, 21);
    for (int y = 0; y < picture.Height(); ++y)
        for (int x = 0; x < picture.Width(); ++x) {
            // Mostly light and dark change, which all three channels do alike.
            Color& color = picture.At(x, y);
            // Red and blue are rounded as differences from green, so greys stay grey. (0.5, 0.6,
            // 0.4) becomes -4, 25 and -8 steps of 42, and adding green back gives 21, 25 and 17.
            const Color rounded =
                glm::round(Color(color.r - color.g, color.g, color.b - color.g, color.a) * shades) / shades;
            color = rounded + Color(rounded.g, 0, rounded.g, 0);
        }
    return picture.Png();
}

/// A normal map, where the channel's whole range is so many pixels high.
Painting Relief(Painting& picture, int channel, float depth) {
    return Painted(picture.Width(), picture.Height(), [&](int x, int y) {
        Vec2 rise(0);
        // Three differences over two pixels each, divided by 6, give the mean rise per pixel: a
        // slope of 0.1 sums to 0.6 and yields 0.1.
        for (int i = -1; i <= 1; ++i)
            rise += Vec2(Around(picture, x + 1, y + i)[channel] - Around(picture, x - 1, y + i)[channel],
                         Around(picture, x + i, y + 1)[channel] - Around(picture, x + i, y - 1)[channel]) /
                    6.0f;
        // Coarser steps are not seen, and halve the file.
        return Color(glm::round(glm::normalize(Vec3(-rise * depth, 1)) * 16.0f) / 32.0f + 0.5f, 1);
    });
}

/// With the light of its relief painted in, for tiers that read no normal map.
Painting Shaded(Painting& picture, Painting& relief, Vec3 tint = Vec3(1)) {
    // A level normal has 0.5 in x and y and leaves just the tint. The relief must be as large as
    // the picture.
    return Painted(picture.Width(), picture.Height(), [&](int x, int y) {
        const Color& normal = relief.At(x, y);
        return picture.At(x, y) * Color(tint * (1 + (normal.x - 0.5f) * 0.3f + (normal.y - 0.5f) * 0.7f), 1);
    });
}

Painting& PavingRelief() {
    static Painting relief = Relief(ZonePicture("paving"), 3, 7);
    return relief;
}

// Channels are cut to hundredths and written as two hex digits, so 1 becomes 100 and then 64.
// Colours that agree to the hundredth share a name and its pictures.
std::string NameOf(const GroundColors& colors) {
    std::string name;
    for (Vec3 color : {colors.fresh, colors.dry, colors.earth, colors.paving})
        name += fmt::format("{:02x}{:02x}{:02x}", int(color.r * 100), int(color.g * 100), int(color.b * 100));
    return name;
}

void AddLayers(Pack& pack) {
    Painting &blades = ZonePicture("grass"), &soil = ZonePicture("earth"), &rock = ZonePicture("rock");
    const int size = blades.Width();
    // The blade's untinted green goes into alpha, where Relief reads the height.
    auto grass = [&](const Color& blade, Vec3 tint) { return Color(Vec3(blade) * tint, blade.g); };
    Painting fresh =
        Painted(size, size, [&](int x, int y) { return grass(blades.At(x, y), UsualGround.fresh); });
    // Swapping x and y keeps dry blades from lying exactly over fresh ones; it needs a square
    // picture.
    Painting dry = Painted(size, size, [&](int x, int y) { return grass(blades.At(y, x), UsualGround.dry); });
    Painting earth =
        Painted(size, size, [&](int x, int y) { return soil.At(x, y) * Color(UsualGround.earth, 1); });
    Painting albedo = Stacked({&fresh, &dry, &earth, &rock});
    // Taken before stacking, since Relief wraps at the edges of its own picture and would
    // otherwise mix neighbouring layers.
    Painting reliefs[] = {Relief(fresh, 3, 2), Relief(dry, 3, 2), Relief(earth, 3, 7), Relief(rock, 3, 14)};
    Painting relief = Stacked({&reliefs[0], &reliefs[1], &reliefs[2], &reliefs[3]});
    const Painting lit = Shaded(albedo, relief);
    const Painting* all[] = {&albedo, &relief, &lit};
    Bytes files[3];
    // The relief skips GrainyPng, whose 42 shades do not fit the steps of 1/32 that its normals
    // are rounded to.
    Spread(3, [&](int i) { files[i] = all[i] == &relief ? relief.Png() : GrainyPng(*all[i]); });
    for (int i = 0; const char* kind : {"_a", "_n", "_lit"})
        pack.Add(Folder + "ground" + kind + ".slices.png", std::move(files[i++]));
}

}  // namespace

std::string AddGroundAtlas(Pack& pack, const GroundColors& colors) {
    const std::string path = "Zones/Ground/tiles_" + NameOf(colors);
    if (pack.Files().contains(path + ".png")) return path;
    Painting paving = Shaded(ZonePicture("paving"), PavingRelief());
    // The order must follow GroundTile, as a tile's number divided by 4 picks the entry.
    const std::pair<Painting*, Vec3> kinds[] = {{&ZonePicture("grass"), (colors.fresh + colors.dry) / 2.0f},
                                                {&ZonePicture("earth"), colors.earth},
                                                {&paving, colors.paving},
                                                {&ZonePicture("rock"), Vec3(1)}};
    const int size = paving.Width() / 2;
    pack.Add(path + ".png", GrainyPng(Painted(size * GroundTileCount, size, [&](int x, int y) {
                 // Tile 6 takes kind 6 / 4 = 1, the earth, and as 6 % 2 = 0 and 6 / 2 % 2 = 1, the
                 // quarter that starts at (0, size).
                 const int tile = x / size;
                 const auto& [picture, tint] = kinds[tile / 4];
                 return Color(Vec3(picture->At(x % size + tile % 2 * size, y + tile / 2 % 2 * size)) * tint,
                              1);
             })));
    return path;
}

void AddGroundTiles(Pack& pack, const std::string& map, const GroundColors& colors, bool paved) {
    static std::map<std::string, std::array<Bytes, 3>> made;
    auto& files = made[paved ? NameOf(colors) : ""];
    if (files[0].empty() && paved) {
        // Light from a level relief changes nothing, so the first picture gets the tint alone.
        Painting &paving = ZonePicture("paving"), level(paving.Width(), paving.Height(), Color(0.5f));
        files = {GrainyPng(Shaded(paving, level, colors.paving)), PavingRelief().Png(),
                 GrainyPng(Shaded(paving, PavingRelief(), colors.paving))};
    } else if (files[0].empty()) {
        files.fill(Painting(4, 4, Color(0.5f)).Png());
    }
    // The files are not moved out, as the next map with these colours needs them again.
    for (std::size_t i = 0; const char* kind : {"_a", "_n", "_lit"})
        pack.Add(Folder + map + "_tiles" + kind + ".slices.png", files[i++]);
}

void AddHighDetailPictures(Pack& pack) {
    AddLayers(pack);
    for (const auto& [name, depth] :
         {std::pair<std::string, float>("stone", 9), {"roof", 9}, {"timber", 5}, {"plaster", 6}}) {
        Painting& picture = ZonePicture(name);
        Painting stained = Painted(picture.Width(), picture.Height(), [&](int x, int y) {
            const float stain = Clouds(Vec2(x, y) * 5.0f / float(picture.Width()), 5, 4, 151) - 0.5f;
            return picture.At(x, y) * Color(1 + stain * 0.22f, 1 + stain * 0.12f, 1 + stain * 0.1f, 1);
        });
        pack.Add(Folder + "floor_" + name + "_a.png", stained.Png());
        // Taken from the unstained picture, so that stains do not become bumps.
        pack.Add(Folder + "floor_" + name + "_n.png", Relief(picture, 1, depth).Png());
    }
    pack.Add(Folder + "floor_water_n.png", Relief(ZonePicture("waves"), 2, 22).Png());
    AddText(pack, Folder + "foliage.txt",
            "# picture, sway, speed, light through it, metres within which it gives way to the grass\n"
            "wind 0.85 0.53 1 1\nblades 0.06 1.4 0.3 400\nflowers 0.06 1.4 0.3 400\nbed_* 0.04 1.2 0.4 0\n");
}

}  // namespace ZoMobile::Tools
