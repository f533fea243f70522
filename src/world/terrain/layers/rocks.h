#pragma once

#include <set>

#include "world/terrain/layers/material_swaps.h"
#include "world/terrain/terrain_grid.h"

namespace ZoMobile {

/// Cliffs and boulders in the ground's own rock, with its moss and earth at their feet.
class ZoTerrainRocks {
public:
    static constexpr int RockSlice = 3;

    /// None without grid or list of rocks, or when none of them is there or will come.
    static std::unique_ptr<ZoTerrainRocks> Create(const std::string& map, const MeshRenderer& ground,
                                                  const ZoTerrainGrid* grid, float mapSize);
    ~ZoTerrainRocks() { Restore(); }

    std::size_t Count() const { return swaps_.entries.size(); }
    void Apply(Ref<Texture> layers, Ref<Texture> normals, Ref<Texture> detail, float mapSize);
    void Restore();
    /// A root that arrived later.
    void Collect(const SceneObject& root);

private:
    void Scan(const SceneObject& root);
    void Dress(std::size_t first);

    const Shader* shader_ = nullptr;
    std::set<std::string, std::less<>> names_;
    Ref<Texture> heightMap_, layers_, normals_, detail_;
    Vec4 heightRect_{0};
    float mapSize_ = 0;
    MaterialSwaps swaps_;
    bool applied_ = false;
};

}  // namespace ZoMobile
