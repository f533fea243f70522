/*
 * Dresses the rocks named in a map's list in the layers of its ground. Create reads the names,
 * gathers the renderers and prepares the height texture; Apply stores the ground's textures and
 * calls Dress, which makes one copy per original and shows it. Roots that arrive later are dressed
 * by Collect if the rocks are applied just then. Restore shows the originals but keeps the copies
 * for the next Apply.
 */
#include "world/terrain/layers/rocks.h"

#include "base/text.h"
#include "world/terrain/terrain_assets.h"

namespace ZoMobile {

std::unique_ptr<ZoTerrainRocks> ZoTerrainRocks::Create(const std::string& map, const MeshRenderer& ground,
                                                       const ZoTerrainGrid* grid, float mapSize) {
    auto rocks = std::make_unique<ZoTerrainRocks>();
    rocks->shader_ = TerrainAssets::Look("ZoTerrainHD/ZoRockHD", "ZoMobile/RockHD");
    const auto list = TerrainAssets::File(map + "_rocks");
    if (!rocks->shader_ || !grid || !list) return nullptr;
    // Turns every kind of line end into \n; the blank lines this leaves are skipped below.
    const std::string text = Replaced(std::string(list->Text()), "\r", "\n");
    for (std::string_view line : Split(text, '\n'))
        if (!line.starts_with('#') && !IsBlank(line)) rocks->names_.emplace(Trimmed(line));
    for (const SceneObject* root : MapRoots(ground)) rocks->Scan(*root);
    // With no rock in place yet, it goes on only if there are names to look for and more roots
    // will come.
    if (rocks->Count() == 0 && (rocks->names_.empty() || !IsStreamed(ground))) return nullptr;
    // Made after the checks, so a map without rocks doesn't pay for it.
    rocks->heightMap_ = grid->HeightTexture("ZO Terrain Height (runtime)");
    rocks->heightRect_ = grid->HeightRect(mapSize);
    return rocks;
}

void ZoTerrainRocks::Scan(const SceneObject& root) {
    swaps_.Scan(root, [this](const Material& material) { return names_.contains(material.name); });
}

void ZoTerrainRocks::Apply(Ref<Texture> layers, Ref<Texture> normals, Ref<Texture> detail, float mapSize) {
    if (!layers || !normals) return Restore();
    layers_ = std::move(layers);
    normals_ = std::move(normals);
    detail_ = std::move(detail);
    mapSize_ = mapSize;
    // From the first entry on, so that copies from an earlier Apply get the new textures too.
    Dress(0);
    applied_ = true;
}

void ZoTerrainRocks::Restore() {
    // Clears the flag as it reads it, so a second call, such as the destructor's, does nothing.
    if (std::exchange(applied_, false)) swaps_.ShowOriginals();
}

void ZoTerrainRocks::Collect(const SceneObject& root) {
    swaps_.DropDestroyed();
    // Counted after the drop, which shifts the entries, and before the scan, so it marks the first
    // new one.
    const std::size_t known = Count();
    Scan(root);
    if (applied_) Dress(known);
}

void ZoTerrainRocks::Dress(std::size_t first) {
    for (const MaterialSwaps::Entry& entry : std::span(swaps_.entries).subspan(first)) {
        if (!entry.renderer) continue;
        // The lookup adds an empty copy for a new original; later entries with the same original
        // find it filled.
        Ref<Material>& copy = swaps_.copies[entry.original];
        if (!copy) {
            copy = DerivedMaterial(*entry.original, *shader_, entry.original->name + " (Rock HD)",
                                   {"_BaseMap", "_BaseColor", "_Cull"});
            copy->Set("_Slice", float(RockSlice));
            copy->Set("_HeightMap", heightMap_);
            copy->Set("_HeightRect", heightRect_);
            copy->Set("_MapRect", Vec4(heightRect_.x, heightRect_.y, 1 / mapSize_, 0));
        }
        // Set on existing copies as well, unlike the values above, since Apply may bring other
        // textures.
        copy->Set("_Layers", layers_);
        copy->Set("_LayersN", normals_);
        if (detail_) copy->Set("_DetailMap", detail_);
        if (entry.Shows(entry.original)) entry.renderer->SetMaterial(copy);
    }
}

}  // namespace ZoMobile
