#pragma once

#include "world/terrain/layers/scatter.h"

namespace ZoMobile {

/// Pebbles and small stones around the player.
class ZoTerrainStones {
public:
    static constexpr int RockSlice = 3;

    /// None without the map's table of stones, its detail picture or a grid.
    static std::unique_ptr<ZoTerrainStones> Create(const std::string& map, ZoTerrainScatter::Grid grid,
                                                   int layer, const Ref<Texture>& detail,
                                                   const Ref<Texture>& macro);

    ZoTerrainScatter& Scatter() const { return *scatter_; }
    void Configure(bool high, bool shadows, const Ref<Texture>& layers);
    void Draw(Camera& camera, Vec3 origin);

    /// The largest of one set of stones, each around the origin. Second: x, z, size and angle. Third: the
    /// density from which it shows, its tint, and how deep it lies.
    static Ref<Mesh> BuildPatch(int count, int detail, float cellSize);

private:
    std::unique_ptr<ZoTerrainScatter> scatter_;
    int tier_ = -1;
};

}  // namespace ZoMobile
