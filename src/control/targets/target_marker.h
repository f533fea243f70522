#pragma once

#include <array>

#include "engine/scene/scene_object.h"

namespace ZoMobile {

inline namespace Engine {
class Mesh;
}

/// Shows who is selected: a glowing square on the ground below, a sign over the head, and an arrow beside the
/// own character that points there.
class ZoTargetSymbol final : public Component {
public:
    static constexpr int AfterAnimationOrder = TargetMarkerOrder;

    /// Null when its pictures are missing. It goes by itself when the target is destroyed.
    static SceneObject* Create(SceneObject& target);

    void OnAfterAnimation() override;
    void OnDestroyed() override;

private:
    void Measure();
    void LieOnGround(Vec3 center);
    void PointFromPlayer();
    void FaceCamera();

    Ref<SceneObject> selected_, board_, arrow_;
    Ref<Mesh> ring_;
    float diameter_ = 1.1f, height_ = 2.6f;  ///< of the target, generously
};

}  // namespace ZoMobile
