#pragma once

#include <vector>

#include "effects/skills/fx_pools.h"

namespace ZoMobile {

/// The arrow of a skill that has no projectile in the tables: a shaft with a short trail, on a low arc.
class ZoArrowFallback final : public Component {
public:
    static void Launch(Vec3 from, Vec3 to, float seconds);
    void OnFrame() override;

private:
    Vec3 from_{0}, to_{0};
    float duration_ = 0, started_ = 0;
};

/// Bends the flight of a projectile's parts, which head for a fixed end, towards a target that moves.
class ZoFxHomingCarrier final : public Component {
public:
    /// After the parts have placed themselves, before their particles are born.
    static constexpr int AfterAnimationOrder = DefaultOrder + 10;

    static void Attach(std::vector<FxHandle> parts, SceneObject& target, float aimHeight, Vec3 fixedEnd,
                       float seconds);
    void OnAfterAnimation() override;

private:
    std::vector<FxHandle> parts_;
    Ref<SceneObject> target_;
    Vec3 fixedEnd_{0}, lastDelta_{0};
    float aimHeight_ = 0, born_ = 0, flight_ = 0;
};

}  // namespace ZoMobile
