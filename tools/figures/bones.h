#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/draw/mesh.h"
#include "engine/scene/fields.h"

namespace ZoMobile::Tools {

// The skeleton that all figures share. The reference figure is 1.8 m tall, looks along +z, and holds its arms
// half raised; every bone lies along the world's axes then. Its left side has negative x.

enum Joint : int {
    Hips,
    Chest,
    Chest2,
    LeftCollar,
    LeftShoulder,
    LeftElbow,
    LeftWrist,
    LeftHand,
    RightCollar,
    RightShoulder,
    RightElbow,
    RightWrist,
    RightHand,
    Neck,
    Head,
    LeftHip,
    LeftKnee,
    LeftAnkle,
    LeftToe,
    RightHip,
    RightKnee,
    RightAnkle,
    RightToe,
    RightGrip,
    HeadTop,
    JointCount
};

struct Bone {
    std::string name;
    int parent;
    Vec3 place;
    Quat turn{1, 0, 0, 0};  ///< of the grips: up along a blade, x towards its edge
};
const std::vector<Bone>& ReferenceBones();

/// From the shoulder towards the hand; for the right side.
const Vec3 ArmDirection = glm::vec3(0.70710678f, -0.70710678f, 0);

/// How the skin of the reference figure follows its joints. So far from the middle, both legs move it.
SkinWeights WeightsAt(Vec3 place, float legsApart = 0.03f);
SkinWeights FollowingOnly(Joint joint);
/// 1 on the arms, 0 on the body.
float ArmShare(Vec3 place);

/// How a race differs from the reference figure. Factors go by the joint at the upper end of a bone, without
/// "Left" and "Right": along it, across to the side, and from front to back.
struct Proportions {
    struct Bump {
        Vec3 at{0};
        float size = 0.1f;
        Vec3 push{0};

        template <class Visitor>
        void Fields(Visitor& field) {
            field("at", at);
            field("size", size);
            field("push", push);
        }
    };
    float height = 1;
    std::map<std::string, Vec3> bones;
    std::vector<Bump> bumps;  ///< on both sides

    template <class Visitor>
    void Fields(Visitor& field) {
        field("height", height);
        field("bones", bones);
        field("bumps", bumps);
    }
};

/// Bends the reference figure, and whatever fits it, into the shape of a race.
class Shaping {
public:
    /// `everyone` counts for all races.
    Shaping(const Proportions& proportions, const Proportions& everyone);
    /// The race's joints.
    const std::vector<Bone>& Bones() const { return bones_; }
    MeshData Shaped(const MeshData& reference) const;

private:
    Vec3 Pushed(Vec3 place) const;
    Proportions proportions_;
    std::vector<Bone> bones_;
    std::vector<glm::mat3> stretch_;
};

}  // namespace ZoMobile::Tools
