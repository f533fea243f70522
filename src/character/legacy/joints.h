#pragma once

#include <array>
#include <string_view>

/// The skeleton of the older figures, in the order of their files.
namespace ZoMobile::Legacy {

enum Joint : int {
    HipsJoint = 0,
    Chest2Joint = 2,
    FirstArmJoint = 3,
    LeftShoulderJoint = 4,
    LeftElbowJoint = 5,
    LeftWristJoint = 6,
    LeftTipJoint = 7,
    RightWristJoint = 11,
    RightTipJoint = 12,
    LastArmJoint = RightTipJoint,  ///< a weapon hangs on it, so it has to stay with its wrist
    LeftHipJoint = 16,
    LeftKneeJoint = 17,
    LeftAnkleJoint = 18,
    RightHipJoint = 20,
    RightKneeJoint = 21,
    RightAnkleJoint = 22,
    JointCount = 24
};
inline constexpr std::string_view EndSite = "End_Site";
inline constexpr std::array<std::string_view, JointCount> JointNames = {
    "Hips",         "Chest",        "Chest2",      "LeftCollar",    "LeftShoulder", "LeftElbow",
    "LeftWrist",    "End_Site",     "RightCollar", "RightShoulder", "RightElbow",   "RightWrist",
    "End_Site.001", "Neck",         "Head",        "End_Site.002",  "LeftHip",      "LeftKnee",
    "LeftAnkle",    "End_Site.003", "RightHip",    "RightKnee",     "RightAnkle",   "End_Site.004"};

}  // namespace ZoMobile::Legacy
