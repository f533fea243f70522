#pragma once

#include <functional>
#include <initializer_list>
#include <unordered_map>

#include "engine/draw/renderers/mesh_renderer.h"

namespace ZoMobile {

/// Renderers of a map that show a finer copy of their material for a while.
struct MaterialSwaps {
    struct Entry {
        Ref<MeshRenderer> renderer;
        Ref<Material> original;
        /// Whether it still stands, and shows that.
        bool Shows(const Ref<Material>& material) const;
    };
    std::vector<Entry> entries;
    std::unordered_map<Ref<Material>, Ref<Material>> copies;  ///< by their originals

    /// Takes those at and below a root that have one material, which came with the content and is wanted.
    void Scan(const SceneObject& root, const std::function<bool(const Material&)>& wanted);
    void DropDestroyed();
    /// The copies are kept.
    void ShowOriginals() const;
};

/// The first one; none without any.
Ref<Material> SharedMaterial(const Renderer& renderer);
/// A new material of another shader in the same place of the drawing order, with those of the values that the
/// original has.
Ref<Material> DerivedMaterial(const Material& original, const Shader& shader, std::string name,
                              std::initializer_list<const char*> values);

/// The roots of the ground's scene, but for those of its terrain.
std::vector<SceneObject*> MapRoots(const MeshRenderer& ground);
/// Whether more roots will arrive there.
bool IsStreamed(const MeshRenderer& ground);

}  // namespace ZoMobile
