#pragma once

#include "character/rig/character_rig.h"
#include "quality/visual_part.h"

namespace ZoMobile {

/// Keeps what a hand holds on the bone that is drawn, after each pose.
class ZoCleanVisibleJointFollower final : public OnlyWhileSeen {
public:
    static constexpr int AfterAnimationOrder = HeldThingsOrder;

    /// Takes the grip of that joint and hangs the object below the model. Rests when there is no such grip.
    void ConfigureNative(const ZoCleanCharacterRig& rig, SceneObject* visibleBone, int joint,
                         bool inheritScale, int mirrorOf = -1);
    /// Follows that object itself; none goes back to the bone.
    void FollowNativeJoint(SceneObject* joint);

    int JointIndex() const { return joint_; }
    SceneObject* VisibleJoint() const { return visibleJoint_.Get(); }
    SceneObject* NativeJoint() const { return nativeJoint_.Get(); }

    void OnAfterAnimation() override;

private:
    Ref<SceneObject> model_, visibleJoint_, nativeJoint_;
    ZoCleanCharacterRig::Offset grip_;
    int joint_ = -1;
    bool followScale_ = false;
};

}  // namespace ZoMobile
