/*
 * Turns formulas for standing, gaits, a bite and a death into keyframed clips for a four-legged
 * skeleton. Each formula maps a moment from 0 to 1 to a Pose, which tells where hips and paws are
 * and how the other joints turn, but not how the legs bend. Poser works that out: it turns the
 * joints before the legs from parent to child, then bends each leg towards its paw. Sampled does
 * this for evenly spaced moments. Bones must come in the order of BeastJoint.
 */
#include "tools/figures/beast_motions.h"

#include <array>
#include <cmath>
#include <functional>
#include <glm/geometric.hpp>
#include <glm/gtc/constants.hpp>

#include "base/numbers.h"

namespace ZoMobile::Tools {

namespace {

// Counts in whole turns, so with a whole multiple of t the value at 1 equals that at 0, and idle,
// walk and run loop without a jump.
float Wave(float turns) { return std::sin(turns * 2 * glm::pi<float>()); }
/// From 0 to 1 and back, fast in the middle.
float Bump(float t) { return Clamp01(0.5f - 0.5f * std::cos(Clamp01(t) * 2 * glm::pi<float>())); }
float Smooth(float t) { return Clamp01(t) * Clamp01(t) * (3 - 2 * Clamp01(t)); }

/// What a moment looks like; angles in degrees, relative to standing.
struct Pose {
    Vec3 hips{0};                         ///< moved
    std::array<Vec3, BeastLegs> turns{};  ///< of the joints before the legs
    // Offsets from the resting place in the animal's space, not from the body: a paw left at zero
    // stays put while the hips move, as far as the leg reaches.
    std::array<Vec3, 4> paws{};           ///< moved
    std::array<float, 4> soles{};         ///< bent
    float limp = 0;                       ///< 1 when the legs hang as they were made
};

class Poser {
public:
    explicit Poser(const std::vector<BeastBone>& bones) : bones_(bones) {}

    // Gives local turns in bone order. A joint can be placed only after its parent, and the legs
    // only once chest and hips are final. places_ and turns_ are overwritten by the next call.
    std::vector<Quat> Turns(const Pose& pose) {
        std::vector<Quat> local(bones_.size(), Quat(1, 0, 0, 0));
        for (int joint = 0; joint < BeastLegs; ++joint) {
            local[std::size_t(joint)] = FromEuler(pose.turns[std::size_t(joint)]);
            Place(joint, local, pose);
        }
        for (int leg = 0; leg < 4; ++leg) Reach(leg, pose, local);
        return local;
    }

private:
    void Place(int joint, const std::vector<Quat>& local, const Pose& pose) {
        const BeastBone& bone = bones_[std::size_t(joint)];
        if (bone.parent < 0) {
            places_[std::size_t(joint)] = bone.place + pose.hips;
            turns_[std::size_t(joint)] = local[std::size_t(joint)];
            return;
        }
        const auto parent = std::size_t(bone.parent);
        places_[std::size_t(joint)] = places_[parent] + turns_[parent] * (bone.place - bones_[parent].place);
        turns_[std::size_t(joint)] = turns_[parent] * local[std::size_t(joint)];
    }

    /// Bends a leg so that its paw is where it should be.
    void Reach(int leg, const Pose& pose, std::vector<Quat>& local) {
        const int upper = BeastLegs + leg * 3, lower = upper + 1, foot = upper + 2;
        Place(upper, local, pose);
        const auto bone = [&](int joint) { return bones_[std::size_t(joint)].place; };
        const Vec3 start = places_[std::size_t(upper)];
        const Vec3 end = bone(foot) + pose.paws[std::size_t(leg)];
        const float a = glm::distance(bone(upper), bone(lower)), b = glm::distance(bone(lower), bone(foot));
        const Vec3 way = end - start;
        // Keeps the triangle of the two leg parts solvable: a paw out of reach leaves the leg
        // nearly straight and short of it.
        const float length = Clamp(glm::length(way), std::abs(a - b) + 0.01f, a + b - 0.002f);
        const Vec3 along = glm::normalize(way);
        // Elbows point backwards, knees forward.
        const Vec3 bend = glm::normalize(glm::cross(glm::cross(along, Vec3(0, 0, leg < 2 ? -1 : 1)), along));
        // Law of cosines: how far along the way the knee lies. With a = b = 0.25 and length 0.4 it
        // is 0.2, and the knee stands sqrt(0.0625 - 0.04) = 0.15 off the line.
        const float share = (a * a - b * b + length * length) / (2 * length);
        const Vec3 knee = start + along * share + bend * std::sqrt(std::max(a * a - share * share, 0.0f));

        const Quat parent = turns_[std::size_t(bones_[std::size_t(upper)].parent)];
        // At limp 1 the three turns below equal the parent's, so the local ones become the
        // identity and the leg keeps its resting shape.
        const Quat hang = parent;
        const Quat first = glm::slerp(FromTo(bone(lower) - bone(upper), knee - start), hang, pose.limp);
        const Quat second =
            glm::slerp(FromTo(bone(foot) - bone(lower), start + along * length - knee), hang, pose.limp);
        const Quat sole = glm::slerp(FromEuler({pose.soles[std::size_t(leg)], 0, 0}), hang, pose.limp);
        // The three turns are absolute, which keeps a sole of 0 degrees level however the leg
        // bends; taking out the turn above makes them local.
        local[std::size_t(upper)] = glm::inverse(parent) * first;
        local[std::size_t(lower)] = glm::inverse(first) * second;
        local[std::size_t(foot)] = glm::inverse(second) * sole;
    }

