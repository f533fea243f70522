/*
 * Remembers which renderers of a map may show a finer material, and which original each had, so
 * that floors and rocks can swap copies in and take them back. Scan adds entries, the owner fills
 * `copies` and sets them, and ShowOriginals undoes that. The functions below make a material for
 * another shader from an existing one and list the roots to scan.
 */
#include "world/terrain/layers/material_swaps.h"

#include "engine/scene/scene.h"
#include "world/streaming/chunk_streamer.h"
#include "world/terrain/terrain_assets.h"
#include "world/terrain/terrain_marker.h"

namespace ZoMobile {

bool MaterialSwaps::Entry::Shows(const Ref<Material>& material) const {
    // False for an empty material too, so an original whose copy is empty is never taken for
    // swapped.
    return renderer && material && SharedMaterial(*renderer) == material;
}

void MaterialSwaps::Scan(const SceneObject& root, const std::function<bool(const Material&)>& wanted) {
    for (MeshRenderer* renderer : root.AllBelow<MeshRenderer>(Among::All)) {
        const auto& materials = renderer->Materials();
        // Runtime materials are passed over, so one made by the game isn't recorded as an
        // original.
        if (materials.size() == 1 && materials[0] && !materials[0]->runtime && wanted(*materials[0]))
            entries.push_back({renderer, materials[0]});
    }
}

void MaterialSwaps::DropDestroyed() {
    // Later entries move forward, so an index taken before this call no longer holds.
    std::erase_if(entries, [](const Entry& entry) { return !entry.renderer; });
}

void MaterialSwaps::ShowOriginals() const {
    // A renderer that has meanwhile been given another material keeps it.
    for (const Entry& entry : entries)
        if (const auto copy = copies.find(entry.original); copy != copies.end() && entry.Shows(copy->second))
            entry.renderer->SetMaterial(entry.original);
}

Ref<Material> SharedMaterial(const Renderer& renderer) {
    return renderer.Materials().empty() ? nullptr : renderer.Materials()[0];
}

Ref<Material> DerivedMaterial(const Material& original, const Shader& shader, std::string name,
                              std::initializer_list<const char*> values) {
    auto material = TerrainAssets::RuntimeMaterial(shader, std::move(name));
    material->SetOrder(original.Order());
    auto take = [&](Property property, const PropertyValue* value) {
        if (value) std::visit([&](const auto& held) { material->Set(property, held); }, *value);
    };
    for (const std::string property : values) {
        const Shader::Value* known = original.Look().Find(property);
        // A property that the original's shader doesn't know keeps the new shader's own value.
        if (!known) continue;
        const PropertyValue* set = original.Values().Find(property);
        // A value never set on the original is taken from its shader's start value, since the new
        // shader may start from another one.
        take(property, set ? set : &known->start);
        // Textures have their tiling and offset under the same name with _ST; it is copied only
        // where the original sets it.
        if (std::holds_alternative<Ref<Texture>>(known->start))
            take(property + "_ST", original.Values().Find(property + "_ST"));
    }
    return material;
}

std::vector<SceneObject*> MapRoots(const MeshRenderer& ground) {
    std::vector<SceneObject*> roots;
    for (SceneObject* root : ground.Owner().InScene().Roots())
        if (!root->Get<WorldTerrainMarker>()) roots.push_back(root);
    return roots;
}

bool IsStreamed(const MeshRenderer& ground) {
    return std::ranges::any_of(MapRoots(ground), [](const SceneObject* root) {
        return root->Get<GrestanChunkStreamer>() != nullptr;
    });
}

}  // namespace ZoMobile
