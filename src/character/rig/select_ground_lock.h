#pragma once

#include "engine/scene/component.h"
#include "engine/scene/space.h"

namespace ZoMobile {

/// Keeps a figure of the character selection on its place: hips over the seat, the lower ankle on the floor.
class ZoChrSelectGroundLock final : public Component {
public:
    static constexpr int AfterAnimationOrder = HeldThingsOrder + 1;

    /// Rests while one of the three bones is missing. The seat's height does not count.
    void Configure(SceneObject* hips, SceneObject* leftAnkle, SceneObject* rightAnkle, Vec3 seat,
                   float ankleFloor);
    void OnAfterAnimation() override;

private:
    Ref<SceneObject> leftAnkle_, rightAnkle_, hips_;
    Vec3 seat_{0};
    float ankleFloor_ = 0;
};

}  // namespace ZoMobile
