#pragma once

#include <map>
#include <string>
#include <vector>

#include "character/rig/motion_data.h"
#include "engine/draw/models/clip.h"
#include "tools/figures/pose.h"

namespace ZoMobile::Tools {

// The motions of the figures, as they stand in assets/plans/figures/motions.json.

/// Walking or running. The feet on the ground move exactly as fast as the ground does under the figure.
struct Gait {
    float speed = 1.35f;  ///< metres a second
    bool backwards = false;
    float stance = 0.6f;                             ///< how much of the time a foot is on the ground
    float lift = 0.06f;                              ///< how high feet swing
    float narrow = 0.03f;                            ///< how far the feet come towards the middle
    float heelStrike = 18, heelOff = 32, kick = 45;  ///< degrees of the sole
    float drop = 0.02f, bob = 0.018f, lowAt = 0;     ///< of the hips; lowest at that share of a step
    float lean = 3, sway = 0.02f, roll = 4;
    float hipTurn = 6, chestTurn = 10;
    float arms = 24, armsForward = 4, armsOut = 10, elbows = 18, elbowSwing = 14;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("speed", speed);
        field("backwards", backwards);
        field("stance", stance);
        field("lift", lift);
        field("narrow", narrow);
        field("heelStrike", heelStrike);
        field("heelOff", heelOff);
        field("kick", kick);
        field("drop", drop);
        field("bob", bob);
        field("lowAt", lowAt);
        field("lean", lean);
        field("sway", sway);
        field("roll", roll);
        field("hipTurn", hipTurn);
        field("chestTurn", chestTurn);
        field("arms", arms);
        field("armsForward", armsForward);
        field("armsOut", armsOut);
        field("elbows", elbows);
        field("elbowSwing", elbowSwing);
    }
};

struct MotionSource {
    struct Alias {
        int id = 0;
        std::string name;
        template <class Visitor>
        void Fields(Visitor& field) {
            field("id", id);
            field("name", name);
        }
    };
    int id = 0;
    std::string name;
    std::vector<Alias> also;  ///< others that play the same
    float seconds = 1, blend = 0.2f;
    float strike = 0;  ///< when the blow lands or the arrow leaves
    bool loop = false;
    int breaths = 0;  ///< drawn during the motion
    std::optional<Gait> gait;
    /// { "t": 0.5, "pose": "name of a pose", "hips": [0, -0.1, 0] }: what a key leaves out goes on from the
    /// key before to the one after.
    std::vector<JsonValue> keys;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("id", id);
        field("name", name);
        field("also", also);
        field("seconds", seconds);
        field("blend", blend);
        field("strike", strike);
        field("loop", loop);
        field("breaths", breaths);
        field("gait", gait);
        field("keys", keys);
    }
};

struct MotionSources {
    std::map<std::string, JsonValue> poses;
    /// What each set of motion data adds to every pose: how those people hold themselves.
    std::map<std::string, JsonValue> bearing;
    std::vector<MotionSource> motions;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("poses", poses);
        field("bearing", bearing);
        field("motions", motions);
    }
};

struct MotionSet {
    MotionHeader header;
    std::vector<MotionFrame> frames;
};
/// The motions for people of this build. The first frame is the figure as it was modelled.
MotionSet MakeMotions(const MotionSources& sources, const std::string& set, const std::vector<Bone>& bones);
/// One of them as tracks for a model of its own, whose skeleton hangs at that path.
std::vector<ClipTrack> TracksOf(const MotionSet& set, std::string_view motion, const std::vector<Bone>& bones,
                                const std::string& skeleton);
/// Its part of the table that tells when things happen in the motions.
std::string TimingRows(const MotionSources& sources, const std::string& set, const MotionHeader& header);

}  // namespace ZoMobile::Tools
