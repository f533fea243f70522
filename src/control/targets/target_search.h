#pragma once

#include <span>

#include "control/targets/target_selector.h"
#include "engine/physics/collider.h"

namespace ZoMobile {

inline namespace Engine {
class Camera;
}

/// Looks for somebody among all that can be selected in the current world.
class TargetSearch {
public:
    /// `camera` may be null: then nobody is on screen.
    TargetSearch(const SceneObject& self, const Camera* camera);

    /// Who lives, and friends who have fallen: skills can still reach those.
    static bool MaySelect(const IDamageable& target);
    static bool IsPlayerOrBot(const IDamageable& target);

    /// How far one can select, in metres.
    float ViewRange() const { return range_; }
    /// The first body among the hits of a ray, the nearest hit first.
    IDamageable* FirstOf(std::span<const RayHit> hits) const;
    /// Who stands nearest to that pixel, if anybody is near it.
    ITargetable* NearPixel(Vec2 pixel) const;
    ITargetable* NearestEnemy(Foes foes) const;

private:
    bool IsSelf(const SceneObject& object) const;
    bool OnScreen(const ITargetable& target) const;

    const SceneObject& self_;
    const Camera* camera_;
    float range_;
};

}  // namespace ZoMobile
