/*
 * Keeps what one actor holds in step with its equipment list. Apply finds or makes the component
 * and passes the list to SetEquipment, which takes down the last set, equips both hands, hides the
 * weapons that came with the model and then sets the poses. Objects made on the way are noted in
 * lists that TakeDown empties, so a new set starts afresh. Grip profiles are laid over a stored
 * base placement and can be applied again without adding up.
 */
#include "character/legacy/weapons/weapon_appearance.h"

#include <algorithm>

#include "base/log.h"
#include "base/numbers.h"
#include "character/legacy/legacy_rig.h"
#include "character/legacy/poses/bow_idle_pose.h"
#include "character/legacy/poses/weapon_pose.h"
#include "character/legacy/weapons/attachment_manager.h"
#include "character/worn/clan/socket_binder.h"
#include "character/worn/weapon_mount.h"

namespace ZoMobile {

using namespace Legacy;

void ZoWeaponAppearance::Apply(SceneObject* actor, Appearance equipment, std::uint8_t race,
                               std::uint16_t classId) {
    if (!actor) return;
    if (WeaponAttachmentManager::IsCleanActive(actor)) {
        if (std::string error; !ZoCleanWeaponMount::TryApply(actor, equipment, error))
            Log::Error("CLEAN_WEAPON: {}", error);
        return;
    }
    auto& appearance = actor->GetOrAdd<ZoWeaponAppearance>();
    // Stored before the equipment is set, because Equip reads race and class for the joint, the
    // size and the grip.
    if (race) appearance.race_ = race;
    if (classId) appearance.classId_ = classId;
    ZoClientSocketBinder::Ensure(*actor);
    appearance.SetEquipment(equipment);
}

void ZoWeaponAppearance::SetEquipment(Appearance equipment) {
    equipment_ = std::vector(equipment.begin(), equipment.end());
    TakeDown();
    // Must come before HideAuthoredWeapons, which skips what is already off: a weapon left hidden
    // here would drop out of the emptied list and never be shown again.
    for (const auto& hidden : std::exchange(hiddenAuthoredWeapons_, {}))
        if (hidden) hidden->SetActive(true);
    authoredFallbacks_.clear();
    if (HasBothHands(equipment_)) {
        const auto* animator = Owner().GetBelow<Animator>();
        Equip(equipment_[AppearanceHands::RightHand], false, animator);
        Equip(equipment_[AppearanceHands::LeftHand], true, animator);
    }
    HideAuthoredWeapons();
    ZoNativeWeaponPose::Apply(&Owner(), equipment_, race_);
    ZoBowNativeIdlePose::Configure(&Owner(), equipment_, race_);
}

void ZoWeaponAppearance::TakeDown() {
    grips_.clear();
    for (OwnedObjects* made : {&attached_, &createdFx_})
        for (const auto& object : std::exchange(*made, {}))
            if (object) object->Destroy();
    // The materials made for the rest go with their renderers.
    for (auto& [renderer, materials] : std::exchange(authoredMaterials_, {})) {
        if (!renderer) continue;
        // The saved materials go on after this call, so that they replace whatever the glow has
        // left on the renderer.
        LegacyHost::Current().Glow(*renderer, 0, LegacyHost::Surface::Weapon);
        renderer->SetMaterials(std::move(materials));
    }
}

void ZoWeaponAppearance::HideAuthoredWeapons() {
    for (SceneObject* object : Everything(Owner())) {
        if (!object->Active() || !IsAmong(object->Name(), {AuthoredSword, AuthoredBow})) continue;
        // A model attached here may itself hold an object of such a name, so what lies below the
        // attached plugs is spared, as is the bow that stands in for a missing model.
        const bool ours =
            std::ranges::any_of(attached_, [&](const auto& made) { return made && object->IsBelow(*made); });
        if (ours || std::ranges::count(authoredFallbacks_, Ref<SceneObject>(object))) continue;
        object->SetActive(false);
        hiddenAuthoredWeapons_.emplace_back(object);
    }
}

std::uint8_t ZoWeaponAppearance::ResolveActorRace() const {
    constexpr std::string_view start = "Race";
    if (race_) return race_;
    // Takes the first object below the actor with something between "Race" and the underscore:
    // "Race7_Body" gives 7, while "Race_Body" is passed over. "Race300_Body" is taken but does not
    // fit a byte, so the answer is 0, the same as for no model at all.
    const SceneObject* model = First(Owner(), [&](const SceneObject& object) {
        const std::size_t end = object.Name().find('_');
        return &object != &Owner() && object.Name().starts_with(start) && end != std::string::npos &&
               end > start.size();
    });
    const auto race = model ? ParseInteger(Split(model->Name(), '_')[0].substr(start.size())) : std::nullopt;
    return race && std::in_range<std::uint8_t>(*race) ? std::uint8_t(*race) : 0;
}

// ---- Grips

const ZoWeaponAppearance::GripAttachment* ZoWeaponAppearance::TryGetGrip(ZoGripHand hand) const {
    for (const GripAttachment& grip : grips_)
        if (grip.Hand == hand && grip.Plug && grip.ItemRoot) return &grip;
    return nullptr;
}

std::optional<LocalPlacement> ZoWeaponAppearance::TryGetGripBase(ZoGripHand hand) const {
    for (const GripAttachment& grip : grips_)
        if (grip.Hand == hand && grip.Plug) return grip.Base;
    return std::nullopt;
}

void ZoWeaponAppearance::ApplyGripProfile(const GripAttachment& grip) const {
    // Back to the base first, so that a profile starts from the same place at each call and a grip
    // without an entry rests at its base.
    if (grip.JointFrame) grip.JointFrame->SetLocalRotation(grip.BaseJointFrameRotation);
    Place(*grip.Plug, grip.Base.position, grip.Base.rotation, grip.Base.scale);
    const auto* profile = ZoWeaponGripProfile::Active();
    const auto* entry = profile ? profile->FindBest(grip.ItemId, grip.Stem, grip.Family, classId_,
                                                    ResolveActorRace(), grip.Hand)
                                : nullptr;
    std::string error;
    if (entry &&
        WeaponAttachmentManager::TryApplyGripProfile(entry, grip.Plug.Get(), grip.ItemRoot.Get(), error))
        Log::Info("ZOMOBILE_GRIP_PROFILE: item={} stem={} hand={} mode={} verify={} note={}", grip.ItemId,
                  grip.Stem, NameOf(grip.Hand), NameOf(entry->mode), NameOf(entry->verification),
                  entry->sourceNote);
    else if (!error.empty())
        Log::Warn("ZOMOBILE_GRIP_PROFILE: {} {}", grip.Stem, error);
    // Comes last, because both helpers are to start from where the profile has left the plug.
    if (grip.ShieldAnchor) grip.ShieldAnchor->SetGripBase(grip.Plug->LocalPosition());
    if (grip.ShieldClearance) grip.ShieldClearance->SetGripBase(grip.Plug->LocalRotation());
}

void ZoWeaponAppearance::RefreshGripProfiles() const {
    for (const GripAttachment& grip : grips_)
        if (grip.Plug && grip.ItemRoot) ApplyGripProfile(grip);
}

}  // namespace ZoMobile
