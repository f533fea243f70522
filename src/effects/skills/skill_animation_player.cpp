/*
 * Turns the steps of a skill into body motions on an actor. Play finds or adds the actor's player,
 * and PlaySkill drops echoes and repeats before it passes the step to PlayCast, PlayRelease or
 * PlayEffect. These choose a motion by skill and weapon, and PlayMotion runs it on the rig, or on
 * an animator when no rig is ready. The steps are linked by what earlier ones noted: the time of
 * the cast, the time of the release, and the shot that a bow draw still owes. Timers tell later
 * steps whether that still counts.
 */
#include "effects/skills/skill_animation_player.h"

#include <fmt/format.h>

#include <algorithm>
#include <set>

#include "actors/targets.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/measuring/skill_trace.h"
#include "base/numbers.h"
#include "base/text.h"
#include "catalogs/appearance_hands.h"
#include "catalogs/combat_skill_rules.h"
#include "catalogs/items/weapon_types.h"
#include "character/rig/character_rig.h"
#include "character/worn/weapon_mount.h"
#include "effects/skills/native_animations.h"
#include "engine/scene/scene_object.h"
#include "session/self/magic_process.h"

namespace ZoMobile {

namespace {

using Skill = ZoSkillCatalog::Skill;
namespace Rules = ZoCombatSkillRules;

// Motions with a meaning of their own; each shot follows its draw.
constexpr int BowDraw = 26, CrossbowDraw = 28, CrossbowShot = 29, MeleeStrike = 128;
using namespace AppearanceHands;

bool IsBlow(const Skill& skill) { return Rules::HasType(skill, 1); }
bool IsShot(const Skill& skill) { return Rules::HasType(skill, 2); }

/// A plain blow has a motion for it, whatever the table's cast motion is.
int Playable(const Skill& skill, int motion) {
    // Shots, spells and skills that are not aimed at a foe keep their motion. A plain blow takes
    // its first combo motion; without one, the bow draw 26 is replaced by the strike 128.
    if (skill.PrimaryType != 1 || skill.ProjectileFx != 0 || skill.Moral != Rules::OnFoe) return motion;
    if (!skill.ComboAnimations.empty()) return skill.ComboAnimations[0];
    return motion == BowDraw ? MeleeStrike : motion;
}

/// Seconds after which its end is not expected any more.
float LongestCast(const Skill& skill) { return float(skill.CastTime) / 10 + 2; }

/// Some races lack a motion and have another one for it.
int Available(std::uint8_t race, int motion) {
    if (race == 1 && motion == 24) return 18;
    if ((race == 12 || race == 13) && motion == 136) return MeleeStrike;
    return motion;
}

/// Each motion that a race lacks is told once.
void ReportMissing(std::uint8_t race, int motion, const std::string& line) {
    static std::set<std::pair<int, int>> reported;
    if (reported.emplace(race, motion).second) Log::Warn("{}", line);
}

}  // namespace

void ZoSkillAnimationPlayer::Play(SceneObject* actor, std::uint32_t skillId, std::uint8_t stage,
                                  std::uint8_t actorRace, bool predicted) {
    const auto traced = ZoSkillPerformanceTrace::Visual(skillId, actor, nullptr, stage,
                                                        TraceOperation::Animation, TraceOrigin::Local);
    const Skill* skill = actor ? ZoSkillCatalog::TryGet(skillId) : nullptr;
    if (!skill || ZoSkillCatalog::IsRecoveryPotion(*skill) || !IsAlive(*actor)) return;
    // The player is added at an actor's first skill and holds its state from then on, so each
    // actor has its own echoes and timers.
    auto& player = actor->GetOrAdd<ZoSkillAnimationPlayer>();
    player.race_ = actorRace;
    player.PlaySkill(*skill, stage, predicted);
}

ZoCleanCharacterRig* ZoSkillAnimationPlayer::Rig() const { return Owner().Get<ZoCleanCharacterRig>(); }

// ---- Steps

/// The server's word for a step that was played ahead of it.
bool ZoSkillAnimationPlayer::IsEcho(const Skill& skill, std::uint8_t stage, bool predicted) {
    constexpr std::size_t mostPredicted = 32;
    constexpr float longestWait = 2;
    // A stage is below 256, so skill and stage never mix: skill 10 at stage 2 gives 2562.
    const std::uint64_t key = std::uint64_t{skill.Id} * 256 + stage;
    if (predicted) {
        // Keeps predictions that were never answered from piling up. A step whose prediction is
        // lost here is treated as new.
        if (predicted_.size() > mostPredicted) predicted_.clear();
        predicted_[key] = Clock::Time();
        return false;
    }
    auto known = predicted_.find(key);
    if (known == predicted_.end()) return false;
    const float since = Clock::Time() - known->second;
    // One prediction answers for one step only. If it is 2 seconds old or more it is used up all
    // the same, and the server's step plays.
    predicted_.erase(known);
    return since < longestWait;
}

void ZoSkillAnimationPlayer::PlaySkill(const Skill& skill, std::uint8_t stage, bool predicted) {
    // Must come first, as it also notes predicted steps, even those that play nothing below.
    if (IsEcho(skill, stage, predicted)) return;
    if (stage == SkillStep::Failure) {
        // A late failure of an earlier skill must not cut the motion of a newer one.
        if (lastSkill_ == skill.Id) Cut();
        return;
    }
    constexpr float repeated = 0.35f;
    if (stage < SkillStep::Cast || stage > SkillStep::Effect || skill.CastAnimation < 0) return;
    // The same step of the same skill within 0.35 seconds is taken for a repeat. A different step
    // in between lifts this.
    if (lastSkill_ == skill.Id && lastStage_ == stage && Clock::Time() - lastStepAt_ < repeated) return;
    lastSkill_ = skill.Id;
    lastStage_ = stage;
    lastStepAt_ = Clock::Time();
    // The animator is only looked for when no rig is ready; with neither, the step ends here.
    if (const auto* rig = Rig(); !(rig && rig->IsReady()) && !FindAnimator(skill)) return;
    if (stage == SkillStep::Cast) {
        PlayCast(skill, predicted);
        // Has to follow PlayCast, since EndHold notes the start of the motion it is to watch. Cast
        // times are in tenths of a second, so 25 gives a patience of 4.5 seconds.
        if (skill.CastTime > 0) Start(EndHold(LongestCast(skill)));
    }
    if (stage == SkillStep::Flight) PlayRelease(skill);
    if (stage == SkillStep::Effect) PlayEffect(skill);
}

void ZoSkillAnimationPlayer::PlayCast(const Skill& skill, bool predicted) {
    // An instant blow gets its motion from a later step; playing one here too would show it twice.
    if (skill.CastTime < 1 && IsBlow(skill)) return;
    lastCastAt_ = Clock::Time();
    lastCast_ = skill.Id;
    const int motion = IsCrossbowSkill(skill) ? CrossbowDraw : Playable(skill, skill.CastAnimation);
    if (motion >= 1 && TryBowDraw(skill, motion, predicted)) return;
    // Forgets the shot of an earlier draw, which the next release would otherwise play.
    bowShot_ = 0;
    bowReleaseInside_ = false;
    if (motion >= 1) PlayMotion(motion, skill.CastTime > 0, DrawPlaybackScale(skill, motion, predicted));
}

/// Drawing takes as long as the cast, so that the arrow leaves when it ends.
bool ZoSkillAnimationPlayer::TryBowDraw(const Skill& skill, int motion, bool predicted) {
    // Only for shots with a cast time and no release motion of their own, as the shot is taken
    // from the draw.
    if (skill.CastTime < 1 || !IsShot(skill) || skill.ReleaseAnimation > 0 ||
        (motion != CrossbowDraw && motion != BowDraw))
        return false;
    // The shot has the number after its draw: 27 for 26, and 29 for 28.
    const int shot = motion + 1;
    auto release = ZoNative2383AnimationCatalog::TryGetShotRelease(race_, motion, shot);
    if (!release) return false;
    bowReleaseInside_ = release->insideDraw;
    // When the draw already contains the shot nothing is owed, and PlayRelease lets it run on.
    // Otherwise the draw is held and PlayRelease plays the shot.
    bowShot_ = bowReleaseInside_ ? 0 : shot;
    // The speed puts the release at the end of the cast: a release after 1.5 seconds in a cast of
    // 1 second plays 1.5 times as fast, within 0.5 and 4.
    if (bowReleaseInside_)
        PlayMotion(motion, false, Clamp(release->seconds / CastSeconds(skill, predicted), 0.5f, 4.0f));
    else
        PlayMotion(motion, true, DrawPlaybackScale(skill, motion, predicted));
    return true;
}

void ZoSkillAnimationPlayer::PlayRelease(const Skill& skill) {
    lastReleaseAt_ = Clock::Time();
    lastRelease_ = skill.Id;
    if (CastLately(skill) && IsShot(skill) && skill.ReleaseAnimation < 1) {
        // Both notes are taken and cleared at once, so a second release cannot loose the same
        // arrow again. If neither is set, the pose still held is ended.
        const int shot = std::exchange(bowShot_, 0);
        const bool inside = std::exchange(bowReleaseInside_, false);
        if (shot > 0)
            PlayMotion(shot);
        else if (!inside)
            StopRig();
        return;
    }
    int motion = IsCrossbowSkill(skill) ? CrossbowShot : skill.ReleaseAnimation;
    if (motion <= 0) {
        // After a cast without a release motion, the held pose just ends. An instant skill plays
        // its cast motion now instead.
        if (skill.CastTime > 0) return StopRig();
        motion = Playable(skill, skill.CastAnimation);
    }
    if (motion >= 1) PlayMotion(motion);
}

void ZoSkillAnimationPlayer::PlayEffect(const Skill& skill) {
    constexpr float flight = 2;
    // The flight step has already shown the motion. When the projectile lands within 2 seconds of
    // it, the actor does not move again.
    if (skill.ProjectileFx > 0 && lastRelease_ == skill.Id && Clock::Time() - lastReleaseAt_ < flight) return;
    if (CastLately(skill) && skill.ReleaseAnimation <= 0) {
        StopRig();
        // Ends the time of the motion too, or IsSkillMotionPlaying could go on saying yes after
        // the pose has stopped.
        motionUntil_ = Clock::Time();
        return;
    }
    if (skill.CastTime <= 0 && !IsBlow(skill) && !IsShot(skill)) return;
    int motion = IsBlow(skill) ? BlowMotion(skill) : 0;
    // A blow without combo motions falls back to its release motion, then to its cast motion.
    if (motion < 1)
        motion = Playable(skill, skill.ReleaseAnimation > 0 ? skill.ReleaseAnimation : skill.CastAnimation);
    if (motion >= 1) PlayMotion(motion);
}

/// This step ends a cast that was seen here.
bool ZoSkillAnimationPlayer::CastLately(const Skill& skill) const {
    // The window is as long as EndHold's patience, so an old cast of the same skill is not taken
    // for this one.
    return skill.CastTime > 0 && lastCast_ == skill.Id && Clock::Time() - lastCastAt_ < LongestCast(skill);
}

// ---- What the weapon decides

int ZoSkillAnimationPlayer::WeaponKind(std::size_t hand) const {
    // An actor without a mount, or without an entry for that hand, counts as unarmed.
    const auto* mount = Owner().Get<ZoCleanWeaponMount>();
    return mount && hand < mount->EquippedItemIds().size()
               ? ZoWeaponTypeCatalog::KindOf(mount->EquippedItemIds()[hand])
               : int(NoWeapon);
}

bool ZoSkillAnimationPlayer::IsCrossbowSkill(const Skill& skill) const {
    return IsShot(skill) && (WeaponKind(RightHand) == CrossbowKind || WeaponKind(LeftHand) == CrossbowKind);
}

/// The first motion is for one hand, the second for both.
int ZoSkillAnimationPlayer::BlowMotion(const Skill& skill) const {
    constexpr int whirl = 117;
    if (skill.Id == 108575 || skill.Id == 208575) return whirl;
    const auto& motions = skill.ComboAnimations;
    if (motions.empty()) return 0;
    const int kind = WeaponKind(RightHand);
    // A weapon for two hands takes the second motion only if there is one above 0; else the first
    // serves for it too.
    const bool bothHands =
        kind == TwoHandSwordKind || kind == TwoHandAxeKind || kind == TwoHandClubKind || kind == PolearmKind;
    return bothHands && motions.size() > 1 && motions[1] > 0 ? motions[1] : motions[0];
}

/// Never so short that a motion could not follow.
float ZoSkillAnimationPlayer::CastSeconds(const Skill& skill, bool predicted) const {
    const bool slow = predicted && LocalSlowBowCast && LocalSlowBowCast();
    // The lower limit also keeps the divisions by this value away from zero.
    return std::max(Rules::CastSeconds(skill, slow), 0.2f);
}

float ZoSkillAnimationPlayer::DrawPlaybackScale(const Skill& skill, int motion, bool predicted) const {
    if (skill.CastTime < 1 || !IsShot(skill)) return 1;
    // Must ask for the same replacement that PlayMotion will play, or the speed would be worked
    // out from another motion's length.
    const auto* entry = ZoNative2383AnimationCatalog::TryGet(race_, Available(race_, motion));
    if (!entry || entry->Duration() <= 0) return 1;
    // A draw of 2 seconds in a cast of 1 second plays at double speed. In a cast of 0.4 seconds it
    // would need 5, and is held at 4 for bow skills and 3 for others.
    return Clamp(entry->Duration() / CastSeconds(skill, predicted), 0.5f,
                 Rules::IsBowSkill(skill) ? 4.0f : 3.0f);
}

// ---- Playing

void ZoSkillAnimationPlayer::PlayMotion(int motion, bool hold, float scale) {
    const int action = Available(race_, motion);
    currentId_ = action;
    // EndHold compares this time to see whether its motion has been replaced, so every new motion
    // must set it.
    currentStart_ = Clock::Time();
    auto* rig = Rig();
    const float duration =
        rig && rig->IsReady() ? PlayOnRig(*rig, action, hold, scale) : PlayOnAnimator(action, scale);
    motionUntil_ = Clock::Time() + duration;
}

float ZoSkillAnimationPlayer::PlayOnRig(ZoCleanCharacterRig& rig, int motion, bool hold, float scale) {
    if (rig.TryPlayActionId(motion, false, hold, scale))
        return Clamp(rig.CurrentActionDuration(), ShortestMotion, LongestMotion);
    ReportMissing(race_, motion,
                  fmt::format("CLEAN_SKILL_ANIMATION_MISSING: id={} actor={}", motion, Owner().Name()));
    // A missing motion still takes some time, so that the actor counts as busy for a moment.
    return MissingMotionSeconds;
}

bool ZoSkillAnimationPlayer::IsSkillMotionPlaying() const {
    const auto* rig = Rig();
    return Clock::Time() < motionUntil_ || (rig && rig->IsOneShotPlaying());
}

Routine ZoSkillAnimationPlayer::EndHold(float patience) {
    const float start = currentStart_;
    // A copy of the name, because the rig may play something else by the time the wait is over.
    const std::string pose(Rig() ? Rig()->CurrentActionName() : "");
    co_await Seconds(patience);
    const auto* rig = Rig();
    // Cuts only a motion that began at the same time and still has the same name. Whatever
    // followed in the meantime is left alone.
    if (currentStart_ == start && rig && rig->IsOneShotPlaying() && rig->CurrentActionName() == pose) Cut();
}

void ZoSkillAnimationPlayer::StopRig() {
    if (auto* rig = Rig()) rig->StopAction();
}

void ZoSkillAnimationPlayer::Cut() {
    ReleaseAnimator(true);
    StopRig();
    motionUntil_ = 0;
}

void ZoSkillAnimationPlayer::StopForMovement() {
    const auto* rig = Rig();
    // The dead are passed over, so moving a body does not break off its fall. A rig that can
    // strike while walking keeps its motion.
    if (IsAlive(Owner()) && IsSkillMotionPlaying() && !(rig && rig->StrikesWalking())) Cut();
}

void ZoSkillAnimationPlayer::CancelForDeath() {
    // How the body falls is the business of others.
    ReleaseAnimator(false);
    motionUntil_ = 0;
    // Predictions from before the death must not swallow the server's steps after it.
    predicted_.clear();
    currentId_ = -1;
}

}  // namespace ZoMobile
