#pragma once

#include "tools/zones/plan.h"

namespace ZoMobile::Tools {

/// The shape of a zone's ground, and what covers it.
class Land {
public:
    explicit Land(const ZonePlan& plan) : plan_(plan) {}

    float Height(Vec2 at) const;
    float Water() const { return plan_.water; }
    Vec3 On(Vec2 at) const { return {at.x, Height(at), at.y}; }
    Vec3 Normal(Vec2 at) const;
    /// How much of a place is bare earth and how much is paved.
    struct Cover {
        float earth = 0, paving = 0;
    };
    Cover CoverAt(Vec2 at) const;
    /// Neither trodden nor built upon, nor under water.
    bool Wild(Vec2 at, float around) const;

private:
    const ZonePlan& plan_;
};

}  // namespace ZoMobile::Tools
