#pragma once

#include <memory>

#include "character/legacy/common.h"

namespace ZoMobile {

/// Lets an archer who stands ready hold the bow as its race does, with the left shoulder clear of it.
class ZoBowNativeIdlePose final : public Component {
public:
    static constexpr int AfterAnimationOrder = Legacy::BowIdleStep;

    /// From "ZoBowNativeIdle/native_" and the race.
    struct Motion {
        int FrameCount = 0;
        float FramesPerSecond = 0;
        Quat SocketRotation{1, 0, 0, 0};
        std::vector<Quat> Rotations;  ///< of each joint against its parent, frame by frame
    };
    /// Null when it is missing or broken.
    static std::shared_ptr<const Motion> Load(int race);

    /// Binds an actor with a bow in its left hand, and clears any other.
    static void Configure(SceneObject* actor, Appearance equipment, std::uint8_t race);
    /// With race 0 the model tells.
    void Bind(std::uint8_t race);
    void Clear();
    static int FindRace(const SceneObject& actor);
    static Animator* ResolveBodyAnimator(const SceneObject& actor);

    void OnAfterAnimation() override;
    void OnDestroyed() override { Restore(); }

private:
    bool HasSocket() const;
    void ResolveBowSocket();
    void RestoreSocket();
    void ApplyShoulderClearance();
    void RestoreShoulderClearance();
    void Restore();
    bool StandsReady() const;

    std::shared_ptr<const Motion> motion_;  ///< while a bow is bound
    int race_ = 0;
    Ref<Animator> body_;
    std::array<Ref<SceneObject>, Legacy::JointCount> joints_;
    Ref<SceneObject> socket_;
    Quat socketBefore_{1, 0, 0, 0};
    Ref<SceneObject> shoulder_;  ///< while it is moved
    Vec3 shoulderOffset_{0}, shoulderMovedTo_{0};
    float frameClock_ = 0, blendWeight_ = 0;
};

}  // namespace ZoMobile
