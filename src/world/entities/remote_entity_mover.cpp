/*
 * Carries an actor from report to report with a speed that fits their rhythm. MoveTo stores the
 * target, the speed and the expected interval; OnFrame then walks a step, turns, and tells the
 * model its gait, in that order. Init comes first, once the model is there. A yaw told while a
 * player runs is only remembered, and is used when it stops. Death halts all of this until Revive.
 */
#include "world/entities/remote_entity_mover.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <utility>

#include "base/clock.h"
#include "base/measuring/timing.h"
#include "base/numbers.h"
#include "base/text.h"
#include "character/rig/character_rig.h"
#include "effects/skills/skill_animation_player.h"
#include "engine/draw/animator/animator.h"
#include "engine/scene/world.h"
#include "world/entities/npcs/npc_animator_binder.h"
#include "world/terrain/ground.h"

namespace ZoMobile {

namespace {

// Distances are in world units and the turn speed in degrees a second, so half a turn takes a
// quarter of a second.
constexpr float SnapDistance = 25, Arrived = 0.02f, TurnSpeed = 720, Lift = 0.03f, GaitDamping = 0.08f;
/// It does not spin around for less.
constexpr float Spin = 0.5f;

Vec2 Planar(Vec3 v) { return {v.x, v.z}; }
// Zero degrees looks along +z and 90 along +x, hence x comes first in atan2.
float YawOf(Vec2 way) { return glm::degrees(std::atan2(way.x, way.y)); }

}  // namespace

void RemoteEntityMover::Init(float yaw) {
    FindModel(Clock::Time());
    if (!rig_) animator_ = Owner().GetBelow<Animator>(Among::All);
    target_ = Owner().Position();
    direction_ = Vec2(0);
    SetFacing(yaw);
    ShowGait(0);
}

// Looks again at most once a second, for a model that arrives late. A rig is preferred, and a
// binder is sought only while there is none.
void RemoteEntityMover::FindModel(float now) {
    nextLookup_ = now + 1;
    if (!rig_) rig_ = Owner().Get<ZoCleanCharacterRig>();
    if (!rig_ && !binder_) binder_ = Owner().GetBelow<ZoNpcAnimatorBinder>(Among::All);
}

// Ends the current way altogether, but leaves the facing and any told yaw alone.
void RemoteEntityMover::Snap(Vec3 position) {
    target_ = WorldGround::PlaceOnTerrain(position);
    Owner().SetPosition(target_);
    lastReport_ = -10;
    direction_ = Vec2(0);
    leads_ = serverMoving_ = false;
    gait_ = 0;
    Stand();
}

void RemoteEntityMover::FaceYaw(float yaw) {
    toldYaw_ = yaw;
    if (!Runs()) TurnTo(yaw);
}

void RemoteEntityMover::FaceImmediately(float yaw) {
    toldYaw_ = yaw;
    if (!Runs()) SetFacing(yaw);
}

void RemoteEntityMover::SetFacing(float yaw) {
    yaw_ = facing_ = yaw;
    turning_ = false;
    Owner().SetRotation(FromEuler({0, yaw, 0}));
}

void RemoteEntityMover::Face(Vec3 place) {
    if (PlanarDistance(place, Owner().Position()) > 0.1f)
        FaceImmediately(YawOf(Planar(place - Owner().Position())));
}

void RemoteEntityMover::MoveTo(Vec3 position, float speed, bool moving, Kind kind) {
    const float distance = PlanarDistance(position, Owner().Position());
    if (distance > SnapDistance) return Snap(position);
    // A report without a usable speed keeps the last one, but at least 3: a former 2 becomes 3, a
    // former 5 stays.
    if (speed <= 0.2f) speed = std::max(speed_, 3.0f);
    // On its last steps it walks as it did.
    if (moving) {
        announced_ = speed;
        toldYaw_.reset();
    }

    const float now = Clock::Time(), elapsed = now - lastReport_;
    // Measured from the last reported place, not from the actor, so that lagging behind does not
    // bend the direction.
    const Vec2 way = Planar(position) - Planar(target_);
    if (!moving) {
        // The rest of the way is to take at most 0.6 seconds: 3 units left at a speed of 4 are
        // walked at 5.
        speed_ = moveSpeed_ = std::max(speed, distance / 0.6f);
        // It looks where it took its last step, however short that was. The stop itself may tell of another.
        if (!toldYaw_ && direction_ != Vec2(0)) toldYaw_ = YawOf(glm::length(way) > Spin ? way : direction_);
        direction_ = Vec2(0);
        leads_ = eases_ = false;
        if (toldYaw_) TurnTo(*toldYaw_);
    } else {
        const bool leads = kind == Kind::Player;
        // Reports less than 0.04 units apart keep the old direction, since so short a way says
        // little about it.
        if (leads && glm::dot(way, way) > 0.0016f) direction_ = glm::normalize(way);

        // Needs the moving state from before this report, which is why serverMoving_ is set only
        // at the end.
        const bool goesOn = serverMoving_ && elapsed <= 2;
        if (!goesOn)
            interval_ = std::clamp(distance / speed, 0.1f, 1.5f);
        else if (elapsed > 0.01f)
            interval_ += (std::clamp(elapsed, 0.05f, 1.5f) - interval_) * 0.35f;

        // A bot is timed to arrive just after the next report is due: 2 units with an interval of
        // 0.47 seconds give a speed of 4. Others stay between the reported speed and a multiple of
        // it. For a player at 4, 5 units in 0.5 seconds would need 10, but it gets 6.4.
        if (goesOn && kind == Kind::Bot)
            speed_ = distance / std::max(interval_ + 0.03f, 0.08f);
        else
            speed_ = std::clamp(distance / interval_, speed, speed * (leads ? 1.6f : 3.0f));
        // Leads only when less than 0.45 seconds behind, which is 1.8 units at a speed of 4.
        // Whoever is farther back first catches up with the report itself.
        leads_ = leads && distance < 0.45f * speed && direction_ != Vec2(0);
        eases_ = leads;
        if (!leads || !goesOn) moveSpeed_ = speed_;
    }
    serverMoving_ = moving;
    lastReport_ = now;
    target_ = position;
}

void RemoteEntityMover::ComeTo(Vec3 position) {
    if (PlanarDistance(position, Owner().Position()) > RespawnSnapDistance) return Snap(position);
    // Taken before MoveTo, which as a stop may choose a facing from the last direction.
    const float yaw = toldYaw_.value_or(yaw_);
    MoveTo(position, 0, false);
    FaceYaw(yaw);
}

void RemoteEntityMover::OnFrame() {
    if (dead_) return;
    // Where nobody looks, it takes long steps, not all actors in the same frame.
    step_ += Clock::FrameTime();
    if (!InWorld().Shown() && step_ < 0.2f + 0.01f * float(InstanceId() % 16)) return;
    const auto measured = ZoRuntimeTiming::Measure(WorkKind::RemoteMovement);
    const float now = Clock::Time();
    if (now >= nextLookup_) FindModel(now);
    const Step step = Walk(now);
    // An actor that has arrived still gets here until its turn and its gait are finished; after
    // that it costs no more than the walk check.
    if (step.left > Arrived || !AtRest()) {
        Turn();
        UpdateGait(now, step);
    }
    step_ = 0;
}

Vec3 RemoteEntityMover::Goal(float now) const {
    if (!leads_) return target_;
    const float ahead =
        std::min(now - lastReport_ + 0.025f, std::clamp(interval_ * 2.5f, 0.2f, 0.4f)) * announced_;
    return target_ + Vec3(direction_.x, 0, direction_.y) * ahead;
}

RemoteEntityMover::Step RemoteEntityMover::Walk(float now) {
    const Vec3 at = Owner().Position();
    const Vec2 way = Planar(Goal(now)) - Planar(at);
    const float left = glm::length(way);
    if (left <= Arrived) return {left, 0};

    moveSpeed_ = eases_ ? MoveTowards(moveSpeed_, speed_, step_ * std::max(5 * announced_, 12.0f)) : speed_;
    // The step is cut to what is left, so it cannot overshoot the goal.
    const float length = std::min(left, moveSpeed_ * step_);
    Vec3 next = at + Vec3(way.x, 0, way.y) * (length / left);
    if (float ground = 0; WorldGround::TryGetHeight(next.x, next.z, ground)) {
        WorldGround::TryGetStructureHeight(next.x, next.z, target_.y, ground, next.y);
        next.y += Lift;
    } else {
        // Without known ground the height approaches the reported one by the same share as the
        // way.
        next.y = Lerp(at.y, target_.y, length / left);
    }
    Owner().SetPosition(next);

    // Close to its goal it does not spin around for the last few centimetres. A player who has run too far
    // when it hears of a stop, or who turned meanwhile to strike somebody, stays turned.
    const float heading = YawOf(way);
    if (toldYaw_ && !Runs() && left <= 2)
        TurnTo(*toldYaw_);
    else if (left > Spin || (left > 0.05f && std::abs(DeltaAngle(facing_, heading)) < 100))
        TurnTo(heading);
    return {left, step_ > 0 ? length / step_ : 0};
}

void RemoteEntityMover::Turn() {
    if (!turning_) return;
    const float rest = DeltaAngle(facing_, yaw_), most = TurnSpeed * step_;
    // The last part lands exactly on the wanted yaw and ends the turn. At 60 frames a second a
    // full step is 12 degrees.
    if (std::abs(rest) <= std::max(most, 0.01f)) return SetFacing(yaw_);
    facing_ += std::copysign(most, rest);
    Owner().SetRotation(FromEuler({0, facing_, 0}));
}

void RemoteEntityMover::UpdateGait(float now, const Step& step) {
    const float silence = now - lastReport_, patience = std::max(interval_ * 1.6f, 0.35f);
    const bool arrived = step.left <= Arrived;
    // Silence after arrival counts as a stop that was never told. With an interval of 0.5 seconds
    // that takes 0.8.
    if (arrived && silence >= patience && std::exchange(serverMoving_, false) && toldYaw_) TurnTo(*toldYaw_);

    // At its goal it keeps walking on the spot for up to 0.6 seconds, so that a late report does
    // not make the legs stutter.
    const bool walks = !arrived || (serverMoving_ && silence < std::min(patience, 0.6f));
    gait_ = MoveTowards(gait_, walks ? announced_ : 0, step_ * std::max(8 * announced_, 8.0f));
    const bool stands = gait_ <= 0.05f || (arrived && !serverMoving_);
    // Who strikes right after a stop may have a last bit of the way to go, and strikes all the same.
    if (serverMoving_ && !stands && step.realSpeed > 0.05f) {
        if (auto* skills = Owner().Get<ZoSkillAnimationPlayer>()) skills->StopForMovement();
        if (rig_ && rig_->IsOneShotPlaying() && !rig_->StrikesWalking()) rig_->StopAction();
    }
    // The eased gait only decides when the legs stop; until then the model is given the full
    // announced speed.
    ShowGait(stands ? 0 : announced_);
}

void RemoteEntityMover::ShowGait(float speed) {
    shownGait_ = speed;
    if (rig_) rig_->SetMovement(speed, false);
    // The rig gets the real speed, while binder and animator know three levels: 0, 0.5 below a
    // speed of 3, and 1.
    const float gait = speed == 0 ? 0 : speed < 3 ? 0.5f : 1;
    if (binder_)
        binder_->SetSpeed(gait);
    else if (animator_)
        animator_->Set("Speed", gait, GaitDamping);
}

void RemoteEntityMover::Kill() {
    serverMoving_ = leads_ = false;
    direction_ = Vec2(0);
    // The goal becomes the present place, so that it does not walk on after a revival.
    target_ = Owner().Position();
    Stand();
    if (animator_) animator_->Set("Speed", 0);
    dead_ = true;
}

void RemoteEntityMover::Revive() {
    if (!dead_) return;
    dead_ = false;
    if (animator_) animator_->Rebind();
    Stand();
}

}  // namespace ZoMobile
