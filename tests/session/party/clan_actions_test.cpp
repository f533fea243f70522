/*
 * Checks clan actions, capes, marks and the party board against raw bytes. Requests are compared
 * with the packets they produce, and hand-written replies are fed in to see which are announced,
 * which are dropped as incomplete and which make the session ask for something again. The clan
 * tests start from a character who already belongs to a clan; the party board tests need no
 * character and use a bare rig.
 */
#include "session/party/clan.h"
#include "session/party/party_board.h"
#include "session/self/self.h"
#include "tests/session/self/character_test.h"

namespace ZoMobile {

namespace {

struct ClanActions : CharacterTest {
    // The clan has to be set before Enter, which brings this character into the session. The bare
    // Sent() discards what entering has sent, so the tests see their own packets alone.
    ClanActions() {
        self.ClanId = 77;
        self.ClanName = "Varnholt";
        Enter();
        rig.Sent();
        rig->Clan().OnClanActionResult.Subscribe([this](u8 sub, u8 result) {
            results.push_back({sub, result});
        });
    }
    std::vector<Bytes> results;
};

}  // namespace

// A clan name is cut at 21 characters and a memo at 20. A name to kick is written as Latin-1,
// which has no ı and sends '?', while a notice uses the Turkish code page, where ı is 0xFD.
// Carriage return and line feed turn into a space apiece, which keeps the length at 4. Numbers go
// low byte first: 0x0102 is 2, 1.
TEST_F(ClanActions, TextsAreClippedAndOnlyWhatPeopleWriteKeepsTurkishLetters) {
    ClanFamily& clan = rig->Clan();
    clan.SendClanCreate(std::string(25, 'a'));
    clan.SendClanKick("ı");
    clan.SendClanNotice("ı\r\nb");
    clan.SendClanMemo(std::string(30, 'm'));
    clan.ReplyClanInvite(true, 0x0102, 77);
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(0x3C, u8(1), LatinText{std::string(21, 'a')}),
                                        WirePacket{0x3C, {4, 1, 0, '?'}},
                                        WirePacket{0x3C, {80, 4, 0, 0xFD, ' ', ' ', 'b'}},
                                        Packet(0x3C, u8(88), u8(3), LatinText{std::string(20, 'm')}),
                                        WirePacket{0x3C, {17, 1, 2, 1, 77, 0}}));
}

// A reply without a result byte reports 255. For 79 a third byte of 0 turns the result into 1.
// Replies such as {16, 0} and {88, 2, 1} are not announced but still refresh the roster. The last
// case names user 0x7FFF, who is not the own character, so it stays silent.
TEST_F(ClanActions, ResultsAreToldAndSomeRefreshTheRoster) {
    const struct {
        Bytes reply, result;
        bool refreshes;
    } cases[] = {{{1}, {1, 255}, false},
                 {{4, 6}, {4, 6}, true},
                 {{16, 0}, {}, true},
                 {{79, 4}, {79, 4}, true},
                 {{79, 4, 0}, {79, 1}, true},
                 {{88, 3, 1}, {88, 1}, true},
                 {{88, 2, 1}, {}, true},
                 {{3, 12}, {3, 12}, false},
                 {{3, 1, 0xFF, 0x7F, 0, 0, 0}, {}, false}};  // somebody else has left
    for (const auto& c : cases) {
        results.clear();
        rig.Receive(WirePacket{0x3C, c.reply});
        EXPECT_EQ(results.empty() ? Bytes() : results[0], c.result) << int(c.reply[0]);
        // A refresh shows as exactly one packet sent.
        EXPECT_EQ(rig.Sent().size(), c.refreshes ? 1u : 0u) << int(c.reply[0]);
    }
    // The same kind of reply with the own id is announced. The list was cleared before the last
    // case and stayed empty, so this is its single entry.
    rig.Receive(0x3C, u8(3), u8(1), rig->Self().OwnUserId(), u16(0), u8(0));
    EXPECT_THAT(results, ElementsAre(Bytes{3, 1}));
}

TEST_F(ClanActions, InvitationsAndTopClansCountOnlyWhenWhole) {
    std::vector<std::string> invitations;
    rig->Clan().OnClanInvite.Subscribe([&](u16 host, i16 clan, const std::string& name) {
        invitations.push_back(name + std::to_string(host) + std::to_string(clan));
    });
    // The name claims two characters and has one, so the invitation is dropped. The next packet
    // gives the length as 1 and is told as "A" from host 5 for clan 9.
    rig.Receive(WirePacket{0x3C, {17, 1, 5, 0, 9, 0, 2, 0, 'A'}});
    rig.Receive(WirePacket{0x3C, {17, 1, 5, 0, 9, 0, 1, 0, 'A'}});
    EXPECT_THAT(invitations, ElementsAre("A59"));

    Bytes top{65, 0, 0};
    // The packet grows by one nine-byte clan per round, so it is tried with 0 to 9 entries and
    // refused. The tenth entry, added in the last round, makes it count.
    for (u8 i = 0; i < 10; ++i) {
        rig.Receive(WirePacket{0x3C, top});
        EXPECT_FALSE(rig->Clan().HasTopClans());
        top.insert(top.end(), {u8(i + 1), 0, 1, 0, 'K', 3, 0, i, 0});
    }
    rig.Receive(WirePacket{0x3C, top});
    EXPECT_TRUE(rig->Clan().HasTopClans());
    EXPECT_EQ(rig->Clan().TopClans()[9].ClanId, 10);
    EXPECT_EQ(rig->Clan().TopClans()[9].MarkVersion, 3);
}

