/*
 * Packs a tiny three-joint motion in memory and checks that sampling carries each parent's
 * movement on to its children between frames, and that header and frame bytes which do not fit
 * together are refused with a telling message. SmallMotion keeps header and bytes side by side, so
 * a test can spoil one of them and let CheckMotion name the fault. The expected places can be
 * worked out by hand from the climb and the turn.
 */
#include "character/rig/motion_source.h"

#include <gmock/gmock.h>

#include "base/errors.h"

namespace ZoMobile {
namespace {

using testing::HasSubstr;

/// A root that climbs a metre a frame, and an arm on it that turns a quarter a frame.
struct SmallMotion {
    MotionHeader header;
    Bytes frames;

    explicit SmallMotion(int count = 3) {
        header.rate = 30;
        header.n = count;
        header.rotJ = {1};
        // The root's place of 9 must not show up in a sample: the frames place the root, so at
        // frame 0 the tip lies at 2, 0, 0.
        header.joints = {MakeMotionJoint("Hips", -1, Vec3(9), Quat(1, 0, 0, 0)),
                         MakeMotionJoint("Arm", 0, {1, 0, 0}, Quat(1, 0, 0, 0)),
                         MakeMotionJoint("Tip", 1, {1, 0, 0}, Quat(1, 0, 0, 0))};
        header.actions = {{.id = 4, .name = "Wave", .start = 0, .end = 1, .fps = 30}};
        std::vector<MotionFrame> all;
        for (int i = 0; i < count; ++i)
            all.push_back({{0, float(i), 0}, {FromEuler({0, 0, 90.0f * float(i)})}});
        frames = PackMotion(all);
    }
    // Gives the message of the DataError, or an empty text if header and frames pass.
    std::string Fault(std::size_t fewestJoints = 1) const {
        try {
            CheckMotion(header, frames, fewestJoints);
        } catch (const DataError& error) {
            return error.what();
        }
        return "";
    }
};

Vec3 TipAt(const ZoCleanMotionSource& source, float frame) {
    std::vector<Mat4> joints(source.JointCount());
    source.Sample(frame, joints);
    return Vec3(joints[2][3]);
}

MATCHER_P(IsNear, place, "") { return glm::distance(arg, Vec3(place)) < 0.001f; }

TEST(MotionSource, JointsFollowTheirParentsBetweenFrames) {
    SmallMotion motion;
    const ZoCleanMotionSource source(motion.header, motion.frames);
    EXPECT_THAT(TipAt(source, 0), IsNear(Vec3(2, 0, 0)));
    // The root is at height 1 and the arm at 1, 1, 0, turned by 90 degrees, so the tip's own
    // offset of 1, 0, 0 points straight up.
    EXPECT_THAT(TipAt(source, 1), IsNear(Vec3(1, 2, 0)));
    const float half = std::sqrt(0.5f);
    EXPECT_THAT(TipAt(source, 0.5f), IsNear(Vec3(1 + half, 0.5f + half, 0)));
    // Beyond both ends the last and the first frame stay.
    EXPECT_THAT(TipAt(source, 99), IsNear(Vec3(0, 2, 0)));
    EXPECT_THAT(TipAt(source, -5), IsNear(Vec3(2, 0, 0)));
    std::vector<Mat4> tooFew(2);
    EXPECT_THROW(source.Sample(0, tooFew), ArgumentError);
}

TEST(MotionSource, RefusesWhatDoesNotFitTogether) {
    EXPECT_EQ(SmallMotion().Fault(), "");
    EXPECT_EQ(SmallMotion().Fault(24), "Native motion header is incomplete");
    EXPECT_EQ(SmallMotion(1).Fault(), "Native motion header is incomplete");
    auto fault = [](auto change) {
        SmallMotion motion;
        change(motion);
        return motion.Fault();
    };
    EXPECT_THAT(fault([](auto& m) { m.frames.push_back(0); }), HasSubstr("length mismatch"));
    EXPECT_THAT(fault([](auto& m) { m.header.joints[0].parent = 0; }), HasSubstr("joint at index 0"));
    // A parent has to come before its child, so a joint cannot name itself either.
    EXPECT_THAT(fault([](auto& m) { m.header.joints[2].parent = 2; }), HasSubstr("joint at index 2"));
    EXPECT_THAT(fault([](auto& m) { m.header.joints[1].rot.pop_back(); }), HasSubstr("joint at index 1"));
    EXPECT_THAT(fault([](auto& m) { m.header.rotJ[0] = 3; }), HasSubstr("rotation track"));
    EXPECT_THAT(fault([](auto& m) { m.header.actions[0].end = 3; }), HasSubstr("frame range"));
    // Three frames are numbered 0 to 2: an end of 3 is out, a fraction below it is still in.
    EXPECT_EQ(fault([](auto& m) { m.header.actions[0].end = 2.9f; }), "");
    // A count whose frames would not fit into 32 bits.
    EXPECT_THAT(fault([](auto& m) { m.header.n = 0x7FFFFFFF; }), HasSubstr("length mismatch"));
}

TEST(MotionSource, FindsPlayableActions) {
    SmallMotion motion;
    motion.header.actions = {{.id = 1, .name = "Walk", .end = 1, .fps = 30},
                             {.id = 2, .name = "walk", .end = 2, .fps = 30},
                             {.id = 3, .name = "Breath_Bow0", .end = 1},
                             {.id = 4, .name = "attack", .end = 1}};
    const ZoCleanMotionSource source(motion.header, motion.frames);
    // Case does not matter, and of two names that match, the first in the list wins.
    EXPECT_EQ(source.Action("WALK")->id, 1);
    EXPECT_EQ(source.Action(2)->name, "walk");
    EXPECT_EQ(source.Action("breath_bow0")->fps, 30);
    // An action that cannot be played is not found by name, yet it stays in the list.
    EXPECT_EQ(source.Action("attack"), nullptr);
    EXPECT_EQ(source.Actions().size(), 4u);
}

}  // namespace
}  // namespace ZoMobile
