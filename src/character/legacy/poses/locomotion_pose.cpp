/*
 * Lays breathing, gaits and a sitting pose from a source motion over what the animator has posed.
 * Configure has to succeed first: it matches bones to the source's joints, records how the model
 * stands and picks the source pose to compare with. The setters then tell what the actor carries
 * and does, and OnAfterAnimation chooses between sitting, locomotion and leaving the animator
 * alone. Both poses are sampled into frame_ and go through Write, which blends them in by weight_
 * and keeps the last result in joints_, from which the next change of action fades.
 */
#include "character/legacy/poses/locomotion_pose.h"

#include <algorithm>
#include <limits>

#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "catalogs/lazy_table.h"
#include "character/legacy/poses/weapon_pose.h"

namespace ZoMobile {

namespace {

using namespace Legacy;

constexpr float SittingSeconds = 0.28f;

/// By race and the name of the animator's object.
LazyTable<std::map<std::pair<int, std::string>, bool>> mismatchesTold;

bool IsArm(std::size_t joint) { return joint >= FirstArmJoint && joint <= LastArmJoint; }

// The numbered bone is preferred; the bare name serves models whose bones aren't numbered that
// way.
SceneObject* FindJoint(const Animator& animator, std::size_t index, std::string_view name) {
    SceneObject* numbered = FindNumberedBone(animator.Owner(), int(index), name);
    return numbered ? numbered : FindNamed(animator.Owner(), name);
}

}  // namespace

// ---- Binding

bool ZoSourceLocomotionPose::Configure(std::uint8_t race, Animator* sourceAnimator) {
    const std::string_view key = RaceKey(race);
    const auto motion = sourceAnimator && !key.empty() ? SourceMotion::Load(key) : nullptr;
    if (!motion) return false;
    // Keeps the running state when nothing has changed. The hips are compared as well, since the
    // model below the same animator may have been exchanged.
    if (configured_ && race == race_ && animator_ == sourceAnimator && motion == motion_ &&
        bones_[0] == FindJoint(*sourceAnimator, 0, motion->Joints()[0].name))
        return true;

    // Stays off until the end, so that a rig refused below isn't posed with half-filled bones.
    configured_ = applying_ = false;
    motion_ = motion;
    animator_ = sourceAnimator;
    constexpr int mostMissing = 2;
    const auto [matched, expected] = BindBones();
    // The hips are required, and up to two other joints may be missing: of 20 expected, 18 are
    // enough.
    if (!bones_[0] || matched < expected - mostMissing) {
        if (!std::exchange((*mismatchesTold)[{race, animator_->Owner().Name()}], true))
            Log::Warn("ZOMOBILE_SOURCE_GAIT_RIG_MISMATCH: race={} matched={}/{} actor={}", race, matched,
                      expected, Owner().Name());
        return false;
    }
    // Needs the bind positions that BindBones has just taken.
    SelectSourceBindPose();
    race_ = race;
    footLock_.MeasureContactFloors(*motion_, Owner().Name(), race);
    footLock_.Release();
    rightItem_ = leftItem_ = 0;
    weight_ = clockSeconds_ = 0;
    actionId_ = SourceMotion::Breath;
    hasPose_ = hasCarryPose_ = fades_ = false;
    Log::Info("ZOMOBILE_SOURCE_GAIT_READY: actor={} race={} source={} matched={}/{}", Owner().Name(), race,
              key, matched, expected);
    return configured_ = true;
}

std::pair<int, int> ZoSourceLocomotionPose::BindBones() {
    const auto& sources = motion_->Joints();
    bones_.assign(sources.size(), nullptr);
    joints_.assign(sources.size(), {});
    int matched = 0, expected = 0;
    for (std::size_t i = 0; i < sources.size(); ++i) {
        if (sources[i].name == EndSite) continue;
        ++expected;
        bones_[i] = FindJoint(*animator_, i, sources[i].name);
        if (!bones_[i]) continue;
        ++matched;
        // Where the bones stand at this moment counts as the model's bind pose. It is kept
        // relative to the actor, so that the actor's own place and turn drop out.
        joints_[i].bindRotation = glm::inverse(Owner().Rotation()) * bones_[i]->Rotation();
        joints_[i].bindPosition = TransformPoint(Owner().ToLocal(), bones_[i]->Position());
    }
    return {matched, expected};
}

/// The model may have been made in any of three poses: the one most like it is taken.
void ZoSourceLocomotionPose::SelectSourceBindPose() {
    motion_->SampleFrame(0, sourceBind_);
    // A candidate has to be better by a margin, so of two equal poses the earlier stays.
    auto consider = [&](const SourceMotion::Pose& pose) {
        if (BindPositionError(sourceBind_) > BindPositionError(pose) + 0.0001f) sourceBind_ = pose;
    };
    if (const MotionAction* breath = motion_->FindAction(SourceMotion::Breath); breath && breath->start > 0) {
        motion_->SampleFrame(breath->start, frame_);
        consider(frame_);
    }
    if (motion_->DaggerBind()) consider(*motion_->DaggerBind());
}

float ZoSourceLocomotionPose::BindPositionError(const SourceMotion::Pose& candidate) const {
    constexpr std::size_t compared[] = {Chest2Joint,    LeftWristJoint, RightWristJoint, LeftKneeJoint,
                                        LeftAnkleJoint, RightKneeJoint, RightAnkleJoint};
    float least = std::numeric_limits<float>::infinity();
    // Source and model may differ in the direction of x and z, so both signs of each are tried and
    // the best fit counts. Positions are taken from the hips, and the mean keeps missing joints
    // from lowering the error. With no joint to compare it stays infinite.
    for (Vec3 signs : {Vec3(1, 1, 1), Vec3(-1, 1, 1), Vec3(1, 1, -1), Vec3(-1, 1, -1)}) {
        float sum = 0, count = 0;
        for (std::size_t joint : compared) {
            if (joint >= bones_.size() || !bones_[joint]) continue;
            sum += Squared((candidate.positions[joint] - candidate.positions[0]) * signs -
                           (joints_[joint].bindPosition - joints_[0].bindPosition));
            ++count;
        }
        if (count > 0) least = std::min(least, sum / count);
    }
    return least;
}

// ---- What it is told

void ZoSourceLocomotionPose::SetEquipment(Appearance equipment) {
    const auto right = ItemIn(equipment, AppearanceHands::RightHand),
               left = ItemIn(equipment, AppearanceHands::LeftHand);
    // The carried arm pose belongs to the old items; it is taken afresh in a later idle.
    if (right != rightItem_ || left != leftItem_) hasCarryPose_ = false;
    rightItem_ = right;
    leftItem_ = left;
}

void ZoSourceLocomotionPose::SetMovement(float metresPerSecond, bool movingBackwards, bool isMoving,
                                         float speedMultiplier) {
    backwards_ = movingBackwards;
    moving_ = isMoving && metresPerSecond > 0.05f;
    // A multiplier out of range, or one that is not a number, becomes 1.
    speedMultiplier_ = speedMultiplier > 0.01f && speedMultiplier <= 20 ? speedMultiplier : 1;
}

void ZoSourceLocomotionPose::SetSitting(bool value) {
    // Only a real change goes on, so repeating the same value doesn't restart the blend. Sitting
    // down and getting up both fade from the last pose written.
    if (std::exchange(sitting_, value) == value) return;
    if (sitting_) moving_ = backwards_ = false;
    sitBlend_ = 0;
    BeginFade();
}

int ZoSourceLocomotionPose::GaitAction() const {
    if (backwards_) return SourceMotion::Backwards;
    return animator_ && animator_->Number(SpeedParameter) < 0.75f ? SourceMotion::Walk : SourceMotion::Run;
}

// ---- Each frame

void ZoSourceLocomotionPose::BeginFade() {
    transitionAt_ = Clock::Time();
    // Before a first pose has been written there is nothing to fade from, and FadeShare answers 1.
    if (!hasPose_) return;
    for (Joint& joint : joints_) joint.switched = joint.last;
    switchedHips_ = lastHips_;
    fades_ = true;
}

float ZoSourceLocomotionPose::FadeShare(float seconds) const {
    return fades_ ? Clamp01((Clock::Time() - transitionAt_) / seconds) : 1;
}

float ZoSourceLocomotionPose::Sample(const MotionAction& action) {
    // Loops within the action: with start 10, end 30, 30 frames a second and 1 second on the
    // clock, 30 mod 20 is 10 and the frame is 20. The least length of 1 keeps fmod from dividing
    // by 0.
    const float frame =
        action.start + std::fmod(clockSeconds_ * action.fps, std::max(action.end - action.start, 1.0f));
    motion_->SampleFrame(frame, frame_);
    return frame;
}

void ZoSourceLocomotionPose::OnAfterAnimation() {
    applying_ = false;
    if (!configured_ || !animator_ || !animator_->Plays() || !bones_[0]) return;
    if (sitting_) return ApplySittingPose();
    if (animator_->IsIn(LocomotionState) &&
        (!animator_->InTransition() || animator_->GoesTo(LocomotionState)))
        return ApplyLocomotion();
    // In another state the animator has the body to itself at once, without a fade.
    weight_ = 0;
    footLock_.Release();
}

void ZoSourceLocomotionPose::ApplyLocomotion() {
    const float speed = std::abs(animator_->Number(SpeedParameter)),
                seconds = std::max(Clock::FrameTime(), 0.0f);
    // Between the two, say no longer moving while the animator's speed is still 0.3, the pose is
    // inactive: it is held while its weight runs down within 0.12 seconds.
    const bool idle = !moving_ && speed < 0.02f, gait = moving_ && speed > 0.04f, active = idle || gait;
    // Has to come before Write, while the arms still stand as they were animated.
    if (idle && !animator_->InTransition() && Carries()) CaptureCarry();
    const MotionAction* action = motion_->FindAction(idle ? SourceMotion::Breath : GaitAction());
    if (!action) return;
    if (active) {
        if (std::exchange(actionId_, action->id) != action->id) {
            BeginFade();
            footLock_.Release();
        }
        clockSeconds_ += seconds * (idle ? 1 : speedMultiplier_);
    }
    weight_ = MoveTowards(weight_, active ? 1 : 0,
                          std::min(seconds, 0.1f) / (active ? std::max(action->blend, 0.08f) : 0.12f));
    if (weight_ <= 0) return footLock_.Release();

    const float frame = Sample(*action);
    const auto* weapons = Owner().Get<ZoNativeWeaponPose>();
    Write(
        {FadeShare(std::max(action->blend, 0.01f)), active, idle && weapons && !weapons->UsesRelaxedIdle()});
    // Comes after Write, which would otherwise overwrite the wrists.
    if (gait && hasCarryPose_ && Carries()) ApplyWristCarry();
    // At less weight the legs still follow the animator in part, whereas the lock judges by the
    // source pose alone.
    if (stabilizeStanceFoot && gait && weight_ >= 0.85f)
        footLock_.Apply(Owner(), bones_, *motion_, *action, frame, frame_);
    else
        footLock_.Release();
}

void ZoSourceLocomotionPose::ApplySittingPose() {
    constexpr float lowered = 0.38f, fadeIn = 0.2f;
    // Degrees for hip, knee and ankle. Going by the first number alone, each adds to those above
    // it: the thigh ends at -78, the shin at -78 + 92 = 14 and the foot at 14 - 18 = -4.
    constexpr struct {
        std::size_t hip;  ///< knee and ankle follow
        Vec3 bends[3];
    } legs[] = {{LeftHipJoint, {{-78, 6, 10}, {92, 0, 0}, {-18, 0, 0}}},
                {RightHipJoint, {{-78, -6, -10}, {92, 0, 0}, {-18, 0, 0}}}};
    const MotionAction* breath = motion_->FindAction(SourceMotion::Breath);
    if (!breath || bones_.size() <= RightAnkleJoint) return;
    const float seconds = std::max(Clock::FrameTime(), 0.0f);
    clockSeconds_ += seconds;
    sitBlend_ = MoveTowards(sitBlend_, 1, seconds / SittingSeconds);
    weight_ = MoveTowards(weight_, 1, seconds / fadeIn);
    Sample(*breath);

    auto bent = [&](const Quat& turn, Vec3 degrees) {
        return turn * Between(NoTurn, FromEuler(degrees), sitBlend_);
    };
    frame_.positions[HipsJoint].y -= lowered * sitBlend_;
    frame_.rotations[HipsJoint] = bent(frame_.rotations[HipsJoint], {22, 0, 0});
    for (const auto& leg : legs) {
        Quat above = NoTurn;  // a bend takes the rest of its leg along
        for (std::size_t i = 0; i < 3; ++i) {
            if (!bones_[leg.hip + i]) continue;
            Quat& turn = frame_.rotations[leg.hip + i];
            const Quat standing = std::exchange(turn, bent(above * turn, leg.bends[i]));
            // The rotations in frame_ aren't relative to the parent, so the bend has to be handed
            // down. Taking out the standing turn leaves just the change, which the next joint gets
            // in front of its own.
            above = turn * glm::inverse(standing);
        }
    }
    Write({.fade = FadeShare(SittingSeconds), .leavesArms = true});
    footLock_.Release();
}

void ZoSourceLocomotionPose::Write(const Writing& how) {
    const Quat actor = Owner().Rotation(), intoActor = glm::inverse(actor);
    const bool holds = !how.active && hasPose_;
    // Read for the whole body before a bone is set: turning a parent turns its children too, and
    // their animated rotation would be lost.
    for (std::size_t i = 0; i < bones_.size(); ++i)
        if (bones_[i]) joints_[i].animated = intoActor * bones_[i]->Rotation();

    // Only the height of the hips carries over.
    Vec3 hips = joints_[0].bindPosition + Vec3(0, frame_.positions[0].y - sourceBind_.positions[0].y, 0);
    hips = holds ? lastHips_ : glm::mix(switchedHips_, hips, how.fade);
    if (how.active) lastHips_ = hips;
    const Vec3 animatedHips = TransformPoint(Owner().ToLocal(), bones_[0]->Position());
    bones_[0]->SetPosition(TransformPoint(Owner().ToWorld(), glm::mix(animatedHips, hips, weight_)));

    // World rotations are set here, so parents have to come before their children in the list; one
    // set later would carry its children off again.
    for (std::size_t i = 0; i < bones_.size(); ++i) {
        if (!bones_[i]) continue;
        Joint& joint = joints_[i];
        // The arms follow the trunk that was just turned. Recording how they stand now lets a
        // later fade start from there.
        if (how.leavesArms && IsArm(i)) {
            joint.last = intoActor * bones_[i]->Rotation();
            continue;
        }
        // How far the frame turns the joint away from the source's bind pose is mirrored and laid
        // on the model's own bind rotation. That way the bones of the model may have other axes
        // than the source's.
        Quat turn = SourceMotion::Mirror(frame_.rotations[i] * glm::inverse(sourceBind_.rotations[i])) *
                    joint.bindRotation;
        if (how.fade < 1) turn = Between(joint.switched, turn, how.fade);
        // An inactive pose doesn't move on: it repeats the last active one, which the next line
        // then leaves untouched.
        if (holds) turn = joint.last;
        if (how.active) joint.last = turn;
        bones_[i]->SetRotation(actor * Between(joint.animated, turn, weight_));
    }
    hasPose_ |= how.active;
    applying_ = true;
}

void ZoSourceLocomotionPose::CaptureCarry() {
    for (std::size_t i = 0; i < bones_.size(); ++i)
        if (IsArm(i) && bones_[i]) joints_[i].carry = bones_[i]->LocalRotation();
    hasCarryPose_ = true;
}

void ZoSourceLocomotionPose::ApplyWristCarry() {
    // Brings back at most 0.8 of the carried turn, so that some of the gait's swing stays in the
    // wrists.
    for (std::size_t wrist : {LeftWristJoint, RightWristJoint})
        if (wrist < bones_.size() && bones_[wrist])
            bones_[wrist]->SetLocalRotation(
                Between(bones_[wrist]->LocalRotation(), joints_[wrist].carry, weight_ * 0.8f));
}

}  // namespace ZoMobile
