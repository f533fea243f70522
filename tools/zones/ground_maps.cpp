/*
 * Bakes a zone's ground into the pictures, tables and settings that its shaders read. GroundMapper
 * first samples land and daylight into two paintings, a coarse one for what changes slowly and a
 * fine one that builds on it. AddClassic and AddHighDetail derive their pictures from these and
 * queue them, and WritePictures, which has to come last, encodes the queue into the pack. Spacing
 * decides which place each pixel shows, and ObjectsWithHeart hands the same spacing to the scene's
 * objects.
 */
#include "tools/zones/ground_maps.h"

#include <fmt/format.h>
#include <glm/common.hpp>

#include "base/numbers.h"
#include "base/text.h"
#include "tools/zones/files.h"
#include "tools/zones/ground_pictures.h"
#include "tools/zones/pictures.h"

namespace ZoMobile::Tools {

namespace {

constexpr int Quartered = 1, Wears = 2, Grows = 4;  // the flags of a tile
constexpr int NoTile = 255;
constexpr Vec3 GrassGrey{0.64f, 0.64f, 0.52f};  // the mean of its picture

/// Spreads the pixels of a square picture over a zone, most of them over its heart.
class Spacing {
public:
    explicit Spacing(const ZonePlan& plan)
        : size_(plan.size), low_(plan.heart.x, plan.heart.y), across_(plan.heart.width, plan.heart.height) {
        // Both counts are multiples of 8, so that the picture can be halved and quartered evenly.
        // A zone of 200 with a heart 100 wide gets 296 + 448 = 744 pixels, and a share of about
        // 0.6.
        const int even = int(std::min(512.0f, size_ * 1.5f)) / 8 * 8,
                  heart = int(std::min(896.0f, across_.x * 4.5f)) / 8 * 8;
        // A plan without a heart has a width of 0, which PixelAt would divide by. This comes after
        // the count above, so such a heart still gets no pixels.
        across_ = glm::max(across_, Vec2(1));
        pixels = even + heart;
        share = float(heart) / float(pixels);
    }
    // Two ramps are added, one over the whole zone and one that rises within the heart alone. With
    // the numbers above and a heart from 50 to 150, place 50 falls on pixel 74 and place 150 on
    // 670: half the width takes 596 of 744 pixels.
    Vec2 PixelAt(Vec2 place) const {
        return glm::mix(place / size_, glm::clamp((place - low_) / across_, 0.0f, 1.0f), share) *
               float(pixels);
    }
    Vec2 PlaceOf(Vec2 pixel) const {
        // The inverse of PixelAt. Between the heart's edges the pixels run evenly, so the part
        // within the heart is found first and taken off, and what is left is the even ramp. Pixel
        // 372 gives 0.5 within, and so place 100.
        const Vec2 first = PixelAt(low_),
                   within = glm::clamp((pixel - first) / (PixelAt(low_ + across_) - first), 0.0f, 1.0f);
        return (pixel / float(pixels) - within * share) / (1 - share) * size_;
    }
    // In shares of the zone's size, as the shader values in ObjectsWithHeart need it.
    Vec4 Heart() const { return Vec4(low_, across_) / size_; }

    int pixels;
    float share;

private:
    float size_;
    Vec2 low_, across_;
};

// Gives the first such component or null. The pointer leads into `object` itself, which
// ObjectsWithHeart uses to know the component again.
const JsonValue* LookOf(const JsonValue& object) {
    if (const JsonValue* components = object.Find("components"))
        for (const JsonValue& component : components->Items())
            if (const JsonValue* type = component.Find("type"); type && type->AsString() == "WorldLook")
                return &component;
    return nullptr;
}

class GroundMapper {
public:
    GroundMapper(Pack& pack, const ZonePlan& plan, const Land& land, const Daylight& light)
        : pack_(pack),
          plan_(plan),
          land_(land),
          spacing_(plan),
          cells_(RoundToInt(plan.size / GroundCell)),
          slow_(Painted(spacing_.pixels / Coarse + 1, spacing_.pixels / Coarse + 1,
                        [&](int x, int y) { return Slow(x, y, light); })),
          fine_(Painted(spacing_.pixels, spacing_.pixels, [&](int x, int y) { return Fine(x, y, light); })) {
        // Without colours in the plan the defaults of GroundColors stay.
        if (!plan.colors.IsNull()) FromJson(plan.colors, colors_);
    }

