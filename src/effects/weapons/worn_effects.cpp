/*
 * Gives worn items their effects and shows the burst of a blow. Wire stores the local functions as
 * hooks in ItemLooks; calling it again merely sets the same ones. Weapons get an attached effect
 * and perhaps a glow, armour a glow on its skinned meshes. PlayHit needs no hook: it looks below
 * the attacker for effects already attached and picks the burst by them.
 */
#include "effects/weapons/worn_effects.h"

#include "base/log.h"
#include "character/worn/item_looks.h"
#include "effects/bundles/fx_player.h"
#include "effects/skills/skill_fx.h"
#include "effects/weapons/item_fx_source.h"
#include "effects/weapons/rebirth_glow.h"
#include "effects/weapons/weapon_fx.h"
#include "effects/weapons/windforce_fx.h"
#include "effects/weapons/windforce_hit.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/draw/renderers/particle_system.h"

namespace ZoMobile {

namespace {

void DressWeapon(SceneObject& plug, SceneObject& model, const std::string& stem, std::uint32_t item) {
    // This bow always has an effect, whose mesh is made for the other side, and never a glow.
    constexpr std::string_view EagleEye = "1_6930_20_0";
    constexpr int EagleEyeEffect = 12120;
    // Starts as true, so that an item without an effect source passes without a warning.
    bool attached = true;
    if (stem == EagleEye) {
        // The mirroring sits on an object of its own, so that the plug keeps its scale.
        SceneObject& basis = SceneObject::Make("EagleEyeFxBasis", &plug);
        basis.SetLocalScale({-1, 1, 1});
        attached = ZoFarholtWeaponFx::TryAttach(basis, stem, item, EagleEyeEffect);
    } else if (ZoFarholtItemFxSource::TryGet(item)) {
        attached = ZoFarholtWeaponFx::TryAttach(plug, stem, item);
    }
    if (!attached) Log::Warn("CLEAN_WEAPON: client FX missing for {}", item);
    if (stem == EagleEye || ZoRebirthGlow::ModeOf(item) <= 0) return;
    for (Renderer* renderer : model.AllBelow<Renderer>(Among::All))
        if (renderer->Enabled() && !dynamic_cast<ParticleSystem*>(renderer))
            ZoRebirthGlow::Apply(*renderer, item, ZoRebirthGlow::Weapon);
}

void DressArmor(SceneObject& piece, std::uint32_t item) {
    for (SkinnedRenderer* skin : piece.AllBelow<SkinnedRenderer>(Among::All))
        ZoRebirthGlow::Apply(*skin, item, ZoRebirthGlow::Armor);
}

BundlePlayer& PlayBundles(SceneObject& parent, std::string name, const std::vector<std::string>& bundles) {
    return ZoQ5FxPlayer::Create(parent, std::move(name), bundles);
}

std::optional<float> BundleLength(const std::string& name) {
    const auto bundle = ZoQ5FxBundle::Load(name);
    if (!bundle) return std::nullopt;
    float length = 0;
    for (const auto& part : bundle->Parts) {
        // One part without a positive life makes the whole length 0, whatever the others last. A
        // bundle that does not load gives nothing instead.
        if (part.Life <= 0) return 0;
        // A part that starts at 0.5, with 0.2, 1 and 0.3 for its phases, ends at 2.0; the latest
        // end counts.
        length = std::max(length, part.StartTime + part.FadeIn + part.Life + part.FadeOut);
    }
    return length;
}

}  // namespace

void WornEffects::Wire() {
    ItemLooks::OnWeapon = DressWeapon;
    ItemLooks::OnArmor = DressArmor;
    ItemLooks::PlayBundles = PlayBundles;
    ItemLooks::BundleLength = BundleLength;
    ItemLooks::EffectMaterial = ZoQ5FxPlayer::SharedMaterial;
}

void WornEffects::PlayHit(SceneObject& attacker, SceneObject& target, float height) {
    if (attacker.GetBelow<ZoFarholtWindforceFx>(Among::All))
        return ZoFarholtWindforceHitFx::Spawn(target.Position() + UpAxis * height, target.Rotation());
    int effect = 0;
    // The first positive HitId wins: 0, 7 and 9 give 7. Without one the last weapon's value goes
    // on, or 0 if there is no weapon.
    for (const auto* weapon : attacker.AllBelow<ZoFarholtWeaponFx>())
        if (effect <= 0) effect = weapon->HitId;
    ZoSkillFxRenderer::PlayHit(&attacker, target, height, effect);
}

}  // namespace ZoMobile
