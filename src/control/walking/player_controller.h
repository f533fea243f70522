#pragma once

#include "actors/local_player.h"
#include "base/event.h"
#include "control/walking/follow.h"
#include "control/walking/movement_diary.h"

namespace ZoMobile {

inline namespace Engine {
class CharacterController;
}
class CharacterStats;
class ThirdPersonCameraRig;
class VirtualJoystick;
inline namespace Engine {
class Animator;
}
class ZoCleanCharacterRig;

/// Walks the own character over the ground: by the stick or the keys, as the camera looks, or after somebody
/// whom an attack or the automatic hunt names. The server learns of it elsewhere.
class PlayerController final : public LocalPlayer {
public:
    static constexpr float RunSpeed = 4.5f, BackwardSpeed = 1.5f;

    /// Walks up to the target, for the automatic hunt or for an attack; the user's own steps come first.
    void FollowGenieTarget(Ref<SceneObject> target, float stopDistance);
    void FollowAttackTarget(Ref<SceneObject> target, float stopDistance);
    void StopAttackMovement();
    void StopGenieMovement() override;
    bool FollowActive() const { return bool(follow_.target); }
    bool AttackFollowActive() const { return FollowActive() && follow_.forAttack; }
    /// There is no way to the target.
    bool GenieMovementBlocked() const { return follow_.blocked; }
    /// The user moves it by hand, or did so half a second ago.
    bool ManualMovementActive() const;

    /// In percent; a new one takes the place of the old one.
    void ApplyMovementSpeedBuff(std::uint32_t skillId, int percent, float seconds);
    void ExtendMovementSpeedBuff(std::uint32_t skillId, float seconds);
    /// 0 ends any.
    void ClearMovementSpeedBuff(std::uint32_t skillId);

    /// It was asked to walk in this frame.
    bool HasMovementInput() const { return wantsToMove_; }
    bool IsMoving() const override { return wantsToMove_; }
    void FaceImmediately(float yaw) override;
    void PlaceAt(Vec3 position) override;

    /// The user begins to move it by hand: attacks end.
    Event<> OnManualMovement;
    /// It really walks, each frame: casts end.
    Event<> OnWalking;

    void OnCreated() override;
    void OnFrame() override;

private:
    struct Wish {
        Vec3 direction{0};
        bool moves = false, backwards = false;
        float farthest = 1e9f;  ///< metres that it may go
    };
    Vec2 ReadInput() const;
    Wish Decide(Vec2 input);
    Wish Manual(Vec2 input);
    float SpeedFor(const Wish& wish) const;
    bool BodyBlocks(Vec3 step) const;
    void Walk(const Wish& wish, Vec2 input);
    bool FindGround(Vec3 at, float& height) const;
    void StayOnGround();
    void Turn(const Wish& wish);
    void Rest();
    void SetLegacyMovementSpeed(float speed, bool immediate);

    Ref<CharacterController> body_;
    Ref<CharacterStats> stats_;
    Ref<ZoCleanCharacterRig> rig_;
    Ref<Animator> animator_;  ///< of a player object that came with a scene
    Ref<VirtualJoystick> joystick_;
    Ref<ThirdPersonCameraRig> camera_;

    Follow follow_;
    bool wantsToMove_ = false, wasManual_ = false;
    float manualUntil_ = -1;
    float falling_ = 0;  ///< metres a second, upwards
    Vec3 lastGround_{0};
    bool knowsGround_ = false;

    struct SpeedBuff {
        std::uint32_t skill = 0;
        float factor = 1, until = 0;
    };
    SpeedBuff buff_;
    MovementDiary diary_;
};

}  // namespace ZoMobile
