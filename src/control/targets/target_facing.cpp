/*
 * Turns an actor towards a target over several frames and sends its yaw to the server. Begin and
 * BeginForAttack only set flags and times; Turn does the work when it is called each frame.
 * FacePoint cancels a turn in progress, then rotates and reports in one go.
 */
#include "control/targets/target_facing.h"

#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "control/planar.h"
#include "control/walking/player_controller.h"
#include "core/game_session.h"
#include "session/self/movement.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

constexpr float TurnRate = 360, AttackTurnRate = 720;  // degrees a second
constexpr float AttackSeconds = 0.8f, ReportEvery = 0.1f;
// Under about 3 cm there is no useful direction to look in, so neither FacePoint nor Turn rotates.
constexpr float SamePlace = 0.001f;  // metres, squared

void Report(const SceneObject& actor) {
    if (const auto& session = GameSession::Current().ActiveSession())
        session->Movement().SendRotation(ToEuler(actor.Rotation()).y);
}

}  // namespace

void TargetFacing::Begin() {
    turning_ = true;
    logged_ = false;
    attackUntil_ = nextReport_ = 0;
}

// Either turning_ or the running attack time keeps Turn going. Once the actor has reached its
// goal, turning_ falls, but the target is still followed until the 0.8 seconds are over.
void TargetFacing::BeginForAttack() {
    turning_ = true;
    nextReport_ = 0;
    attackUntil_ = Clock::Time() + AttackSeconds;
}

void TargetFacing::FacePoint(SceneObject& actor, Vec3 point) {
    Stop();
    const Vec3 way = Planar(point - actor.Position());
    if (glm::dot(way, way) < SamePlace) return;
    actor.SetRotation(LookRotation(way));
    Report(actor);
}

void TargetFacing::Turn(SceneObject& actor, const PlayerController* walker, const SceneObject* target) {
    if ((!turning_ && Clock::Time() >= attackUntil_) || !target) return;
    // Stop clears the attack time as well, so the turn does not resume when the user lets go of
    // the controls.
    if (walker && walker->HasMovementInput()) return Stop();
    const Vec3 way = Planar(target->Position() - actor.Position());
    if (glm::dot(way, way) <= SamePlace) {
        turning_ = false;
        return;
    }
    const Quat wanted = LookRotation(way);
    const float rate = Clock::Time() < attackUntil_ ? AttackTurnRate : TurnRate;
    // A half turn takes 0.5 seconds at the normal rate and 0.25 during an attack.
    actor.SetRotation(RotateTowards(actor.Rotation(), wanted, rate * Clock::FrameTime()));
    const float left = AngleBetween(actor.Rotation(), wanted);
    if (!std::exchange(logged_, true))
        Log::Info("ZOMOBILE_TARGET_TURN: actor={} target={} angleRemaining={}", actor.Name(), target->Name(),
                  Fixed(left, 1));
    // Returning here also puts off the end of the turn: turning_ falls only in a call that has
    // just sent a yaw less than half a degree from the goal.
    if (Clock::Time() < nextReport_) return;
    Report(actor);
    nextReport_ = Clock::Time() + ReportEvery;
    if (left < 0.5f) turning_ = false;  // and others know it
}

}  // namespace ZoMobile
