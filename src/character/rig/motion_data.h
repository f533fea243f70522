#pragma once

#include <array>
#include <string>
#include <vector>

#include "base/bytes.h"
#include "base/record.h"
#include "engine/scene/space.h"

namespace ZoMobile {

// How characters move: a skeleton with named motions, as a JSON header, and the packed frames beside it.
// Motions count their frames at 30 a second; the frames that are stored may be closer or wider.

struct MotionJoint {
    std::string name;
    int parent = 0;  ///< -1 for joint 0 only; parents come before their children
    std::vector<float> pos;
    std::vector<float> rot;  ///< x, y, z, w; used when the joint has no track of its own

    template <class Visitor>
    void Fields(Visitor& field) {
        field("name", name);
        field("parent", parent);
        field("pos", pos);
        field("rot", rot);
    }
};

struct MotionAction {
    int id = 0;
    std::string name;
    float start = 0, end = 0;  ///< frames of 30 a second
    float fps = 0;             ///< 30 plays in real time; 0 means not given
    float blend = 0;           ///< seconds in which it fades in

    template <class Visitor>
    void Fields(Visitor& field) {
        field("id", id);
        field("name", name);
        field("start", start);
        field("end", end);
        field("fps", fps);
        field("blend", blend);
    }
};

struct MotionHeader {
    int rate = 0;           ///< stored frames a second
    int n = 0;              ///< stored frames
    std::vector<int> rotJ;  ///< the joint that each track turns
    std::vector<MotionJoint> joints;
    std::vector<MotionAction> actions;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("rate", rate);
        field("n", n);
        field("rotJ", rotJ);
        field("joints", joints);
        field("actions", actions);
    }
};

/// Throws DataError with the reason when header and frames do not fit together.
void CheckMotion(const MotionHeader& header, ByteSpan frames, std::size_t fewestJoints);

/// One frame on its way into a file: where the root is, and how each joint turns against its parent.
struct MotionFrame {
    Vec3 root{0};
    std::vector<Quat> turns;  ///< one for each track
};
/// A turn as files and memory keep it.
struct PackedTurn {
    std::int16_t x = 0, y = 0, z = 0, w = 0;

    static PackedTurn Of(const Quat& turn);
    Quat Unpacked() const {
        constexpr float whole = 1 / 32767.0f;
        return {float(w) * whole, float(x) * whole, float(y) * whole, float(z) * whole};
    }
};
/// The frames as they are stored: all places of the root, then track by track.
Bytes PackMotion(const std::vector<MotionFrame>& frames);

/// The joint's own place, for header and model alike.
MotionJoint MakeMotionJoint(std::string name, int parent, Vec3 position, const Quat& rotation);

}  // namespace ZoMobile
