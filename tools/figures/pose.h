#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "character/rig/motion_data.h"
#include "tools/figures/bones.h"

namespace ZoMobile::Tools {

// How a hand describes a pose. Angles are in degrees, lengths in metres of the reference figure.

enum Channel : int {
    HipsPlace,  ///< away from standing
    Pelvis,     ///< lean forward, turn right, lean left; so are the next four
    Waist,
    Breast,
    NeckTurn,
    HeadTurn,
    LeftCollarLift,  ///< up, forward
    RightCollarLift,
    LeftArm,  ///< of the hanging arm: forward, outwards, twisted inwards
    RightArm,
    LeftForearm,  ///< bent, twisted inwards
    RightForearm,
    LeftFist,  ///< bent inwards, the thumb's side up, twisted
    RightFist,
    LeftFoot,  ///< away from where it stands: aside, up, forward
    RightFoot,
    LeftSole,  ///< heel up, toes outwards, outer edge up
    RightSole,
    BothHands,  ///< the left hand holds the right one's weapon: so far up along it, how surely
    ChannelCount
};
/// As the sources write them.
extern const std::array<std::string, ChannelCount> ChannelNames;
/// Throws ArgumentError for an unknown name.
Channel ChannelNamed(const std::string& name);

struct Pose {
    std::array<Vec3, ChannelCount> channels{};
    Vec3& operator[](Channel channel) { return channels[std::size_t(channel)]; }
    const Vec3& operator[](Channel channel) const { return channels[std::size_t(channel)]; }
};

/// Puts a race's skeleton into poses: arms by their angles, legs by where the feet stand.
class Poser {
public:
    explicit Poser(std::vector<Bone> bones);
    MotionFrame Frame(const Pose& pose) const;
    /// How long its legs are against the reference figure's; poses grow with them.
    float Size() const { return size_; }
    /// The joints that turn, in the order of the frames' turns.
    static const std::vector<int>& TurningJoints();

private:
    struct Limb {
        Quat upper, lower;
    };
    /// Two bones that reach a place with their middle towards `bend`; in the space in which places are given.
    Limb Reach(Vec3 start, Vec3 end, int first, Vec3 bend) const;
    Vec3 Offset(int joint) const;

    std::vector<Bone> bones_;
    float size_ = 1;
};

}  // namespace ZoMobile::Tools
