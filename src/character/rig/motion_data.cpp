/*
 * Checks motion data and packs it for storage. CheckMotion holds header and frames against each
 * other and throws at the first mismatch, so that later code can index by joint, track and frame.
 * PackMotion writes the layout whose size that check expects.
 */
#include "character/rig/motion_data.h"

#include <set>

#include "base/numbers.h"

namespace ZoMobile {

void CheckMotion(const MotionHeader& header, ByteSpan frames, std::size_t fewestJoints) {
    if (header.rate <= 0 || header.n <= 1 || header.joints.empty() || header.joints.size() < fewestJoints ||
        header.actions.empty())
        throw DataError("Native motion header is incomplete");
    // Each frame has 12 bytes for the root and 8 per track: 10 frames with 2 tracks make 280. The
    // 64-bit arithmetic keeps large counts from overflowing.
    if (frames.size() != std::uint64_t(header.n) * (8 * std::uint64_t(header.rotJ.size()) + 12))
        throw DataError("Native motion payload length mismatch");
    for (int i = 0; i < int(header.joints.size()); ++i) {
        const MotionJoint& joint = header.joints[std::size_t(i)];
        // Parents before children rules out loops and lets one forward pass place the joints.
        const bool parentFits = i == 0 ? joint.parent == -1 : joint.parent >= 0 && joint.parent < i;
        if (joint.name.empty() || !parentFits || joint.pos.size() != 3 || joint.rot.size() != 4)
            throw DataError("Invalid native joint at index " + std::to_string(i));
    }
    std::set<int> turned;
    for (int joint : header.rotJ)
        if (joint < 0 || joint >= int(header.joints.size()) || !turned.insert(joint).second)
            throw DataError("Invalid native rotation track");
    for (const MotionAction& action : header.actions)
        // Written so that what is no number fails too.
        if (action.name.empty() || !(action.start >= 0) || !(action.end >= action.start) ||
            !(action.fps >= 0) || !(action.end * float(header.rate) / 30 < float(header.n)))
            throw DataError("Invalid native action frame range");
}

PackedTurn PackedTurn::Of(const Quat& turn) {
    auto packed = [](float part) {
        // Without the clamp, a part slightly above 1 would not fit into 16 bits.
        return static_cast<std::int16_t>(RoundToInt(Clamp(part, -1.0f, 1.0f) * 32767));
    };
    return {packed(turn.x), packed(turn.y), packed(turn.z), packed(turn.w)};
}

Bytes PackMotion(const std::vector<MotionFrame>& frames) {
    ByteWriter out;
    for (const MotionFrame& frame : frames) out.Put(frame.root.x).Put(frame.root.y).Put(frame.root.z);
    // The first frame sets the number of tracks; a later frame with fewer makes at() throw. The
    // test for emptiness protects front().
    for (std::size_t track = 0; !frames.empty() && track < frames.front().turns.size(); ++track)
        for (const MotionFrame& frame : frames) {
            const PackedTurn turn = PackedTurn::Of(frame.turns.at(track));
            out.Put(turn.x).Put(turn.y).Put(turn.z).Put(turn.w);
        }
    return out.Release();
}

MotionJoint MakeMotionJoint(std::string name, int parent, Vec3 position, const Quat& rotation) {
    return {std::move(name),
            parent,
            {position.x, position.y, position.z},
            {rotation.x, rotation.y, rotation.z, rotation.w}};
}

}  // namespace ZoMobile
