/*
 * Ties the older rig to the rest of the client: it holds the host that the rig asks for outside
 * services, registers the component types by name, and takes the rig off an actor again. The host
 * starts as a default object, so a call through it works before another is put in place. Removing
 * an older figure first destroys its models, then switches off what sits on the actor itself, and
 * last removes the components.
 */
#include "character/legacy/legacy_rig.h"

#include "character/legacy/grips/grip_solver.h"
#include "character/legacy/grips/shield_anchors.h"
#include "character/legacy/looks/armor_variants.h"
#include "character/legacy/poses/bow_idle_pose.h"
#include "character/legacy/poses/locomotion_pose.h"
#include "character/legacy/poses/rest_legs.h"
#include "character/legacy/poses/weapon_idle.h"
#include "character/legacy/poses/weapon_pose.h"
#include "character/legacy/weapons/weapon_appearance.h"
#include "character/worn/clan/socket_binder.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/scene/component_types.h"

namespace ZoMobile {

namespace {

const LegacyHost nobody;
// This points to the default host from the start, so Current has an object to return even if Use
// is not called. Use keeps just the address and takes no ownership.
const LegacyHost* current = &nobody;

}  // namespace

const LegacyHost& LegacyHost::Current() { return *current; }
void LegacyHost::Use(const LegacyHost& host) { current = &host; }
Ref<AnimationClip> LegacyHost::MotionClip(std::uint8_t, int) const { return nullptr; }

void RegisterLegacyRig() {
    // The strings are the names by which the types are looked up, so renaming a class must not
    // change its string.
    ComponentTypes::Register<ZoWeaponAppearance>("ZoWeaponAppearance");
    ComponentTypes::Register<ZoWeaponGripLiveTuner>("ZoWeaponGripLiveTuner");
    ComponentTypes::Register<ZoShieldForearmAnchor>("ZoShieldForearmAnchor");
    ComponentTypes::Register<ZoShieldLowerClearance>("ZoShieldLowerClearance");
    ComponentTypes::Register<ZoSourceLocomotionPose>("ZoSourceLocomotionPose");
    ComponentTypes::Register<ZoNativeWeaponPose>("ZoNativeWeaponPose");
    ComponentTypes::Register<ZoNativeWeaponIdle>("ZoNativeWeaponIdle");
    ComponentTypes::Register<ZoExactNativeIdle>("ZoExactNativeIdle");
    ComponentTypes::Register<ZoExactPanelIdle>("ZoExactPanelIdle");
    ComponentTypes::Register<ZoBowNativeIdlePose>("ZoBowNativeIdlePose");
    ComponentTypes::Register<ZoSelectionRestLegs>("ZoSelectionRestLegs");
    ComponentTypes::Register<ZoExactArmorState>("ZoExactArmorState");
    ComponentTypes::Register<ZoClientSocketBinder>("ZoClientSocketBinder");
}

void RemoveLegacyRig(SceneObject& actor) {
    Legacy::Remove<ZoSourceLocomotionPose, ZoNativeWeaponPose, ZoWeaponAppearance, ZoBowNativeIdlePose,
                   ZoExactNativeIdle, ZoExactPanelIdle, ZoSelectionRestLegs, ZoClientSocketBinder>(actor);
}

void RemoveOlderFigure(SceneObject& actor, const SceneObject& todays) {
    constexpr std::string_view sword = ZoWeaponAppearance::AuthoredSword;
    std::vector<Ref<SceneObject>> old;
    for (SceneObject* child : actor.Children()) {
        // The new figure may have skins of its own and would pass the next test, so it is left out
        // first.
        if (child == &todays) continue;
        // A child with a skin goes as a whole; from another child just the sword below it is
        // taken, and the rest stays.
        if (child->Name() == sword || child->GetBelow<SkinnedRenderer>(Among::All))
            old.emplace_back(child);
        else if (SceneObject* held = child->FindBelow(sword))
            old.emplace_back(held);
    }
    // Destroying waits until the walk is over, so that the list of children does not change under
    // the loop.
    for (const auto& object : old) object->Destroy();
    // The actor object itself lives on, so its own renderer and animator are switched off and not
    // destroyed.
    if (auto* own = actor.Get<Renderer>()) own->SetEnabled(false);
    if (auto* own = actor.Get<Animator>()) own->SetEnabled(false);
    RemoveLegacyRig(actor);
}

}  // namespace ZoMobile
