/*
 * Turns sampled joint rotations into local placements for the nodes of a wing. Bind matches joints
 * to nodes and works out how the motion's axes map to the model's; SetAction picks a motion and
 * notes where the fade begins; Advance only moves the clocks, and SampleCurrent writes the pose.
 * Joint n is node n + 1 throughout, and parents must precede children, because each node is
 * computed from its finished parent.
 */
#include "character/worn/wings/wing_motion.h"

#include <glm/matrix.hpp>

#include "base/text.h"
#include "character/rig/motion_source.h"

namespace ZoMobile {

namespace {

// In seconds. It also keeps the two edges of smoothstep apart when a motion gives no blend time.
constexpr float ShortestBlend = 0.2f;

// Seconds from frames: 10 to 40 at 30 fps is 1. A rate below 1 counts as 1, which rules out a
// division by zero.
float LengthOf(const MotionAction& action) {
    return std::max(action.end - action.start, 0.0f) / std::max(action.fps, 1.0f);
}

}  // namespace

std::optional<ZoWingNativeMotion> ZoWingNativeMotion::Bind(const WingFile& file, Pose pose) {
    const ZoCleanMotionSource* source = file.motion.get();
    if (!source || source->JointCount() >= file.nodes.size()) return std::nullopt;
    for (std::size_t joint = 0; joint < source->JointCount(); ++joint)
        if (!SameIgnoringCase(source->Joints()[joint].name, file.nodes[joint + 1].name)) return std::nullopt;

    ZoWingNativeMotion motion(file);
    auto& nodes = motion.nodes_;
    auto& sampled = motion.sampled_;
    nodes.resize(source->JointCount() + 1);
    sampled.resize(source->JointCount());
    for (std::size_t node = 0; node < nodes.size(); ++node) {
        nodes[node].rotation = motion.ParentOf(node).rotation * pose[node].rotation;
        nodes[node].matrix = Within(motion.ParentOf(node).matrix, pose[node].Matrix());
    }
    // The model as it came is taken for the first frame of standing.
    const MotionAction* reference =
        source->Action(WingIdle) ? source->Action(WingIdle) : source->Action(WingMoving);
    source->SampleTurns(reference ? reference->start : 0, sampled);
    // Chosen so that basis_ times the first joint's reference turn gives that node's own rotation.
    // fromMotion then takes up what is left for each joint, so the reference frame reproduces the
    // given pose exactly. The conjugate serves as inverse, which holds for unit quaternions only.
    motion.basis_ = nodes[1].rotation * glm::conjugate(sampled[0]);
    for (std::size_t node = 1; node < nodes.size(); ++node)
        nodes[node].fromMotion = glm::conjugate(motion.basis_ * sampled[node - 1]) * nodes[node].rotation;
    return motion;
}

const ZoWingNativeMotion::Node& ZoWingNativeMotion::ParentOf(std::size_t node) const {
    static constexpr Node model;
    const int parent = file_->nodes[node].parent;
    return parent < 0 ? model : nodes_[parent];
}

void ZoWingNativeMotion::CaptureBlendStart() {
    for (Node& node : nodes_) {
        node.blendFrom = node.rotation;
        node.blendPosition = Vec3(node.matrix[3]);
    }
}

bool ZoWingNativeMotion::SetAction(int id, Pose pose) {
    if (id == actionId_) return false;
    const MotionAction* action = file_->motion->Action(id);
    if (!action) action = file_->motion->Action(id = WingIdle);
    // Tested again since id may have become WingIdle: asking for a missing motion while idle must
    // not restart it.
    if (!action || id == actionId_) return false;
    // The fade starts from nodes_, which lag behind the clock after Advance.
    if (stale_) SampleCurrent(pose);
    // Between standing and moving the beat goes on.
    float phase = 0;
    // Taken before action_ changes: 2.5 seconds into a 2 second motion is phase 0.25, so a 1
    // second motion starts at 0.25.
    if (action_ && id <= WingIdle && actionId_ <= WingIdle && LengthOf(*action_) > 0)
        phase = glm::fract(elapsed_ / LengthOf(*action_));
    CaptureBlendStart();
    action_ = action;
    actionId_ = id;
    blendElapsed_ = 0;
    elapsed_ = phase * LengthOf(*action);
    // blendElapsed_ is 0 here, so the share is 0 and the joints stay where they were; the fade
    // shows from the next Advance on.
    SampleCurrent(pose);
    return true;
}

void ZoWingNativeMotion::Advance(float seconds) {
    if (!action_) return;
    stale_ = true;
    elapsed_ += std::max(seconds, 0.0f);
    blendElapsed_ += std::max(seconds, 0.0f);
}

void ZoWingNativeMotion::SampleCurrent(Pose pose) {
    if (!action_) return;
    stale_ = false;
    const float length = LengthOf(*action_);
    // With a length of 1.5, an elapsed time of 3.5 plays at 0.5, but death stays at 1.5.
    const float played = actionId_ == WingDeath ? std::min(elapsed_, length)
                         : length > 0           ? std::fmod(elapsed_, length)
                                                : 0;
    const ZoCleanMotionSource& source = *file_->motion;
    const Vec3 root = source.SampleTurns(action_->start + action_->fps * played, sampled_);
    const float share = glm::smoothstep(0.0f, std::max(action_->blend, ShortestBlend), blendElapsed_);

    for (std::size_t index = 1; index < nodes_.size(); ++index) {
        Node& node = nodes_[index];
        const Node& parent = ParentOf(index);
        const Quat& turn = sampled_[index - 1];
        // In native space the turn already is the rotation in the model.
        const Quat target = file_->nativeSpace ? turn : basis_ * turn * node.fromMotion;
        node.rotation = share < 1 ? Between(node.blendFrom, target, share) : target;
        pose[index].rotation = glm::conjugate(parent.rotation) * node.rotation;
        // Otherwise only rotations change, and positions stay as the caller's pose has them.
        if (!file_->nativeSpace) continue;

        const MotionJoint& joint = source.Joints()[index - 1];
        // Built from unblended turns and parent positions; the fade is applied afterwards, so it
        // never adds up along the chain.
        node.sampledPosition =
            joint.parent < 0 ? root
                             : nodes_[joint.parent + 1].sampledPosition +
                                   sampled_[joint.parent] * Vec3(joint.pos[0], joint.pos[1], joint.pos[2]);
        const Vec3 place = glm::mix(node.blendPosition, node.sampledPosition, share);
        pose[index].position = glm::inverse(glm::mat3(parent.matrix)) * (place - Vec3(parent.matrix[3]));
        // Children read this matrix later in the same loop.
        node.matrix = Within(parent.matrix, pose[index].Matrix());
    }
}

}  // namespace ZoMobile