TEST_F(ClanActions, CapesAndMarks) {
    std::vector<int> answers;
    rig->Clan().OnCapeResult.Subscribe([&](i16 result) { answers.push_back(result); });
    // Replies are signed 16-bit numbers, FE FF being -2. The 12-byte reply that starts with 1 and
    // the plain 2 raise no result, so the 1 that is heard comes from the last reply.
    for (const Bytes& reply : {Bytes{1, 5, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}, {0xFE, 0xFF}, {2, 0}, {1, 0}})
        rig.Receive(WirePacket{0x70, reply});
    EXPECT_THAT(answers, ElementsAre(-2, 1));
    // An empty image and one of 2401 bytes are refused and send nothing, as the packet check below
    // confirms.
    EXPECT_FALSE(rig->Clan().RequestClanMarkRegister(Bytes(2401)));
    EXPECT_FALSE(rig->Clan().RequestClanMarkRegister({}));
    rig->Clan().RequestClanMarkRegister(Bytes{7, 8});
    rig->Clan().RequestCape(1, 0x0102, 3, 4, 5);
    EXPECT_THAT(rig.Sent(),
                ElementsAre(WirePacket{0x3C, {26, 2, 0, 7, 8}}, WirePacket{0x70, {1, 2, 1, 3, 4, 5}}));
}

// The filter takes five bytes, the first value as 16 bits and the other three as one byte each: 2,
// 0, 1, 21, 4.
TEST(PartyBoard, EveryRequestEndsWithTheFilter) {
    SessionRig rig;
    const PartyBoardFilter filter{2, 1, 21, 4};
    rig->PartyBoard().RegisterPartyBoard("a", filter);
    rig->PartyBoard().RegisterPartyWanted(5, "a", filter, true);
    rig->PartyBoard().DeletePartyBoard(true, filter);
    EXPECT_THAT(rig.Sent(), ElementsAre(WirePacket{0x4F, {0, 1, 1, 'a', 2, 0, 1, 21, 4}},
                                        WirePacket{0x4F, {0, 5, 5, 0, 2, 0, 1, 0, 'a', 2, 0, 1, 21, 4}},
                                        WirePacket{0x4F, {0, 6, 2, 0, 1, 21, 4}}));
    rig->PartyBoard().RegisterPartyBoard(std::string(300, 'a'), filter);
    const Bytes sent = rig.Sent().at(0).payload;
    // The text length is a single byte, which cannot hold 300. Three leading bytes, the text and
    // the filter must add up, so the text has to be cut to what that byte says.
    EXPECT_EQ(sent.size(), 3u + sent[2] + 5);
}

TEST(PartyBoard, APageCountsOnlyWhenWhole) {
    SessionRig rig;
    std::vector<std::string> pages;
    rig->PartyBoard().OnPartyBoardList.Subscribe([&](u16 page, int count, const auto& rows) {
        pages.push_back(std::to_string(page) + "/" + std::to_string(count));
        for (const PartyBoardRow& row : rows)
            pages.back() += row.Name + row.Message + std::to_string(row.Level) + (row.Party ? "+" : "");
    });
    // Page 2 with one row, then the 32-bit page count 7. Byte 5 is the low byte of the row count,
    // and the last byte is the top of the page count.
    Bytes page{0, 11, 1, 2, 0, 1, 0, 1, 0, 1, 0, 'N', 9, 0, 0, 0, 60, 0, 3, 1, 'm', 21, 4, 7, 0, 0, 0};
    rig.Receive(WirePacket{0x4F, page});
    // Makes the page count negative, which is reported as 1 page.
    page.back() = 0xFF;
    rig.Receive(WirePacket{0x4F, page});
    // Two rows are now promised and one is there, so the page is dropped.
    page[5] = 2;
    rig.Receive(WirePacket{0x4F, page});
    rig.Receive(WirePacket{0x4F, {0, 11, 0}});
    rig.Receive(WirePacket{0x4F, {1, 11, 0}});
    EXPECT_THAT(pages, ElementsAre("2/7Nm60+", "2/1Nm60+", "0/1"));
}

}  // namespace ZoMobile
