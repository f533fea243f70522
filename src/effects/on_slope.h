#pragma once

#include <optional>

#include "engine/scene/space.h"

namespace ZoMobile {

/// How a picture that lies on the ground follows its slope, or half of it would lie in the hill.
class OnSlope {
public:
    /// `reach` is how far it goes to each side. What hangs higher stays level; what only rises keeps its
    /// lean.
    void Follow(Vec3 place, float reach);

    const Quat& Lean() const { return lean_; }
    float Lift() const { return lift_; }

private:
    std::optional<Vec2> laidAt_;  ///< from above
    Quat lean_{1, 0, 0, 0};
    float lift_ = 0;
};

}  // namespace ZoMobile