    const std::vector<BeastBone>& bones_;
    std::array<Vec3, BeastJointCount> places_{};
    std::array<Quat, BeastJointCount> turns_{};
};

struct Gait {
    float speed, stance, lift;
    std::array<float, 4> starts;  ///< of each leg's step
};
constexpr Gait Walking{1.35f, 0.62f, 0.07f, {0.25f, 0.75f, 0, 0.5f}};
constexpr Gait Running{4.5f, 0.22f, 0.13f, {0.5f, 0.38f, 0, 0.88f}};

void Step(Pose& pose, const Gait& gait, float stride, float t) {
    for (std::size_t leg = 0; leg < 4; ++leg) {
        const float at = t + gait.starts[leg] - std::floor(t + gait.starts[leg]);
        if (at < gait.stance) {
            // Even movement from half a stride in front to half a stride behind; easing it would
            // make the paw skid.
            pose.paws[leg].z = stride * (0.5f - at / gait.stance);
            continue;
        }
        // Halfway through a walking swing, at 0.81, this is 0.19 / 0.38 = 0.5: the paw is at z =
        // 0, 0.07 high and bent by 50 degrees.
        const float swing = (at - gait.stance) / (1 - gait.stance);
        pose.paws[leg].z = stride * (Smooth(swing) - 0.5f);
        pose.paws[leg].y = gait.lift * Wave(swing / 2);
        pose.soles[leg] = 50 * Wave(swing / 2);
    }
}

Pose Idle(float t) {
    Pose pose;
    const float breath = Wave(t * 2);
    pose.hips.y = -0.006f - 0.004f * breath;
    pose.turns[BeastChest].x = 0.8f * breath;
    pose.turns[BeastNeck] = {4 + 2 * breath, 10 * Wave(t), 0};
    pose.turns[BeastHead] = {-3, 8 * Wave(t + 0.1f), 4 * Wave(t)};
    pose.turns[BeastTail] = {0, 9 * Wave(t * 2), 0};
    pose.turns[BeastTailEnd] = {0, 12 * Wave(t * 2 - 0.15f), 0};
    return pose;
}

Pose Walk(float t, float stride) {
    Pose pose;
    Step(pose, Walking, stride, t);
    pose.hips = {0.008f * Wave(t), -0.015f + 0.007f * Wave(t * 2), 0};
    pose.turns[BeastHips] = {0, 3 * Wave(t), 2 * Wave(t)};
    pose.turns[BeastChest] = {0, -5 * Wave(t), -2 * Wave(t)};
    pose.turns[BeastNeck] = {8 + 3 * Wave(t * 2), 2 * Wave(t), 0};
    pose.turns[BeastHead] = {-6 - 2 * Wave(t * 2 - 0.1f), 0, 0};
    pose.turns[BeastTail] = {6, 8 * Wave(t), 0};
    pose.turns[BeastTailEnd] = {0, 10 * Wave(t - 0.15f), 0};
    return pose;
}

Pose Run(float t, float stride) {
    Pose pose;
    Step(pose, Running, stride, t);
    const float stretch = Wave(t + 0.15f);
    pose.hips = {0, -0.02f + 0.035f * Wave(t + 0.3f), 0};
    pose.turns[BeastHips].x = 7 * stretch;
    pose.turns[BeastChest].x = -12 * stretch;
    pose.turns[BeastNeck].x = 10 + 5 * stretch;
    pose.turns[BeastHead].x = -6;
    pose.turns[BeastTail].x = 22 - 8 * stretch;
    pose.turns[BeastTailEnd].x = 8 * stretch;
    return pose;
}

/// A leap forward with a bite, and back.
Pose Attack(float t) {
    Pose pose;
    // The phases overlap: crouch from 0 to 0.45, leap from 0.25 to 0.85, bite from 0.3 to 0.6.
    // Outside its span each is 0, so the clip starts and ends at rest.
    const float crouch = Bump(t / 0.45f), leap = Bump((t - 0.25f) / 0.6f), bite = Bump((t - 0.3f) / 0.3f);
    pose.hips = {0, -0.06f * crouch + 0.02f * leap, -0.08f * crouch + 0.24f * leap};
    pose.turns[BeastHips].x = 6 * crouch - 10 * leap;
    pose.turns[BeastNeck].x = -14 * crouch + 16 * leap;
    pose.turns[BeastHead].x = -10 * bite;
    pose.turns[BeastJaw].x = 32 * bite;
    pose.turns[BeastTail].x = 14 * leap;
    for (std::size_t leg = 0; leg < 2; ++leg) {
        pose.paws[leg] = {0, 0.1f * leap, 0.2f * leap};
        pose.soles[leg] = 25 * leap;
    }
    return pose;
}

/// Sinks down and rolls onto its side.
Pose Death(float t) {
    Pose pose;
    const float sink = Smooth(t / 0.5f), roll = Smooth((t - 0.25f) / 0.6f);
    pose.hips = {0.12f * roll, -0.18f * sink - 0.34f * roll, 0};
    pose.turns[BeastHips] = {0, 0, -84 * roll};
    pose.turns[BeastNeck] = {18 * sink, 0, -8 * roll};
    pose.turns[BeastHead] = {12 * sink, 0, 0};
    pose.turns[BeastJaw].x = 10 * roll;
    // Otherwise the legs would keep reaching for their standing places while the body rolls over.
    pose.limp = roll;
    return pose;
}

BeastClip Sampled(const std::vector<BeastBone>& bones, const std::string& name, float seconds,
                  const std::function<Pose(float share)>& pose) {
    BeastClip clip{name, {}};
    // One track for each bone in the same order, so turns[i] belongs to tracks[i]; the position
    // track has to stay last.
    for (const BeastBone& bone : bones)
        clip.tracks.push_back({.path = bone.path, .kind = ClipTrack::Kind::Rotation});
    clip.tracks.push_back({.path = bones[BeastHips].path, .kind = ClipTrack::Kind::Position});
    Poser poser(bones);
    // Short clips get more than 24 keys a second: attack0 has 32 instead of 19, idle 96. The loop
    // stores one more, to include both ends.
    const int keys = std::max(32, RoundToInt(seconds * 24));
    for (int key = 0; key <= keys; ++key) {
        const float share = float(key) / float(keys);
        const Pose at = pose(share);
        const auto turns = poser.Turns(at);
        for (std::size_t i = 0; i < turns.size(); ++i)
            clip.tracks[i].values.emplace_back(turns[i].x, turns[i].y, turns[i].z, turns[i].w);
        clip.tracks.back().values.emplace_back(bones[BeastHips].place + at.hips, 0);
        for (ClipTrack& track : clip.tracks) track.times.push_back(share * seconds);
    }
    return clip;
}

}  // namespace

std::vector<BeastClip> MakeBeastClips(const std::vector<BeastBone>& bones) {
    auto length = [&](int from) {
        return glm::distance(bones[std::size_t(from)].place, bones[std::size_t(from) + 1].place);
    };
    // Short legs take short and quick steps.
    const float leg =
        std::min(length(BeastLegs) + length(BeastLegs + 1), length(BeastLegs + 6) + length(BeastLegs + 7));
    // A paw covers its stride during the stance, so a cycle lasts stride / speed / stance. A leg
    // of 0.5 has a walking stride of 0.33 and a cycle of 0.33 / 1.35 / 0.62 = 0.39 seconds.
    const float walked = 0.66f * leg, ran = 0.62f * leg;
    return {Sampled(bones, "idle", 4, Idle),
            Sampled(bones, "walk", walked / Walking.speed / Walking.stance,
                    [=](float t) { return Walk(t, walked); }),
            Sampled(bones, "run", ran / Running.speed / Running.stance, [=](float t) { return Run(t, ran); }),
            Sampled(bones, "attack0", 0.8f, Attack), Sampled(bones, "death", 1.1f, Death)};
}

}  // namespace ZoMobile::Tools
