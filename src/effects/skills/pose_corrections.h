#pragma once

#include <array>
#include <optional>

#include "engine/draw/models/clip.h"
#include "engine/scene/component.h"

namespace ZoMobile {

inline namespace Engine {
class Animator;
}

/// Corrects the pose of an actor whose skill motions play on an animator: spells neither sink nor lift the
/// body, rogues keep their stance, and bows point at the target.
class SkillPoseCorrections final : public Component {
public:
    static constexpr int AfterAnimationOrder = PoseOrder + 10;

    /// What an actor has selected, or null.
    static inline SceneObject* (*TargetOf)(const SceneObject& actor) = nullptr;

    void Use(Animator& animator);
    /// Holds the hips at their rest height; a later one may extend that, but not shorten it.
    void BeginStabilize(float duration);
    void StopStabilize();
    /// Holds hips and legs as they were before the first attack of a chain.
    void BeginRogueStance(float duration);
    /// Counts only while the stance is held.
    void AimBowUntil(float time) { bowAimUntil_ = time; }
    void StopAll();

    /// A copy, shared by all, whose root neither rises nor sinks.
    static Ref<AnimationClip> FlattenRootY(const Ref<AnimationClip>& clip);
    /// The same, whose root is turned as "UI/ZO/attack_root_pose" says; the clip itself without a row there.
    static Ref<AnimationClip> FreezeSourceRootHeading(const Ref<AnimationClip>& clip);
    /// So that the trails of weapons do not streak across a change of pose.
    static void ResetWeaponFxParticles(const SceneObject& actor);

    void OnAfterAnimation() override;

private:
    struct Rest {
        float hips = 0;   ///< above the actor
        float model = 0;  ///< local height of the animator's object
    };
    struct StanceBone {
        Ref<SceneObject> bone;
        Quat rotation{1, 0, 0, 0};
    };
    bool IsInAttackPose() const;
    Rest Heights() const;
    void CaptureRestPose();
    void HoldHeights();
    void UpdateRogueStance();
    void CorrectBowAim();

    Ref<Animator> animator_;
    Ref<SceneObject> hips_;
    std::optional<Rest> rest_;
    bool stabilizes_ = false;
    float stabilizeUntil_ = 0, rogueStanceUntil_ = 0, bowAimUntil_ = 0;
    std::optional<std::array<StanceBone, 7>> stance_;  ///< the hips first
    Vec3 stanceHips_{0};
    Ref<SceneObject> leftArm_, rightArm_, leftHand_;
};

}  // namespace ZoMobile
