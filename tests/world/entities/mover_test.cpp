/*
 * Feeds a mover with reports of where an entity is and checks the way it makes of them, frame by
 * frame. MoveTo, Face and the like only set what is wanted, and position and rotation are read
 * after Frames has run, 0.02 seconds to a frame. North is +z with yaw 0 and east is +x with yaw
 * 90. Each test starts from a fresh mover at (100, 100).
 */
#include "tests/world/entities/world_rig.h"
#include "world/entities/remote_entity_mover.h"

namespace ZoMobile {

struct MoverTest : WorldTest {
    MoverTest() {
        // The reports say 10, and once 50, for the height, yet the tests expect 10.03 to stay.
        mover->Owner().SetPosition({100, 10.03f, 100});
        mover->Init(0);
    }
    Vec3 At() const { return mover->Owner().Position(); }
    // Made after the WorldTest base and before the constructor's body, which already uses it.
    Ref<RemoteEntityMover> mover = &SceneObject::Make("Actor").Add<RemoteEntityMover>();
};

TEST_F(MoverTest, EvenReportsBecomeAnEvenWay) {
    // A player who runs north at 4.5 m/s and is reported every 0.3 seconds.
    float slowest = 100, fastest = 0;
    for (int report = 1; report <= 12; ++report) {
        mover->MoveTo({100, 10, 100 + 1.35f * float(report)}, 4.5f, true, RemoteEntityMover::Kind::Player);
        for (int frame = 0; frame < 15; ++frame) {
            const float before = At().z;
            Frames(1);
            // The first three reports only bring the mover up to speed; its evenness is measured
            // from the fourth on. Each report lasts 15 frames, which is 0.3 seconds and 1.35 m.
            if (report < 4) continue;
            slowest = std::min(slowest, (At().z - before) / 0.02f);
            fastest = std::max(fastest, (At().z - before) / 0.02f);
        }
    }
    EXPECT_GT(slowest, 3.5f);
    EXPECT_LT(fastest, 5.5f);
    EXPECT_TRUE(mover->IsMoving());
    EXPECT_FLOAT_EQ(At().y, 10.03f);

    // This stop names the very place of the last report, so the mover must neither fall short of
    // it nor stay ahead.
    mover->MoveTo({100, 10, 116.2f}, 4.5f, false, RemoteEntityMover::Kind::Player);
    Frames(40);
    EXPECT_NEAR(At().z, 116.2f, 0.03f);
    EXPECT_FALSE(mover->IsMoving());
}

TEST_F(MoverTest, WhoStopsGoesOnFacingWhereItRan) {
    for (int report = 0; report <= 8; ++report) {
        mover->MoveTo({100, 10, 100 + 1.35f * float(report)}, 4.5f, true, RemoteEntityMover::Kind::Player);
        Frames(15);
    }
    // The last report said 110.8, so the mover has run on by more than half a metre. The stop then
    // calls it back, and on that way it must not turn round.
    EXPECT_GT(At().z, 111.3f) << "ahead of the reports";
    mover->MoveTo({100, 10, 110.8f}, 0, false, RemoteEntityMover::Kind::Player);
    Frames(40);
    EXPECT_NEAR(At().z, 110.8f, 0.03f);
    EXPECT_NEAR(DeltaAngle(0, ToEuler(mover->Owner().Rotation()).y), 0, 1);
}

// The counterpart to the stop after a run: here the reports themselves lead 0.2 m south, so the
// mover has to face that way. The absolute value is taken because 180 and -180 are the same
// direction.
TEST_F(MoverTest, AShortStepBackTurnsItToo) {
    for (const bool moving : {true, false}) {
        mover->MoveTo({100, 10, 99.8f}, moving ? 1.35f : 0, moving, RemoteEntityMover::Kind::Player);
        Frames(moving ? 5 : 40);
    }
    EXPECT_NEAR(std::abs(DeltaAngle(0, ToEuler(mover->Owner().Rotation()).y)), 180, 1);
}

TEST_F(MoverTest, AStopAroundTheCornerTurnsIt) {
    mover->MoveTo({100, 10, 103}, 4.5f, true, RemoteEntityMover::Kind::Player);
    Frames(30);
    // The stop lies 1.5 m east of the last report, a real change of way, so the mover ends facing
    // east.
    mover->MoveTo({101.5f, 10, 103}, 0, false, RemoteEntityMover::Kind::Player);
    Frames(40);
    EXPECT_NEAR(ToEuler(mover->Owner().Rotation()).y, 90, 1);
}

// A wish to face east, given during the run, must wait: the yaw stays north while reports come and
// turns to 90 once the mover stands. The second round sends no stop, so 60 frames of silence have
// to count as one.
TEST_F(MoverTest, WhoActsOnTheRunTurnsWhenItStops) {
    auto yaw = [&] { return ToEuler(mover->Owner().Rotation()).y; };
    for (const bool told : {true, false}) {
        mover->Snap({100, 10, 100});
        for (int report = 0; report <= 8; ++report) {
            mover->MoveTo({100, 10, 100 + 0.45f * float(report)}, 4.5f, true,
                          RemoteEntityMover::Kind::Player);
            // The target takes the mover's own z, so it lies due east wherever the run has come
            // to.
            if (report > 5) mover->Face({110, 10, At().z});
            Frames(5);
            if (report > 5) EXPECT_NEAR(yaw(), 0, 1);
        }
        if (told) mover->MoveTo({100, 10, 103.8f}, 0, false, RemoteEntityMover::Kind::Player);
        Frames(told ? 20 : 60);
        EXPECT_NEAR(yaw(), 90, 1) << (told ? "" : "though its reports just ended");
    }
}

TEST_F(MoverTest, AFarReportPutsItThereAtOnce) {
    mover->MoveTo({140, 50, 100}, 5, true);
    // A jump of 40 m is taken at once, and although the report says it moves, nothing is left to
    // walk.
    EXPECT_EQ(At(), Vec3(140, 10.03f, 100));
    EXPECT_FALSE(mover->IsMoving());
}

TEST_F(MoverTest, SpeedStaysNearWhatWasAnnounced) {
    struct {
        RemoteEntityMover::Kind kind;
        float fastest;
    } cases[] = {{RemoteEntityMover::Kind::Player, 8}, {RemoteEntityMover::Kind::Npc, 15}};
    for (const auto& c : cases) {
        mover->Snap({100, 10, 100});
        for (int report = 0; report < 3; ++report) {
            // The same far goal is repeated, so the mover is well behind and hurries. At 15 m/s it
            // covers at most 4.5 m in 15 frames, so it is the limit on speed that is measured and
            // not the arrival.
            mover->MoveTo({100, 10, 120}, 5, true, c.kind);
            Frames(5);
        }
        const float before = At().z;
        Frames(1);
        EXPECT_NEAR((At().z - before) / 0.02f, c.fastest, 0.1f);
    }
}

TEST_F(MoverTest, TurnsTheShortWayAtItsSpeed) {
    mover->FaceImmediately(350);
    mover->FaceYaw(80);
    // Three frames are 0.06 s, and 43.2 degrees in that time make 720 a second. Seven frames would
    // allow 100.8, so the turn must end at 80 without going past it.
    Frames(3);  // 43 of 90 degrees
    EXPECT_NEAR(DeltaAngle(350, ToEuler(mover->Owner().Rotation()).y), 43.2f, 0.1f);
    Frames(4);
    EXPECT_NEAR(ToEuler(mover->Owner().Rotation()).y, 80, 0.1f);
}

TEST_F(MoverTest, TheDeadStayUntilRevived) {
    mover->MoveTo({100, 10, 110}, 5, true);
    mover->Kill();
    Frames(10);
    // The report came before the death and still must not move it by the least bit. After Revive
    // it is given anew, so nothing here relies on the old one being kept.
    EXPECT_EQ(At().z, 100);
    mover->Revive();
    mover->MoveTo({100, 10, 110}, 5, true);
    Frames(10);
    EXPECT_GT(At().z, 100.5f);
}

}  // namespace ZoMobile