    void AddClassic(const std::string& folder) {
        const int last = spacing_.pixels - 1;
        pictures_.emplace_back(folder + "light", Painted(last + 1, last + 1, [&](int x, int y) {
                                   // The sun is no point: shadows have soft borders.
                                   float sun = 0;
                                   for (int j = y - 1; j <= y + 1; ++j)
                                       for (int i = x - 1; i <= x + 1; ++i)
                                           sun += fine_.At(Clamp(i, 0, last), Clamp(j, 0, last)).a / 9;
                                   const Color& here = fine_.At(x, y);
                                   // Earth, the stronger of paving and rock, open sky, and the
                                   // softened sun.
                                   return Color(here.r, std::max(here.g, here.b), SlowAt(x, y).r, sun);
                               }));
        pictures_.emplace_back(folder + "index", Painted(cells_, cells_, [&](int i, int j) {
                                   const Color most = MostOn(fine_, i, j);
                                   // One paved pixel is enough to give the cell its paving tile,
                                   // and paving goes before rock. The numbers are bytes, so they
                                   // are divided by 255 for the picture.
                                   return Color(GrassTile,
                                                most.g > 0   ? PavingTile
                                                : most.b > 0 ? RockTile
                                                             : NoTile,
                                                Quartered | Wears | Grows, Quartered) /
                                          255.0f;
                               }));
        const JsonValue::Members values{{"_Tiles", AddGroundAtlas(pack_, colors_)},
                                        {"_TileIndex", folder + "index"},
                                        {"_LightMap", folder + "light"},
                                        {"_TileRows", 1},
                                        {"_Cells", cells_},
                                        {"_TileMipLimit", 6},
                                        {"_ValidTileCount", int(GroundTileCount)}};
        AddJson(pack_, folder + "ground.material.json",
                JsonValue::Members{{"shader", "ZoMobile/FarholtGrestanTerrain"}, {"values", values}});
    }

    void AddHighDetail(const std::string& map) {
        const std::string stem = "ZoTerrainHD/" + map;
        // The pictures below have half the pixels of `fine_`. SlowAt and PlaceOf count in full
        // pixels, hence the doubled x and y.
        Painting half = Halved(fine_);
        const int size = half.Width();
        auto patches = [&](int x, int y, float metres, std::uint32_t seed) {
            return Clouds(PlaceOf(2 * x, 2 * y) / metres, 1024, 2, seed);
        };
        // Little grows under trees and eaves.
        auto bare = [&](int x, int y) {
            // With its edges swapped, smoothstep falls: a sky of 0.75 or more leaves nothing bare,
            // and one of 0.35 or less gives the full 0.42.
            return 0.42f * glm::smoothstep(0.75f, 0.35f, SlowAt(2 * x, 2 * y).r);
        };
        pictures_.emplace_back(
            stem + "_splat", Painted(size, size, [&](int x, int y) {
                const float dry = SlowAt(2 * x, 2 * y).a;
                // Weights of fresh grass, dry grass, bare earth and rock, which add up to 1 before
                // they are rounded. Dryness 0.25 alone gives 0.75, 0.25, 0 and 0, and rock of 0.5
                // then halves these.
                return Stepped(glm::mix(glm::mix(Color(1 - dry, dry, 0, 0), Color(0, 0, 1, 0), bare(x, y)),
                                        Color(0, 0, 0, 1), half.At(x, y).b));
            }));
        pictures_.emplace_back(stem + "_floormap", Painted(size, size, [&](int x, int y) {
                                   return Color(half.At(x, y).g, 0, 0, 1);
                               }));
        Painting detail = Painted(size, size, [&](int x, int y) {
            const Color& here = half.At(x, y);
            // Paving keeps both grass and stones away. Stones are most on half worn earth: 0.5
            // gives about 0.49 and full earth 0.2, before the factor and the patches.
            const float open = 1 - here.g,
                        green = glm::smoothstep(0.62f, 0.1f, here.r) * (1 - here.b) * (1 - bare(x, y));
            // Stones are kicked to the sides of a way.
            const float stones =
                std::max({here.r * (1.75f - 1.55f * here.r), here.b, 0.2f}) * 1.5f * patches(x, y, 9, 161);
            return Stepped({green * open, stones * open, SlowAt(2 * x, 2 * y).r, here.a});
        });
        // The tables read `detail`, so they are made before it is moved into the queue.
        AddTable(stem + "_grass", detail, 0);
        AddTable(stem + "_stones", detail, 1);
        pictures_.emplace_back(stem + "_detail", std::move(detail));
        pictures_.emplace_back(
            stem + "_macro", Painted(size / 2, size / 2, [&](int x, int y) {
                // Half of the half size is the size of `slow_` without its extra edge, so x and y
                // fit it directly.
                return Color(GrassGrey * glm::mix(colors_.fresh, colors_.dry, slow_.At(x, y).a),
                             Stepped(Color(glm::smoothstep(0.15f, 0.85f, patches(2 * x, 2 * y, 11, 162)))).a);
            }));
        // Set while the cells are painted and read by AddGroundTiles afterwards. Being atomic, it
        // may be set from several threads.
        std::atomic<bool> paved = false;
        pictures_.emplace_back(stem + "_tilecells", Painted(cells_, cells_, [&](int i, int j) {
                                   const bool here = MostOn(fine_, i, j).g > 0;
                                   if (here) paved = true;
                                   return Color(here ? 1 / 255.0f : 0, 0, 0, 1);
                               }));
        AddGroundTiles(pack_, map, colors_, paved);
        AddText(pack_, stem + "_hd.txt", Configuration());
        AddText(pack_, stem + "_floors.txt", "stone stone\nroof roof\ntimber timber\nplaster plaster\n");
        AddText(pack_, stem + "_rocks.txt", "rock\n");
    }

