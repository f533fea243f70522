/*
 * Makes weapons shine in two separate ways. ApplyElementGlow settles on one element and tries the
 * host's own item effect, then its element effect, and last a glow built here from emission and
 * two particle layers. ApplyRebirthGlow hands the renderers that are not effects to the host.
 * Materials are changed on copies, since the originals may be shared with other users of the same
 * template, and effect objects go into createdFx_, from which TakeDown destroys them.
 */
#include <algorithm>
#include <numbers>

#include "base/log.h"
#include "base/numbers.h"
#include "catalogs/items/weapon_types.h"
#include "character/legacy/legacy_rig.h"
#include "character/legacy/weapons/weapon_appearance.h"
#include "content/content_resources.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/draw/renderers/particle_system.h"

namespace ZoMobile {

namespace {

using Visual = ZoItemVisualDatabase::Visual;

struct Element {
    const char* name;
    std::uint8_t Visual::*strength;
    Vec3 color;
    const char* pictures;  ///< tinted when they are those of another element
};
// Poison borrows the ice pictures and is therefore tinted, while the others show their own
// untinted. ElementOf picks lightning by its index 2, so a new entry must not shift it.
constexpr Element Elements[] = {{"fire", &Visual::Fire, {1, 0.3f, 0.08f}, "fire"},
                                {"ice", &Visual::Ice, {0.25f, 0.7f, 1}, "ice"},
                                {"lightning", &Visual::Lightning, {0.89f, 0.96f, 1}, "lightning"},
                                {"poison", &Visual::Poison, {0.55f, 1, 0.22f}, "ice"}};

/// The order decides, not the strength.
const Element* ElementOf(const Visual& visual) {
    // With fire 70 and ice 200 the answer is fire, as the first to reach 64. At rarity 4 a
    // strength of 1 is enough.
    constexpr int unique = 4, leastShown = 64;
    if (visual.ResourceStem() == ZoWeaponAppearance::QestrelStem) return &Elements[2];
    for (const Element& element : Elements)
        if (visual.*element.strength >= (visual.Rarity == unique ? 1 : leastShown)) return &element;
    return nullptr;
}

/// Gives the renderer copies of its materials, each changed.
template <class Change>
void ChangeMaterials(Renderer& renderer, Change change) {
    auto materials = renderer.Materials();
    for (Ref<Material>& material : materials)
        if (material) change(material = material->Copy());
    renderer.SetMaterials(std::move(materials));
}

struct Anchor {
    SceneObject* object = nullptr;
    Bounds box;
};
/// What is switched off, as helpers of native models are, would hide what hangs on it.
Anchor AnchorOf(const SceneObject& weapon) {
    for (const auto* renderer : weapon.AllBelow<MeshRenderer>(Among::All))
        if (renderer->mesh && renderer->Owner().Active()) return {&renderer->Owner(), renderer->mesh->Box()};
    for (const auto* skin : weapon.AllBelow<SkinnedRenderer>(Among::All))
        if (skin->Owner().Active()) return {&skin->Owner(), skin->mesh ? skin->mesh->Box() : Bounds()};
    return {};
}

}  // namespace

bool ZoWeaponAppearance::ApplyElementGlow(SceneObject& weapon, const Visual& visual,
                                          SceneObject* officialFxParent) {
    const LegacyHost& host = LegacyHost::Current();
    SceneObject& parent = officialFxParent ? *officialFxParent : weapon;
    const std::string stem = visual.ResourceStem();
    auto keep = [&](SceneObject* effect) {
        if (effect) createdFx_.emplace_back(effect);
        return effect != nullptr;
    };
    // Final even when attaching fails: such an item does not fall through to the element effects.
    if (host.HasOwnEffect(visual.ItemId)) return keep(host.AttachOwnEffect(parent, stem, visual.ItemId));
    const Element* element = stem == UnlitBowStem ? nullptr : ElementOf(visual);
    if (!element) return false;
    if (keep(host.AttachElementEffect(parent, stem, element->name))) return true;
    // Where official effect data exists, a failed attach ends here, so that the built glow does
    // not pose as the official one.
    if (ZoContentResources::Load<DataAsset>("ZoItemFX/ClientOfficial/" + stem)) {
        Log::Warn("ZOMOBILE_ITEM_FX: client FX attach failed for {} element={}", stem, element->name);
        return false;
    }

    const int strength = visual.*element->strength;
    const bool headOnly = stem == HeadOnlyStem;
    // Strength 80 gives a heat of 1; 20 would give 0.25 and is raised to 0.45, and 200 would give
    // 2.5 and is cut to 1.7, or to 0.6 for the head-only model.
    const float heat = Clamp(float(strength) / 80, 0.45f, headOnly ? 0.6f : 1.7f);
    if (!headOnly && ZoWeaponTypeCatalog::TypeOf(visual.ItemId) != "shield")
        for (Renderer* renderer : weapon.AllBelow<Renderer>(Among::All))
            ChangeMaterials(*renderer, [&](const Ref<Material>& material) {
                material->SetKeyword("_EMISSION", true);
                material->Set("_EmissionColor", Vec4(element->color, 1) * heat);
            });

    auto [anchor, box] = AnchorOf(weapon);
    if (!anchor) {
        Log::Warn("ZOMOBILE_ITEM_FX: no mesh for item={}", visual.ItemId);
        return false;
    }
    if (headOnly)
        box = {box.center + Vec3(0, 0.6f * box.extents.y, 0), box.extents * Vec3(0.85f, 0.4f, 0.85f)};
    // The diagonal in world size, from which the particles get theirs: a span of 1 gives
    // billboards of 0.32 and small particles of 0.08 that drift at 0.25. The limits keep tiny and
    // huge models within a usable range.
    const float span = Clamp(glm::length(2.0f * box.extents * anchor->WorldScale()), 0.15f, 1.8f);
    const std::string pictures = element->pictures;
    const Color tint = pictures == element->name ? Color(1) : Color(element->color, 1);
    CreateElementParticles(*anchor, box,
                           {pictures + "_billboard", tint, Clamp(span * 0.32f, 0.07f, 0.32f),
                            (headOnly ? 8 : 16) * heat, 0.45f, 0});
    CreateElementParticles(*anchor, box,
                           {pictures + "_particle", tint, Clamp(span * 0.08f, 0.03f, 0.12f),
                            (headOnly ? 6 : 14) * heat, 0.7f, span * 0.25f});
    Log::Info("ZOMOBILE_ITEM_FX: item={} rarity={} element={} strength={}", visual.ItemId, visual.Rarity,
              element->name, strength);
    return false;
}

void ZoWeaponAppearance::CreateElementParticles(SceneObject& anchor, const Bounds& bounds,
                                                const ParticleLayer& layer) {
    const auto texture = ZoContentResources::Load<Texture>("ZoItemFX/" + layer.textureName);
    const auto material = ZoContentResources::Load<Material>("ZoPathos/PathosFX");
    if (!texture || !material) return;
    SceneObject& object = SceneObject::Make("ZoItemFX_" + layer.textureName, &anchor);
    createdFx_.emplace_back(&object);
    auto& system = object.Add<ParticleSystem>();
    // Only where they are born follows the weapon's scale.
    const Vec3 scale = anchor.WorldScale();
    // The size needs the absolute value because a mirrored weapon has a negative scale, while the
    // centre keeps its sign and moves to the mirrored side. Colours fade in from clear and out
    // again, so particles do not pop. At the highest heat the small layer makes 23.8 a second for
    // 0.7 seconds, about 17 at once and well under the limit of 40.
    system.settings = {.looping = true,
                       .perSecond = layer.rate,
                       .most = 40,
                       .shape = {.kind = EmitterShape::Kind::Box,
                                 .position = bounds.center * scale,
                                 .size = glm::abs(bounds.extents * scale) * (2 * 0.85f)},
                       .life = Vec2(layer.lifetime),
                       .size = {0.7f * layer.size, layer.size},
                       .rotation = {0, 2 * std::numbers::pi_v<float>},
                       .speed = layer.speed,
                       .color = layer.tint,
                       .colors = {{0, {1, 1, 1, 0}}, {0.25f, Color(1)}, {1, {1, 1, 1, 0}}}};
    system.SetMaterial(material);
    system.picture = texture;
    system.castsShadows = system.receivesShadows = false;
    system.Play();
}

void ZoWeaponAppearance::ApplyRebirthGlow(SceneObject& weapon, std::uint32_t itemId) {
    const LegacyHost& host = LegacyHost::Current();
    // Leaves out particles and host effects, since ApplyElementGlow may already have hung some
    // below the weapon.
    for (Renderer* renderer : weapon.AllBelow<Renderer>(Among::All))
        if (!dynamic_cast<ParticleSystem*>(renderer) && !host.IsEffect(renderer->Owner()))
            host.Glow(*renderer, itemId, LegacyHost::Surface::Weapon);
}

void ZoWeaponAppearance::PrepareQestrelSurface(SceneObject& instance) {
    for (MeshRenderer* renderer : instance.AllBelow<MeshRenderer>(Among::All))
        ChangeMaterials(*renderer, [](Ref<Material>& material) {
            // A material without this property cannot be made two-sided, so a lit one takes its
            // place, with just the main picture and the base colour carried over, or white where
            // there is none.
            if (!material->Has("_Cull")) {
                const Ref<Material> lit = Material::Make("Lit");
                if (material->MainPicture()) lit->Set("_BaseMap", material->MainPicture());
                lit->Set("_BaseColor",
                         material->Has("_BaseColor") ? material->Vector("_BaseColor") : Vec4(1));
                material = lit;
            }
            material->Set("_Cull", float(Cull::None));
        });
}

}  // namespace ZoMobile
