/*
 * Feeds server packets to the king and ranking code through a SessionRig, then checks what it
 * stored, which events it raised and which bytes it sent. A test subscribes before it calls
 * Receive, because an event reaches just those already listening. Sent packets are compared byte
 * for byte, so field order and length prefixes count.
 */
#include "session/party/king.h"
#include "session/party/pk_ranking.h"
#include "session/social/chat.h"
#include "tests/session/session_rig.h"

namespace ZoMobile {
namespace {

TEST(King, CandidatesAndTextsKeepTheirLetters) {
    SessionRig rig;
    // A length byte of 3, then single-byte Turkish text: 0xDE is "Ş", which takes two bytes in the
    // UTF-8 strings of the code.
    Bytes name{3, 0xDE, 'e', 'n'};
    rig.Receive(WizKing, Bytes{1, 4, 1}, i16(1), u8(1), u8(7), name, Bytes{1, 'K'});
    ASSERT_EQ(rig->King().KingCandidates.size(), 1u);
    EXPECT_EQ(rig->King().KingCandidates[0].Name, "Şen");
    rig->King().RequestKingVote("Şen");
    rig->King().RequestKingBoardText("Şen");
    rig->King().RequestKingPrize("A", 5);
    rig->King().RequestKingBoardWrite("Ş");
    rig->King().RequestKingNotice("Ş");
    EXPECT_THAT(
        rig.Sent(),
        ElementsAre(Packet(WizKing, Bytes{1, 4, 2}, name), Packet(WizKing, Bytes{1, 3, 2, 2}, name),
                    Packet(WizKing, Bytes{4, 3}, u32(5), Bytes{1, 'A'}),
                    Packet(WizKing, Bytes{1, 3, 1, 1, 0, 0xDE}), Packet(WizKing, Bytes{4, 6, 1, 0xDE})));
    // A negative result where the count stood empties the list instead of leaving the old
    // candidate.
    rig.Receive(WizKing, Bytes{1, 4, 1}, i16(-1));
    EXPECT_THAT(rig->King().KingCandidates, IsEmpty());
}

TEST(King, ANoticeIsChatAndItsRefusalAResult) {
    SessionRig rig;
    std::string line;
    int result = 0;
    rig->Chat().OnChatReceived.Subscribe([&](u8, auto&, auto& text) { line = text; });
    rig->King().OnKingEventResult.Subscribe([&](u8, i16 value) { result = value; });
    rig.Receive(WizKing, Bytes{4, 6}, i16(-1));
    rig.Receive(WizKing, Bytes{4, 6, 0, 0, 0, 1, 'A'});
    // Still -1 after the second packet: a notice that succeeds goes to the chat and raises no
    // result.
    EXPECT_EQ(result, -1);
    EXPECT_EQ(line, "Kralın Emri : A");
}

TEST(PkRanking, SymbolsFollowTheListsAndACutRankingIsNotAnnounced) {
    SessionRig rig;
    PkRankingFamily& ranking = rig->PkRanking();
    int announced = 0;
    ranking.OnPkRank.Subscribe([&] { ++announced; });
    Bytes entry =
        Packet(0, GameText{"Selvora"}, u8(1), u16(3), u16(2), GameText{"Liman"}, u32(900), u16(4), i8(-1))
            .payload;
    // The second list promises two entries and holds one, so the packet is cut short and must not
    // be announced.
    rig.Receive(WizRank, u8(1), u16(1), entry, u16(2), entry);
    EXPECT_EQ(announced, 0);
    rig.Receive(WizRank, u8(1), u16(1), entry, u16(0), u16(6), u32(70), u16(8));
    rig.Receive(Varlock, u8(0xD5), u8(1), u16(2), u8(5), u8(6), u8(3), u16(2), u32(11), u16(3), u8(0));
    EXPECT_EQ(announced, 2);
    EXPECT_EQ(ranking.PkRankDorvak.at(0).SymbolId, 5);
    EXPECT_EQ(ranking.PkRankDorvak.at(0).Loyalty, 900u);
    EXPECT_EQ(ranking.PkMyLoyalty, 70u);
    EXPECT_EQ(ranking.PkRankRewards.size(), 1u);
}

}  // namespace
}  // namespace ZoMobile
