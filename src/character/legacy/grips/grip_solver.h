#pragma once

#include "character/legacy/grips/grip_profile.h"

namespace ZoMobile {

struct ZoWeaponGripSolver {
    /// Moves the plug as the entry says: by an offset, or so that an anchor on the model lies on a target in
    /// the plug's parent. False with the reason; then nothing was changed.
    static bool Apply(const ZoWeaponGripProfile::Entry* entry, SceneObject* plug, SceneObject* itemRoot,
                      std::string& error);
};

/// For whoever changes grip profiles while looking at them.
class ZoWeaponGripLiveTuner final : public Component {
public:
    /// Applies them anew to every weapon of the current client's world.
    static void RefreshEquipped();

    // No family has a turn of its own any more.
    static constexpr Vec3 DaggerEuler{0}, BowEuler{0}, CrossbowEuler{0};
    static bool AppliesSharedBowEuler(std::string_view /*stem*/) { return false; }
    static Quat RotationFor(ZoGripFamily, std::string_view /*stem*/) { return Legacy::NoTurn; }
};

}  // namespace ZoMobile