    void WritePictures() {
        std::vector<Bytes> files(pictures_.size());
        // Encoding is the slow part and runs at once, each number filling its own slot. The pack
        // is filled afterwards, one by one and in the order of the queue.
        Spread(int(files.size()),
               [&](int i) { files[std::size_t(i)] = pictures_[std::size_t(i)].second.Png(); });
        for (std::size_t i = 0; i < files.size(); ++i)
            pack_.Add(pictures_[i].first + ".png", std::move(files[i]));
    }

private:
    static constexpr int Coarse = 4;

    /// Fewer shades make smaller files.
    static Color Stepped(Color color) { return glm::round(color * 31.0f) / 31.0f; }
    // A pixel stands for its middle, hence the half.
    Vec2 PlaceOf(int x, int y) const { return spacing_.PlaceOf(Vec2(x, y) + 0.5f); }

    /// What changes slowly: open sky, height, steepness and dryness.
    Color Slow(int x, int y, const Daylight& light) const {
        // The second channel is a height in the zone's own measure and no shade. Rock starts where
        // the normal's y falls below 0.86, about 31 degrees of slope, and is full at 0.74, about
        // 42.
        const Vec2 at = PlaceOf(x * Coarse, y * Coarse);
        const Vec3 on = land_.On(at);
        return {light.Sky(on + Vec3(0, 0.15f, 0), {0, 1, 0}), on.y,
                glm::smoothstep(0.86f, 0.74f, land_.Normal(at).y),
                glm::smoothstep(0.35f, 0.75f, Clouds(at / 24.0f, 1024, 3, 160))};
    }
    Color SlowAt(int x, int y) {
        // Blends the four coarse pixels around: x 10 lies halfway between 2 and 3. The one extra
        // row and column of `slow_` let the last pixels read a neighbour.
        const int i = x / Coarse, j = y / Coarse;
        const Vec2 in = Vec2(x % Coarse, y % Coarse) / float(Coarse);
        return glm::mix(glm::mix(slow_.At(i, j), slow_.At(i + 1, j), in.x),
                        glm::mix(slow_.At(i, j + 1), slow_.At(i + 1, j + 1), in.x), in.y);
    }
    /// Earth, paving, rock and sun.
    Color Fine(int x, int y, const Daylight& light) {
        const Vec2 at = PlaceOf(x, y);
        const Color slow = SlowAt(x, y);
        const Land::Cover cover = land_.CoverAt(at);
        // Banks turn to earth near the water: none from 1.1 above it, half at 0.6 and all at 0.1
        // and below.
        const float shore = glm::smoothstep(plan_.water + 1.1f, plan_.water + 0.1f, slow.g);
        return {std::max(cover.earth, shore), cover.paving, slow.b, light.Sun({at.x, slow.g + 0.12f, at.y})};
    }

