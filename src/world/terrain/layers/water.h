#pragma once

#include "engine/assets/asset_store.h"
#include "world/terrain/layers/material_swaps.h"
#include "world/terrain/terrain_grid.h"

namespace ZoMobile {

/// Water that knows how deep it is, in the place of a map's classic water.
class ZoTerrainWater {
public:
    static constexpr std::string_view ClassicShader = "ZoMobile/FarholtGrestanWater";

    struct Colors {
        Vec3 shallow{0.19f, 0.44f, 0.36f}, deep{0.04f, 0.16f, 0.15f};
        Vec3 zenith{0.3f, 0.48f, 0.72f}, horizon{0.72f, 0.8f, 0.86f};
        Vec4 wind{0.8f, 0.6f, 1, 1}, depth{3, 0.3f, 0.55f, 1};
        float spec = 1;
    };
    /// What is built in for the map, and over it the water lines of its configuration.
    static Colors Profile(std::string_view map, const DataAsset* configuration);

    /// None without classic water or the picture of the waves.
    static std::unique_ptr<ZoTerrainWater> Create(const std::string& map, const MeshRenderer& ground,
                                                  const ZoTerrainGrid* grid, float mapSize,
                                                  const DataAsset* configuration);
    ~ZoTerrainWater() { Restore(); }

    void Apply(int tier);
    void Restore();

private:
    Ref<Material> Finer(const Material& classic) const;

    const Shader* shader_ = nullptr;
    Ref<Texture> normal_, heightMap_;
    Vec4 heightRect_{0};
    Colors colors_;
    MaterialSwaps swaps_;
    int tier_ = 0;
};

}  // namespace ZoMobile
