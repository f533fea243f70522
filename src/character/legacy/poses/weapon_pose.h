#pragma once

#include <optional>

#include "character/legacy/common.h"

namespace ZoMobile {

class ZoSourceLocomotionPose;

/// Gives an actor's animator the idle that fits its weapons and the gaits of its race, and afterwards keeps
/// its feet on the ground and its weapon up.
class ZoNativeWeaponPose final : public Component {
public:
    static constexpr int AfterAnimationOrder = Legacy::WeaponPoseStep;

    /// An actor that walks gets a ZoSourceLocomotionPose too. With race 0 its model tells.
    static void Apply(SceneObject* actor, Appearance equipment, std::uint8_t race);
    /// The own character waits with it for the end of a blow.
    void Set(Appearance equipment);
    bool UsesRelaxedIdle() const { return selectedPose_ == RelaxedIdle; }
    bool UsesBowStanceIdle() const { return selectedPose_ == "breath_Bow0"; }
    void StripNativeSampleOverlays();
    /// Clips of old name it; there is no sound to it.
    void Sound0() {}

    static int FindRace(const SceneObject& root);
    static Animator* ResolveBodyAnimator(const SceneObject* actor);
    static bool InAttackTransition(const Animator* animator);
    static Ref<AnimationClip> FindRacePoseClip(int race, const std::string& pose);
    static Ref<AnimationClip> FindMobileExportClip(const std::string& pose);
    static bool IsUnderWeaponPlug(const SceneObject& node);

    void OnFrame() override;
    void OnAfterAnimation() override;
    void OnDestroyed() override { DropOverrides(); }

private:
    static constexpr std::string_view RelaxedIdle = "breath";
    struct Clips {
        Ref<AnimationClip> idle, walk, run, backward;
    };
    void Install(int race, const std::string& pose, bool carryWalk);
    static Clips GaitsOf(int race, bool carryWalk);
    /// False, and nothing replaced, for a controller without an idle.
    bool Replace(const Clips& clips);
    void DropOverrides();
    float FootHeight() const;
    /// False when the arm cannot be.
    bool LiftRightArm(float share);

    Ref<Animator> animator_;
    Ref<Avatar> configuredAvatar_;
    Ref<AnimatorController> overrides_;  ///< its base is what the animator had before
    Ref<ZoSourceLocomotionPose> sourceLocomotion_;
    Ref<SceneObject> hips_, leftFoot_, rightFoot_, rightUpperArm_, rightHand_;

    std::vector<std::uint32_t> equipment_;
    std::string selectedPose_;
    std::uint8_t race_ = 0;
    bool hostileTarget_ = false, pendingPoseUpdate_ = false;
    bool nativeLocomotion_ = false, selectedCarryWalk_ = false;
    // As it was seen standing.
    std::optional<Quat> idleRightHand_;
    std::optional<float> idleFootHeight_;
};

}  // namespace ZoMobile
