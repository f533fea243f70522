/*
 * Checks how stat and skill points are spent and how the dead come back. A stat point changes
 * nothing until the server answers, whereas a skill point is taken at once and given back if the
 * answer shows a refusal. Several skill points may be under way together, so each answer has to be
 * set against those still open.
 */
#include "session/self/points.h"
#include "session/items/items.h"
#include "session/self/self.h"
#include "session/self/zones.h"

#include "tests/session/self/character_test.h"

namespace ZoMobile {

namespace {

struct PointsTest : CharacterTest {
    // The values must be set before Enter, which brings them into the session. Place 0 of the
    // skill points holds the free ones.
    PointsTest() {
        self.BonusPoints = 2;
        self.Dexterity = 255;
        self.Strength = 60;
        self.SkillPoints = {3, 0, 0, 0, 0, 0, 10, 70, 0};
        Enter();
    }
    int SkillPoint(std::size_t place) { return rig->Self().SelfInfo().SkillPoints->at(place); }
};

}  // namespace

TEST_F(PointsTest, OneStatPointAtATime) {
    PointsFamily& points = rig->Points();
    EXPECT_FALSE(points.RequestStatPoint(3));  // full
    EXPECT_FALSE(points.RequestStatPoint(6));
    EXPECT_TRUE(points.RequestStatPoint(1));
    EXPECT_FALSE(points.RequestStatPoint(1));
    // An unanswered request blocks the next one, but not for good: after five seconds another may
    // be sent.
    rig.clock.Pass(5);
    EXPECT_TRUE(points.RequestStatPoint(1));
    EXPECT_EQ(rig.Sent().size(), 2u);

    auto answer =
        ZoByteBuffer::Of(u8(1), u8(61), u8(0), u16(1100), u16(550), u16(90), u32(7000), u16(1050), u16(500));
    rig.Receive(WizPointChange, answer.View());
    const SelfPlayerInfo& info = rig->Self().SelfInfo();
    EXPECT_EQ(info.Strength, 61);
    EXPECT_EQ(info.HP, 1050);
    EXPECT_EQ(rig->Items().Inventory().MaxWeight(), 7000u);
    EXPECT_EQ(info.BonusPoints, 1);
    // Each answer costs one bonus point. The first left 1, so these two would lead to -1 if the
    // count did not stop at 0.
    for (int i = 0; i < 2; ++i) rig.Receive(WizPointChange, answer.View());
    EXPECT_EQ(info.BonusPoints, 0);
    EXPECT_FALSE(points.RequestStatPoint(1));
}

TEST_F(PointsTest, ARefusedSkillPointComesBack) {
    EXPECT_FALSE(rig->Points().RequestSkillPoint(4));
    EXPECT_FALSE(rig->Points().RequestSkillPoint(7));  // as high as the level
    EXPECT_TRUE(rig->Points().RequestSkillPoint(6));
    EXPECT_EQ(SkillPoint(0), 2);
    EXPECT_EQ(SkillPoint(6), 11);
    rig.Receive(WizSkillptChange, u8(6), u8(10));
    EXPECT_EQ(SkillPoint(0), 3);
    EXPECT_EQ(SkillPoint(6), 10);
}

TEST_F(PointsTest, SkillPointsSpentTogetherAreAllSpent) {
    for (u8 tree : {6, 5, 6}) EXPECT_TRUE(rig->Points().RequestSkillPoint(tree));
    EXPECT_EQ(SkillPoint(0), 0);
    // The 5 does not yet allow for the three points under way, so 2 are free. The refusal in tree
    // 5 then makes it 3. Tree 6 stays at 12 throughout, even when the answer to its first point
    // says 11.
    rig.Receive(WizLevelChange, u16(321), u8(71), i16(0), u8(5), i64(0), i64(0), ByteSpan(Bytes(8)));
    for (const auto [tree, value, free] : {std::array<u8, 3>{6, 11, 2}, {5, 0, 3}, {6, 12, 3}}) {
        rig.Receive(WizSkillptChange, tree, value);
        EXPECT_EQ(SkillPoint(0), free) << "the second one was refused";
        EXPECT_EQ(SkillPoint(6), 12);
    }
}

TEST_F(PointsTest, AServerMayTellOnlyOfSkillPointsThatItRefuses) {
    for (int i = 0; i < 3; ++i) rig->Points().RequestSkillPoint(6);
    // After 11 seconds without an answer the three points count as accepted, so the 5 free ones
    // below are not reduced. Four more lead from 13 to 17 in tree 6, and the answer 16 gives one
    // back: 1 + 1 = 2 free.
    rig.clock.Pass(11);
    rig.Receive(WizLevelChange, u16(321), u8(71), i16(0), u8(5), i64(0), i64(0), ByteSpan(Bytes(8)));
    EXPECT_EQ(SkillPoint(0), 5);
    for (int i = 0; i < 4; ++i) rig->Points().RequestSkillPoint(6);
    rig.Receive(WizSkillptChange, u8(6), u8(16));
    EXPECT_EQ(SkillPoint(6), 16);
    EXPECT_EQ(SkillPoint(0), 2);
}

TEST_F(PointsTest, ASkillResetNeedsItsWholeAnswer) {
    Heard results(rig->Points().OnSkillResetResult);
    // The number of free points is missing at the end. The result and the gold are still told, but
    // the trees keep their points.
    rig.Receive(WizClassChange, u8(4), u8(1), u32(800));
    EXPECT_EQ(SkillPoint(6), 10);
    rig.Receive(WizClassChange, u8(4), u8(1), u32(800), u8(90));
    EXPECT_EQ(SkillPoint(0), 90);
    EXPECT_EQ(SkillPoint(6), 0);
    EXPECT_EQ(rig->Items().Inventory().Gold(), 800u);
    EXPECT_THAT(results.Take(), ElementsAre("1 800", "1 800"));
}

TEST_F(PointsTest, OnlyTheDeadAreRevived) {
    EXPECT_FALSE(rig->Points().RequestRegene());
    rig.Receive(WizDead, u16(321));
    EXPECT_TRUE(rig->Points().RequestRegene());
    // Far in the east of a large map the coordinates fill the upper half of their range.
    rig.Receive(WizRegene, u16(40000), u16(2500), i16(-15));
    // Positions come in tenths, with the height last. Read as signed, 40000 would turn into
    // -25536.
    EXPECT_EQ(rig->Zones().ServerSpawnPosition(), Vec3(4000, -1.5f, 250));
    rig.Receive(WizWarp, u16(1000), u16(2000));
    EXPECT_EQ(rig->Zones().ServerSpawnPosition(), Vec3(100, 0, 200));
}

}  // namespace ZoMobile
