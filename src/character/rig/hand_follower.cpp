/*
 * Keeps an object at a joint by rewriting its world position and turn after the animation.
 * ConfigureNative stores the offset from the drawn bone; a native joint, once given, takes
 * precedence over that bone. Without a model the follower rests.
 */
#include "character/rig/hand_follower.h"

#include <cmath>
#include <glm/geometric.hpp>

#include "base/log.h"
#include "base/measuring/timing.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

static Vec3 Divided(Vec3 value, Vec3 by) {
    // An axis close to zero is left undivided, so no infinite scale arises.
    for (int axis = 0; axis < 3; ++axis)
        if (std::abs(by[axis]) > 0.00001f) value[axis] /= by[axis];
    return value;
}

void ZoCleanVisibleJointFollower::ConfigureNative(const ZoCleanCharacterRig& rig, SceneObject* visibleBone,
                                                  int joint, bool inheritScale, int mirrorOf) {
    auto grip = rig.TryGetNativeGripOffset(joint, visibleBone, mirrorOf);
    if (!grip) {
        Log::Error("ZOMOBILE_GRIP: Missing native bind frame for {} joint={}", Owner().Name(), joint);
        model_ = nullptr;
        return;
    }
    model_ = rig.ModelRoot();
    visibleJoint_ = visibleBone;
    joint_ = joint;
    grip_ = *grip;
    followScale_ = inheritScale;
    // The parent comes first, because the local scale is worked out against the model.
    Owner().SetParent(model_.Get());
    OnAfterAnimation();
}

void ZoCleanVisibleJointFollower::FollowNativeJoint(SceneObject* joint) {
    nativeJoint_ = joint;
    OnAfterAnimation();
}

void ZoCleanVisibleJointFollower::OnAfterAnimation() {
    if (!model_) return;
    const auto measured = ZoRuntimeTiming::Measure(WorkKind::Sockets);
    if (nativeJoint_) {
        const Mat4& joint = nativeJoint_->ToWorld();
        // A mirrored joint has a negative determinant; reversing its z axis leaves axes that a
        // pure rotation can express.
        const float side = glm::determinant(glm::mat3(joint)) < 0 ? -1.0f : 1.0f;
        Owner().SetPosition(Vec3(joint[3]));
        Owner().SetRotation(LookRotation(Vec3(joint[2]) * side, Vec3(joint[1])));
        // The length of the y axis stands for all three: 2 under a model of scale 4 gives 0.5.
        if (followScale_)
            Owner().SetLocalScale(Divided(Vec3(glm::length(Vec3(joint[1]))), model_->WorldScale()));
    } else if (visibleJoint_) {
        Owner().SetPosition(TransformPoint(visibleJoint_->ToWorld(), grip_.position));
        Owner().SetRotation(visibleJoint_->Rotation() * grip_.rotation);
        if (followScale_)
            Owner().SetLocalScale(Divided(visibleJoint_->WorldScale() * grip_.scale, model_->WorldScale()));
    }
}

}  // namespace ZoMobile
