#pragma once

#include "tools/figures/looks.h"
#include "tools/figures/motions.h"

namespace ZoMobile::Tools {

// Stand-ins for the older avatar rig: today's figures, motions and weapons, on its skeleton and in its
// formats. They are made from the files of those, which have to be there.

struct AvatarSources {
    const Looks& looks;
    const std::map<std::string, Shaping>& shapes;   ///< by race
    const std::map<std::string, MotionSet>& moves;  ///< by set
};
using AvatarFiles = std::map<std::string, Bytes>;

/// Figures, and the clips of their animators.
void AddAvatarModels(const AvatarSources& sources, AvatarFiles& files);
/// The gaits and bow idles of all races.
void AddAvatarMotions(const AvatarSources& sources, AvatarFiles& files);
/// Their models, tables and sparks.
void AddAvatarWeapons(const AvatarSources& sources, AvatarFiles& files);

/// Today's joint for each of the older skeleton.
inline constexpr Joint TodaysJoints[] = {
    Hips,        Chest,         Chest2,     LeftCollar, LeftShoulder, LeftElbow, LeftWrist,  LeftHand,
    RightCollar, RightShoulder, RightElbow, RightWrist, RightHand,    Neck,      Head,       HeadTop,
    LeftHip,     LeftKnee,      LeftAnkle,  LeftToe,    RightHip,     RightKnee, RightAnkle, RightToe};
/// The other way round.
int OlderJoint(int joint);

}  // namespace ZoMobile::Tools
