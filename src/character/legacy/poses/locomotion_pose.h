#pragma once

#include "character/legacy/poses/foot_lock.h"
#include "character/worn/clan/cape_cloth.h"

namespace ZoMobile {

/// Lays a race's own way of standing, walking and running over what an actor's animator has posed, and lets
/// it sit. Without somebody who tells it of movement, it stands.
class ZoSourceLocomotionPose final : public Component, public CapeMovementSource {
public:
    static constexpr int AfterAnimationOrder = Legacy::LocomotionStep;

    bool stabilizeStanceFoot = false;
    template <class Visitor>
    void Fields(Visitor& field) {
        field("stabilizeStanceFoot", stabilizeStanceFoot);
    }

    /// Binds the race's motion to the bones as they stand now: as the model was made. True when that worked.
    bool Configure(std::uint8_t race, Animator* sourceAnimator);
    void SetEquipment(Appearance equipment);
    void SetMovement(float metresPerSecond, bool movingBackwards, bool isMoving, float speedMultiplier);
    void SetSitting(bool value);

    bool IsConfigured() const { return configured_; }
    /// Whether it has posed the bones in this frame.
    bool IsApplying() const { return applying_; }
    bool IsSitting() const { return sitting_; }
    /// 0 still, 1 walking, 2 running, 3 backwards.
    int CapeMovementState() const { return moving_ && !sitting_ ? GaitAction() : 0; }
    std::optional<CapeMovement> CapeMovementNow() const override {
        return Enabled() && configured_ ? std::optional(CapeMovement(CapeMovementState())) : std::nullopt;
    }

    void OnAfterAnimation() override;

private:
    /// Turns and places count in the actor's space.
    struct Joint {
        Quat bindRotation{1, 0, 0, 0};
        Vec3 bindPosition{0};
        Quat animated{1, 0, 0, 0};                    ///< by the animator, in this frame
        Quat last{1, 0, 0, 0}, switched{1, 0, 0, 0};  ///< what was wanted last, and where a fade began
        Quat carry{1, 0, 0, 0};                       ///< against its parent, standing with something in hand
    };
    struct Writing {
        float fade = 1;
        bool active = true;  ///< else the last pose is held
        bool leavesArms = false;
    };
    /// Tells how many of the joints that count were found, of how many.
    std::pair<int, int> BindBones();
    void SelectSourceBindPose();
    float BindPositionError(const SourceMotion::Pose& candidate) const;

    int GaitAction() const;
    bool Carries() const { return rightItem_ || leftItem_; }
    void BeginFade();
    float FadeShare(float seconds) const;
    /// Tells which frame that was.
    float Sample(const MotionAction& action);
    void ApplyLocomotion();
    void ApplySittingPose();
    void Write(const Writing& how);
    void CaptureCarry();
    void ApplyWristCarry();

    std::shared_ptr<SourceMotion> motion_;
    Ref<Animator> animator_;
    std::vector<Ref<SceneObject>> bones_;  ///< by joint, as the next
    std::vector<Joint> joints_;
    SourceMotion::Pose sourceBind_, frame_;
    Vec3 lastHips_{0}, switchedHips_{0};
    StanceFootLock footLock_;

    std::uint32_t rightItem_ = 0, leftItem_ = 0;
    std::uint8_t race_ = 0;
    bool configured_ = false, applying_ = false, hasPose_ = false, hasCarryPose_ = false;
    bool moving_ = false, backwards_ = false, sitting_ = false;
    bool fades_ = false;  ///< there is a pose to fade from
    int actionId_ = 0;
    float speedMultiplier_ = 1, clockSeconds_ = 0, transitionAt_ = 0;
    float weight_ = 0;  ///< how far it replaces the animator's pose
    float sitBlend_ = 0;
};

}  // namespace ZoMobile
