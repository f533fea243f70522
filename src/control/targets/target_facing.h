#pragma once

#include "engine/scene/scene_object.h"

namespace ZoMobile {

class PlayerController;

/// Turns the own character towards its target until it looks there or the user walks on, and tells the server
/// of it.
class TargetFacing {
public:
    void Begin();
    /// Faster, for a blow; it goes on for a moment, wherever the target runs.
    void BeginForAttack();
    void Stop() { turning_ = false, attackUntil_ = 0; }
    /// At once.
    void FacePoint(SceneObject& actor, Vec3 point);
    /// Each frame; the target may be null.
    void Turn(SceneObject& actor, const PlayerController* walker, const SceneObject* target);

private:
    bool turning_ = false, logged_ = false;
    float attackUntil_ = 0, nextReport_ = 0;
};

}  // namespace ZoMobile
