/*
 * Holds the standing foot of a walk or run in place. MeasureContactFloors has to come first: it
 * finds the lowest ankle height of each foot, by which StanceFoot judges whether a foot is down.
 * Apply remembers where that foot was planted, measures how far it has slid since and has
 * AlignTwoBoneLeg turn hip and knee to take the slip back. previous_ is a scratch pose that the
 * sampling steps overwrite, so its content doesn't last from one step to another.
 */
#include "character/legacy/poses/foot_lock.h"

#include <algorithm>
#include <limits>

#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"

namespace ZoMobile {

namespace {

using namespace Legacy;

struct Leg {
    Joint hip, knee, ankle;
};
constexpr Leg Legs[] = {{LeftHipJoint, LeftKneeJoint, LeftAnkleJoint},
                        {RightHipJoint, RightKneeJoint, RightAnkleJoint}};

bool HasLegs(std::span<const Ref<SceneObject>> bones) {
    return bones.size() > RightAnkleJoint && std::ranges::all_of(Legs, [&](const Leg& leg) {
               return bones[leg.hip] && bones[leg.knee] && bones[leg.ankle];
           });
}

}  // namespace

void StanceFootLock::MeasureContactFloors(SourceMotion& motion, const std::string& actor, int race) {
    if (motion.Joints().size() <= RightAnkleJoint) return;
    for (int id : {SourceMotion::Walk, SourceMotion::Run}) {
        const MotionAction* action = motion.FindAction(id);
        if (!action) continue;
        auto& floors = contactFloor_[std::size_t(id)];
        floors.fill(std::numeric_limits<float>::max());
        for (float frame = action->start; frame < action->end; ++frame) {
            motion.SampleFrame(frame, previous_);
            for (std::size_t foot : {0, 1})
                floors[foot] = std::min(floors[foot], previous_.positions[Legs[foot].ankle].y);
        }
        // The speed is kept in the motion itself, so a later call with the same motion finds it
        // above 0 and skips the work. It needs the floors of the run, which were filled just
        // above.
        if (id == SourceMotion::Run && !(motion.runStrideSpeed > 0))
            MeasureRunStride(motion, *action, actor, race);
    }
}

void StanceFootLock::MeasureRunStride(SourceMotion& motion, const MotionAction& run, const std::string& actor,
                                      int race) {
    constexpr float nearFloor = 0.09f;
    std::vector<float> speeds;
    SourceMotion::Pose pose;
    motion.SampleFrame(run.start, pose);
    for (float frame = run.start + 1; frame < run.end; ++frame) {
        std::swap(pose, previous_);
        motion.SampleFrame(frame, pose);
        for (std::size_t foot : {0, 1}) {
            const Vec3 from = previous_.positions[Legs[foot].ankle], to = pose.positions[Legs[foot].ankle];
            // A foot on the ground travels towards +z, so its way in one frame times the frame
            // rate is the speed of the run: 0.08 at 30 frames a second gives 2.4.
            const float speed = (to.z - from.z) * run.fps;
            if (std::max(from.y, to.y) <= contactFloor_[SourceMotion::Run][foot] + nearFloor && speed > 0)
                speeds.push_back(speed);
        }
    }
    if (speeds.empty()) return;
    std::ranges::sort(speeds);
    // Taking the middle of the sorted speeds keeps a few odd frames from shifting the result.
    motion.runStrideSpeed = Clamp(speeds[speeds.size() / 2], 1.5f, 3.0f);
    Log::Info("ZOMOBILE_SOURCE_STRIDE_REFERENCE: actor={} race={} speed={} contacts={}", actor, race,
              Fixed(motion.runStrideSpeed, 3), speeds.size());
}

void StanceFootLock::Release() {
    plantWeight_ = 0;
    plantedFoot_ = NoFoot;
}

/// The one that is low and goes backwards under the body; of two, the lower.
int StanceFootLock::StanceFoot(const SourceMotion& motion, const MotionAction& action, float frame,
                               const SourceMotion::Pose& pose) {
    constexpr float lookBack = 0.5f, leastStep = 0.005f;
    if (frame < action.start + lookBack) return NoFoot;
    motion.SampleFrame(frame - lookBack, previous_);
    int stance = NoFoot;
    // Starts as the greatest height that counts as down and sinks to that of the foot found: with
    // the left at 0.03, a right foot at 0.05 is passed over.
    float lowest = 0.07f;
    for (std::size_t foot : {0, 1}) {
        const Vec3 ankle = pose.positions[Legs[foot].ankle];
        const float height = ankle.y - contactFloor_[std::size_t(action.id)][foot];
        if (height > lowest || ankle.z - previous_.positions[Legs[foot].ankle].z <= leastStep) continue;
        stance = int(foot);
        lowest = height;
    }
    return stance;
}

void StanceFootLock::Apply(const SceneObject& actor, std::span<const Ref<SceneObject>> bones,
                           const SourceMotion& motion, const MotionAction& action, float frame,
                           const SourceMotion::Pose& pose) {
    constexpr float longestWay = 1.2f, highestStep = 0.35f, widestSlip = 0.4f, fadeIn = 0.04f,
                    fadeOut = 0.06f;
    if ((action.id != SourceMotion::Walk && action.id != SourceMotion::Run) || !HasLegs(bones))
        return Release();
    const int stance = StanceFoot(motion, action, frame, pose);
    // A new foot is planted where the animation has it now, with weight 0, so that the leg doesn't
    // jump.
    if (stance != NoFoot && stance != plantedFoot_) {
        plantedFoot_ = stance;
        plantedAnkle_ = bones[Legs[stance].ankle]->Position();
        plantedActor_ = actor.Position();
        plantWeight_ = 0;
    }
    if (plantedFoot_ == NoFoot) return;
    const Vec3 way = actor.Position() - plantedActor_;
    // Once the actor is this far from where it planted the foot, holding on would drag the leg
    // back to a spot left behind.
    if (glm::length(way) > longestWay || std::abs(way.y) > highestStep) return Release();
    const bool stands = stance == plantedFoot_;
    // When the foot no longer stands it stays planted until its weight has run down to 0, so it
    // comes free gradually.
    plantWeight_ =
        MoveTowards(plantWeight_, stands ? 1 : 0, Clock::FrameTime() / (stands ? fadeIn : fadeOut));
    const Leg& leg = Legs[plantedFoot_];
    // Height is left to the animation. A sideways slip of 0.1 at weight 0.5 moves the target back
    // by 0.05.
    const Vec3 ankle = bones[leg.ankle]->Position(), slip = (ankle - plantedAnkle_) * Vec3(1, 0, 1);
    if (plantWeight_ <= 0 || glm::length(slip) > widestSlip) return Release();
    AlignTwoBoneLeg(*bones[leg.hip], *bones[leg.knee], *bones[leg.ankle], ankle - slip * plantWeight_);
}

void StanceFootLock::AlignTwoBoneLeg(SceneObject& hip, SceneObject& knee, SceneObject& ankle, Vec3 target) {
    constexpr float shortest = 0.05f, slack = 0.002f, tiny = 0.0001f;
    const Vec3 start = hip.Position(), thigh = knee.Position() - start;
    const float upper = glm::length(thigh), lower = glm::distance(ankle.Position(), knee.Position());
    const float distance = glm::distance(target, start);
    if (std::min({upper, lower, distance}) < shortest) return;
    const Vec3 direction = (target - start) / distance;
    // Kept just inside what the two bones can span, so that the triangle exists and the knee stays
    // a little bent.
    const float reach = Clamp(distance, std::abs(upper - lower) + slack, upper + lower - slack);
    // It bends in the plane in which it is bent already.
    const Vec3 bend = thigh - direction * glm::dot(thigh, direction);
    // A thigh that points straight at the target gives no plane to bend in, and too short a vector
    // to normalize.
    if (Squared(bend) < tiny) return;
    // The law of cosines places the knee along the line to the target and aside from it: with both
    // bones 0.5 and a reach of 0.8, along is 0.4 and aside 0.3.
    const float along = (upper * upper - lower * lower + reach * reach) / (2 * reach);
    const float aside = std::sqrt(std::max(upper * upper - along * along, 0.0f));

    // Turning hip and knee carries the foot along, so its rotation is saved here and set again
    // last.
    const Quat foot = ankle.Rotation();
    hip.SetRotation(FromTo(thigh, direction * along + glm::normalize(bend) * aside) * hip.Rotation());
    // Measured after the hip has turned, because that has moved knee and ankle.
    const Vec3 shin = ankle.Position() - knee.Position(), goal = start + direction * reach - knee.Position();
    if (Squared(shin) > tiny && Squared(goal) > tiny) knee.SetRotation(FromTo(shin, goal) * knee.Rotation());
    ankle.SetRotation(foot);
}

}  // namespace ZoMobile
