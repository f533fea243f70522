#pragma once

#include "catalogs/items/weapon_types.h"
#include "character/legacy/checks/slot_resolver.h"
#include "character/legacy/grips/grip_settings.h"
#include "character/legacy/weapons/plug_set.h"

namespace ZoMobile {

/// The front of the older rig's weapons. One hangs in a chain of objects: the bone, a joint frame
/// ("ZoJoint_…"), the plug ("ZoWeapon_…"), the model ("ClientMesh_…").
struct WeaponAttachmentManager : GripSettings {
    /// Tells what is wrong with the two hands, and shows them.
    static void Apply(SceneObject* actor, Appearance equipment, std::uint8_t race, std::uint16_t classId);
    static void ReloadWeaponPlugs();

    static bool IsDaggerKind(int kind) { return kind == DaggerKind; }
    static bool IsBowKind(int kind) { return kind == BowKind || kind == LongBowKind; }
    static bool IsCrossbowKind(int kind) { return kind == CrossbowKind; }
    static bool IsRangedKind(int kind) { return IsBowKind(kind) || IsCrossbowKind(kind); }
    static bool IsRangedItem(std::uint32_t itemId) {
        return IsRangedKind(ZoWeaponTypeCatalog::KindOf(itemId));
    }
    static bool IsTwoHanded(std::uint32_t itemId);
    static bool IsDualDaggerLoadout(Appearance equipment);
    static bool UsesBoneChildAttach(std::uint32_t itemId);
    /// Whether a rig of today's kind moves the actor.
    static bool IsCleanActive(const SceneObject* actor);

    static constexpr auto ResolveSlot = EquipmentSlotResolver::Resolve;
    static constexpr auto ResolveHand = ZoTesselPlugSet::ResolveHand;
    static constexpr auto ResolveJoint = ZoTesselPlugSet::ResolveJoint;
    template <class... Args>
    static int LooksJointIndex(Args... args) {
        return ZoTesselPlugSet::LooksJointIndex(args...);
    }
    /// A wrist, or for a shield the left elbow.
    static SceneObject* ResolvePanelHandBone(const SceneObject* actor, std::uint8_t race, bool leftHand,
                                             bool shield);
    /// Bows hang on the left wrist and crossbows on the right; null for other kinds.
    static SceneObject* ResolveRangedAttach(const SceneObject* actor, int kind, std::uint8_t race);

    /// A frame on the bone that is turned as its socket is, and has the actor's scale. Null without either.
    static SceneObject* CreatePanelWeaponFrame(SceneObject* bone, const SceneObject* actorRoot,
                                               const std::string& name, OwnedObjects* owned,
                                               std::uint8_t race, std::uint16_t classId, bool leftHand,
                                               bool shield);
    static SceneObject* CreateJointFrame(SceneObject* joint, const SceneObject* actorRoot,
                                         const std::string& name, OwnedObjects* owned, bool leftHand,
                                         int weaponKind, std::uint8_t race, std::uint16_t classId) {
        return CreatePanelWeaponFrame(joint, actorRoot, name, owned, race, classId, leftHand,
                                      weaponKind == ShieldKind);
    }
    static constexpr auto CreateBrannikWeaponFrame = ZoTesselPlugSet::CreateVantorJointFrame;
    static SceneObject* CreateBrannikRangedFrame(SceneObject* wrist, const SceneObject* actorRoot,
                                                 const std::string& name, OwnedObjects* owned,
                                                 std::uint8_t race, std::uint16_t classId, bool leftHand) {
        return CreatePanelWeaponFrame(wrist, actorRoot, name, owned, race, classId, leftHand, false);
    }

    static Vec3 MeshBasis(bool mirrorX) { return {mirrorX ? 1 : -1, 1, -1}; }
    static constexpr auto RangedMeshBasis = MeshBasis;
    /// False, and nothing changed, when the panel's table has no such model.
    static bool TryApplyPanelStemPlug(std::string_view stem, SceneObject* plug, SceneObject* mesh,
                                      bool meshMirrorX);
    static void ApplyPanelRangedPlug(SceneObject* plug, SceneObject* mesh, Vec3 position,
                                     const Quat& rotation, Vec3 scale, bool mirrorX);
    static bool TryApplyGripProfile(const ZoWeaponGripProfile::Entry* entry, SceneObject* plug,
                                    SceneObject* itemRoot, std::string& error);

    // Plugs serve both hands as they are.
    static bool NeedsLeftHandPlugMirror(std::int64_t /*kindOrItem*/, bool /*leftHand*/) { return false; }
    static void MirrorPlugLocalForLeftHand(SceneObject*) {}
    static Mat4 MirrorLocalPlugMatrix(const Mat4& local) { return local; }
};

}  // namespace ZoMobile
