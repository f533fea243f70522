/*
 * Remembers the local place and turn of the hip, knee and ankle bones and blends the bones back
 * towards them after the animation has posed the model. The bones must stand in the wanted pose at
 * the time of capture, since whatever they hold then becomes the target.
 */
#include "character/legacy/poses/rest_legs.h"

#include "base/numbers.h"

namespace ZoMobile {

using namespace Legacy;

void ZoSelectionRestLegs::RecaptureBindPose() {
    held_.clear();
    for (Joint joint :
         {LeftHipJoint, LeftKneeJoint, LeftAnkleJoint, RightHipJoint, RightKneeJoint, RightAnkleJoint})
        if (SceneObject* bone = FindExactly(Owner(), JointNames[joint]))
            held_.push_back({bone, bone->LocalPosition(), bone->LocalRotation()});
}

float ZoSelectionRestLegs::Weight() const {
    const Animator* animator = gameplayAnimator_.Get();
    if (!animator) return 1;
    if (!animator->Running()) return 0;
    if (animator->IsIn(AttackState) || animator->GoesTo(AttackState)) return 1;
    if (animator->InTransition() || !animator->IsIn(LocomotionState)) return 0;
    // Holds fully up to a speed of 0.05 and not at all from 0.3: at 0.175 the weight is 0.125 * 4
    // = 0.5.
    return Clamp01((0.3f - std::abs(animator->Number(SpeedParameter))) * 4);
}

void ZoSelectionRestLegs::OnAfterAnimation() {
    const float weight = Weight();
    if (weight <= 0) return;
    for (const auto& [bone, position, rotation] : held_) {
        if (!bone) continue;
        bone->SetLocalPosition(glm::mix(bone->LocalPosition(), position, weight));
        bone->SetLocalRotation(Between(bone->LocalRotation(), rotation, weight));
    }
}

}  // namespace ZoMobile
