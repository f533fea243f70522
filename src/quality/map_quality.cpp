/*
 * Turns the map options into shader values for each world and into switches on the water, probes,
 * animators and pictures found in the loaded scenes. Marking the scenes dirty makes the next Apply
 * search them again through RescanScene and Collect; other calls work from the lists kept in the
 * shared state. Pictures are changed in place, so their first sharpness is noted beside them, and
 * ReleaseTextures gives it back before a new search and when a scene goes. Scene changes mark the
 * state dirty only once ResetStatics has subscribed to them.
 */
#include "quality/map_quality.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

#include "base/measuring/timing.h"
#include "base/text.h"
#include "engine/draw/passes/pipeline.h"
#include "engine/draw/passes/reflection_probe.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"
#include "quality/hidden_by.h"
#include "quality/performance_settings.h"
#include "quality/weather_values.h"

namespace ZoMobile {

namespace {

/// A picture with the sharpness that it was found with, so that blur never adds up.
struct MapTexture {
    Ref<Texture> texture;
    float mipBias;
    int anisotropy;
};

// The entries outlive the search that found them, and their objects may go in the meantime, so
// each use tests the reference first.
struct Found {
    std::vector<Ref<Renderer>> water;
    std::vector<Ref<ReflectionProbe>> probes;
    std::vector<Ref<MapDecorAnimator>> animators;
    std::unordered_map<std::uint64_t, MapTexture> textures;
};

struct State {
    Found found;
    bool sceneDirty = true, reflectionsEnabled = true;
    // Empty after a search, which forces the next Apply to set the sharpness of the newly found
    // pictures even if the detail is unchanged.
    std::optional<ZoDetail> appliedHd;
};
State state;

/// Of a world.
struct SimpleSky {
    Ref<Material> copy;
};

// Works on a copy, so that other users of the sky's material keep their sun. The copy is
// remembered per world: a second call sees that it is already in place and stops, while a new sky
// gets a copy of its own. One of the three sun keywords must stay on, so the other two are
// cleared.
void SimplifySky(World& world) {
    Ref<Material>&sky = world.Part<Surroundings>().sky, &copy = world.Part<SimpleSky>().copy;
    if (!sky || sky == copy || sky->Look().name != "Skybox/Procedural" || !sky->Has("_SunDisk")) return;
    copy = sky->Copy();
    copy->name += " (ZO Simple Sun)";
    copy->Set("_SunDisk", 1.0f);
    copy->SetKeyword("_SUNDISK_HIGH_QUALITY", false);
    copy->SetKeyword("_SUNDISK_NONE", false);
    copy->SetKeyword("_SUNDISK_SIMPLE", true);
    sky = copy;
}

bool SaysWater(const std::string& name) { return ContainsIgnoringCase(name, "Water"); }

bool HasWaterShader(const Renderer& renderer) {
    const auto& materials = renderer.Materials();
    return !materials.empty() && materials[0] && SaysWater(materials[0]->Look().name);
}

bool IsWaterRenderer(const Renderer& renderer) {
    for (const SceneObject* object = &renderer.Owner(); object; object = object->Parent())
        if (SaysWater(object->Name())) return true;
    return HasWaterShader(renderer);
}

void Collect(const SceneObject& root, Found& found) {
    const std::string& name = root.Name();
    const bool warZone = ContainsIgnoringCase(name, "Grestan");
    // The root's name alone can make every renderer below it water: "Farholt_WaterEast" does,
    // "Farholt_Bridge" does not. The Farholt prefix must match in case and stand at the start; the
    // other names may stand anywhere.
    const bool allWater = SaysWater(name) && (name.starts_with("Farholt_") || warZone ||
                                              ContainsIgnoringCase(name, "Havelmere"));
    // This runs for each chunk that arrives: one walk, and one look at each of the few materials.
    std::unordered_map<const Material*, bool> watery;
    // Besides answering, this notes the material's main picture if the root belongs to the war
    // zone. A picture shared by several materials keeps its first entry.
    auto isWater = [&](const Material& material) {
        const auto [known, fresh] = watery.try_emplace(&material);
        if (!fresh) return known->second;
        if (const Ref<Texture> texture = warZone ? material.MainPicture() : nullptr)
            found.textures.try_emplace(texture.Id(),
                                       MapTexture{texture, texture->mipBias, texture->anisotropy});
        return known->second = SaysWater(material.Look().name);
    };
    for (Component* component : root.AllBelow<Component>(Among::All)) {
        if (auto* renderer = kinds::CastComponent<Renderer>(component)) {
            const auto& materials = renderer->Materials();
            bool water = allWater;
            // The index is tested last on purpose: isWater must see the materials of all slots to
            // note their pictures, though only the first slot decides whether the renderer is
            // water.
            for (std::size_t i = 0; i < materials.size(); ++i)
                if (const Material* material = materials[i].Get(); material && isWater(*material) && i == 0)
                    water = true;
            if (water) found.water.emplace_back(renderer);
        } else if (auto* probe = kinds::CastComponent<ReflectionProbe>(component)) {
            found.probes.emplace_back(probe);
        } else if (auto* animator = kinds::CastComponent<MapDecorAnimator>(component)) {
            found.animators.emplace_back(animator);
        }
    }
}

/// Other zones may use the same pictures, and those that nobody uses can go.
void ReleaseTextures() {
    // The list is emptied as it is taken, so a second call finds nothing to restore, and the
    // references to the pictures end with the loop.
    for (const auto& [id, original] : std::exchange(state.found.textures, {})) {
        if (!original.texture) continue;
        original.texture->mipBias = original.mipBias;
        original.texture->anisotropy = original.anisotropy;
    }
}

void RescanScene() {
    // Must come before the search. A picture still blurred by 2.75 would otherwise be noted with
    // that as its own sharpness, and the next change would blur it by 5.5.
    ReleaseTextures();
    state.found = {};
    for (const Scene* scene : Scenes::All())
        for (const SceneObject* root : scene->Roots()) Collect(*root, state.found);
}

void ApplySharpness(ZoDetail hd) {
    for (const auto& [id, original] : state.found.textures) {
        Texture* texture = original.texture.Get();
        if (!texture) continue;
        const bool high = hd == ZoDetail::High, medium = hd == ZoDetail::Medium;
        // Counts from the noted value, not the present one: an original bias of 0.5 becomes 1.75
        // at medium and 3.25 at low, however often the option changes.
        texture->mipBias = original.mipBias + (high ? 0 : medium ? 1.25f : 2.75f);
        if (texture->Slices() == 0)
            texture->anisotropy = high ? std::max(1, original.anisotropy) : medium ? 2 : 0;
    }
}

}  // namespace

void ZoMapQuality::MarkDirty() { state.sceneDirty = true; }

void ZoMapQuality::Apply() {
    const auto measured = ZoRuntimeTiming::Measure(WorkKind::MapSettings);
    const ZoPerformanceOptions& options = ZoPerformanceSettings::Current();
    const ZoDetail water = options.enabled ? options.mapWater : ZoDetail::High;
    const ZoDetail hd = options.enabled ? options.mapObjectHd : ZoDetail::High;
    const bool reflections = !options.enabled || options.mapReflections;
    const bool animate = !options.enabled || (options.mapShowDecor && hd == ZoDetail::High);

    static const Property waterValue("_ZoMapWaterQuality"), reflectionsValue("_ZoMapReflections"),
        hdValue("_ZoMapObjectHd");
    for (World* world : World::All()) {
        PropertySet& values = world->Part<Surroundings>().shaderValues;
        values.Set(waterValue, float(water));
        values.Set(reflectionsValue, float(reflections));
        values.Set(hdValue, float(hd));
        // True only in the first Apply after reflections went off. The stored flag is updated
        // after the loop, so that all worlds still see the old value here.
        if (!reflections && state.reflectionsEnabled) {
            values.Set(WeatherValue::EnvironmentReady, 0.0f);
            WeatherValue::ClearReflection(*world);
        }
        // Has to happen before the flag is cleared below.
        if (state.sceneDirty) SimplifySky(*world);
    }
    RenderPipeline::RealtimeProbes = state.reflectionsEnabled = reflections;
    if (std::exchange(state.sceneDirty, false)) {
        RescanScene();
        state.appliedHd.reset();
    }

    // What was water at the time of the search is asked again, since its names or materials may
    // have changed since. Any detail above low takes this reason to hide away again.
    for (const auto& renderer : state.found.water)
        if (renderer && IsWaterRenderer(*renderer))
            renderer->Hide(HiddenByWaterChoice, water == ZoDetail::Low);
    for (const auto& animator : state.found.animators)
        if (animator) animator->SetEnabled(animate && !Device::Current().phone);
    for (const auto& probe : state.found.probes) {
        if (!probe || probe->temporary) continue;
        probe->SetEnabled(reflections);
        if (!reflections) probe->onRequest = true;
    }
    if (std::exchange(state.appliedHd, hd) != hd) ApplySharpness(hd);
}

void ZoMapQuality::ResetStatics() {
    state = {};
    // These live on between calls, so the earlier subscriptions are ended before new ones are
    // made; each scene change is then heard once.
    static Subscription loaded, unloaded;
    loaded.End();
    unloaded.End();
    loaded = Scenes::OnLoaded.Subscribe([](Scene&, LoadMode) { MarkDirty(); });
    unloaded = Scenes::OnUnloaded.Subscribe([](Scene&) {
        // Done at once rather than in the next Apply, so that the list does not hold on to
        // pictures of a scene that has gone.
        ReleaseTextures();
        MarkDirty();
    });
}

}  // namespace ZoMobile
