#pragma once

#include "character/legacy/poses/source_motion.h"

namespace ZoMobile {

/// Keeps the foot that a walk or run has on the ground from sliding, by turning its hip and knee.
class StanceFootLock {
public:
    /// Finds how low the ankles get, and once for each motion how fast its run is.
    void MeasureContactFloors(SourceMotion& motion, const std::string& actor, int race);
    /// After the bones, one for each joint, were posed as `pose`: that frame of the action.
    void Apply(const SceneObject& actor, std::span<const Ref<SceneObject>> bones, const SourceMotion& motion,
               const MotionAction& action, float frame, const SourceMotion::Pose& pose);
    void Release();

    /// Brings the ankle as near to the target as the leg reaches; it stays turned as it is.
    static void AlignTwoBoneLeg(SceneObject& hip, SceneObject& knee, SceneObject& ankle, Vec3 target);

private:
    static constexpr int NoFoot = -1;
    void MeasureRunStride(SourceMotion& motion, const MotionAction& run, const std::string& actor, int race);
    int StanceFoot(const SourceMotion& motion, const MotionAction& action, float frame,
                   const SourceMotion::Pose& pose);

    std::array<std::array<float, 2>, 3> contactFloor_{};  ///< by action, left and right
    SourceMotion::Pose previous_;
    int plantedFoot_ = NoFoot;
    Vec3 plantedAnkle_{0}, plantedActor_{0};
    float plantWeight_ = 0;
};

}  // namespace ZoMobile
