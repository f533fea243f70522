#pragma once

#include <string>
#include <vector>

#include "engine/draw/models/clip.h"

namespace ZoMobile::Tools {

/// Joints of an animal that looks along +z; its left side has negative x. Legs have an upper and a lower part
/// and a foot.
enum BeastJoint : int {
    BeastHips,
    BeastChest,
    BeastNeck,
    BeastHead,
    BeastJaw,
    BeastTail,
    BeastTailEnd,
    BeastLegs,  ///< four times three: front left, front right, back left, back right
    BeastJointCount = BeastLegs + 12
};

struct BeastBone {
    std::string name, path;
    int parent;
    Vec3 place;
};

struct BeastClip {
    std::string name;
    std::vector<ClipTrack> tracks;
};
/// Standing, walking, running, striking and dying. Paws on the ground move exactly as fast as it does.
std::vector<BeastClip> MakeBeastClips(const std::vector<BeastBone>& bones);

}  // namespace ZoMobile::Tools
