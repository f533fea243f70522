/*
 * Picks the bone a weapon hangs on, makes the frame below it, and places the plug and the model
 * below that; checks and table lookups are handed to other types. A frame needs the bone first,
 * and the placement of plug and mesh is relative to their parents. Nothing is kept between calls:
 * the tables live elsewhere, and a new frame is entered in the caller's list.
 */
#include "character/legacy/weapons/attachment_manager.h"

#include "base/log.h"
#include "character/legacy/checks/pivot_validator.h"
#include "character/legacy/grips/grip_solver.h"
#include "character/legacy/grips/socket_frames.h"
#include "character/legacy/weapons/weapon_appearance.h"
#include "character/rig/character_rig.h"

namespace ZoMobile {

using namespace Legacy;
using Manager = WeaponAttachmentManager;

// Neither check's outcome is looked at, so equipment that gets a warning is still shown.
void Manager::Apply(SceneObject* actor, Appearance equipment, std::uint8_t race, std::uint16_t classId) {
    if (!actor) return;
    EquipmentSlotResolver::LogConflicts(equipment, race, classId);
    ItemPivotValidator::LogEquipment(equipment);
    ZoWeaponAppearance::Apply(actor, equipment, race, classId);
}

void Manager::ReloadWeaponPlugs() {
    ZoWeaponAppearance::ReloadClientPlugs();
    ZoWeaponAppearance::ReloadWeaponBasis();
    ZoPanelWeaponPlugData::Reload();
    Log::Info("ZO_PLUG_RELOAD: ZoWeaponPlugs + basis + panel plugs refreshed");
}

bool Manager::IsTwoHanded(std::uint32_t itemId) {
    return IsAmong(ZoWeaponTypeCatalog::TypeOf(itemId),
                   {"twoHandSword", "twoHandAxe", "twoHandSpear", "twoHandClub", "polearm"});
}

bool Manager::IsDualDaggerLoadout(Appearance equipment) {
    return ZoWeaponTypeCatalog::TypeOf(ItemIn(equipment, AppearanceHands::RightHand)) == "dagger" &&
           ZoWeaponTypeCatalog::TypeOf(ItemIn(equipment, AppearanceHands::LeftHand)) == "dagger";
}

bool Manager::UsesBoneChildAttach(std::uint32_t itemId) {
    return BoneChildSwordEnabled() && ZoWeaponTypeCatalog::TypeOf(itemId) == "sword";
}

bool Manager::IsCleanActive(const SceneObject* actor) {
    return actor && ZoCleanCharacterRig::ReadyOn(*actor);
}

SceneObject* Manager::ResolvePanelHandBone(const SceneObject* actor, std::uint8_t race, bool leftHand,
                                           bool shield) {
    if (!actor) return nullptr;
    // The shield flag outweighs leftHand. An exact joint name settles it without the race; only a
    // model that lacks the name goes on to the race's skeleton.
    if (SceneObject* bone = FindExactly(*actor, JointNames[shield     ? LeftElbowJoint
                                                           : leftHand ? LeftWristJoint
                                                                      : RightWristJoint]))
        return bone;
    // These hands stand for the tips of the hands, not the wrists, so the fallback can return an
    // end site below the wrist.
    const auto hand = shield     ? ZoTesselPlugSet::LeftForearm
                      : leftHand ? ZoTesselPlugSet::Left
                                 : ZoTesselPlugSet::Right;
    return ResolveJoint(actor, race, LooksJointIndex(race, hand));
}

SceneObject* Manager::ResolveRangedAttach(const SceneObject* actor, int kind, std::uint8_t race) {
    // Once the kind is known to be ranged, one that is no bow must be a crossbow, so a single flag
    // picks the wrist.
    return IsRangedKind(kind) ? ResolvePanelHandBone(actor, race, IsBowKind(kind), false) : nullptr;
}

SceneObject* Manager::CreatePanelWeaponFrame(SceneObject* bone, const SceneObject* actorRoot,
                                             const std::string& name, OwnedObjects* owned, std::uint8_t race,
                                             std::uint16_t classId, bool leftHand, bool shield) {
    if (!bone || !actorRoot) return nullptr;
    const char* socket = shield ? "ZO_SOCKET_5" : leftHand ? "ZO_SOCKET_7" : "ZO_SOCKET_12";
    const auto turn = ZoClientSocketFrames::TryGet(actorRoot, race, classId, socket);
    SceneObject& frame = SceneObject::Make(name, bone);
    // The half turn belongs to the socket's turn: without a socket frame both fall away. The order
    // of the product matters, since turns do not commute.
    Place(frame, Vec3(0), turn ? *turn * HalfTurn : NoTurn, ScaleOfActor(*actorRoot, *bone));
    // Without a list, the returned pointer is all the caller has to find the frame by.
    if (owned) owned->emplace_back(&frame);
    Log::Info("ZO_PANEL_ATTACH: bone={0} socketKey={1} clientFrame={2} yaw180={2}", bone->Name(), socket,
              TrueOrFalse(turn.has_value()));
    return &frame;
}

bool Manager::TryApplyPanelStemPlug(std::string_view stem, SceneObject* plug, SceneObject* mesh,
                                    bool meshMirrorX) {
    const auto* entry = ZoPanelWeaponPlugData::TryGet(stem);
    if (entry) ZoPanelWeaponPlugData::ApplyTo(plug, mesh, *entry, meshMirrorX, stem);
    return entry != nullptr;
}

void Manager::ApplyPanelRangedPlug(SceneObject* plug, SceneObject* mesh, Vec3 position, const Quat& rotation,
                                   Vec3 scale, bool mirrorX) {
    if (!plug) return;
    // An axis of nearly zero would flatten the model, so it counts as 1: (0, 1.2, 0) becomes (1,
    // 1.2, 1). Negative scales keep their sign.
    for (int axis = 0; axis < 3; ++axis)
        if (std::abs(scale[axis]) < 0.00001f) scale[axis] = 1;
    Place(*plug, position, UnitTurn(rotation), scale);
    // Unmirrored, the basis is (-1, 1, -1), which equals a half turn about y; mirrored it is (1,
    // 1, -1), a true reflection.
    if (mesh) Place(*mesh, Vec3(0), NoTurn, MeshBasis(mirrorX));
}

bool Manager::TryApplyGripProfile(const ZoWeaponGripProfile::Entry* entry, SceneObject* plug,
                                  SceneObject* itemRoot, std::string& error) {
    return ZoWeaponGripSolver::Apply(entry, plug, itemRoot, error);
}

}  // namespace ZoMobile
