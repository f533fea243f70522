#pragma once

#include <optional>

#include "base/vectors.h"

namespace ZoMobile {

/// What stands between two points on the ground.
class ZoLineOfSight {
public:
    /// A wall does.
    static bool Blocked(Vec3 from, Vec3 to);
    /// Where a shot at somebody of that height ends in rising ground; nothing when it arrives.
    static std::optional<Vec3> GroundHit(Vec3 from, Vec3 to, float targetHeight);
};

}  // namespace ZoMobile
