#pragma once

#include <cstdint>
#include <functional>
#include <map>

#include "catalogs/skill_catalog.h"
#include "engine/draw/animator/animator.h"
#include "engine/scene/component.h"

namespace ZoMobile {

class ZoCleanCharacterRig;

/// Moves a player's body as its skills ask for: the cast, the release, the blow. It is told each step of a
/// skill, by the server or ahead of it.
class ZoSkillAnimationPlayer final : public Component {
public:
    /// On an actor that lives. `predicted` steps are the client's own, before the server tells them too.
    static void Play(SceneObject* actor, std::uint32_t skillId, std::uint8_t stage, std::uint8_t actorRace,
                     bool predicted);

    bool IsSkillMotionPlaying() const;
    /// The actor starts to walk. Blows that are struck while walking go on.
    void StopForMovement();
    void CancelForDeath();

    /// -1 before the first one.
    int CurrentAnimationId() const { return currentId_; }
    float CurrentAnimationStartedAt() const { return currentStart_; }
    ZoCleanCharacterRig* Rig() const;

    /// Whether the own character draws its bow as slowly as the skill table says.
    static inline std::function<bool()> LocalSlowBowCast;

    void OnDestroyed() override;

private:
    using Skill = ZoSkillCatalog::Skill;
    static constexpr float ShortestMotion = 0.1f, LongestMotion = 6, MissingMotionSeconds = 0.35f;

    void PlaySkill(const Skill& skill, std::uint8_t stage, bool predicted);
    bool IsEcho(const Skill& skill, std::uint8_t stage, bool predicted);
    void PlayCast(const Skill& skill, bool predicted);
    bool TryBowDraw(const Skill& skill, int motion, bool predicted);
    void PlayRelease(const Skill& skill);
    void PlayEffect(const Skill& skill);
    bool CastLately(const Skill& skill) const;
    /// Held on its last frame if asked; `scale` says how fast.
    void PlayMotion(int motion, bool hold = false, float scale = 1);
    float PlayOnRig(ZoCleanCharacterRig& rig, int motion, bool hold, float scale);
    /// Nobody stands in the pose of a cast for good whose end is never told.
    Routine EndHold(float patience);
    void Cut();
    void StopRig();

    // Without a ready rig; see skill_animator.cpp.
    /// Makes ready for a step of that skill; false without an animator.
    bool FindAnimator(const Skill& skill);
    float PlayOnAnimator(int motion, float scale);
    bool ReplaceAttackClips(const Ref<AnimationClip>& clip);
    Routine ResetSpeedAfter(float duration);
    void ReleaseAnimator(bool toLocomotion);

    float DrawPlaybackScale(const Skill& skill, int motion, bool predicted) const;
    float CastSeconds(const Skill& skill, bool predicted) const;
    /// Of the hand at that place of an appearance.
    int WeaponKind(std::size_t hand) const;
    bool IsCrossbowSkill(const Skill& skill) const;
    int BlowMotion(const Skill& skill) const;

    std::uint8_t race_ = 0;
    std::uint32_t lastSkill_ = 0, lastRelease_ = 0, lastCast_ = 0;
    std::uint8_t lastStage_ = 0;
    float lastStepAt_ = 0, lastReleaseAt_ = 0, lastCastAt_ = 0;
    std::map<std::uint64_t, float>
        predicted_;  ///< steps that the server will tell too, and when they were played

    int currentId_ = -1;
    float currentStart_ = 0, motionUntil_ = 0;
    int bowShot_ = 0;  ///< the shot that waits for its release
    bool bowReleaseInside_ = false;

    Ref<Animator> animator_;
    Ref<AnimatorController> overrides_;
    RoutineRunner::Handle speedRoutine_;
    bool stabilize_ = false, holdRogueStance_ = false;  ///< in the step at hand
};

}  // namespace ZoMobile
