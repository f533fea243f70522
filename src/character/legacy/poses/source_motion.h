#pragma once

#include <memory>
#include <optional>

#include "character/legacy/common.h"
#include "character/rig/motion_data.h"
#include "engine/assets/asset_store.h"

namespace ZoMobile {

/// How a race stands, walks and runs, from "ZoSourceLocomotion/" and its key, shared by all its actors. The
/// files are laid out as motion_data.h tells, in axes whose z points the other way.
class SourceMotion {
public:
    enum ActionId : int { Breath, Walk, Run, Backwards };
    /// Of all joints, against the motion's origin.
    struct Pose {
        std::vector<Quat> rotations;
        std::vector<Vec3> positions;
    };

    /// Null when it is missing or broken; then it is tried again the next time.
    static std::shared_ptr<SourceMotion> Load(std::string_view key);
    /// From the one kind of axes into the other.
    static Quat Mirror(const Quat& turn) { return Legacy::UnitTurnOf({-turn.x, -turn.y, turn.z, turn.w}); }

    const std::vector<MotionJoint>& Joints() const { return header_.joints; }
    /// The first of that id, or null.
    const MotionAction* FindAction(int id) const;
    /// Frames count 30 a second; beyond the ends it holds them.
    void SampleFrame(float frame, Pose& pose) const;
    /// One that models may have been made in, if the file has it.
    const std::optional<Pose>& DaggerBind() const { return daggerBind_; }

    /// How fast the feet of its run move over the ground; 0 until it was measured.
    float runStrideSpeed = 0;

private:
    /// Throws DataError.
    SourceMotion(const JsonValue& json, Ref<DataAsset> frames);
    void Check() const;
    Vec3 Root(std::size_t sample) const;
    Quat PackedQuaternion(std::size_t track, std::size_t sample) const;

    MotionHeader header_;
    Ref<DataAsset> frames_;
    std::vector<int> rotationSlot_;  ///< the track of each joint, or -1
    std::optional<Pose> daggerBind_;
};

}  // namespace ZoMobile
