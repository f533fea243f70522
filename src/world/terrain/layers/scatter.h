#pragma once

#include <array>
#include <random>

#include "engine/draw/renderers/instanced_renderer.h"
#include "world/terrain/terrain_assets.h"
#include "world/terrain/terrain_grid.h"

namespace ZoMobile {

/// Draws a patch on each cell near the viewer that its table asks for, finer ones nearer by.
class ZoTerrainScatter {
public:
    static constexpr int Lods = 3;
    using Grid = std::shared_ptr<const ZoTerrainGrid>;

    /// In the current world. None without shader, grid, or a table of one byte for each cell.
    static std::unique_ptr<ZoTerrainScatter> Create(Grid grid, int layer, Ref<DataAsset> table,
                                                    const Shader* shader, const std::string& name,
                                                    std::uint8_t minimum, float headroom);
    ~ZoTerrainScatter();

    Material& Look() const { return *material_; }
    float CellSize() const { return grid_->CellSize; }
    const InstancedRenderer& Lod(int lod) const { return *lods_[lod]; }
    float OuterRange() const { return std::max({ranges_[0], ranges_[1], ranges_[2]}); }

    /// It is a root object until then.
    void HangBelow(SceneObject& parent) {
        if (holder_->Parent() != &parent) holder_->SetParent(&parent);
    }
    /// As factors of the shader's own.
    void SetLight(float ambient, float sun);
    void SetFloor(const Ref<Texture>& floor);
    void ClearLods();
    void SetLod(int lod, Ref<Mesh> mesh, float range);
    void SetShadows(int lod, bool cast);
    /// For this frame and that camera.
    void Draw(Camera& camera, Vec3 origin);

    /// A mesh whose box leaves room for whatever the shader makes of it on a cell.
    static Ref<Mesh> Patch(MeshData data, std::string name, float cellSize);

private:
    ZoTerrainScatter() = default;

    Grid grid_;
    Ref<DataAsset> table_;
    Ref<Material> material_;
    Ref<SceneObject> holder_;
    std::array<Ref<InstancedRenderer>, Lods> lods_;
    std::array<float, Lods> ranges_{};
    std::uint8_t minimum_ = 0;
    float headroom_ = 0, extraHeadroom_ = 0, baseAmbient_ = 1, baseSun_ = 1;
};

/// The same numbers at every start, on every device.
class PatchDice {
public:
    explicit PatchDice(std::uint32_t seed) : dice_(seed) {}
    /// From 0 to below 1.
    float operator()() { return float(dice_() >> 8) / (1 << 24); }
    int Below(int count) { return int(dice_() % unsigned(count)); }

private:
    std::mt19937 dice_;
};

}  // namespace ZoMobile
