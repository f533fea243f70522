/*
 * Covers achievements and the burning level, both fed by packets from the server. Achievement
 * definitions and titles arrive as two tables, possibly in pieces, and the change event waits
 * until both are complete. The player's own progress is a separate message that is asked for anew.
 * Time comes from the rig's clock, which the tests move by hand.
 */
#include "session/self/achievements.h"

#include "session/self/burning.h"
#include "tests/session/session_rig.h"

namespace ZoMobile {

// Sends one row of the first table; `last` marks the piece that completes it. The first 40 is the
// title that goes with the achievement.
static void Define(SessionRig& rig, u16 id, u8 tab, bool last) {
    rig.Receive(0x99, u8(64), u8(1), last, u16(1), id, u8(1), tab, u16(40), u16(10), u32(0), u32(0), u16(0),
                u32(5), u32(0), GameText{"Avcı"}, GameText{"Beş av"});
}

TEST(Achievements, TablesAreAskedForUntilBothAreWhole) {
    SessionRig rig;
    AchievementsFamily& all = rig->Achievements();
    int changes = 0;
    all.OnAchieveChanged.Subscribe([&] { ++changes; });
    all.RequestAchieveData();
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(0x99, u8(64)), Packet(0x99, u8(65)), Packet(0x99, u8(4))));
    Define(rig, 9, 2, false);
    Define(rig, 3, 1, false);
    // Defining 3 again replaces the first row, so it leaves tab 1 for tab 2.
    Define(rig, 3, 2, true);
    EXPECT_FALSE(all.AchieveServerSilent());
    rig.clock.Pass(6.1);
    // The first table is whole but the titles are still missing, so after 6.1 seconds the server
    // counts as silent.
    EXPECT_TRUE(all.AchieveServerSilent());
    EXPECT_EQ(changes, 0);
    rig.Receive(0x99, u8(64), u8(2), u8(1), u16(1), u16(40), GameText{"Usta"}, u16(1), u16(2), u16(3), u16(4),
                u16(5), u16(6), i16(-7), u16(8), u16(9));
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(all.FindTitle(40)->Defence, -7);
    // Sorted by id, although 9 came first.
    EXPECT_THAT(all.OfTab(2), ElementsAre(3, 9));
    EXPECT_TRUE(all.OfTab(1).empty());

    rig.Receive(0x99, u8(65), u16(3), u16(40), u16(0), u16(0), u16(1), u16(3), u8(4), u32(5), u32(0));
    EXPECT_FALSE(all.AchieveServerSilent());
    EXPECT_EQ(all.Titles().CoverTitleId, 40);
    // With the tables whole, 64 is not sent again.
    all.RequestAchieveData();
    all.SetSkillTitle(3);
    // Achievement 4 has no definition, so its title goes out as 0, where 3 gets 40.
    all.SetSkillTitle(4);
    EXPECT_THAT(rig.Sent(),
                ElementsAre(Packet(0x99, u8(65)), Packet(0x99, u8(4)), WirePacket{0x99, {17, 3, 0, 40, 0}},
                            WirePacket{0x99, {17, 4, 0, 0, 0}}));
}

TEST(Achievements, RepliesSetTheStatusAndAskForWhatFollows) {
    // An ok of -1 means no event, and an asks of 0 means no packet.
    const struct {
        Bytes reply;
        int status, ok, asks;
    } cases[] = {{{1, 3, 0}, 4, -1, 4},      {{2, 3, 0, 0, 0}, 4, 0, 0}, {{2, 3, 0, 1, 0}, 5, 1, 0},
                 {{6, 3, 0, 1, 0}, 1, 1, 0}, {{7, 3, 0, 1, 0}, 0, 1, 0}, {{16, 3, 0, 9}, 0, 1, 65},
                 {{18, 3, 0}, 0, 1, 65},     {{19, 3, 0, 9}, 0, 0, 65},  {{2, 3, 0, 1}, 0, -1, 0}};
    SessionRig rig;
    int ok = -1;
    rig->Achievements().OnAchieveResult.Subscribe([&](u8, u16, bool done) { ok = done; });
    // One rig serves all rows, so the status carries over and their order matters: the refused {2,
    // 3, 0, 0, 0} keeps the 4 set by the row before. The last reply is a byte short and changes
    // nothing.
    for (const auto& c : cases) {
        rig.Receive(WirePacket{0x99, c.reply});
        const auto sent = rig.Sent();
        EXPECT_EQ(rig->Achievements().StateOf(3).Status, c.status) << int(c.reply[0]);
        EXPECT_EQ(std::exchange(ok, -1), c.ok) << int(c.reply[0]);
        EXPECT_EQ(sent.empty() ? 0 : sent[0].payload[0], c.asks) << int(c.reply[0]);
    }
}

TEST(Burning, IsAskedForSeldomAndReadFromTwoMessages) {
    SessionRig rig;
    for (int i = 0; i < 5; ++i) {
        rig->Burning().RequestBurningInfo();
        rig.clock.Frame(31);
    }
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(0xE9, u8(0xB1)), Packet(0xE9, u8(0xB1))));
    // One byte short of the two-byte level, so the level stays 0.
    rig.Receive(0xE9, u8(0xB1), ByteSpan(Bytes(26)), u8(2));
    EXPECT_EQ(rig->Burning().BurningLevel(), 0);
    // A level of 7 is held at 3.
    rig.Receive(0xE9, u8(0xB1), ByteSpan(Bytes(26)), u16(7));
    EXPECT_EQ(rig->Burning().BurningLevel(), 3);
    // Here the level lies behind two texts of varying length, which have to be read to reach it.
    rig.Receive(0xE9, u8(0xA7), ByteSpan(Bytes(42)), u16(0), GameText{"ab"}, ByteSpan(Bytes(9)),
                GameText{"c"}, u32(0), u16(2));
    EXPECT_EQ(rig->Burning().BurningLevel(), 2);
}

}  // namespace ZoMobile
