/*
 * Swaps a renderer's materials for copies whose emission follows the item's glow mode. Apply finds
 * the mode and hands it to Set, which keeps the original materials, makes the copies and gives
 * them glow maps drawn from their own pictures. From then on OnFrame changes the emission and
 * redraws maps that were lost. Release puts the originals back, and Set calls it before building
 * anything new. Maps are shared between components through `baked`.
 */
#include "effects/weapons/rebirth_glow.h"

#include <map>

#include "base/clock.h"
#include "base/numbers.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "catalogs/lazy_table.h"
#include "content/content_resources.h"
#include "effects/weapons/item_fx_source.h"
#include "engine/draw/gpu/blit.h"
#include "quality/performance_settings.h"

namespace ZoMobile {

struct ZoRebirthGlow::Baked {
    Ref<RenderTexture> Map;
    // Kept so that the map can be drawn again when its contents are lost.
    Ref<Texture> Source;
    bool Strong;

    void Bake() const;
};

namespace {

using Baked = ZoRebirthGlow::Baked;

const Shader& BakeShader() {
    static const Shader& shader = Shader::Register(
        {.name = "ZoFx/ZoGlowBake",
         .properties = {{"_BaseMap", Ref<Texture>()}, {"_Intensity", 1.0f}, {"_Light", 0.0f}},
         .code = R"(
vec4 Surface() {
    // Like heated metal: the darker parts turn amber and the brighter ones gold. No part gets so bright that
    // the pattern would drown in it, however light the picture is.
    vec3 color = texture(_BaseMap, Uv).rgb;
    float heat = dot(color, vec3(0.3, 0.5, 0.2));
    vec3 metal = pow(vec3(heat), vec3(0.5, 1.1, 2.2)) * vec3(1.25, 1.15, 0.8);
    float strength = 0.85 + 0.5 * _Intensity / (1.0 + _Intensity);
    return vec4(min(mix(metal, color, 0.25) * strength + _Light, 1.0), 1);
}
)"});
    return shader;
}

// Holds the maps weakly, by picture and strength: a map lives as long as some slot uses it.
LazyTable<std::map<std::pair<std::uint64_t, bool>, std::weak_ptr<Baked>>> baked;

std::shared_ptr<Baked> GlowMapOf(const Ref<Texture>& source, bool strong) {
    if (!source) return nullptr;
    if (auto known = (*baked)[{source.Id(), strong}].lock()) return known;
    // Entries of maps nobody uses any more go whenever a new one is made, so the table does not
    // keep growing.
    std::erase_if(*baked, [](const auto& entry) { return entry.second.expired(); });
    // Each side is limited by itself: 2048 by 256 becomes 512 by 256. The map still covers the
    // same texture coordinates.
    auto map = RenderTexture::Make(Clamp(source->Width(), 16, 512), Clamp(source->Height(), 16, 512));
    map->name = source->name + "_Glow";
    map->wrap = source->wrap;
    map->mipmaps = true;
    auto made = std::make_shared<Baked>(Baked{map, source, strong});
    made->Bake();
    (*baked)[{source.Id(), strong}] = made;
    return made;
}

void ConvertToLit(Material& copy, const Material& source, bool armor) {
    const bool late = source.Order() >= EffectOrder;
    // Armour drawn as late as effects is treated as cut out, because the copy becomes opaque and
    // its transparent parts would otherwise turn solid.
    const bool clipped = source.Keyword("_ALPHATEST_ON") ||
                         (source.Has("_AlphaClip") && source.Number("_AlphaClip") > 0.5f) || (armor && late);
    // Picture, tiling and colour have one name in all shaders, and stay.
    copy.SetShader(ZoRebirthGlow::LitShader());
    copy.Set("_Cull", source.Has("_Cull") ? source.Number("_Cull") : 0);
    // With the ones below this makes the copy opaque: source times one, destination times zero,
    // depth written.
    for (const char* name : {"_Smoothness", "_Metallic", "_Surface", "_DstBlend"}) copy.Set(name, 0.0f);
    for (const char* name : {"_ZWrite", "_SrcBlend"}) copy.Set(name, 1.0f);
    copy.SetKeyword("_SURFACE_TYPE_TRANSPARENT", false);
    if (!clipped) return;
    copy.Set("_AlphaClip", 1.0f);
    copy.Set("_Cutoff", source.Has("_Cutoff") ? source.Number("_Cutoff") : 0.2f);
    copy.SetKeyword("_ALPHATEST_ON", true);
    if (late || source.Order() < 0) copy.SetOrder(CutOutOrder);
}

}  // namespace

void Baked::Bake() const {
    Material material(BakeShader());
    material.Set("_BaseMap", Source);
    // In the shader 3.2 gives a strength of about 1.23 and 1.2 about 1.12.
    material.Set("_Intensity", Strong ? 3.2f : 1.2f);
    Blit(material, *Map);
}

const Shader& ZoRebirthGlow::LitShader() {
    static LazyTable<Ref<Material>> chosen{
        [] { return ZoContentResources::Load<Material>("ZoFx/RebirthGlowLit"); }};
    return *chosen ? (*chosen)->Look() : *Shader::Named("Lit");
}

int ZoRebirthGlow::ModeOf(std::uint32_t item) {
    constexpr int Reborn = 11, UniqueReborn = 12;
    const auto upgrade = ZoItemTooltipCatalog::TryGetExplicitUpgrade(item);
    if (!upgrade || (upgrade->ItemType != Reborn && upgrade->ItemType != UniqueReborn))
        return ZoFarholtItemFxSource::ReverseMode(item);
    // Level 4 gives 1, levels 5 to 10 give 2, 11 to 20 give 3, and 21 gives 4.
    return upgrade->Level < 5 ? 1 : upgrade->Level <= 10 ? 2 : upgrade->Level <= 20 ? 3 : 4;
}

float ZoRebirthGlow::Pulse(float seconds) {
    const float t = Wrapped(seconds, 5.5f);
    // Rises during the first second, stays full until the third, falls to 0 at the fifth and rests
    // there for half a second. At 4 seconds it is 0.5.
    return Clamp01(std::min(t, 1 - (t - 3) / 2));
}

void ZoRebirthGlow::Apply(Renderer& renderer, std::uint32_t item, SurfaceKind surface) {
    // Mode 0 is passed on only where a glow component exists, to take its glow off; other
    // renderers get no component.
    if (const int mode = ModeOf(item); mode || renderer.Owner().Get<ZoRebirthGlow>())
        renderer.Owner().GetOrAdd<ZoRebirthGlow>().Set(renderer, mode, surface);
}

void ZoRebirthGlow::Set(Renderer& renderer, int mode, SurfaceKind surface) {
    // Comparing the materials too means that the glow is rebuilt when something else has changed
    // them in the meantime.
    if (target_ == &renderer && mode == mode_ && surface == surface_ && !glowMaterials_.empty() &&
        renderer.Materials() == glowMaterials_)
        return;
    Release();
    target_ = &renderer;
    mode_ = mode;
    surface_ = surface;
    // No power is below 0, so the UpdateEmission at the end cannot mistake the new copies for
    // finished ones.
    appliedPower_ = -1;
    if (mode == 0) return;
    const bool strong = mode >= 3;
    // Must follow Release, or the old glowing copies would be taken for the originals.
    sourceMaterials_ = renderer.Materials();
    for (const Ref<Material>& source : sourceMaterials_) {
        // A null material also gets a slot and an entry, so that one index fits slots, copies and
        // originals.
        Slot& slot = slots_.emplace_back();
        const Ref<Material>& copy = glowMaterials_.emplace_back(source ? source->Copy() : nullptr);
        if (!copy) continue;
        copy->name += "_Rebirth";
        if (!copy->Has("_EmissionColor")) ConvertToLit(*copy, *source, surface == Armor);
        if (copy->Has("_EmissionMap")) slot.map = GlowMapOf(source->MainPicture(), strong);
        // A weak glow without a map gets half the gain.
        slot.gain = slot.map || strong ? 1 : 0.5f;
        if (slot.map) copy->Set("_EmissionMap", Ref<Texture>(slot.map->Map));
        if (slot.map && copy->Has("_BaseColor")) slot.baseColor = copy->Vector("_BaseColor");
        copy->SetKeyword("_EMISSION", true);
    }
    renderer.SetMaterials(glowMaterials_);
    UpdateEmission();
}

void ZoRebirthGlow::Release() {
    // Materials that somebody else has set since then are left alone.
    if (target_ && !glowMaterials_.empty() && target_->Materials() == glowMaterials_)
        target_->SetMaterials(sourceMaterials_);
    sourceMaterials_.clear();
    glowMaterials_.clear();
    slots_.clear();
}

void ZoRebirthGlow::OnFrame() {
    if (glowMaterials_.empty() || !target_ || Unseen(*target_)) return;
    // Looks for lost maps once a second, in unscaled time so that a paused or slowed game does not
    // delay it.
    if (Clock::UnscaledTime() >= nextBakeCheck_) {
        nextBakeCheck_ = Clock::UnscaledTime() + 1;
        for (const Slot& slot : slots_)
            if (slot.map && IsLost(*slot.map->Map)) slot.map->Bake();
    }
    UpdateEmission();
}

void ZoRebirthGlow::UpdateEmission() {
    static const Property emission("_EmissionColor"), base("_BaseColor");
    const float power = ZoPerformanceSettings::Current().hideItemGlow ? 0
                        : mode_ == 1 || mode_ == 3                    ? Pulse(Clock::Time())
                                                                      : 1;
    // Steady modes write their values once and then stop here, as does a pulse while it rests at
    // either end.
    if (std::exchange(appliedPower_, power) == power) return;
    for (std::size_t i = 0; i < slots_.size(); ++i) {
        Material* material = glowMaterials_[i].Get();
        if (!material || !material->Has(emission)) continue;
        material->Set(emission, Vec4(power * slots_[i].gain));
        // At a power of 0.25 three quarters of the base colour remain, and at 1 it is black, so
        // the emission replaces the picture's colour instead of adding to it. Alpha stays.
        if (const auto& color = slots_[i].baseColor)
            material->Set(base, Vec4(Vec3(*color) * (1 - power), color->a));
    }
}

}  // namespace ZoMobile
