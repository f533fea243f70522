/*
 * Carries a cast through timed routines. CompleteCast waits for the server's acknowledgement and
 * then for the moment of release, sends the next step and hands arrows and magic to a Launch
 * method. That method shows the flight at once and starts a second routine, which waits as long as
 * the shot needs and then reports the hit, or the spot on the ground where the shot ended. The
 * running cast lives in cast_ and can be cancelled; a flight runs apart from it and checks session
 * and target again after its wait. Deadlines by skill, such as pending_ and magicFlights_, record
 * what is still expected.
 */
#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "actors/network_target.h"
#include "base/clock.h"
#include "base/numbers.h"
#include "control/planar.h"
#include "control/skills/skill_casting.h"
#include "control/targets/line_of_sight.h"
#include "control/walking/player_controller.h"
#include "effects/skills/skill_animation_player.h"
#include "effects/skills/skill_fx.h"
#include "session/self/magic.h"
#include "session/self/self.h"
#include "session/session.h"
#include "ui/taskbar.h"
#include "world/entities/world_sync.h"

// From the start of a cast until its arrow or fire has hit. The server learns of each step, and nothing more
// once the character has left the world.

namespace ZoMobile {

namespace {

namespace Rules = ZoCombatSkillRules;

// Turns into -1 in the signed sixteen-bit form that goes to the server. EffectTarget finds nothing
// for it.
constexpr std::uint16_t NoTarget = 0xFFFF;
constexpr float PendingReply = 1.2f, ArrowCastGap = 0.58f;
constexpr const char* GroundHit = "Mermi zemine çarptı.";

// Rounds to whole units and clamps before narrowing, so a coordinate of 40000 is sent as 32767
// instead of wrapping to a negative one.
std::array<std::int16_t, 3> OnWire(Vec3 point) {
    auto wire = [](float value) { return std::int16_t(Clamp(RoundToInt(value), -32768, 32767)); };
    return {wire(point.x), wire(point.y), wire(point.z)};
}

}  // namespace

// False without a session or when the session does not take the request; callers then end the
// shot.
bool SkillCasting::Request(const Shot& shot, std::uint16_t target, std::uint8_t stage, const WirePoint& point,
                           int projectile) const {
    return Session() && Session()->Magic().RequestSkill(shot.skill.Id, std::int16_t(target), stage, point[0],
                                                        point[1], point[2], std::int16_t(projectile));
}

// Compares with the session held since launch, so a flight that outlives its session sends nothing
// into the next one.
bool SkillCasting::StillPlays(const Ref<TarrowOnlineSession>& session) const {
    return session && session == Session() && session->Stage() == SessionStage::InWorld;
}

// ---- Casts

Routine SkillCasting::CompleteCast(Shot shot) {
    constexpr float patience = 3, deaf = 2, leastBowDraw = 0.33f, hold = 0.2f;
    // Refers into the routine's own copy of the shot, which stays valid across the waits.
    const Skill& skill = shot.skill;
    const float startedAt = cast_.startedAt;
    // Runs on each way out, even when the routine is destroyed while waiting. The number protects
    // a later cast: if cast 4 ends after cast 5 has begun, cast_ is left alone. cast_ must already
    // describe this cast when the body starts.
    struct End {  // whatever ends it, the next skill may begin
        SkillCasting& casting;
        int number;
        ~End() {
            if (casting.cast_.number == number) casting.cast_ = {};
        }
    } end{*this, cast_.number};

    while (!cast_.acknowledgedAt && Clock::Time() < startedAt + patience) {
        if (!CastTargetAlive(shot.target, skill)) {
            CancelLocalCast();
            co_return;
        }
        co_await NextFrame();
    }
    // Without an acknowledgement in three seconds the use is taken back, and late answers for the
    // skill are ignored for a while. The guard above clears cast_.
    if (!cast_.acknowledgedAt) {
        lastUse_.erase(skill.Id);
        cancelled_ = {skill.Id, Clock::Time() + deaf};
        GiveUp(skill.Id, shot.target);
        co_return;
    }

    const bool bow = shot.arrow && Rules::IsBowSkill(skill);
    const bool multi = shot.arrow && Rules::IsMultiArrow(skill.Id);
    float release = startedAt + CastSeconds(skill);
    // A single bow shot also waits 0.33 seconds from the acknowledgement. Started at 10.0 with a
    // cast time of 0.2 and acknowledged at 10.1, it leaves at 10.43, not 10.2.
    if (bow && !multi) release = std::max(release, *cast_.acknowledgedAt + leastBowDraw);
    // Arrows also wait for the gate, even when their cast time is over. The loop ends early when
    // the target dies, so the target is tested again before sending.
    while (CastTargetAlive(shot.target, skill) &&
           (Clock::Time() < release ||
            (shot.arrow && Clock::Time() < arrows_.FlyingReadyAt(skill, Hunts())) ||
            (multi && !Hunts() && arrows_.RepeatsMultiArrowInterval())))
        co_await NextFrame();

    // Area magic that follows someone takes the position of this moment, since the target may have
    // walked during the cast.
    if (shot.magic && shot.target == NoTarget && shot.homing && shot.homing->IsAlive())
        shot.point = OnWire(shot.homing->Owner().Position());
    const bool flies = shot.arrow || shot.magic;
    if (!CastTargetAlive(shot.target, skill) ||
        !Request(shot, shot.target, flies ? SkillStep::Flight : SkillStep::Effect, shot.point,
                 shot.projectile)) {
        CancelLocalCast();
        co_return;
    }
    if (shot.arrow)
        LaunchArrow(shot);
    else if (shot.magic)
        LaunchMagic(shot);
    else
        pending_[skill.Id] = Clock::Time() + PendingReply;
    nextAction_ = Clock::Time() + ActionDelay(skill);
    // Counted from the start of the cast, not from the release: a bow cast begun at 10.0 blocks
    // the next action until at least 10.58.
    if (bow) nextAction_ = std::max(nextAction_, startedAt + ArrowCastGap);
    releasedUntil_ = Clock::Time() + hold;
}

// Late echoes are expected only if the cancel request went out; the motion stops either way.
void SkillCasting::GiveUp(std::uint32_t skill, std::uint16_t target) {
    constexpr float latestEcho = 5;
    if (Session() && Session()->Magic().RequestCancelSkill(skill, std::int16_t(target), 0, 0, 0, 0))
        givenUp_.emplace(skill, Clock::Time() + latestEcho);
    if (auto* motion = Owner().Get<ZoSkillAnimationPlayer>()) motion->StopForMovement();
}

void SkillCasting::CancelLocalCast() {
    constexpr float deaf = 1.5f;
    if (!CastRunning()) return;
    // Emptied before the routine is stopped, so its guard finds another number and does nothing.
    // Flights already launched are not stopped here.
    Cast cast = std::exchange(cast_, {});
    cast.routine.Stop();
    cancelled_ = {cast.skill, Clock::Time() + deaf};
    lastUse_.erase(cast.skill);
    GiveUp(cast.skill, cast.target);
}

// No target and the own character count as alive. Others must still be found, and be living if
// they are a NetworkTarget, unless the skill is meant for the fallen.
bool SkillCasting::CastTargetAlive(std::uint16_t target, const Skill& skill) const {
    if (!Session()) return false;
    if (target == NoTarget || target == Session()->Self().OwnUserId()) return true;
    const SceneObject* actor = EffectTarget(target);
    const auto* known = actor ? actor->Get<NetworkTarget>() : nullptr;
    return actor && (!known || known->IsAlive() || skill.Moral == Rules::OnFallenFriend);
}

// Takes an int so that -1 can mean nobody. The world's own lookup goes first; the list of
// targetables is the fallback, limited to active objects.
SceneObject* SkillCasting::EffectTarget(int id) const {
    if (!Session() || id < 0 || id >= NoTarget) return nullptr;
    if (SceneObject* actor = NetworkWorldSync::ResolveSkillActor(*Session(), id)) return actor;
    for (const auto& target : Targetables::All())
        if (auto* known = dynamic_cast<NetworkTarget*>(target.Get());
            known && known->Id == id && known->Owner().ActiveInHierarchy())
            return &known->Owner();
    return nullptr;
}

// ---- Where shots end in the ground

std::optional<Vec3> SkillCasting::FallsAt(const Skill& skill, const SceneObject* target) const {
    constexpr int overEverything = 3;
    const auto* known = target ? target->Get<NetworkTarget>() : nullptr;
    // Empty means the shot is not stopped by the ground. Hunting skips the test for NPCs.
    if (!target || !Rules::IsAttack(skill) ||
        (Rules::HasType(skill, 2) && skill.Type2SuccessType == overEverything) ||
        (Hunts() && known && known->IsNpc))
        return {};
    return ZoLineOfSight::GroundHit(At(), target->Position(), known ? known->AimHeight() : 1);
}

// Sends two messages in order: the effect at the point without a target, then a cancel with the
// same point and projectile number. Only a failure of the first is reported to the caller.
bool SkillCasting::SendFall(const Skill& skill, Vec3 point, std::int16_t projectile) {
    constexpr std::int16_t fell = -101;
    constexpr float replyWithin = 1, noticeEvery = 1.5f;
    const WirePoint at = OnWire(point);
    if (!Request({.skill = skill}, NoTarget, SkillStep::Effect, at, projectile)) return false;
    Session()->Magic().RequestCancelSkill(skill.Id, std::int16_t(NoTarget), at[0], at[1], at[2], fell,
                                          projectile);
    fell_ = {skill.Id, Clock::Time() + replyWithin};
    SetMessage(GroundHit);
    // The message is set for each fall, but the taskbar notice comes at most every 1.5 seconds and
    // not while hunting.
    if (!Hunts() && Clock::Time() >= nextSightNotice_) {
        nextSightNotice_ = Clock::Time() + noticeEvery;
        ZoTaskbar::Report(skill.Name + ": mermi zemine çarptı");
    }
    return true;
}

// ---- Arrows

void SkillCasting::LaunchArrow(const Shot& shot) {
    constexpr float latestEcho = 3;
    ShowMotion(shot.skill, SkillStep::Flight, true);
    SceneObject* target = EffectTarget(shot.target);
    // Decided once at launch, so the arrow that is drawn and the first hit that is reported agree.
    const auto fallsAt = FallsAt(shot.skill, target);
    ZoSkillFxRenderer::Play(shot.skill.Id, &Owner(), target, SkillStep::Flight, {}, fallsAt);
    arrowsShown_.emplace(shot.skill.Id, Clock::Time() + latestEcho);
    Start(CompleteArrow(shot, fallsAt));
}

Routine SkillCasting::CompleteArrow(Shot shot, std::optional<Vec3> fallsAt) {
    constexpr float speed = 50, shortest = 0.08f, longest = 0.8f, fanDegrees = 15;
    const Skill& skill = shot.skill;
    const Ref<TarrowOnlineSession> session = Session();
    const Ref<SceneObject> seen = EffectTarget(shot.target);
    const float distance = seen ? glm::distance(At(), seen->Position()) : 10;
    // At 20 units the arrow flies 0.4 seconds; at 2 units it is raised to 0.08, and at 60 it is
    // cut to 0.8.
    const float flight = std::clamp(distance / speed, shortest, longest);
    const float landing = arrows_.MarkFlight(skill, flight);
    co_await Seconds(flight);

    const Ref<SceneObject> target = EffectTarget(shot.target);
    if (!StillPlays(session) || !seen || !target) co_return;
    const Vec3 origin = At(), way = Planar(target->Position() - origin);
    // Outer arrows reach slightly past the target's distance on the plane: 10 units away gives
    // 10.6.
    const float reach = std::max(glm::length(way), 0.5f) + 0.6f;
    for (int i = 0; i < Clamp(skill.ProjectileCount, 1, 5); ++i) {
        if (!StillPlays(session) || !EffectTarget(shot.target)) co_return;
        std::optional<std::uint16_t> hit = shot.target;
        if (i > 0) {
            // Arrow 0 goes to the target itself; 1 to 4 turn by -15, 15, -30 and 30 degrees. An
            // outer arrow that meets no enemy is not reported.
            const float turn = fanDegrees * float((i + 1) / 2) * (i % 2 ? -1.0f : 1.0f);
            hit = FannedOut(origin, FromEuler({0, turn, 0}) * Normalized(way), reach);
            if (!hit) continue;
            fallsAt = FallsAt(skill, EffectTarget(*hit));
        }
        const std::int16_t projectile = std::int16_t(shot.projectile + i);
        // Only the middle arrow tells the server of a fall; outer ones that end in the ground are
        // passed over.
        if (fallsAt) {
            if (i == 0 && !SendFall(skill, *fallsAt, projectile)) co_return;
            continue;
        }
        if (!Request(shot, *hit, SkillStep::Effect, {}, projectile)) co_return;
        arrows_.MarkHit();
    }
    arrows_.EndFlight(landing);
}

/// The first enemy along a line, for the outer arrows of several.
std::optional<std::uint16_t> SkillCasting::FannedOut(Vec3 origin, Vec3 direction, float length) const {
    constexpr float halfWidth = 0.6f;
    std::optional<std::uint16_t> first;
    // Shrinks to the closest match so far. The direction must be flat and of length one, or the
    // distances along it are wrong.
    float nearest = length;
    for (const auto& one : Targetables::All()) {
        const auto* target = dynamic_cast<const NetworkTarget*>(one.Get());
        if (!target) continue;
        const Vec3 way = Planar(target->Owner().Position() - origin);
        const float along = glm::dot(way, direction);
        // An enemy 0.5 beside the line is hit, one 0.7 beside it is not. Of two at the same
        // distance the first in the list stays.
        if (along < 0 || along > nearest || (first && along == nearest) ||
            glm::length(way - direction * along) > halfWidth || !target->IsAlive() || !target->IsHostile() ||
            target->IsComrade())
            continue;
        first = target->Id;
        nearest = along;
    }
    return first;
}

// ---- Magic that flies

void SkillCasting::LaunchMagic(const Shot& shot) {
    constexpr float longestFlight = 5;
    ShowMotion(shot.skill, SkillStep::Flight, true);
    const bool onArea = shot.target == NoTarget;
    SceneObject* seen = shot.homing ? &shot.homing->Owner() : EffectTarget(onArea ? -1 : shot.target);
    const Vec3 spot(shot.point[0], shot.point[1], shot.point[2]);
    const auto fallsAt = FallsAt(shot.skill, seen);
    // A provisional limit, replaced by CompleteMagic once the flight time is known.
    magicFlights_[shot.skill.Id] = Clock::Time() + longestFlight;
    // Area magic is shown at its fall if the ground stops it, else on the followed target, else at
    // the chosen spot.
    std::optional<Vec3> area;
    if (onArea && fallsAt) {
        area = fallsAt;
        seen = nullptr;
    } else if (onArea && !seen) {
        area = spot;
    }
    ZoSkillFxRenderer::Play(shot.skill.Id, &Owner(), seen, SkillStep::Flight, area,
                            onArea ? std::nullopt : fallsAt);
    Start(CompleteMagic(shot, fallsAt, seen));
}

Routine SkillCasting::CompleteMagic(Shot shot, std::optional<Vec3> fallsAt, Ref<SceneObject> seen) {
    constexpr float overFeet = 1.2f, echo = 3;
    const Skill& skill = shot.skill;
    const Ref<TarrowOnlineSession> session = Session();
    Vec3 to(shot.point[0], shot.point[1], shot.point[2]);
    // Later lines take precedence: the sent point, then the visible target at aim height, then the
    // place of the fall.
    if (seen) to = seen->Position() + Vec3(0, shot.homing ? shot.homing->AimHeight() : 1, 0);
    if (fallsAt) to = *fallsAt;
    const float flight = ZoSkillFxRenderer::ProjectileFlightSeconds(skill, At() + Vec3(0, overFeet, 0), to);
    magicFlights_[skill.Id] = Clock::Time() + flight + echo;
    co_await Seconds(flight);

    if (!StillPlays(session)) co_return;
    if (fallsAt) {
        if (!SendFall(skill, *fallsAt, shot.projectile)) co_return;
    } else {
        WirePoint point{};
        // Area magic lands where a living followed target stands now, otherwise at the point sent
        // before. Magic with a named target is dropped if that target can no longer be found.
        if (shot.target == NoTarget)
            point =
                shot.homing && shot.homing->IsAlive() ? OnWire(shot.homing->Owner().Position()) : shot.point;
        else if (!EffectTarget(shot.target))
            co_return;
        if (!Request(shot, shot.target, SkillStep::Effect, point, shot.projectile)) co_return;
    }
    // Reached only after a report was sent, so a dropped shot leaves no reply pending.
    pending_[skill.Id] = Clock::Time() + PendingReply;
}

}  // namespace ZoMobile
