/*
 * Defines the reference skeleton of a figure, divides mesh corners among its joints and reshapes
 * meshes to other proportions. WeightsAt judges a corner by its place in the reference pose. A
 * Shaping first derives a stretch and a new place for each bone, from parent to child; Shaped then
 * moves each corner with the bones it follows. Meshes must therefore come in the reference pose,
 * with skin indices in the order of ReferenceBones.
 */
#include "tools/figures/bones.h"

#include <algorithm>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/matrix.hpp>

#include "base/numbers.h"

namespace ZoMobile::Tools {

namespace {

/// Of the right side; the left one is its mirror image.
constexpr Vec3 Shoulder(0.178f, 1.432f, -0.012f);
// Lengths along ArmDirection. WeightsAt derives its borders at elbow and wrist from them, so skin
// and joints stay matched.
constexpr float UpperArm = 0.285f, ForeArm = 0.255f, Palm = 0.088f;

std::vector<Bone> MakeReference() {
    const Vec3 elbow = Shoulder + ArmDirection * UpperArm, wrist = elbow + ArmDirection * ForeArm;
    const Vec3 palm = wrist + ArmDirection * Palm + Vec3(-0.022f, -0.022f, 0.006f);
    // Joint values serve as indices here, so the order must match that enum, with parents before
    // children. Left bones are entered with right-side places and mirrored below.
    std::vector<Bone> bones = {{"Hips", -1, {0, 0.975f, 0}},
                               {"Chest", Hips, {0, 1.09f, 0}},
                               {"Chest2", Chest, {0, 1.26f, -0.01f}},
                               {"LeftCollar", Chest2, {0.035f, 1.43f, 0}},
                               {"LeftShoulder", LeftCollar, Shoulder},
                               {"LeftElbow", LeftShoulder, elbow},
                               {"LeftWrist", LeftElbow, wrist},
                               {"LeftHand", LeftWrist, palm},
                               {"RightCollar", Chest2, {0.035f, 1.43f, 0}},
                               {"RightShoulder", RightCollar, Shoulder},
                               {"RightElbow", RightShoulder, elbow},
                               {"RightWrist", RightElbow, wrist},
                               {"RightHand", RightWrist, palm},
                               {"Neck", Chest2, {0, 1.485f, -0.018f}},
                               {"Head", Neck, {0, 1.565f, 0}},
                               {"LeftHip", Hips, {0.095f, 0.92f, 0}},
                               {"LeftKnee", LeftHip, {0.1f, 0.505f, 0.012f}},
                               {"LeftAnkle", LeftKnee, {0.1f, 0.085f, -0.022f}},
                               {"LeftToe", LeftAnkle, {0.108f, 0.025f, 0.1f}},
                               {"RightHip", Hips, {0.095f, 0.92f, 0}},
                               {"RightKnee", RightHip, {0.1f, 0.505f, 0.012f}},
                               {"RightAnkle", RightKnee, {0.1f, 0.085f, -0.022f}},
                               {"RightToe", RightAnkle, {0.108f, 0.025f, 0.1f}},
                               {"RightGrip", RightWrist, palm},
                               {"End_Site", Head, {0, 1.8f, 0}}};
    for (Bone& bone : bones)
        if (bone.name.starts_with("Left")) bone.place.x *= -1;
    // A blade points forward out of the fist, and its edge away from the arm.
    for (int grip : {LeftHand, RightHand, RightGrip}) {
        const Vec3 edge = ArmDirection * Vec3(grip == LeftHand ? -1 : 1, 1, 1), blade(0, 0, 1);
        // The columns are where x, y and z end up. They form a rotation only if ArmDirection is a
        // unit vector without a z part.
        bones[std::size_t(grip)].turn = glm::quat_cast(glm::mat3(edge, blade, glm::cross(edge, blade)));
    }
    return bones;
}

float Smooth(float from, float to, float value) {
    const float share = Clamp01((value - from) / (to - from));
    return share * share * (3 - 2 * share);
}

/// Goes over from the first joint to the next ones where the value passes their borders.
struct Border {
    Joint to;
    float from, until;
};
void Spread(std::array<float, JointCount>& shares, float all, Joint first,
            std::initializer_list<Border> borders, float value) {
    // What is left passes from border to border, so the parts add up to all. Borders must ascend
    // with value. On the trunk, y = 1.055 is halfway from 1.0 to 1.11: hips and chest get half
    // each.
    float left = all;
    Joint joint = first;
    for (const Border& border : borders) {
        const float beyond = Smooth(border.from, border.until, value) * left;
        shares[joint] += left - beyond;
        left = beyond;
        joint = border.to;
    }
    shares[joint] += left;
}

}  // namespace

const std::vector<Bone>& ReferenceBones() {
    static const std::vector<Bone> bones = MakeReference();
    return bones;
}

float ArmShare(Vec3 place) {
    // Below the armpit, arm and body part along the line halfway between them.
    constexpr Vec2 armpit(0.160f, 1.335f), armSide(0.9239f, 0.3827f);
    const Vec3 right(std::abs(place.x), place.y, place.z);
    // Both ramps multiply, so flesh beside the ribs stays with the body even far along the arm's
    // direction. At the shoulder joint the first gives 0.5 and the second 1.
    return Smooth(-0.06f, 0.06f, glm::dot(right - Shoulder, ArmDirection)) *
           Smooth(-0.02f, 0.02f, glm::dot(Vec2(right) - armpit, armSide));
}

// Splits a corner into arm, legs and trunk, which add up to 1, and spreads each along its own
// joints. legsApart is half the width over which the thighs blend; it must be above 0, since
// Smooth divides by the width.
SkinWeights WeightsAt(Vec3 place, float legsApart) {
    std::array<float, JointCount> shares{};
    const bool left = place.x < 0;
    const Vec3 right(std::abs(place.x), place.y, place.z);

    const float arm = ArmShare(place);
    const float along = glm::dot(right - Shoulder, ArmDirection);
    Spread(shares, arm, left ? LeftShoulder : RightShoulder,
           {{left ? LeftElbow : RightElbow, UpperArm - 0.045f, UpperArm + 0.045f},
            {left ? LeftWrist : RightWrist, UpperArm + ForeArm - 0.03f, UpperArm + ForeArm + 0.025f}},
           along);

    const float body = 1 - arm;
    // The seat belongs to the hips, the front bends with the thighs.
    const float legs = (1 - Smooth(0.865f, 0.98f, place.y - place.z * 0.25f)) * body;
    const float rightLeg = Smooth(-legsApart, legsApart, place.x);
    for (int side = 0; side < 2; ++side) {
        const float leg = legs * (side ? rightLeg : 1 - rightLeg);
        // Left joints come a fixed number of places before the right ones, so both legs must be
        // listed in the same order.
        const auto of = [&](Joint rightJoint) { return Joint(rightJoint - (side ? 0 : RightHip - LeftHip)); };
        const float foot = (1 - Smooth(0.07f, 0.125f, place.y)) * leg;
        // Begins at the knee rather than the hip, because the borders have to rise with y.
        Spread(shares, leg - foot, of(RightKnee), {{of(RightHip), 0.445f, 0.565f}}, place.y);
        Spread(shares, foot, of(RightAnkle), {{of(RightToe), 0.06f, 0.115f}}, place.z);
    }

    const float trunk = body - legs;
    // Takes at most three quarters and fades towards the breastbone, the lower ribs and the neck;
    // the rest goes to the spine.
    const float collar = Smooth(0.05f, 0.15f, right.x) * Smooth(1.28f, 1.42f, place.y) *
                         (1 - Smooth(1.5f, 1.55f, place.y)) * 0.75f;
    shares[left ? LeftCollar : RightCollar] += trunk * collar;
    Spread(shares, trunk * (1 - collar), Hips,
           {{Chest, 1.0f, 1.11f}, {Chest2, 1.15f, 1.28f}, {Neck, 1.455f, 1.525f}, {Head, 1.54f, 1.6f}},
           place.y);

    std::array<std::uint16_t, JointCount> order{};
    for (std::uint16_t i = 0; i < JointCount; ++i) order[i] = i;
    // Stable, so that joints with equal shares keep their order and the choice of four is fixed.
    std::stable_sort(order.begin(), order.end(),
                     [&](std::uint16_t a, std::uint16_t b) { return shares[a] > shares[b]; });
    SkinWeights weights;
    for (int i = 0; i < 4; ++i) {
        weights.bones[std::size_t(i)] = order[std::size_t(i)];
        weights.weights[i] = shares[order[std::size_t(i)]];
    }
    // Shares beyond the fourth are dropped, so the others are brought back to a sum of 1.
    weights.weights /= weights.weights.x + weights.weights.y + weights.weights.z + weights.weights.w;
    return weights;
}

SkinWeights FollowingOnly(Joint joint) { return {{std::uint16_t(joint)}, {1, 0, 0, 0}}; }

Shaping::Shaping(const Proportions& proportions, const Proportions& everyone)
    : proportions_(proportions), bones_(ReferenceBones()) {
    const auto& reference = ReferenceBones();
    for (std::size_t i = 0; i < reference.size(); ++i) {
        const Bone& bone = reference[i];
        const bool left = bone.name.starts_with("Left"), right = bone.name.starts_with("Right");
        const std::string name = bone.name.substr(left ? 4 : right ? 5 : 0);
        Vec3 factor(1);
        // Hands and toes end what the wrist and the ankle begin.
        const bool isEnd = name == "Hand" || name == "Grip" || name == "Toe" || name == "End_Site";
        for (const Proportions* each : {&proportions, &everyone})
            if (auto known = each->bones.find(name); known != each->bones.end()) factor *= known->second;
        if (isEnd) {
            // Factors listed for these names have no effect: a hand takes the stretch of its
            // wrist, a toe that of its ankle.
            stretch_.push_back(stretch_[std::size_t(bone.parent)]);
        } else {
            const bool inArm = name == "Shoulder" || name == "Elbow" || name == "Wrist";
            const Vec3 along = inArm ? ArmDirection * Vec3(left ? -1 : 1, 1, 1) : Vec3(0, 1, 0);
            const Vec3 front(0, 0, 1), side = glm::cross(along, front);
            stretch_.push_back(glm::outerProduct(along, along) * factor.x +
                               glm::outerProduct(side, side) * factor.y +
                               glm::outerProduct(front, front) * factor.z);
        }
        if (bone.parent >= 0) {
            const auto parent = std::size_t(bone.parent);
            // A joint moves with the stretched part before it, so a longer upper arm pushes out
            // the elbow and what follows.
            bones_[i].place =
                bones_[parent].place + stretch_[parent] * (bone.place - reference[parent].place);
        }
    }
    // The soles stand on the ground.
    const float sole =
        bones_[RightAnkle].place.y - stretch_[RightAnkle][1][1] * reference[RightAnkle].place.y;
    // sole is where height 0 of the foot has ended up: an ankle moved from 0.085 to 0.1 with a
    // factor of 1 lowers the bones by 0.015. The stretches take the height too, or flesh and
    // joints would grow apart.
    for (Bone& bone : bones_) bone.place = (bone.place - Vec3(0, sole, 0)) * proportions.height;
    for (glm::mat3& stretch : stretch_) stretch *= proportions.height;
}

Vec3 Shaping::Pushed(Vec3 place) const {
    Vec3 pushed = place;
    for (const Proportions::Bump& bump : proportions_.bumps)
        for (float side : {1.0f, -1.0f}) {
            // A bump on the middle plane is its own mirror image and would count twice.
            if (bump.at.x == 0 && side < 0) continue;
            const Vec3 at = bump.at * Vec3(side, 1, 1);
            // Measured from the unpushed place, so the order of the bumps doesn't matter. The push
            // fades to 0 at bump.size and is half as strong halfway there.
            const float near = 1 - std::min(glm::distance(place, at) / bump.size, 1.0f);
            pushed += bump.push * Vec3(side, 1, 1) * (near * near * (3 - 2 * near));
        }
    return pushed;
}

MeshData Shaping::Shaped(const MeshData& from) const {
    const auto& reference = ReferenceBones();
    MeshData mesh = from;
    for (std::size_t i = 0; i < mesh.vertices.size(); ++i) {
        const SkinWeights& skin = mesh.skin[i];
        // Bumps are placed on the reference figure, so they have to come before the stretch.
        const Vec3 place = Pushed(from.vertices[i]);
        Vec3 moved(0);
        glm::mat3 stretch(0);
        for (int j = 0; j < 4; ++j) {
            const std::size_t bone = skin.bones[std::size_t(j)];
            moved +=
                (bones_[bone].place + stretch_[bone] * (place - reference[bone].place)) * skin.weights[j];
            stretch += stretch_[bone] * skin.weights[j];
        }
        mesh.vertices[i] = moved;
        // Bumps tilt the surface: two small steps along it show how.
        const Vec3 normal = from.normals[i];
        // Near the vertical the cross product with y would vanish, so x is taken. The cross
        // product of a and b is the normal again, which keeps the result below pointing outwards.
        const Vec3 a =
            glm::normalize(glm::cross(normal, std::abs(normal.y) < 0.9f ? Vec3(0, 1, 0) : Vec3(1, 0, 0)));
        const Vec3 b = glm::cross(normal, a);
        constexpr float step = 0.004f;
        const Vec3 alongA = stretch * (Pushed(from.vertices[i] + a * step) - place);
        const Vec3 alongB = stretch * (Pushed(from.vertices[i] + b * step) - place);
        mesh.normals[i] = glm::normalize(glm::cross(alongA, alongB));
    }
    // The copied bind poses fit the old skeleton; the new ones undo the place and turn of each
    // reshaped bone.
    mesh.bindPoses.clear();
    for (const Bone& bone : bones_) {
        Mat4 pose = glm::mat4_cast(glm::conjugate(bone.turn));
        mesh.bindPoses.push_back(pose * Placement(-bone.place, Quat(1, 0, 0, 0), Vec3(1)));
    }
    return mesh;
}

}  // namespace ZoMobile::Tools
