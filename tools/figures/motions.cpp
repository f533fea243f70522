/*
 * Turns the motion sources into one long list of frames, 30 a second, and a header that tells
 * which range belongs to which action. For each frame, MakeMotions adds up a stride from the gait,
 * the curves through the motion's keys, the bearing of those people and their breath, and lets the
 * Poser turn the sum into joints. TracksOf cuts one action out of the finished set again, and
 * TimingRows lists them all as a table. Both rely on the frame numbers that MakeMotions gave out.
 */
#include "tools/figures/motions.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/gtc/constants.hpp>

#include "base/errors.h"
#include "base/numbers.h"

namespace ZoMobile::Tools {

namespace {

// Frame ranges, clip times and strike frames are all worked out with this rate, so they change
// together.
constexpr float FramesASecond = 30;

// 1 at a share of 0, -1 at a half, and the same again after each whole number.
float Wave(float share) { return std::cos(share * glm::two_pi<float>()); }
// Flat outside 0 to 1, which PlaceFoot relies on to hold the sole still.
float Eased(float share) { return glm::smoothstep(0.0f, 1.0f, share); }

// Lays down the named pose first and then reads the entry's own channels over it. A named pose may
// build on another, but they must not form a ring, because the calls end only at one without a
// base.
Pose PoseFrom(const MotionSources& sources, const JsonValue& json) {
    Pose pose;
    if (const JsonValue* base = json.Find("pose")) {
        const auto named = sources.poses.find(base->AsString());
        if (named == sources.poses.end()) throw ArgumentError("there is no pose called " + base->AsString());
        pose = PoseFrom(sources, named->second);
    }
    for (const auto& [name, value] : json.Entries())
        if (name != "t" && name != "pose") FromJson(value, pose[ChannelNamed(name)]);
    return pose;
}

/// A value that is told at some times; between them it goes over softly, and rests where it turns back.
class Curve {
public:
    // Keys must come in order of time, since At stops at the first one that is later.
    void Tell(float time, Vec3 value) { keys_.push_back({time, value}); }
    // A cubic between the two keys around `time`, through both values and with a slope at each. A
    // channel that was told nothing gives 0, so it adds nothing to the pose.
    Vec3 At(float time, float seconds, bool loop) const {
        if (keys_.empty()) return Vec3(0);
        const int count = int(keys_.size());
        int next = 0;
        while (next < count && keys_[std::size_t(next)].time <= time) ++next;
        const Key a = Get(next - 1, seconds, loop), b = Get(next, seconds, loop);
        // Without a loop, times before the first key or after the last get the same key twice.
        // This holds its value and avoids dividing by zero.
        if (b.time <= a.time) return a.value;
        const Vec3 slopeA = Slope(Get(next - 2, seconds, loop), a, b),
                   slopeB = Slope(a, b, Get(next + 1, seconds, loop));
        const float span = b.time - a.time, t = (time - a.time) / span, t2 = t * t, t3 = t2 * t;
        return a.value * (2 * t3 - 3 * t2 + 1) + slopeA * span * (t3 - 2 * t2 + t) +
               b.value * (3 * t2 - 2 * t3) + slopeB * span * (t3 - t2);
    }

private:
    struct Key {
        float time;
        Vec3 value;
    };
    // Without a loop the end keys repeat. With one, the keys go on into the turn before and after:
    // for keys at 0.2 and 0.6 in a motion of 1 second, key 2 is the first again at 1.2, and key -1
    // the second at -0.4.
    Key Get(int key, float seconds, bool loop) const {
        const int count = int(keys_.size());
        if (!loop) return keys_[std::size_t(Clamp(key, 0, count - 1))];
        const int turn = key < 0 ? -1 : key / count;
        Key found = keys_[std::size_t(key - turn * count)];
        found.time += float(turn) * seconds;
        return found;
    }
    static Vec3 Slope(const Key& before, const Key& at, const Key& after) {
        Vec3 slope(0);
        for (int axis = 0; axis < 3; ++axis) {
            const float in = at.value[axis] - before.value[axis], out = after.value[axis] - at.value[axis];
            // Where the value turns back or stands still the slope stays 0. This also catches a
            // repeated end key, whose time difference of 0 would be divided by below.
            if (in * out <= 0) continue;
            const float a = in / (at.time - before.time), b = out / (after.time - at.time);
            // The harmonic mean stays below twice the gentler slope, so the curve doesn't shoot
            // past its keys: 1 and 3 give 1.5, not 2.
            slope[axis] = 2 * a * b / (a + b);
        }
        return slope;
    }
    std::vector<Key> keys_;
};

/// One for each channel. A key that names a pose tells all of them.
std::vector<Curve> CurvesOf(const MotionSources& sources, const MotionSource& motion) {
    std::vector<Curve> curves(ChannelCount);
    for (const JsonValue& key : motion.keys) {
        const auto time = float(key["t"].AsNumber());
        const Pose pose = PoseFrom(sources, key);
        // The pose has a value for each channel, but only those that the key itself names may be
        // told. Otherwise the rest would be pulled to their defaults at this time.
        for (int channel = 0; channel < ChannelCount; ++channel)
            if (key.Find("pose") || key.Find(ChannelNames[std::size_t(channel)]))
                curves[std::size_t(channel)].Tell(time, pose[Channel(channel)]);
    }
    return curves;
}

/// Where a foot is, and how its sole is turned, at a share of its cycle that begins when it touches the
/// ground.
void PlaceFoot(const Gait& gait, float seconds, float cycle, Vec3& foot, Vec3& sole) {
    // The ground that passes while the foot stands: at 1.35 m/s, a cycle of 1 second and a stance
    // of 0.6 it is 0.81 m, so the foot slides from 0.405 in front to 0.405 behind.
    const float travel = gait.speed * seconds * gait.stance;
    foot.x = -gait.narrow;
    if (cycle < gait.stance) {
        const float share = cycle / gait.stance;
        foot.z = travel * (0.5f - share);
        // Lands on the heel, is flat after a fifth of the stance, stays so until half of it and
        // then lifts the heel.
        sole.x = share < 0.2f ? -gait.heelStrike * (1 - Eased(share / 0.2f))
                              : gait.heelOff * Eased((share - 0.5f) / 0.5f);
        return;
    }
    // Through the air, with the speed that it leaves the ground with, and slower towards the next touch.
    const float share = (cycle - gait.stance) / (1 - gait.stance), t2 = share * share, t3 = t2 * share;
    // The speed of the standing foot, measured in shares of the time in the air; in the example
    // above, -0.54. The curve below takes 0.55 of it at both ends.
    const float pace = -travel * (1 - gait.stance) / gait.stance;
    foot.z = travel * (-0.5f * (2 * t3 - 3 * t2 + 1) + 0.5f * (3 * t2 - 2 * t3)) +
             pace * (0.55f * (t3 - 2 * t2 + share) + 0.55f * (t3 - t2));
    // Zero at both ends and highest at a share of about 0.44, a little before the middle of the
    // swing.
    foot.y = gait.lift * std::pow(std::sin(glm::pi<float>() * std::pow(share, 0.85f)), 1.3f);
    // Each part begins at the angle where the one before it ends, and the last ends at
    // -heelStrike, where the stance begins. Keep them matched, or the foot jerks.
    sole.x = share < 0.3f   ? glm::mix(gait.heelOff, gait.kick, Eased(share / 0.3f))
             : share < 0.8f ? glm::mix(gait.kick, -gait.heelStrike * 0.9f, Eased((share - 0.3f) / 0.5f))
                            : -gait.heelStrike * (0.9f + 0.1f * Eased((share - 0.8f) / 0.2f));
}

// `share` is the part of a full cycle of two steps, beginning when the right foot touches the
// ground; the left foot is half a cycle away. Going backwards runs the same cycle in reverse.
Pose Striding(const Gait& gait, float seconds, float share) {
    if (gait.backwards) share = 1 - share;
    Pose pose;
    PlaceFoot(gait, seconds, std::fmod(share, 1.0f), pose[RightFoot], pose[RightSole]);
    PlaceFoot(gait, seconds, std::fmod(share + 0.5f, 1.0f), pose[LeftFoot], pose[LeftSole]);
    // `onRight` peaks in the middle of the right foot's stance, which moves the hips over the leg
    // that carries. The bob uses twice the share, as there are two steps in a cycle.
    const float step = Wave(share), onRight = Wave(share - gait.stance / 2);
    pose[HipsPlace] = {gait.sway * onRight, -gait.drop - gait.bob * Wave(2 * share - gait.lowAt), 0};
    // The turns down the spine cancel out at the head. With 6 for the hips and 10 for the chest,
    // the pelvis takes -6, waist and breast 8 each, neck and head -5 each, which sums to 0.
    pose[Pelvis] = {gait.lean * 0.5f, -gait.hipTurn * step, gait.roll * onRight};
    pose[Waist] = {gait.lean * 0.3f, (gait.hipTurn + gait.chestTurn) * 0.5f * step,
                   -gait.roll * 0.7f * onRight};
    pose[Breast] = {gait.lean * 0.4f, (gait.hipTurn + gait.chestTurn) * 0.5f * step,
                    -gait.roll * 0.5f * onRight};
    pose[NeckTurn] = {-gait.lean * 0.4f, -gait.chestTurn * 0.5f * step, 0};
    pose[HeadTurn] = {-gait.lean * 0.5f + gait.bob * 60 * Wave(2 * share - gait.lowAt - 0.1f),
                      -gait.chestTurn * 0.5f * step, 0};
    for (int side = 0; side < 2; ++side) {
        // Each arm goes with the other leg, and the forearm a little later.
        const float swing = side ? -Wave(share - 0.02f) : Wave(share - 0.02f);
        const float late = side ? -Wave(share - 0.08f) : Wave(share - 0.08f);
        pose[side ? RightArm : LeftArm] = {gait.armsForward + gait.arms * swing, gait.armsOut - 3 * swing,
                                           6 + 6 * swing};
        pose[side ? RightForearm : LeftForearm] = {gait.elbows + gait.elbowSwing * late, 20, 0};
        pose[side ? RightCollarLift : LeftCollarLift] = {0, 3 * swing, 0};
    }
    return pose;
}

// `air` goes from 0 to 1 and back within one breath, so a whole number of breaths ends as it
// began. It adds to the pose and so must come after Striding, which sets these channels.
void Breathe(Pose& pose, float share) {
    const float air = 0.5f - 0.5f * Wave(share);
    pose[Breast].x -= 1.6f * air;
    pose[NeckTurn].x += 0.9f * air;
    pose[HipsPlace].y += 0.0025f * air;
    for (Channel collar : {LeftCollarLift, RightCollarLift}) pose[collar].x += 2.2f * air;
    for (Channel arm : {LeftArm, RightArm}) pose[arm].y += 1.2f * air;
}

}  // namespace

MotionSet MakeMotions(const MotionSources& sources, const std::string& set, const std::vector<Bone>& bones) {
    const Poser poser(bones);
    Pose bearing;
    // A set without a bearing of its own is fine and adds nothing.
    if (auto found = sources.bearing.find(set); found != sources.bearing.end())
        bearing = PoseFrom(sources, found->second);

    MotionSet made;
    made.header.rate = int(FramesASecond);
    made.header.rotJ = Poser::TurningJoints();
    for (const Bone& bone : bones) {
        // Bones hold their places in the whole figure, while joints want them from their parent.
        const Vec3 place = bone.parent < 0 ? bone.place : bone.place - bones[std::size_t(bone.parent)].place;
        made.header.joints.push_back(MakeMotionJoint(bone.name, bone.parent, place, bone.turn));
    }
    MotionFrame modelled{bones[Hips].place, {}};
    modelled.turns.assign(made.header.rotJ.size(), Quat(1, 0, 0, 0));
    // The modelled figure fills frames 0 and 1, so the first motion starts at frame 2.
    std::vector<MotionFrame> frames(2, modelled);

    for (const MotionSource& motion : sources.motions) {
        const auto curves = CurvesOf(sources, motion);
        // At least one step, so that a very short motion doesn't divide by zero below. 0.8 seconds
        // give 24 steps and thus 25 frames.
        const int count = std::max(RoundToInt(motion.seconds * FramesASecond), 1);
        const float start = float(frames.size());
        Gait gait = motion.gait.value_or(Gait{});
        // Changes a copy, so the sources stay as they are for people of another size.
        gait.speed /= poser.Size();  // short legs make long steps
        for (int frame = 0; frame <= count; ++frame) {
            // The last frame of a loop is worked out as its first, so that it closes without a
            // jump.
            const float share = motion.loop && frame == count ? 0 : float(frame) / float(count);
            Pose pose = motion.gait ? Striding(gait, motion.seconds, share) : Pose{};
            for (int channel = 0; channel < ChannelCount; ++channel)
                pose[Channel(channel)] +=
                    curves[std::size_t(channel)].At(share * motion.seconds, motion.seconds, motion.loop) +
                    bearing[Channel(channel)];
            if (motion.breaths) Breathe(pose, share * float(motion.breaths));
            frames.push_back(poser.Frame(pose));
        }
        // Other names get entries of their own for the same frames. Both ends belong to the range:
        // 24 steps from frame 2 end at 26, and the next motion starts at 27.
        auto name = [&](int id, const std::string& as) {
            made.header.actions.push_back({id, as, start, start + float(count), FramesASecond, motion.blend});
        };
        name(motion.id, motion.name);
        for (const auto& other : motion.also) name(other.id, other.name);
    }
    // Set before the check, which gets the header together with the packed frames.
    made.header.n = int(frames.size());
    CheckMotion(made.header, PackMotion(frames), JointCount);
    made.frames = std::move(frames);
    return made;
}

std::vector<ClipTrack> TracksOf(const MotionSet& set, std::string_view motion, const std::vector<Bone>& bones,
                                const std::string& skeleton) {
    const auto& actions = set.header.actions;
    const auto action =
        std::find_if(actions.begin(), actions.end(), [&](auto& one) { return one.name == motion; });
    if (action == actions.end()) throw ArgumentError("There is no motion " + std::string(motion));
    std::vector<std::string> paths;
    // Builds on the parent's path, so parents must stand before their children in `bones`.
    for (const Bone& bone : bones)
        paths.push_back((bone.parent < 0 ? skeleton : paths[std::size_t(bone.parent)]) + "/" + bone.name);

    // The hips' place comes first and one rotation for each turning joint follows, so turn i of a
    // frame belongs to track i + 1.
    std::vector<ClipTrack> tracks{{.path = paths[Hips]}};
    for (int joint : set.header.rotJ)
        tracks.push_back({.path = paths[std::size_t(joint)], .kind = ClipTrack::Kind::Rotation});
    // Includes the end frame. Times count from the start of the action, so a clip begins at 0
    // wherever its frames lie in the set.
    for (auto at = std::size_t(action->start); at <= std::size_t(action->end); ++at) {
        const MotionFrame& frame = set.frames[at];
        for (ClipTrack& track : tracks) track.times.push_back((float(at) - action->start) / FramesASecond);
        tracks[0].values.emplace_back(frame.root, 0);
        for (std::size_t i = 0; i < frame.turns.size(); ++i)
            tracks[i + 1].values.emplace_back(frame.turns[i].x, frame.turns[i].y, frame.turns[i].z,
                                              frame.turns[i].w);
    }
    return tracks;
}

// The header must come from MakeMotions with the same sources, because the actions are walked in
// step with the motions and not matched by name.
std::string TimingRows(const MotionSources& sources, const std::string& set, const MotionHeader& header) {
    std::string rows;
    auto action = header.actions.begin();  // one for each name, in the order of the sources
    // Runs once more than there are other names, for the motion's own: two others make three rows.
    // The strike becomes a frame of the set, so 0.5 seconds into a motion from frame 2 is 17.
    for (const MotionSource& motion : sources.motions)
        for (std::size_t name = 0; name <= motion.also.size(); ++name, ++action)
            rows += fmt::format("{}\t{}\t{}\t{}\t{}\t{}\t{}\t{}\t0\n", set, action->id, action->name,
                                action->start, action->end, action->fps, action->blend,
                                action->start + motion.strike * FramesASecond);
    return rows;
}

}  // namespace ZoMobile::Tools
