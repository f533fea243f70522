/*
 * Turns a pose written by hand into a motion frame for one skeleton. `Frame` first sets the hips,
 * finds the ankles from the soles alone, lowers the hips until both legs can reach, and only then
 * solves the legs with `Reach`. Trunk and arms follow from parent to child, and last the left hand
 * may be drawn to the weapon in the right one. Until the end, turns are kept in the space of the
 * whole figure, measured against the standing skeleton; the frame stores them relative to their
 * parents.
 */
#include "tools/figures/pose.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "base/errors.h"
#include "base/numbers.h"

namespace ZoMobile::Tools {

// Must keep the order of `Channel`, since `ChannelNamed` turns an index in this list straight into
// a channel.
const std::array<std::string, ChannelCount> ChannelNames = {
    "hips",        "pelvis",    "waist",    "chest",       "neck",         "head",     "leftCollar",
    "rightCollar", "leftArm",   "rightArm", "leftForearm", "rightForearm", "leftHand", "rightHand",
    "leftFoot",    "rightFoot", "leftSole", "rightSole",   "bothHands"};

Channel ChannelNamed(const std::string& name) {
    const auto found = std::find(ChannelNames.begin(), ChannelNames.end(), name);
    if (found == ChannelNames.end()) throw ArgumentError("a pose has no part called " + name);
    return Channel(found - ChannelNames.begin());
}

// Built once, in rising joint number. `Frame` walks the same list, so a change here changes the
// layout of every frame's turns.
const std::vector<int>& Poser::TurningJoints() {
    static const std::vector<int> joints = [] {
        std::vector<int> all;
        for (int joint = 0; joint < JointCount; ++joint)
            if (joint != LeftHand && joint != RightHand && joint != RightGrip && joint != HeadTop)
                all.push_back(joint);
        return all;
    }();
    return joints;
}

// Hip height decides the scale: hips 10% higher than the reference give 1.1, and a foot lifted by
// 0.2 m in the pose then rises 0.22 m.
Poser::Poser(std::vector<Bone> bones) : bones_(std::move(bones)) {
    size_ = bones_[Hips].place.y / ReferenceBones()[Hips].place.y;
}

// Only for joints that have a parent; a negative parent would index outside the list.
Vec3 Poser::Offset(int joint) const {
    return bones_[std::size_t(joint)].place - bones_[std::size_t(bones_[std::size_t(joint)].parent)].place;
}

/// A turn whose y axis points from the end of a bone to its start, and z where the limb bends to.
static Quat Along(Vec3 bone, Vec3 bend) {
    // The bone must have some length and `bend` must not run along it, or no sideways axis can be
    // found.
    const Vec3 up = -glm::normalize(bone), side = Normalized(glm::cross(up, bend));
    return glm::quat_cast(glm::mat3(side, up, glm::cross(side, up)));
}

Poser::Limb Poser::Reach(Vec3 start, Vec3 end, int first, Vec3 bend) const {
    const Vec3 upper = Offset(first + 1), lower = Offset(first + 2);
    const float a = glm::length(upper), b = glm::length(lower);
    const Vec3 way = end - start;
    // Keeps the three lengths a possible triangle and the divisor below above zero. If the target
    // is too far, the limb points at it but ends short.
    const float away = Clamp(glm::length(way), std::abs(a - b) + 0.01f, (a + b) * 0.9995f);
    const Vec3 ahead = Normalized(way), aside = Normalized(bend - ahead * glm::dot(bend, ahead));
    // By the law of cosines: with both bones 0.4 long and the target 0.4 away, the cosine is 0.5,
    // so the middle joint lies 0.2 ahead and about 0.35 aside.
    const float cosine = Clamp((a * a + away * away - b * b) / (2 * a * away), -1.0f, 1.0f);
    const Vec3 middle = start + ahead * (a * cosine) + aside * (a * std::sqrt(1 - cosine * cosine));
    const Vec3 reached = start + ahead * away;
    // The bones of the standing figure bend a little already; all turns are against those.
    const Vec3 rest = first == LeftHip || first == RightHip ? Vec3(0, 0, 1) : Vec3(0, 0, -1);
    return {Along(middle - start, aside) * glm::conjugate(Along(upper, rest)),
            Along(reached - middle, aside) * glm::conjugate(Along(lower, rest))};
}

MotionFrame Poser::Frame(const Pose& pose) const {
    std::array<Quat, JointCount> world;
    std::array<Vec3, JointCount> place;
    world.fill(Quat(1, 0, 0, 0));
    // Reads the parent's place and turn, so parents must be put before their children. `turn` is
    // absolute here, while `bend` takes one relative to the parent.
    const auto put = [&](int joint, const Quat& turn) {
        const int parent = bones_[std::size_t(joint)].parent;
        place[std::size_t(joint)] = place[std::size_t(parent)] + world[std::size_t(parent)] * Offset(joint);
        world[std::size_t(joint)] = turn;
    };
    const auto bend = [&](int joint, const Quat& local) {
        put(joint, world[std::size_t(bones_[std::size_t(joint)].parent)] * local);
    };

    place[Hips] = bones_[Hips].place + pose[HipsPlace] * size_;
    world[Hips] = FromEuler(pose[Pelvis]);

    // Where the soles are decides over the legs.
    std::array<Vec3, 2> ankles;
    std::array<Quat, 2> soles;
    for (int side = 0; side < 2; ++side) {
        const int hip = side ? RightHip : LeftHip, ankle = hip + 2, toe = hip + 3;
        const float out = side ? 1.0f : -1.0f;
        const Vec3 foot = pose[side ? RightFoot : LeftFoot], sole = pose[side ? RightSole : LeftSole];
        soles[std::size_t(side)] = FromEuler({sole.x, sole.y * out, sole.z * out});
        const Vec3 rest = bones_[std::size_t(ankle)].place;
        // It rolls over the toes or the heel.
        const Vec3 heel = rest + Vec3(0, -rest.y, -0.05f * size_);
        const Vec3 ball = Vec3(bones_[std::size_t(toe)].place) * Vec3(1, 0, 1);
        // With the heel up, the foot turns about the ground point below its toe joint, otherwise
        // about one behind the ankle, so that point stays planted while the ankle moves.
        const Vec3 pivot = sole.x > 0 ? ball : heel;
        ankles[std::size_t(side)] =
            pivot + soles[std::size_t(side)] * (rest - pivot) + Vec3(foot.x * out, foot.y, foot.z) * size_;
    }
    for (int side = 0; side < 2; ++side) {  // no leg gets longer than it is
        const int hip = side ? RightHip : LeftHip;
        // Slightly shorter than the limit in `Reach`, so that a leg stretched here is not cut
        // short there.
        const float longest = (glm::length(Offset(hip + 1)) + glm::length(Offset(hip + 2))) * 0.999f;
        const Vec3 start = place[Hips] + world[Hips] * Offset(hip), way = ankles[std::size_t(side)] - start;
        const float flat = std::hypot(way.x, way.z);
        const float tallest = std::sqrt(std::max(longest * longest - flat * flat, 0.0f));
        // With a reach of 0.9 and the ankle 0.54 to the side, the hip may be 0.72 above it; at 0.8
        // the hips sink by 0.08. The second leg starts from hips already lowered for the first.
        if (-way.y > tallest) place[Hips].y -= -way.y - tallest;
    }
    for (int side = 0; side < 2; ++side) {
        const int hip = side ? RightHip : LeftHip;
        const Vec3 start = place[Hips] + world[Hips] * Offset(hip);
        const Vec3 forward =
            Normalized(soles[std::size_t(side)] * Vec3(0, 0.35f, 1) + world[Hips] * Vec3(0, 0, 1));
        const Limb leg = Reach(start, ankles[std::size_t(side)], hip, forward);
        put(hip, leg.upper);
        put(hip + 1, leg.lower);
        put(hip + 2, soles[std::size_t(side)]);
        // Toes stay flat while the heel rises.
        const Vec3 sole = pose[side ? RightSole : LeftSole];
        const float lifted = pose[side ? RightFoot : LeftFoot].y;
        // On the ground the toes ignore the raised heel. As the foot lifts they join in, and from
        // 1/12 m, about 8 cm, they turn fully with the sole.
        put(hip + 3, FromEuler({sole.x > 0 ? sole.x * Clamp01(lifted * 12) : sole.x,
                                sole.y * (side ? 1.0f : -1.0f), 0}));
    }

    bend(Chest, FromEuler(pose[Waist]));
    bend(Chest2, FromEuler(pose[Breast]));
    bend(Neck, FromEuler(pose[NeckTurn]));
    bend(Head, FromEuler(pose[HeadTurn]));
    for (int side = 0; side < 2; ++side) {
        const int collar = side ? RightCollar : LeftCollar;
        const float out = side ? 1.0f : -1.0f;
        const Vec3 lift = pose[side ? RightCollarLift : LeftCollarLift],
                   arm = pose[side ? RightArm : LeftArm];
        const Vec3 forearm = pose[side ? RightForearm : LeftForearm],
                   fist = pose[side ? RightFist : LeftFist];
        const Quat hanging = FromEuler({0, 0, -45 * out});
        // Lets forearm and fist be described on the hanging arm, where y runs along it, although
        // the skeleton's arms stand out at a slant.
        const auto onArm = [&](const Quat& turn) { return glm::conjugate(hanging) * turn * hanging; };
        bend(collar, FromEuler({0, -lift.y * out, lift.x * out}));
        // Read from right to left: the arm is hung down, twisted about its own length, then moved
        // outwards and forward. Twisted later, it would swing instead of spin.
        bend(collar + 1, glm::angleAxis(glm::radians(-arm.x), Vec3(1, 0, 0)) *
                             glm::angleAxis(glm::radians(arm.y * out), Vec3(0, 0, 1)) *
                             glm::angleAxis(glm::radians(-arm.z * out), Vec3(0, 1, 0)) * hanging);
        // Half of the forearm's twist is made at the elbow and half at the wrist: 60 degrees
        // become 30 and 30.
        bend(collar + 2, onArm(FromEuler({-forearm.x, 0, 0}) * FromEuler({0, -forearm.y * out * 0.5f, 0})));
        bend(collar + 3, onArm(FromEuler({0, -(forearm.y * 0.5f + fist.z) * out, 0}) *
                               FromEuler({-fist.y, 0, -fist.x * out})));
        bend(collar + 4, bones_[std::size_t(collar + 4)].turn);
    }

    if (const float sure = Clamp01(pose[BothHands].y); sure > 0) {
        const Quat weapon = world[RightHand];
        const Vec3 blade = weapon * Vec3(0, 1, 0);
        const Vec3 hold = place[RightHand] + blade * pose[BothHands].x * size_;
        const Vec3 from = hold - place[LeftShoulder];
        const Vec3 edge = Normalized(from - blade * glm::dot(from, blade));
        // The hand adds its own fixed turn after the wrist, so that turn is taken out here
        // beforehand.
        const Quat fist = glm::quat_cast(glm::mat3(edge, blade, glm::cross(edge, blade))) *
                          glm::conjugate(bones_[LeftHand].turn);
        const Limb arm = Reach(place[LeftShoulder], hold - fist * Offset(LeftHand), LeftShoulder,
                               world[Chest2] * Vec3(-0.6f, -1, -0.2f));
        // Between 0 and 1, `sure` blends from the posed arm to the holding one. The places of the
        // arm are not updated, as the frame takes only turns and the place of the hips.
        world[LeftShoulder] = glm::slerp(world[LeftShoulder], arm.upper, sure);
        world[LeftElbow] = glm::slerp(world[LeftElbow], arm.lower, sure);
        world[LeftWrist] = glm::slerp(world[LeftWrist], fist, sure);
    }

    MotionFrame frame{place[Hips], {}};
    for (int joint : TurningJoints()) {
        const int parent = bones_[std::size_t(joint)].parent;
        frame.turns.push_back(parent < 0
                                  ? world[std::size_t(joint)]
                                  : glm::conjugate(world[std::size_t(parent)]) * world[std::size_t(joint)]);
    }
    return frame;
}

}  // namespace ZoMobile::Tools
