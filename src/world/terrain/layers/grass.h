#pragma once

#include "world/terrain/layers/scatter.h"

namespace ZoMobile {

/// Blades of grass around the player, which sway and give way.
class ZoTerrainGrass {
public:
    /// None without the map's table of grass, its detail picture or a grid.
    static std::unique_ptr<ZoTerrainGrass> Create(const std::string& map, ZoTerrainScatter::Grid grid,
                                                  int layer, const Ref<Texture>& detail,
                                                  const Ref<Texture>& macro);

    ZoTerrainScatter& Scatter() const { return *scatter_; }
    /// Levels are 1 to 3. `light` grass has fewer and wider blades, as all has that is not `high`.
    void Configure(int level, bool high, bool shadows, bool light);
    void SetTint(Color tint) { scatter_->Look().Set("_MapTint", Vec4(tint)); }
    void Draw(Camera& camera, Vec3 origin, const SceneObject* actor);

    /// All vertices of a blade lie at its root, with their share of its height as y. Second: side, phase,
    /// height and width. Third: three numbers of its own, and its type.
    static Ref<Mesh> BuildPatch(int blades, int rows, float widthScale, float cellSize);

private:
    std::unique_ptr<ZoTerrainScatter> scatter_;
    int level_ = -1;
    bool mobile_ = false;
};

}  // namespace ZoMobile
