/*
 * Steps models through the states of a controller and poses their bones by the clips of those
 * states. Once a frame AdvanceAll takes each running animator through Advance, which moves
 * parameters, transitions and phases in that order, and then through Pose, which hands the clips
 * and their weights to a ClipPlayer. current_ is the state being shown and next_ exists only
 * during a fade. Parameters and states are known by their index in the controller's graph, so
 * values_ must be laid out anew whenever the graph changes.
 */
#include "engine/draw/animator/animator.h"

#include <algorithm>
#include <cmath>

#include "base/clock.h"
#include "base/numbers.h"
#include "engine/draw/drawing.h"
#include "engine/draw/models/clip_player.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

// Filled by OnEnabled and emptied by OnDisabled. AdvanceAll walks it directly, so no animator may
// be enabled or disabled during that walk.
std::vector<Animator*> running;

LocalPlacement PlacementOf(const SceneObject& object) {
    return {object.LocalRotation(), object.LocalPosition(), object.LocalScale()};
}

void Place(SceneObject& object, const LocalPlacement& placement) {
    object.SetLocalRotation(placement.rotation);
    object.SetLocalPosition(placement.position);
    object.SetLocalScale(placement.scale);
}

bool MovesRoot(const ClipPlayer::Input& input) {
    return input.clip && std::ranges::count(input.clip->Tracks(), "", &ClipTrack::path) > 0;
}

}  // namespace

void Animator::OnCreated() {
    std::vector<SceneObject*> below{&Owner()};
    // The list grows while it is walked, so that children of children are reached too. An index
    // stays valid when the vector moves its memory; an iterator would not.
    for (std::size_t i = 0; i < below.size(); ++i)
        for (SceneObject* child : below[i]->Children()) {
            below.push_back(child);
            made_.emplace_back(child, child->LocalRotation());
        }
    // A controller that came in through Fields has not laid out the values yet. Values already set
    // through SetController are kept.
    if (values_.empty()) Restart();
}

void Animator::OnEnabled() { running.push_back(this); }
void Animator::OnDisabled() { std::erase(running, this); }
void Animator::OnDestroyed() {
    if (player_) player_->Destroy();
}

void Animator::SetController(Ref<AnimatorController> controller) {
    // Controllers made from the same base share one graph, so indices, phases and parameters stay
    // valid and only the clips change.
    const bool same = controller && controller_ && controller->States() == controller_->States();
    controller_ = std::move(controller);
    if (!same) Restart();
    // Whoever plays clips here from now on must not come upon one that never runs.
    if (!controller_ && player_) player_->Destroy();
}

// The model keeps its old pose until the next Pose; Rebind asks for that at once.
void Animator::Restart() {
    values_.assign(controller_ ? controller_->States()->parameters.size() : 0, {});
    current_ = {};
    next_.reset();
}

void Animator::Rebind() {
    Restart();
    if (controller_) Pose();
}

// ---- Bones

SceneObject* Animator::Bone(HumanBone bone) const {
    return IsHuman() && !avatar_->NameOf(bone).empty() ? Owner().FindBelow(avatar_->NameOf(bone)) : nullptr;
}

SceneObject* Animator::BoneBelow(const SceneObject& object, HumanBone bone) {
    const auto* animator = object.GetBelow<Animator>(Among::All);
    return animator ? animator->Bone(bone) : nullptr;
}

// Only rotations below the hips are swapped, each saved first for the destructor. Without hips
// nothing is touched. References to bones destroyed in the meantime are null and skipped.
Animator::NeutralPose::NeutralPose(const Animator& animator) {
    const SceneObject* hips = animator.Bone(HumanBone::Hips);
    for (const auto& [bone, made] : animator.made_) {
        if (!hips || !bone || bone == hips || !bone->IsBelow(*hips)) continue;
        before_.emplace_back(bone, bone->LocalRotation());
        bone->SetLocalRotation(made);
    }
}

Animator::NeutralPose::~NeutralPose() {
    for (const auto& [bone, rotation] : before_)
        if (bone) bone->SetLocalRotation(rotation);
}

// ---- Parameters

const Animator::Value* Animator::ValueOf(std::string_view parameter) const {
    const int place = controller_ ? controller_->States()->ParameterNamed(parameter) : -1;
    // The size is checked as well, since the controller may be there before Restart has laid out
    // the values.
    return place >= 0 && std::size_t(place) < values_.size() ? &values_[std::size_t(place)] : nullptr;
}

bool Animator::Has(std::string_view parameter, AnimatorController::Kind kind) const {
    const Value* value = ValueOf(parameter);
    // Values lie in the order of the graph's parameters, so the distance from the first one is the
    // parameter's index.
    return value && controller_->States()->parameters[std::size_t(value - values_.data())].kind == kind;
}

float Animator::Number(std::string_view parameter) const {
    const Value* value = ValueOf(parameter);
    return value ? value->now : 0;
}

void Animator::Set(std::string_view parameter, float value, float damping) {
    // A damped value keeps its present number and velocity, so a new goal halfway causes no jump.
    // Without damping, now and wanted are set together.
    auto* known = const_cast<Value*>(ValueOf(parameter));
    if (!known) return;
    *known = damping > 0 ? Value{known->now, value, damping, known->velocity} : Value{value, value};
}

// ---- States

bool Animator::HasState(std::string_view state) const {
    return controller_ && controller_->States()->StateNamed(state) >= 0;
}

bool Animator::IsIn(std::string_view state) const {
    // An unknown name gives -1, which no state has. During a fade this is still the state being
    // left.
    return controller_ && controller_->States()->StateNamed(state) == int(current_.state);
}

