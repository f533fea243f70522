#pragma once

#include <map>
#include <optional>
#include <set>

#include "world/terrain/layers/material_swaps.h"

namespace ZoMobile {

/// Finer pictures for a map's floors and walls, and wind for its leaves.
class ZoTerrainFloors {
public:
    using Names = std::set<std::string, std::less<>>;

    /// None without a list of floors, or when nothing of it is there or will come. Materials in `skip` are
    /// left alone.
    static std::unique_ptr<ZoTerrainFloors> Create(const std::string& map, const MeshRenderer& ground,
                                                   Names skip = {});
    ~ZoTerrainFloors() { Restore(); }

    /// Tier 1 has the finer colours, 2 also their relief and the leaves.
    void Apply(int tier);
    void Restore();
    /// A root that arrived later; Tick makes its materials, two a frame.
    void Collect(const SceneObject& root);
    void Tick();

    /// Without regard to case; the first star stands for anything.
    static bool Matches(std::string_view pattern, std::string_view name);

private:
    void Scan(const SceneObject& root);
    /// How it sways, when it is a leaf.
    std::optional<Vec4> Leaf(const Material& material) const;
    /// Where the budget of new materials ran out; nothing at the end.
    std::optional<std::size_t> Swap(std::size_t first, int budget);
    Ref<Material> Finer(const Material& source) const;

    const Shader *shader_ = nullptr, *leafShader_ = nullptr;
    std::map<std::string, std::string, std::less<>> keys_;  ///< of their pictures, by the names of materials
    std::vector<std::pair<std::string, Vec4>> foliage_;
    Vec4 leafWind_{0.85f, 0.53f, 1, 1};
    Names skip_;
    MaterialSwaps swaps_;
    int tier_ = 0;
    std::optional<std::size_t> pending_;
};

}  // namespace ZoMobile
