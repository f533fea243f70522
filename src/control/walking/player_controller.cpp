/*
 * Each frame turns the user's input or, failing that, the pursuit of a target into a Wish, and
 * moves the body by it. OnFrame keeps the order ReadInput, Decide, Walk, Turn; falling and the
 * search for ground belong to Walk and go on while nobody asks for a step. Input by hand drops the
 * target, so a pursuit has to be asked for again afterwards. What was really walked, not what was
 * wished, drives the rig and ends casts.
 */
#include "control/walking/player_controller.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <glm/geometric.hpp>

#include "actors/character_stats.h"
#include "actors/network_target.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "base/vector_text.h"
#include "catalogs/combat_skill_rules.h"
#include "character/rig/character_rig.h"
#include "control/skills/skill_casting.h"
#include "control/walking/camera_rig.h"
#include "control/walking/virtual_joystick.h"
#include "core/client_context.h"
#include "core/multi_client.h"
#include "effects/skills/skill_animation_player.h"
#include "engine/canvas/pointer.h"
#include "engine/draw/animator/animator.h"
#include "engine/physics/character_controller.h"
#include "engine/physics/physics.h"
#include "engine/platform/input.h"
#include "session/self/genie.h"
#include "session/self/self.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "world/terrain/ground.h"

namespace ZoMobile {

namespace {

constexpr float Gravity = -20, FastestFall = -40, Lift = 0.03f;
// A pull shorter than a tenth of the rim counts as none, since 0.1 squared is 0.01.
constexpr float DeadZone = 0.01f;  ///< of the stick, squared

float Squared(Vec2 v) { return glm::dot(v, v); }

bool IsRogue(std::uint16_t classId) {
    return ZoCombatSkillRules::LineOf(classId) == ZoCombatSkillRules::ClassLine::Rogue;
}

/// In these zones monsters stand in the way as players do everywhere.
bool MonstersBlock(int zone) {
    constexpr int zones[] = {32, 33, 81, 82, 93, 95, 110};
    return std::find(std::begin(zones), std::end(zones), zone) != std::end(zones);
}

}  // namespace

void PlayerController::OnCreated() {
    body_ = Owner().Get<CharacterController>();
    stats_ = Owner().Get<CharacterStats>();
    animator_ = Owner().Get<Animator>();
    // Walk alone moves the object; motion from the animation would come on top of it.
    if (animator_) animator_->rootMotion = false;
}

void PlayerController::OnFrame() {
    const ClientSlot* client = ZoMultiClient::For(*this);
    if (client && client->Suspended) return;
    // These are looked up again each frame until found, so they may appear later than this
    // component.
    if (!rig_) rig_ = Owner().Get<ZoCleanCharacterRig>();
    if (!joystick_) joystick_ = ZoClientContext::Find<VirtualJoystick>();
    if (!camera_) camera_ = ZoClientContext::Find<ThirdPersonCameraRig>();
    if (buff_.skill && Clock::Time() >= buff_.until) ClearMovementSpeedBuff(0);
    if (stats_ && !stats_->IsAlive()) return Rest();

    const Vec2 input = ReadInput();
    const Wish wish = Decide(input);
    // A change between running and backing starts a new second in the diary, so it has to come
    // before Walk adds its step.
    diary_.NoteMode(wish.backwards, buff_.skill);
    wantsToMove_ = wish.moves;
    Walk(wish, input);
    if (wish.moves) Turn(wish);
    SetLegacyMovementSpeed(!wish.moves ? 0 : wish.backwards ? -0.5f : 1, false);
}

/// The dead neither walk nor fall.
void PlayerController::Rest() {
    StopGenieMovement();
    // This has to follow StopGenieMovement, which sets the flag back to whether the last frame was
    // manual.
    wantsToMove_ = false;
    ClearMovementSpeedBuff(0);
    SetLegacyMovementSpeed(0, true);
    if (rig_) rig_->SetMovement(0, false);
}

void PlayerController::SetLegacyMovementSpeed(float speed, bool immediate) {
    constexpr float damping = 0.08f;
    if (animator_ && animator_->Plays() && animator_->Has("Speed", AnimatorController::Kind::Float))
        animator_->Set("Speed", speed, immediate ? 0 : damping);
}

// ---- Who moves it

Vec2 PlayerController::ReadInput() const {
    if (!ZoClientContext::HasManualInput()) return Vec2(0);
    if (joystick_ && joystick_->IsHeld() && Squared(joystick_->Value()) > DeadZone) {
        // Running by itself waits for a cast; pulling the stick ends it.
        const auto* casting = joystick_->Locked() ? Owner().Get<SkillCasting>() : nullptr;
        // While a locked stick waits for a cast, the zero is returned at once and the keys are not
        // asked either.
        return casting && casting->LocalCastActive() ? Vec2(0) : joystick_->Value();
    }
    if (CanvasInput::Typing()) return Vec2(0);
    auto held = [](Key key) { return Input::KeyHeld(key) ? 1.0f : 0.0f; };
    // Opposite keys cancel each other. W with D gives (1, 1), whose square is 2, so it is
    // shortened to about (0.71, 0.71) and a diagonal is no faster.
    const Vec2 keys(held(Key::D) - held(Key::A), held(Key::W) - held(Key::S));
    return Squared(keys) > 1 ? glm::normalize(keys) : keys;
}

// The hand comes first. Only when it is still, or movement is locked, does the pursuit get its
// turn.
PlayerController::Wish PlayerController::Decide(Vec2 input) {
    const bool manual = Squared(input) > DeadZone && !MovementLocked;
    if (manual) {
        StopGenieMovement();
        manualUntil_ = Clock::Time() + 0.5f;
        // wasManual_ still holds the answer of the last frame here, so the event fires once when a
        // pull begins and not in each frame of it.
        if (!wasManual_) OnManualMovement();
    }
    wasManual_ = manual;
    if (manual) return Manual(input);

    const auto& session = GameSession::Current().ActiveSession();
    const bool hunts = session && session->Genie().GenieActive();
    // A target named by the hunt is followed only while the hunt is active; one named by an attack
    // needs no hunt. If nothing may move it, the empty wish stands still.
    if (!FollowActive() || MovementLocked || ManualMovementActive() || !(follow_.forAttack || hunts))
        return {};
    const Follow::Step step = follow_.Next(Owner());
    // What is left of the way goes along as farthest, so SpeedFor can keep the last step from
    // overshooting.
    return {step.direction, step.direction != Vec3(0), false, step.left};
}

PlayerController::Wish PlayerController::Manual(Vec2 input) {
    Vec3 direction(0);
    // Without a camera the direction stays zero: the wish still counts as moving, but it yields no
    // step and no turn.
    if (camera_) direction = Normalized(camera_->GetForward() * input.y + camera_->GetRight() * input.x);
    // Only a pull nearly straight down walks backwards. (0.1, -0.9) does; (0.5, -0.8) turns round
    // and runs.
    return {direction, true, input.y < -0.2f && std::abs(input.x) < 0.3f};
}

void PlayerController::FollowGenieTarget(Ref<SceneObject> target, float stopDistance) {
    // Another target throws away all that was gathered about the old one. The same target keeps
    // it, so repeated calls do not start the pursuit afresh.
    if (follow_.target != target) follow_ = {};
    follow_.target = std::move(target);
    follow_.forAttack = false;
    follow_.stopDistance = std::max(stopDistance, 0.1f);
}

void PlayerController::FollowAttackTarget(Ref<SceneObject> target, float stopDistance) {
    FollowGenieTarget(std::move(target), stopDistance);
    // Set after the shared call, which clears it.
    follow_.forAttack = true;
    if (!joystick_ || !joystick_->Locked()) return;
    joystick_->Unlock();
    manualUntil_ = -1;  // no hand moved it, so it turns to its enemy at once
}

void PlayerController::StopGenieMovement() {
    follow_ = {};
    wantsToMove_ = wasManual_;  // whoever turns to its target next may do so at once
}

void PlayerController::StopAttackMovement() {
    if (follow_.forAttack) StopGenieMovement();
}

bool PlayerController::ManualMovementActive() const { return Clock::Time() < manualUntil_; }

// ---- How it goes

float PlayerController::SpeedFor(const Wish& wish) const {
    if (!wish.moves) return 0;
    const auto& session = GameSession::Current().ActiveSession();
    const bool rogue =
        session && session->Self().HasSelfInfo() && IsRogue(session->Self().SelfInfo().ClassId);
    // The cap comes after the buff: 4.5 with a factor of 2 would be 9, which a rogue gets in full,
    // while others stop at 6.7.
    const float speed =
        std::min((wish.backwards ? BackwardSpeed : RunSpeed) * buff_.factor, rogue ? 9.0f : 6.7f);
    const float frame = Clock::FrameTime();
    // With 0.05 metres left and a frame of 0.02 seconds the speed falls to 2.5, so the step ends
    // just at the mark. A frame of zero length must not divide.
    return frame > 0 ? std::min(speed, wish.farthest / frame) : speed;
}

void PlayerController::Walk(const Wish& wish, Vec2 input) {
    const float frame = Clock::FrameTime(), speed = SpeedFor(wish);
    Vec3 step = wish.direction * speed * frame;
    // A blocked step is dropped whole; there is no sliding round the other body. The fall below
    // still goes on.
    if (step != Vec3(0) && BodyBlocks(step)) step = Vec3(0);
    // Gravity adds up over the frames: after one second it falls at 20, after two at 40, and no
    // faster from then on.
    falling_ = std::max(falling_ + Gravity * frame, FastestFall);

    const Vec3 before = Owner().Position();
    const unsigned contacts = body_ ? body_->Move(step + Vec3(0, falling_ * frame, 0)) : NoContact;
    if ((contacts & BelowContact) && falling_ < 0) falling_ = -1;  // pressed to the ground, no more
    StayOnGround();

    // Read after StayOnGround, so that a correction of the place counts in the way that was
    // covered.
    const Vec3 after = Owner().Position();
    if (wish.moves)
        diary_.Note({before, after, glm::length(step), input, speed, buff_.factor, wish.backwards,
                     joystick_ && joystick_->IsHeld(), bool(camera_), contacts});
    else
        diary_.Reset();
    // Being put back on the last ground can be a jump in a single frame. The cap, 6.75 at a speed
    // of 4.5, keeps that from reaching the rig as a burst of speed.
    const float real = frame > 0 ? std::min(PlanarDistance(before, after) / frame, speed * 1.5f) : 0;
    // Whoever only pushes against a wall covers no ground, so neither casts nor actions end.
    if (wish.moves && real > 0.05f) {
        OnWalking();
        if (auto* skills = Owner().Get<ZoSkillAnimationPlayer>()) skills->StopForMovement();
        // Whatever it was about, a blow or getting up.
        if (rig_ && rig_->IsOneShotPlaying()) rig_->StopAction();
    }
    if (rig_) rig_->SetMovement(real, wish.backwards, buff_.factor);
}

// Tells whether a living, hostile body stands in the way of this step. Players count unless they
// are a GM, monsters only in the zones of MonstersBlock, other NPCs not at all, and in zone 89
// nobody does.
bool PlayerController::BodyBlocks(Vec3 step) const {
    const auto& session = GameSession::Current().ActiveSession();
    const int zone = session ? session->Zones().SelectedZone() : 0;
    if (!session || zone == 89) return false;
    const float height = rig_ && rig_->IsReady() ? std::max(rig_->SourceHeightMeters(), 1.0f) : 1.8f;
    const Vec3 at = Owner().Position();
    for (const auto& one : Targetables::All()) {
        const auto* target = dynamic_cast<const NetworkTarget*>(one.Get());
        // The one it is walking to must not hold it off.
        if (!target || follow_.target == &target->Owner()) continue;
        const Vec3 way = target->Owner().Position() - at;
        // Both heights make the radius. With 1.8 here and an AimHeight of 0.99, which gives 1.8
        // too, it is 3.6 / 2.5 = 1.44 metres.
        const float radius = (height + std::max(1.0f, target->AimHeight() / 0.55f)) / 2.5f;
        const Vec2 now(way.x, way.z), then(way.x - step.x, way.z - step.z);
        // Only a step that leads closer, from inside the radius, can be blocked. Whoever already
        // stands too near can still walk away.
        if (Squared(now) >= radius * radius || Squared(then) >= Squared(now)) continue;
        if (target->IsNpc ? !(target->IsMonster && MonstersBlock(zone)) : target->IsGm) continue;
        if (target->IsAlive() && target->IsHostile()) return true;
    }
    return false;
}

/// Where there is no terrain, whatever is solid carries it.
bool PlayerController::FindGround(Vec3 at, float& height) const {
    if (WorldGround::TryGetHeight(at.x, at.z, height)) return true;
    std::array<RayHit, 16> hits;
    // The ray starts at a height of 500 and goes straight down to -1500.
    const std::size_t count = Physics::Here().RaycastAll({{at.x, 500, at.z}, {0, -1, 0}}, 2000, hits);
    bool found = false;
    for (const RayHit& hit : std::span(hits).first(count)) {
        // The hits are not taken to be in order: the highest one that is no actor wins.
        if (WorldGround::IsActor(*hit.collider) || (found && hit.point.y <= height)) continue;
        height = hit.point.y;
        found = true;
    }
    return found;
}

void PlayerController::StayOnGround() {
    constexpr float DeepestFall = 1;
    const Vec3 at = Owner().Position();
    float ground = 0;
    if (!FindGround(at, ground)) {
        // Without ground it may fall freely for one metre below the last known place, then it is
        // put back there. Before any ground was known it is left alone.
        if (!knowsGround_ || at.y >= lastGround_.y - DeepestFall) return;
        // Static, so all controllers together warn once in five seconds at most.
        static float nextWarning = 0;
        if (Clock::UnscaledTime() >= nextWarning) {
            nextWarning = Clock::UnscaledTime() + 5;
            Log::Warn(
                "ZOMOBILE_VOID_FALLBACK: bu XZ konumunda zemin collider'i bulunamadi, son bilinen guvenli "
                "konuma donuldu: {}",
                VectorText(lastGround_));
        }
        return PlaceAt(lastGround_);
    }
    // With ground at 10, a body at 10.01 is set to 10.03. Lift is more than the 0.02 tested here,
    // so a body just placed is not caught again on the spot.
    if (at.y < ground + 0.02f) PlaceAt({at.x, ground + Lift, at.z});
    // This is its own place, not the height of the ground, and it is taken also while the body is
    // in the air above ground.
    lastGround_ = Owner().Position();
    knowsGround_ = true;
}

void PlayerController::PlaceAt(Vec3 position) {
    // A body that collides would be held up on its way.
    if (body_) body_->SetEnabled(false);
    Owner().SetPosition(position);
    if (body_) body_->SetEnabled(true);
    // Speed gathered in the old place would otherwise carry on in the new one.
    falling_ = 0;
    // Should nothing carry it there, it falls no farther back than to this place.
    lastGround_ = position;
    knowsGround_ = true;
}

void PlayerController::Turn(const Wish& wish) {
    // A zero direction has no rotation to look along.
    if (glm::dot(wish.direction, wish.direction) <= 0.01f) return;
    constexpr float TurnRate = 12;
    // Walking backwards it faces against its way, and so keeps looking where it came from.
    const Quat to = LookRotation(wish.backwards ? -wish.direction : wish.direction);
    // It turns by a share of what is left: 0.24 of it in a frame of 0.02 seconds. For long frames
    // the clamp ends the turn at its goal and not beyond.
    Owner().SetRotation(glm::slerp(Owner().Rotation(), to, Clamp01(TurnRate * Clock::FrameTime())));
}

void PlayerController::FaceImmediately(float yaw) { Owner().SetRotation(FromEuler({0, yaw, 0})); }

// ---- Speed

void PlayerController::ApplyMovementSpeedBuff(std::uint32_t skillId, int percent, float seconds) {
    if (percent < 1 || seconds <= 0) return;
    // The percentage is the whole speed and not an addition: 150 gives 1.5 times, 100 changes
    // nothing. The factor stays between 0.1 and 2.55.
    buff_ = {skillId, std::clamp(float(percent) / 100, 0.1f, 2.55f), Clock::Time() + seconds};
    diary_.Reset();
    Log::Info("ZOMOBILE_SPEED_BUFF: skill={} percent={} duration={}", skillId, percent, seconds);
}

void PlayerController::ExtendMovementSpeedBuff(std::uint32_t skillId, float seconds) {
    // The time is added to the old end, not to now, and only if this very skill is the one
    // running.
    if (buff_.skill && buff_.skill == skillId && seconds > 0) buff_.until += seconds;
}

void PlayerController::ClearMovementSpeedBuff(std::uint32_t skillId) {
    // Ending a skill whose buff has already been replaced leaves the newer one running.
    if (skillId && skillId != buff_.skill) return;
    buff_ = {};
    diary_.Reset();
}

}  // namespace ZoMobile