bool Animator::GoesTo(std::string_view state) const {
    // A fade begins only with a controller, and Restart ends it when the controller goes, so next_
    // implies controller_.
    return next_ && controller_->States()->StateNamed(state) == int(next_->state);
}

void Animator::CrossFade(std::string_view state, float seconds) {
    if (HasState(state)) FadeTo(std::size_t(controller_->States()->StateNamed(state)), seconds);
}

void Animator::FadeTo(std::size_t state, float seconds) {
    // A fade that is cut short leaves the state that showed more.
    if (next_ && faded_ * 2 > fadeSeconds_) current_ = *next_;
    next_ = Playing{state};
    faded_ = 0;
    fadeSeconds_ = seconds;
}

float Animator::Blend::Length() const { return from ? Lerp(from->Length(), to->Length(), share) : 0; }

// Finds the two neighbouring clips around the parameter's value. With motions at 0, 2 and 6 and a
// value of 3, it blends from 2 to 6 with share 0.25. Past the last motion both are the same clip
// and the share is 0; before the first the share is clamped to 0. It counts on motions being
// sorted by at.
Animator::Blend Animator::BlendOf(const Playing& playing) const {
    const auto& state = controller_->States()->states[playing.state];
    if (state.motions.empty()) return {};
    const float value = state.blend < 0 ? state.motions[0].at : values_[std::size_t(state.blend)].now;
    std::size_t below = 0;
    while (below + 1 < state.motions.size() && state.motions[below + 1].at < value) ++below;
    const auto &from = state.motions[below],
               &to = state.motions[std::min(below + 1, state.motions.size() - 1)];
    return {controller_->Played(from.clip), controller_->Played(to.clip),
            to.at > from.at ? Clamp01((value - from.at) / (to.at - from.at)) : 0};
}

void Animator::TakeTransition() {
    const AnimatorController::Graph& graph = *controller_->States();
    auto isSet = [&](int parameter) { return values_[std::size_t(parameter)].now != 0; };
    // The first way that fits wins, so the order in the controller is a priority.
    for (const auto& way : graph.transitions) {
        // A way without a from leaves any state, even during a fade, unless the model is already
        // in its goal or on the way there. Other ways wait until a fade is over.
        const bool leaves = way.from < 0 ? int(next_.value_or(current_).state) != way.to
                                         : !next_ && int(current_.state) == way.from;
        if (!leaves || (way.when >= 0 && !isSet(way.when)) || (way.unless >= 0 && isSet(way.unless)))
            continue;
        // It leaves early enough for the fade to end with the clip: at phase 0.9 of 2 seconds, 0.2
        // are left, so a fade of 0.25 begins.
        if (way.atEnd && (1 - current_.phase) * BlendOf(current_).Length() > way.seconds) continue;
        // A trigger is used up only here, when its way is really taken; until then it stays set.
        if (way.when >= 0 &&
            graph.parameters[std::size_t(way.when)].kind == AnimatorController::Kind::Trigger)
            values_[std::size_t(way.when)] = {};
        return FadeTo(std::size_t(way.to), way.seconds);
    }
}

void Animator::Advance(float seconds) {
    for (Value& value : values_)
        if (value.damping > 0 && seconds > 0)
            value.now = SmoothDamp(value.now, value.wanted, value.velocity, value.damping, seconds);
    TakeTransition();
    // Both clips of a blend share one phase, so they stay in step even when their lengths differ.
    // With a blended length of 2 seconds, 0.1 seconds at speed 1 add 0.05. A state without length
    // counts as finished.
    auto play = [&](Playing& playing) {
        const float length = BlendOf(playing).Length();
        playing.phase = length > 0 ? playing.phase + seconds * speed / length : 1;
        const bool loops = controller_->States()->states[playing.state].loops;
        playing.phase = loops ? playing.phase - std::floor(playing.phase) : Clamp01(playing.phase);
    };
    play(current_);
    if (!next_) return;
    play(*next_);
    faded_ += seconds;
    // The new state keeps the phase it reached during the fade, so its clips go on without a jump.
    // A fade of 0 seconds ends in the call that started it.
    if (faded_ >= fadeSeconds_) current_ = *std::exchange(next_, std::nullopt);
}

void Animator::Pose() {
    if (!player_) {
        player_ = &Owner().Add<ClipPlayer>();
        player_->SetEnabled(false);
    }
    // Two states with two clips each fill four inputs, and all four are written every time, so
    // none is left from an earlier pose. Without a fade the second pair has weight 0. At a quarter
    // of a fade, a current blend with share 0.4 weighs 0.45 and 0.3.
    auto input = player_->inputs.begin();
    auto show = [&](const Playing& playing, float weight) {
        const Blend blend = BlendOf(playing);
        for (const auto& [clip, share] : {std::pair(blend.from, 1 - blend.share), {blend.to, blend.share}})
            *input++ = {
                .clip = clip, .weight = weight * share, .time = clip ? playing.phase * clip->Length() : 0};
    };
    const float faded = next_ && fadeSeconds_ > 0 ? faded_ / fadeSeconds_ : 0;
    show(current_, 1 - faded);
    show(next_.value_or(current_), faded);

    // Sampling may move the animator's own object, so its placement is saved before and put back
    // unless rootMotion allows the change.
    const LocalPlacement own = PlacementOf(Owner());
    player_->Sample();
    if (!rootMotion && std::ranges::any_of(player_->inputs, MovesRoot)) Place(Owner(), own);
}

void Animator::AdvanceAll() {
    for (Animator* animator : running) {
        if (!animator->controller_) continue;
        animator->Advance(Clock::FrameTime());
        // States go on while the model is out of sight, so transitions still happen; only the
        // posing is left out.
        if (Drawing::Visible(animator->InWorld())) animator->Pose();
    }
}

}  // namespace Engine
}  // namespace ZoMobile
