/*
 * Plays a skill motion by putting its clip in the place of the animator's attack clips and
 * crossfading to the attack state, at a speed that makes the clip fill the wanted time.
 * FindAnimator has to succeed first, as PlayOnAnimator uses animator_ unchecked and reads the two
 * flags set there. A routine then brings the speed back to 1, unless a new motion or
 * ReleaseAnimator stops it, and OnDestroyed gives the animator its former controller back.
 */
#include <fmt/format.h>

#include <algorithm>

#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "base/text.h"
#include "catalogs/combat_skill_rules.h"
#include "effects/skills/native_animations.h"
#include "effects/skills/pose_corrections.h"
#include "effects/skills/skill_animation_player.h"
#include "engine/draw/animator/animator.h"
#include "engine/scene/scene_object.h"

// Skill motions of an actor without a ready rig: they take the place of its animator's attack clips.

namespace ZoMobile {

namespace {

using Skill = ZoSkillCatalog::Skill;
constexpr std::string_view AttackState = "Base Layer.Attack", LocomotionState = "Base Layer.Locomotion";

bool NeedsGroundStabilize(const Skill& skill) {
    return skill.PrimaryType == 3 || skill.PrimaryType == 4 || skill.Moral == 1 || skill.Moral == 2;
}

bool IsRogueAttackSkill(const Skill& skill) {
    // Takes the two digits above the last three: 107123 gives 107 and then 7, which is in the
    // list.
    const auto job = skill.Id / 1000 % 100;
    return (job == 2 || job == 7 || job == 8) && skill.Moral == ZoCombatSkillRules::OnFoe &&
           (skill.PrimaryType == 1 || skill.PrimaryType == 2);
}

bool IsAttackMotion(std::string_view name) {
    for (std::string_view start : {"attack", "skill", "Shoot", "MoveAttack", "addbow"})
        if (StartsIgnoringCase(name, start)) return true;
    return false;
}

void TriggerFallback(Animator& animator) {
    if (animator.Has("Attack", AnimatorController::Kind::Trigger)) animator.SetTrigger("Attack");
}

}  // namespace

bool ZoSkillAnimationPlayer::FindAnimator(const Skill& skill) {
    if (!animator_) animator_ = Owner().GetBelow<Animator>(Among::All);
    if (!animator_) return false;
    animator_->rootMotion = false;
    Owner().GetOrAdd<SkillPoseCorrections>().Use(*animator_);
    stabilize_ = NeedsGroundStabilize(skill);
    holdRogueStance_ = IsRogueAttackSkill(skill);
    return true;
}

bool ZoSkillAnimationPlayer::ReplaceAttackClips(const Ref<AnimationClip>& clip) {
    // Its own controller is used again while the animator runs it, as wrapping it once more would
    // stack one override on another. If a different controller has been set, a new one is made
    // over that.
    if (!overrides_ || animator_->Controller() != overrides_)
        overrides_ = MakeAsset<AnimatorController>(animator_->Controller());
    bool replaced = false;
    // Matches by the original clip's name, so a slot that an earlier skill filled is found again.
    for (auto& [original, replacement] : overrides_->Pairs())
        if (ContainsIgnoringCase(original->Name(), "attack")) {
            replacement = clip;
            replaced = true;
        }
    if (replaced) animator_->SetController(overrides_);
    return replaced;
}

float ZoSkillAnimationPlayer::PlayOnAnimator(int motion, float scale) {
    constexpr float slowest = 0.25f, fastest = 4;
    const auto* entry = ZoNative2383AnimationCatalog::TryGet(race_, motion);
    auto clip = ZoNative2383AnimationCatalog::Resolve(race_, motion);
    float duration = entry && entry->Duration() > 0 ? entry->Duration() : clip ? clip->Length() : 0;
    // The limits of 0.1 and 6 seconds apply before the scale, so a slow scale may go beyond 6. 1.2
    // s at scale 0.5 gives 2.4 s; a scale of 0.1 counts as 0.25 and gives 4.8 s.
    duration = duration > 0 ? Clamp(duration, ShortestMotion, LongestMotion) : MissingMotionSeconds;
    duration /= std::max(scale, slowest);
    if (!clip || !animator_->Controller()) {
        Log::WarnOnce(fmt::format("ZOMOBILE_SKILL_ANIMATION_MISSING: 2383 race={} animation={} ({})", race_,
                                  motion, entry ? "motion clip absent" : "ID absent"));
        if (entry && IsAttackMotion(entry->Name)) TriggerFallback(*animator_);
        return duration;
    }
    if (stabilize_) clip = SkillPoseCorrections::FlattenRootY(clip);
    if (holdRogueStance_) clip = SkillPoseCorrections::FreezeSourceRootHeading(clip);
    if (!ReplaceAttackClips(clip)) {
        TriggerFallback(*animator_);
        return duration;
    }

    auto& corrections = Owner().GetOrAdd<SkillPoseCorrections>();
    stabilize_ ? corrections.BeginStabilize(duration) : corrections.StopStabilize();
    if (holdRogueStance_) corrections.BeginRogueStance(duration);
    const bool aims = holdRogueStance_ && ContainsIgnoringCase(clip->Name(), "Bow");
    corrections.AimBowUntil(aims ? Clock::Time() + duration + 0.1f : 0);

    // The old routine must stop before the speed is set, or it would put 1 back in the middle of
    // this motion.
    speedRoutine_.Stop();
    // A clip of 1.2 s that has to last 2.4 s runs at 0.5. Outside the limits of 0.25 and 4, clip
    // and duration no longer end together.
    animator_->speed = Clamp(clip->Length() / std::max(duration, 0.01f), slowest, fastest);
    const float blend = entry ? Clamp(entry->Blend, 0.0f, 0.3f) : 0.05f;
    animator_->HasState(AttackState) ? animator_->CrossFade(AttackState, blend) : TriggerFallback(*animator_);
    speedRoutine_ = Start(ResetSpeedAfter(duration));
    return duration + blend;
}

Routine ZoSkillAnimationPlayer::ResetSpeedAfter(float duration) {
    co_await Seconds(duration);
    if (animator_) {
        animator_->speed = 1;
        animator_->rootMotion = false;
    }
    Owner().GetOrAdd<SkillPoseCorrections>().StopStabilize();
}

void ZoSkillAnimationPlayer::ReleaseAnimator(bool toLocomotion) {
    speedRoutine_.Stop();
    if (animator_) {
        animator_->speed = 1;
        if (toLocomotion) animator_->CrossFade(LocomotionState, 0.08f);
    }
    // Uses Get and not GetOrAdd, so no corrections are added merely to be stopped.
    if (auto* corrections = Owner().Get<SkillPoseCorrections>())
        corrections->StopAll();
    else
        SkillPoseCorrections::ResetWeaponFxParticles(Owner());
}

void ZoSkillAnimationPlayer::OnDestroyed() {
    if (!animator_) return;
    animator_->speed = 1;
    // Only while its own controller is in place, so one that was set by others since then stays.
    if (overrides_ && animator_->Controller() == overrides_) animator_->SetController(overrides_->Base());
}

}  // namespace ZoMobile
