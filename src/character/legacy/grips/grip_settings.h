#pragma once

#include "character/legacy/grips/grip_profile.h"

namespace ZoMobile {

/// The stored settings of grips, in degrees, and the turns that follow from them. Each is saved at once.
struct GripSettings {
    static constexpr std::string_view RawPlugOnlyKey = "ZoWeaponRawPlugOnly",
                                      GripDownPitchKey = "ZoWeaponGripDownPitch",
                                      GripInwardYawKey = "ZoWeaponGripInwardYaw",
                                      GripDaggerRollKey = "ZoWeaponGripDaggerRoll",
                                      FacingSocketYawKey = "ZoWeaponFacingSocketYaw",
                                      FacingSocketYawBaselineKey = "ZoWeaponFacingSocketYaw_Baseline20261022",
                                      BoneChildSwordKey = "ZoWeaponBoneChildSword";

    /// While it is on, the three angles read as nought.
    static bool RawPlugOnly();
    static void SetRawPlugOnly(bool on);
    static float GripDownPitchDegrees();
    static void SetGripDownPitchDegrees(float degrees);
    static float GripInwardYawDegrees();
    static void SetGripInwardYawDegrees(float degrees);
    static float GripDaggerRollDegrees();
    static void SetGripDaggerRollDegrees(float degrees);
    static bool FacingSocketYawEnabled();
    static void SetFacingSocketYawEnabled(bool on);
    static bool BoneChildSwordEnabled();
    static void SetBoneChildSwordEnabled(bool on);
    /// Switches the facing yaw off, once for each store.
    static void EnsureFacingYawBaseline();

    static Quat SocketYawLocal() { return FacingSocketYawEnabled() ? Legacy::HalfTurn : Legacy::NoTurn; }
    static Quat CategoryAxisCorrection(ZoGripFamily) { return SocketYawLocal(); }
    static Quat GripDownPitchLocal();
    static Quat GripTipLocal(bool /*leftHand*/) { return GripDownPitchLocal(); }
    static Quat GripDaggerRollLocal(bool leftHand);
    static Quat RangedSocketYawLocal() { return Legacy::HalfTurn; }
    static void ApplyInwardTowardBody(SceneObject* weapon, const SceneObject* actor, bool leftHand);
};

}  // namespace ZoMobile
