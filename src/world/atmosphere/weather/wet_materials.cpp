/*
 * Swaps the materials of meshes for wet copies, and remembers each swap so that it can be undone.
 * Add walks a root and asks WetCopy for every material; copies are shared among renderers with the
 * same source. Materials with a shine value are then driven by UpdateWetness, while copies of
 * unlit ones use the weather shader and follow the world's shared values. Add can be repeated on
 * the same root, since renderers already swapped are passed over.
 */
#include "world/atmosphere/weather/wet_materials.h"

#include "actors/local_player.h"
#include "base/numbers.h"
#include "engine/canvas/canvas.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "quality/layers.h"
#include "world/atmosphere/weather/weather_looks.h"
#include "world/terrain/terrain_marker.h"

namespace ZoMobile {

namespace {

constexpr float ActorReach = 35;

bool IsGround(const SceneObject& object) {
    return object.Layer() == GroundLayer || object.GetAbove<WorldTerrainMarker>(Among::All) ||
           object.Name() == "Ground_Havelmere_RealTerrain";
}

}  // namespace

Ref<Material> ZoWeatherMaterials::WetCopy(const Material& source, bool actor, bool ground) {
    static const Property shines[] = {"_Smoothness", "roughnessFactor", "glossinessFactor"};
    const std::string& shader = source.Look().name;
    if (source.Order() >= TransparentOrder || shader.starts_with("ZoMobile/Item") ||
        shader.find("Q5FX") != shader.npos)
        return nullptr;
    // The first of the three names that the material has decides how it gets wet. One with none of
    // them is only taken if it is "Unlit" and not on an actor.
    const auto* shine = std::ranges::find_if(shines, [&](Property property) { return source.Has(property); });
    const bool surface = shine == std::end(shines);
    if (surface && (actor || shader != "Unlit")) return nullptr;

    // The key includes ground because one material may lie on a floor and on a wall, and only the
    // floor's copy gets puddles. The lookup creates an empty entry, which is filled below.
    Ref<Material>& copy = copies_[{source.InstanceId(), ground}];
    if (copy) return copy;
    copy = source.Copy();
    copy->name += " (Weather Preview)";
    if (surface) {
        copy->SetShader(*Shader::Named(WeatherSurfaceShader));
        copy->Set("_WeatherGround", ground ? 1.0f : 0.0f);
        return copy;
    }
    copy->SetKeyword("_ENVIRONMENTREFLECTIONS_OFF", false);
    copy->SetKeyword("_SPECULARHIGHLIGHTS_OFF", false);
    const float dry = source.Number(*shine);
    const bool roughness = shine->Name() == "roughnessFactor";
    // Low roughness shines, as does high smoothness, so the limits are opposite: 0.5 soaks to 0.16
    // or to 0.84. A dry value that is already shinier is kept.
    wet_.push_back({copy, *shine, dry, roughness ? std::min(dry, 0.16f) : std::max(dry, 0.84f)});
    return copy;
}

void ZoWeatherMaterials::Add(const SceneObject& root, std::optional<Vec3> viewOrigin) {
    if (!Shader::Named(WeatherSurfaceShader)) return;
    for (Renderer* renderer : root.AllBelow<Renderer>(Among::All)) {
        const SceneObject& object = renderer->Owner();
        if (!kinds::IsA<MeshRenderer>(*renderer) && !kinds::IsA<SkinnedRenderer>(*renderer)) continue;
        if (swapped_.contains(renderer->InstanceId()) || object.GetAbove<Canvas>(Among::All)) continue;
        const bool actor = object.GetAbove<IWalker>(Among::All), ground = IsGround(object);
        // Not marked as swapped, so a later call can still take the actor when it has come nearer.
        if (actor && viewOrigin && glm::distance(renderer->Box().center, *viewOrigin) > ActorReach) continue;
        std::vector<Ref<Material>> materials = renderer->Materials();
        for (Ref<Material>& material : materials)
            if (Ref<Material> copy = material ? WetCopy(*material, actor, ground) : nullptr) material = copy;
        if (materials == renderer->Materials()) continue;
        swapped_.insert(renderer->InstanceId());
        // The current materials must be recorded before SetMaterials replaces them, as Dispose
        // returns these.
        assignments_.push_back({renderer, renderer->Materials(), materials});
        renderer->SetMaterials(std::move(materials));
    }
}

void ZoWeatherMaterials::UpdateWetness(float wetness) {
    // Always computed from the stored dry value, so repeated calls do not drift.
    for (const WetMaterial& wet : wet_) wet.copy->Set(wet.property, Lerp(wet.dry, wet.soaked, wetness));
}

void ZoWeatherMaterials::Dispose() {
    for (const auto& [renderer, before, swapped] : assignments_) {
        if (!renderer) continue;
        std::vector<Ref<Material>> materials = renderer->Materials();
        // Only slots that still hold the wet copy get their old material back. The smaller size
        // guards against a renderer whose number of slots has changed meanwhile.
        for (std::size_t i = 0; i < std::min(materials.size(), swapped.size()); ++i)
            if (materials[i] == swapped[i]) materials[i] = before[i];
        renderer->SetMaterials(std::move(materials));
    }
    *this = {};
}

}  // namespace ZoMobile
