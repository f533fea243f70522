#pragma once

#include <map>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>

#include "character/rig/motion_data.h"

namespace ZoMobile {

/// The motions of one family of races, or of one wing model: read once and shared by everyone who moves so.
class ZoCleanMotionSource {
public:
    /// Header and frames must fit (CheckMotion).
    ZoCleanMotionSource(MotionHeader header, ByteSpan frames);
    ZoCleanMotionSource(const ZoCleanMotionSource&) = delete;

    /// Empty for a race without motions.
    static std::string_view KeyForRace(std::uint8_t race);
    /// True when the caller need not wait; ask once a frame.
    static bool TryPrepare(std::uint8_t race, std::uint16_t classId);
    /// Null with the reason.
    static std::shared_ptr<const ZoCleanMotionSource> TryLoad(std::uint8_t race, std::uint16_t classId,
                                                              std::string& error);
    /// Null when there is none; what is wrong with a file is logged.
    static std::shared_ptr<const ZoCleanMotionSource> TryLoadWing(std::string_view file);
    static void Reset();

    /// Playable motions, by name in any case or by id; null when there is none.
    const MotionAction* Action(std::string_view name) const;
    const MotionAction* Action(int id) const;
    /// Those that are asked for in every frame.
    struct Gaits {
        const MotionAction *walk, *run, *backwards;
    };
    const Gaits& Locomotion() const { return gaits_; }
    const std::vector<MotionAction>& Actions() const { return header_.actions; }
    const std::vector<MotionJoint>& Joints() const { return header_.joints; }
    std::size_t JointCount() const { return header_.joints.size(); }

    /// Where each joint is in the model at a frame of 30 a second.
    void Sample(float clientFrame, std::span<Mat4> world) const;
    /// Only how each is turned there, which is all that a figure takes from it; gives the root's place.
    Vec3 SampleTurns(float clientFrame, std::span<Quat> turns) const;

private:
    MotionHeader header_;
    struct JointPose {
        int parent, track;  ///< -1 for none
        Quat rest;
    };
    std::vector<JointPose> poses_;
    std::vector<Vec3> roots_;  ///< of each frame
    /// Of the tracks, against the parent, as small as in the file: whole games of motions stay in memory.
    /// Frame by frame, so that one pose lies together.
    std::vector<PackedTurn> turns_;
    std::unordered_map<std::string, const MotionAction*> byName_;  ///< in small letters
    std::unordered_map<int, const MotionAction*> byId_;
    Gaits gaits_;
};

}  // namespace ZoMobile
