/*
 * Checks the list of friends against raw packets: how it is sorted, which answers may change it,
 * and how a refresh differs from a full list. The byte after the opcode says what is meant: 2 a
 * list, 3 an addition, 4 a removal.
 */
#include "session/social/friends.h"

#include "tests/session/session_rig.h"

namespace ZoMobile {

TEST(Friends, TheListIsSortedAndChangesOnlyByWholeSuccesses) {
    SessionRig rig;
    auto names = [&] {
        std::string all;
        for (const FriendInfo& entry : rig->Friends().Friends()) all += entry.Name;
        return all;
    };
    // Two entries, each a name with its length, a number and a state. Sorting ignores capitals, or
    // C would come before a.
    rig.Receive(WirePacket{0x49, {2, 2, 0, 1, 0, 'C', 5, 0, 1, 1, 0, 'a', 6, 0, 0}});
    EXPECT_EQ(names(), "aC");
    // Says two entries but holds one, so the whole list is dropped.
    rig.Receive(WirePacket{0x49, {2, 2, 0, 1, 0, 'x', 5, 0, 1}});
    rig.Receive(WirePacket{0x49, {3, 2, 1, 0, 'b', 7, 0, 1}});
    EXPECT_EQ(names(), "aC");
    // The 0 is success. A matches the known a and replaces it.
    rig.Receive(WirePacket{0x49, {3, 0, 1, 0, 'A', 7, 0, 1}});
    EXPECT_EQ(names(), "AC");
    rig.Receive(WirePacket{0x49, {4, 0, 1, 0, 'c', 0, 0, 0}});
    EXPECT_EQ(names(), "A");
}

// The list on its way still names b, but the removal came after the request and wins. Once b is
// added again, the same list keeps both.
TEST(Friends, WhoeverIsRemovedDuringARefreshDoesNotComeBack) {
    SessionRig rig;
    const WirePacket both{0x49, {2, 2, 0, 1, 0, 'a', 5, 0, 1, 1, 0, 'b', 6, 0, 1}};
    rig.Receive(both);
    rig->Friends().SendFriendRemove("b");
    rig->Friends().RequestFriendStatus();
    rig.Receive(WirePacket{0x49, {4, 0, 1, 0, 'b', 0, 0, 0}});
    rig.Receive(both);
    EXPECT_EQ(rig->Friends().Friends().size(), 1u);
    rig.Receive(WirePacket{0x49, {3, 0, 1, 0, 'b', 6, 0, 1}});
    rig.Receive(both);
    EXPECT_EQ(rig->Friends().Friends().size(), 2u);
}

TEST(Friends, ARefreshNamesTheFirstTwentyFourAndLosesNobodyElse) {
    SessionRig rig;
    rig->Friends().RequestFriendStatus();
    // The low byte of the count is the second: 26 letters in the list, and 24, a to x, in the
    // refresh.
    Bytes list{2, 26, 0}, refresh{2, 24, 0};
    for (u8 letter = 'a'; letter <= 'z'; ++letter) {
        list.insert(list.end(), {1, 0, letter, 0, 0, 0});
        if (letter < 'y') refresh.insert(refresh.end(), {1, 0, letter});
    }
    rig.Receive(WirePacket{0x49, list});
    rig->Friends().RequestFriendStatus();
    EXPECT_THAT(rig.Sent(), ElementsAre(WirePacket{0x49, {1}}, WirePacket{0x49, refresh}));

    rig.Receive(WirePacket{0x49, {2, 1, 0, 1, 0, 'a', 5, 0, 1}});
    EXPECT_EQ(rig->Friends().Friends().size(), 26u);
    EXPECT_TRUE(rig->Friends().Friends()[0].Online());
    // After this request a list replaces everything, so one entry leaves one friend.
    rig->Friends().RequestFriendList();
    rig.Receive(WirePacket{0x49, {2, 1, 0, 1, 0, 'a', 5, 0, 1}});
    EXPECT_EQ(rig->Friends().Friends().size(), 1u);
}

}  // namespace ZoMobile
