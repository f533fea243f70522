/*
 * Puts finer copies of materials in the place of those that use the classic water shader. Create
 * searches the scene of the ground for them and settles the colours and the depth map; Apply then
 * makes a copy for each original and shows it, and Restore, which the destructor also runs, puts
 * the originals back. The tier records which of them show: 0 stands for the originals.
 */
#include "world/terrain/layers/water.h"

#include "engine/scene/scene.h"
#include "world/terrain/terrain_assets.h"

namespace ZoMobile {

// Fields that a map does not name keep the defaults of Colors: havelmere changes wind and depth
// alone.
static ZoTerrainWater::Colors BuiltInProfile(std::string_view map) {
    if (map == "havelmere") return {.wind{0.8f, 0.6f, 0.9f, 0.85f}, .depth{2.5f, 0.3f, 0.5f, 1}};
    if (map == "dorvak")
        return {.shallow{0.16f, 0.4f, 0.36f},
                .deep{0.03f, 0.13f, 0.15f},
                .zenith{0.28f, 0.44f, 0.66f},
                .horizon{0.68f, 0.76f, 0.84f},
                .wind{-0.5f, 0.87f, 1.15f, 1.1f},
                .depth{3, 0.3f, 0.6f, 1},
                .spec = 0.9f};
    if (map == "aurenth")
        return {.shallow{0.32f, 0.4f, 0.27f},
                .deep{0.08f, 0.15f, 0.11f},
                .wind{0.9f, -0.44f, 1, 0.95f},
                .spec = 1.1f};
    if (map == "ulvenor")
        return {.shallow{0.27f, 0.38f, 0.28f},
                .deep{0.05f, 0.13f, 0.12f},
                .wind{0.3f, 0.95f, 0.8f, 0.8f},
                .depth{3.5f, 0.35f, 0.5f, 1},
                .spec = 0.9f};
    return {};
}

ZoTerrainWater::Colors ZoTerrainWater::Profile(std::string_view map, const DataAsset* configuration) {
    Colors colors = BuiltInProfile(map);
    // The spans point into colors, so what is copied through them below lands in the result. They
    // count on the components lying in a row from x on.
    const std::pair<std::string_view, std::span<float>> values[] = {
        {"shallow", {&colors.shallow.x, 3}}, {"deep", {&colors.deep.x, 3}}, {"zenith", {&colors.zenith.x, 3}},
        {"horizon", {&colors.horizon.x, 3}}, {"wind", {&colors.wind.x, 4}}, {"depth", {&colors.depth.x, 4}},
        {"spec", {&colors.spec, 1}}};
    for (const auto& words : TerrainAssets::LinesOf(configuration)) {
        if (words.size() < 3 || words[0] != "water") continue;
        std::vector<float> numbers;
        for (std::string_view word : std::span(words).subspan(2))
            if (const auto number = TerrainAssets::Number(word)) numbers.push_back(*number);
        // Too few numbers leave the value as it was, and surplus ones are ignored: "water spec
        // 0.9" sets spec, "water deep 0.1 0.2" changes nothing. A later line wins over an earlier
        // one.
        for (const auto& [name, value] : values)
            if (name == words[1] && numbers.size() >= value.size())
                std::copy_n(numbers.begin(), value.size(), value.begin());
    }
    return colors;
}

std::unique_ptr<ZoTerrainWater> ZoTerrainWater::Create(const std::string& map, const MeshRenderer& ground,
                                                       const ZoTerrainGrid* grid, float mapSize,
                                                       const DataAsset* configuration) {
    auto water = std::make_unique<ZoTerrainWater>();
    water->shader_ = TerrainAssets::Look("ZoTerrainHD/ZoWaterHD", "ZoMobile/WaterHD");
    water->normal_ = TerrainAssets::Picture("floor_water_n", TextureWrap::Repeat);
    if (!water->shader_ || !water->normal_) return nullptr;
    for (const SceneObject* root : ground.Owner().InScene().Roots())
        water->swaps_.Scan(*root,
                           [](const Material& material) { return material.Look().name == ClassicShader; });
    if (water->swaps_.entries.empty()) return nullptr;
    water->colors_ = Profile(map, configuration);
    // Water also works without a grid; Finer then leaves _HasHeight unset.
    if (grid) {
        water->heightMap_ = grid->HeightTexture("ZO Water Depth (runtime)");
        water->heightRect_ = grid->HeightRect(mapSize);
    }
    return water;
}

void ZoTerrainWater::Apply(int tier) {
    if (tier == tier_) return;
    if (tier == 0) return Restore();
    tier_ = tier;
    for (const MaterialSwaps::Entry& entry : swaps_.entries) {
        if (!entry.renderer) continue;
        // One copy for each original, so renderers that shared a material go on sharing its copy.
        Ref<Material>& copy = swaps_.copies[entry.original];
        if (!copy) copy = Finer(*entry.original);
        copy->SetKeyword("_ZOWATER_HIGH", tier == 2);
        // Only the original is replaced. A renderer that already shows the copy follows a change
        // of tier through the keyword set above.
        if (entry.Shows(entry.original)) entry.renderer->SetMaterial(copy);
    }
}

void ZoTerrainWater::Restore() {
    // The originals go back before the copies are dropped, and tier 0 lets the next Apply build
    // new ones.
    swaps_.ShowOriginals();
    swaps_.copies.clear();
    tier_ = 0;
}

Ref<Material> ZoTerrainWater::Finer(const Material& classic) const {
    auto copy = DerivedMaterial(classic, *shader_, classic.name + " (Water HD)", {"_Caust", "_Wave"});
    copy->Set("_WaterNormal", normal_);
    if (heightMap_) {
        copy->Set("_HeightMap", heightMap_);
        copy->Set("_HeightRect", heightRect_);
        copy->Set("_HasHeight", 1.0f);
    }
    copy->Set("_Shallow", Vec4(colors_.shallow, 1));
    copy->Set("_Deep", Vec4(colors_.deep, 1));
    copy->Set("_SkyZenith", Vec4(colors_.zenith, 1));
    copy->Set("_SkyHorizon", Vec4(colors_.horizon, 1));
    copy->Set("_Wind", colors_.wind);
    copy->Set("_Depth", colors_.depth);
    copy->Set("_Spec", colors_.spec);
    return copy;
}

}  // namespace ZoMobile