    /// Of all pixels that are read on a cell.
    Color MostOn(Painting& picture, int i, int j) const {
        const float scale = float(picture.Width()) / float(spacing_.pixels);
        // The half pixel on either side takes in neighbours that a smooth read blends in. At full
        // size, a cell from pixel 10 to 12.5 covers 9 to 13. Smaller pictures are scaled to their
        // own pixels first.
        const glm::ivec2 from = glm::max(spacing_.PixelAt(Vec2(i, j) * GroundCell) * scale - 0.5f, 0.0f),
                         to = glm::min(spacing_.PixelAt(Vec2(i + 1, j + 1) * GroundCell) * scale + 0.5f,
                                       float(picture.Width() - 1));
        Color most(0);
        for (int y = from.y; y <= to.y; ++y)
            for (int x = from.x; x <= to.x; ++x) most = glm::max(most, picture.At(x, y));
        return most;
    }

    void AddTable(const std::string& path, Painting& detail, int channel) {
        Bytes table;
        // One byte for each cell, row by row, so cell i, j stands at j * cells_ + i. It holds the
        // most found there, so a low byte means little on the whole cell.
        for (int j = 0; j < cells_; ++j)
            for (int i = 0; i < cells_; ++i)
                table.push_back(std::uint8_t(Clamp01(MostOn(detail, i, j)[channel]) * 255));
        pack_.Add(path + ".bytes", std::move(table));
    }

    // Tints are ratios to the usual ground, so a zone that keeps its colours gets 1.00 three
    // times.
    std::string Configuration() const {
        auto line = [](const char* key, Vec3 color) {
            return fmt::format("{} {:.2f} {:.2f} {:.2f}\n", key, color.r, color.g, color.b);
        };
        // Trees throw no shadows but the baked ones.
        std::string text = "layers ground\nlightmap 0.95\nlight 1 1 1 1\n" +
                           line("tint0", colors_.fresh / UsualGround.fresh) +
                           line("tint1", colors_.dry / UsualGround.dry) +
                           line("tint2", colors_.earth / UsualGround.earth);
        for (const JsonValue& object : plan_.objects.Items())
            if (const JsonValue* look = LookOf(object); look && look->Find("fogColor")) {
                Vec4 haze;
                FromJson(*look->Find("fogColor"), haze);
                text += line("water horizon", Vec3(haze));
            }
        return text;
    }

    Pack& pack_;
    const ZonePlan& plan_;
    const Land& land_;
    // The order of these members matters: the counts come from `spacing_`, and `fine_` is painted
    // from `slow_`, so each has to be built after the one it reads.
    const Spacing spacing_;
    const int cells_;
    Painting slow_, fine_;
    GroundColors colors_;
    // Paths without their ending, waiting for WritePictures.
    std::vector<std::pair<std::string, Painting>> pictures_;
};

}  // namespace

std::string MapKeyOf(const std::string& scene, const ZonePlan& plan) {
    constexpr std::string_view prefix = "Ground_Farholt_";
    // "Ground_Farholt_Mill" gives "mill". With any other ground the second word of the scene
    // counts, so "World_Grestan_Zone71" gives "grestan", and a scene without an underscore throws.
    return LowerInvariant(plan.ground.starts_with(prefix)
                              ? std::string_view(plan.ground).substr(prefix.size())
                              : Split(scene, '_').at(1));
}

void AddGroundMaps(Pack& pack, const std::string& folder, const std::string& map, const ZonePlan& plan,
                   const Land& land, const Daylight& light) {
    GroundMapper mapper(pack, plan, land, light);
    mapper.AddClassic(folder);
    mapper.AddHighDetail(map);
    mapper.WritePictures();
}

JsonValue ObjectsWithHeart(const ZonePlan& plan) {
    // Built from the same plan as the mapper's spacing, so the shader finds the pixels where they
    // were painted.
    const Spacing spacing(plan);
    const Vec4 heart = spacing.Heart();
    const JsonValue::Members values{
        {"_ZoHeart", JsonValue::Array{double(heart.x), double(heart.y), double(heart.z), double(heart.w)}},
        {"_ZoHeartShare", double(spacing.share)}};
    JsonValue objects = JsonValue::Array();
    for (const JsonValue& object : plan.objects.Items()) {
        JsonValue changed = object;
        if (const JsonValue* look = LookOf(object)) {
            JsonValue components = JsonValue::Array();
            for (const JsonValue& component : object.Find("components")->Items()) {
                JsonValue copy = component;
                // Addresses are compared, which works because the loop runs over `object` and not
                // over its copy. Further looks in the same object stay as they are.
                if (&component == look) copy.Set("shaderValues", values);
                components.Add(std::move(copy));
            }
            changed.Set("components", std::move(components));
        }
        objects.Add(std::move(changed));
    }
    return objects;
}

}  // namespace ZoMobile::Tools
