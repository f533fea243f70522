#pragma once

#include "tools/pack/pack.h"
#include "tools/zones/plan.h"

namespace ZoMobile::Tools {

/// What a plan's "colors" make of the grey pictures of the ground.
struct GroundColors {
    Vec3 fresh{1}, dry{1}, earth{1}, paving{1};
    template <class V>
    void Fields(V& field) {
        field("_FreshGrass", fresh);
        field("_DryGrass", dry);
        field("_EarthColor", earth);
        field("_PavingColor", paving);
    }
};

/// Those in which all maps share their layers of grass and earth; a map's configuration tells how its own
/// differ.
inline const GroundColors UsualGround{
    .fresh{0.55f, 0.75f, 0.46f}, .dry{0.8f, 0.82f, 0.52f}, .earth{0.84f, 0.73f, 0.57f}};

/// The first of the four quarters that each has in the classic atlas.
enum GroundTile : int { GrassTile = 0, EarthTile = 4, PavingTile = 8, RockTile = 12, GroundTileCount = 16 };

/// The classic atlas, which zones of the same colours share; gives its path.
std::string AddGroundAtlas(Pack& pack, const GroundColors& colors);
/// A map's high-detail paving; one that has none gets a few pixels.
void AddGroundTiles(Pack& pack, const std::string& map, const GroundColors& colors, bool paved);
/// What the high-detail ground of all maps shares: layers, floors, foliage, the water's waves.
void AddHighDetailPictures(Pack& pack);

}  // namespace ZoMobile::Tools
