/*
 * Plays the actions of a figure and poses its skeletons from the motion data. Requests choose an
 * action and reset its clocks through ChangeAction; OnAfterAnimation then advances the clocks,
 * lets a finished one-shot fall back to the movement, and turns the time into a frame. That frame
 * goes through SampleAndPose to PoseSkeletons, which samples the turns once and hands them to the
 * skeletons. The movement is remembered apart from the current action, so it can change while a
 * one-shot runs.
 */
#include "character/rig/character_rig.h"

#include <cmath>

#include "base/clock.h"
#include "base/measuring/timing.h"
#include "base/numbers.h"
#include "base/text.h"
#include "engine/draw/drawing.h"
#include "quality/performance_policy.h"

namespace ZoMobile {

namespace {

constexpr float StandingSpeed = 0.05f, RunningSpeed = 2.5f;  // metres a second
// Lower limits that keep the divisions by blend time and by duration away from zero.
constexpr float ShortestBlend = 0.05f, ShortestAction = 0.0001f;

float BlendOf(const MotionAction& action) { return std::max(ShortestBlend, action.blend); }
bool IsLocomotion(const std::string& name) {
    return name == "walk" || name == "run" || name == "walk_reverse";
}

}  // namespace

void ZoCleanCharacterRig::ChangeAction(const MotionAction& action, bool loop) {
    // A loop that is already running keeps its phase, so SetMovement may be called again and
    // again. A one-shot asked for twice starts afresh.
    if (&action == action_ && looping_ && loop) return;
    for (auto& skeleton : skeletons_) skeleton->CaptureBlendStart(Owner());
    action_ = &action;
    looping_ = loop;
    walks_ = IsLocomotion(action.name);
    // Hold and playback scale are reset here, so callers that want other values must set them
    // after this call.
    hold_ = posedOnce_ = false;
    oneShotScale_ = 1;
    elapsed_ = blendElapsed_ = 0;
}

void ZoCleanCharacterRig::ChangeToMovement() {
    if (movement_) ChangeAction(*movement_, true);
}

void ZoCleanCharacterRig::SetMovement(float speed, bool backwards, float playbackScale) {
    if (!ready_) return;
    movementScale_ = Clamp(playbackScale, 0.5f, 2.5f);
    const auto& gaits = source_->Locomotion();
    // Standing is tested first: 0.03 backwards still gives the idle action, while 3 backwards
    // gives the backwards gait, which has no running form.
    movement_ = speed <= StandingSpeed ? idle_
                : backwards            ? gaits.backwards
                : speed < RunningSpeed ? gaits.walk
                                       : gaits.run;
    if (looping_) ChangeToMovement();
}

bool ZoCleanCharacterRig::SetIdleAction(std::string_view name) {
    const MotionAction* action = ready_ ? source_->Action(name) : nullptr;
    if (!action) return false;
    // Must be read before idle_ is replaced. During a one-shot only what it comes back to changes;
    // during a walk the gait stays.
    const bool showing = action_ == idle_;
    if (showing || movement_ == idle_) movement_ = action;
    idle_ = action;
    if (showing) ChangeAction(*action, true);
    return true;
}

bool ZoCleanCharacterRig::SetIdleActionId(int id) {
    const MotionAction* action = ready_ ? source_->Action(id) : nullptr;
    return action && SetIdleAction(action->name);
}

bool ZoCleanCharacterRig::TryPlayAction(std::string_view name, bool loop, bool hold) {
    const MotionAction* action = ready_ ? source_->Action(name) : nullptr;
    if (!action) return false;
    ChangeAction(*action, loop);
    hold_ = hold && !loop;
    return true;
}

bool ZoCleanCharacterRig::TryPlayActionId(int id, bool loop, bool hold, float playbackScale) {
    const MotionAction* action = ready_ ? source_->Action(id) : nullptr;
    if (!action) return false;
    ChangeAction(*action, loop);
    hold_ = hold && !loop;
    oneShotScale_ = Clamp(playbackScale, 0.25f, 4.0f);
    return true;
}

void ZoCleanCharacterRig::StopAction() {
    if (ready_) ChangeToMovement();
}

bool ZoCleanCharacterRig::StrikesWalking() const {
    return StartsIgnoringCase(CurrentActionName(), "MoveAttack");
}

bool ZoCleanCharacterRig::TrySampleAction(std::string_view name, float seconds) {
    const MotionAction* action = ready_ ? source_->Action(name) : nullptr;
    if (!action) return false;
    // Seconds become frames: with start 30 and 30 fps, 0.5 s gives frame 45. The current action
    // and its clocks are left alone, so the next regular pose replaces this one.
    SampleAndPose(Clamp(action->start + std::max(0.0f, seconds) * action->fps, action->start, action->end),
                  1);
    return true;
}

ZoCleanCharacterRig::StandingPose::StandingPose(ZoCleanCharacterRig& rig) : rig_(&rig) {
    // Goes round SampleAndPose so that frame_ keeps the frame to which the destructor returns. The
    // motion data must be loaded and have "breath".
    rig.PoseSkeletons(rig.source_->Action("breath")->start, 1);
}

ZoCleanCharacterRig::StandingPose::~StandingPose() {
    if (rig_) rig_->PoseSkeletons(rig_->frame_, rig_->BlendShare());
}

float ZoCleanCharacterRig::BlendShare() const {
    return action_ ? Clamp01(blendElapsed_ / BlendOf(*action_)) : 1;
}

float ZoCleanCharacterRig::DurationOf(const MotionAction& action) const {
    return std::max(ShortestAction, (action.end - action.start) / action.fps);
}

float ZoCleanCharacterRig::CurrentActionDuration() const {
    if (!action_) return 0;
    // Here the scale of a one-shot counts: 60 frames at 30 fps last 1 s at scale 2. DurationOf
    // leaves it out because elapsed_ already runs scaled.
    const float speed = action_->fps * (looping_ ? 1 : oneShotScale_);
    return std::max(ShortestAction, (action_->end - action_->start) / speed);
}

bool ZoCleanCharacterRig::IsAuthoredGripIdle() const {
    // An empty name does not match "breath", so action_ is known to be set when its blend is read.
    return ready_ && SameIgnoringCase(CurrentActionName(), "breath") && blendElapsed_ >= BlendOf(*action_);
}

void ZoCleanCharacterRig::SetVisualSampleInterval(float seconds) {
    seconds = std::max(seconds, 0.0f);
    // A shorter interval must not wait out the longer one that was planned before.
    if (seconds < sampleInterval_) nextSample_ = 0;
    sampleInterval_ = seconds;
}

void ZoCleanCharacterRig::SetVisualVisibility(bool visible) {
    if (visible && !visible_) nextSample_ = 0;
    visible_ = visible;
}

void ZoCleanCharacterRig::OnAfterAnimation() {
    if (!ready_ || !action_) return;
    const auto measured = ZoRuntimeTiming::Measure(WorkKind::Pose);
    const float passed = std::max(Clock::FrameTime(), 0.0f);
    // The clocks also run while the figure is unseen, so it reappears at the right moment of its
    // action. Blending below uses unscaled time.
    elapsed_ += passed * (walks_ ? movementScale_ : looping_ ? 1 : oneShotScale_);
    blendElapsed_ += passed;
    const bool seen = visible_ && Drawing::Visible(InWorld());
    // A seen one-shot must have been posed once before it ends; otherwise one long frame could
    // skip a short action entirely.
    if (!looping_ && !hold_ && elapsed_ >= DurationOf(*action_) && (posedOnce_ || !seen)) ChangeToMovement();
    if (!seen || !ZoPerformancePolicy::ShouldSamplePose(looping_, posedOnce_, blendElapsed_, action_->blend,
                                                        sampleInterval_, Clock::Time(), nextSample_))
        return;

    // Worked out again here because the step above may have changed the action.
    const float duration = DurationOf(*action_);
    // Loops wrap: 5 s into an action of 2 s gives 1 s, and the clamp catches rounding. A one-shot
    // stays at its end.
    const float time = looping_ ? Clamp(elapsed_ - duration * std::floor(elapsed_ / duration), 0.0f, duration)
                                : std::min(elapsed_, duration);
    nextSample_ = Clock::Time() + sampleInterval_;
    SampleAndPose(action_->start + time * action_->fps, BlendShare());
    posedOnce_ = true;
}

void ZoCleanCharacterRig::SampleAndPose(float clientFrame, float share) {
    auto timing = ZoRuntimeTiming::Measure(FrameMarker::SamplePose);
    frame_ = clientFrame;
    PoseSkeletons(clientFrame, share);
}

void ZoCleanCharacterRig::PoseSkeletons(float clientFrame, float share, std::size_t first) {
    // One buffer serves all rigs to save allocations, so calls must not overlap, on other threads
    // either.
    static std::vector<Quat> turns;
    turns.resize(source_->JointCount());
    const Vec3 root = source_->SampleTurns(clientFrame, turns);
    for (std::size_t i = first; i < skeletons_.size(); ++i) skeletons_[i]->Pose(Owner(), root, turns, share);
}

}  // namespace ZoMobile
