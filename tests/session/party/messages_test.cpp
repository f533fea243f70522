/*
 * Runs tables of party, clan, king, ranking and statue messages through the session in both
 * directions. Events are given a label, and a table row pairs an opcode and payload with the text
 * the labelled events must produce, an empty text meaning that nothing may be told. After that the
 * tests read the stored records, then issue requests and compare the packets in the same notation.
 * Rows of one test share a session, so later ones see what earlier ones have stored.
 */
#include "tests/session/messages.h"

#include "session/party/clan.h"
#include "session/party/king.h"
#include "session/party/party.h"
#include "session/party/party_board.h"
#include "session/party/pk_ranking.h"
#include "session/party/statues.h"
#include "session/self/self.h"

namespace ZoMobile {

using PartyMessages = MessagesTest;

// In the payload notation bare pairs are hex bytes, w is a 16-bit and d a 32-bit number, a'' is
// text with a one-byte length and t'' text with a two-byte length. Byte F0 is ğ in the king's
// texts, which are read in the Turkish code page.
TEST_F(PartyMessages, King) {
    KingFamily& king = rig->King();
    Tell("npc", king.OnKingNpcOpened);
    Tell("treasury", king.OnKingTreasuryOpened);
    Tell("schedule", king.OnKingSchedule);
    Tell("nominated", king.OnKingNominateResult);
    Tell("written", king.OnKingBoardWriteResult);
    Tell("board", king.OnKingBoardListResult);
    Tell("pledge", king.OnKingBoardTextResult);
    Tell("candidates", king.OnKingCandidatesChanged);
    Tell("voted", king.OnKingVoteResult);
    Tell("resigned", king.OnKingResignResult);
    Tell("impeachment", king.OnKingImpeachmentUi);
    Tell("tax", king.OnKingTax);
    Tell("command", king.OnKingEventResult);
    Tell("intro", king.OnKingNationIntro);
    // The schedule row shows the hex reading: 0C 1F 17 3B is 12, 31, 23, 59. Of the tax replies
    // just sub code 3 passes the trailing 05 on, the others report 0. A pledge with -1 has no text
    // and reports an empty one, a missing last byte of the intro counts as 0, and the treasury's
    // 4000000000 needs an unsigned 32-bit value.
    Check({
        {0x78, "01 01 02 0C 1F 17 3B", "schedule 2,12,31,23,59"},
        {0x78, "01 02 w-5", "nominated -5"},
        {0x78, "01 03 01 w-3", "written -3"},
        {0x78, "01 03 02 01 w1 02 a'Av' a'\xF0'", "board 1"},
        {0x78, "01 03 02 02 w1 t'\xF0'", "pledge 1,ğ"},
        {0x78, "01 03 02 02 w-1", "pledge -1,"},
        {0x78, "01 04 01 w1 02 01 a'\xF0' a'\xF0' 02 a'Av' a''", "candidates"},
        {0x78, "01 04 02 w-3", "voted -3"},
        {0x78, "01 05 w-2", "resigned -2"},
        {0x78, "02 08 w-2", "impeachment 8,-2"},
        {0x78, "03 01 w1 d4000000000 d7", "treasury 1,4000000000,7"},
        {0x78, "03 02 w1 05", "tax 2,1,0"},
        {0x78, "03 03 w1 05", "tax 3,1,5"},
        {0x78, "03 04 w-1 05", "tax 4,-1,0"},
        {0x78, "04 01 w-4", "command 1,-4"},
        {0x78, "05 a'\xF0'", "npc ğ"},
        {0x78, "06 02", "intro 2,0"},
        {0x78, "06 02 09", "intro 2,9"},
    });
    // The list and the candidates are announced without their contents, so the stored records are
    // checked here.
    EXPECT_THAT(king.KingBoardNames, ElementsAre("Av", "ğ"));
    EXPECT_EQ(king.KingCandidates.at(0).Clan, "ğ");
    king.RequestKingSchedule();
    king.RequestKingNominate("Av");
    king.RequestKingBoardList();
    king.RequestKingCandidates();
    king.RequestKingResign();
    king.RequestKingImpeachmentUi(8);
    king.RequestKingTaxCollect();
    king.RequestKingTariff();
    king.RequestKingSetTariff(7);
    king.RequestKingScepter();
    king.RequestKingGildraEvent(2);
    king.RequestKingExpEvent(3);
    king.RequestKingWeather(1, 5);
    king.RequestKingNationIntro(1, "Av");
    // Kind 2 carries the text. The same call with kind 1 sends the kind alone and leaves "Av" out.
    king.RequestKingNationIntro(2, "Av");
    ExpectSent({"78 01 01", "78 01 02 a'Av'", "78 01 03 02 01", "78 01 04 01", "78 01 05", "78 02 08",
                "78 03 02", "78 03 03", "78 03 04 07", "78 03 07", "78 04 01 02", "78 04 02 03",
                "78 04 05 01 05", "78 06 01", "78 06 02 t'Av'"});
}

TEST_F(PartyMessages, Clan) {
    ClanFamily& clan = rig->Clan();
    Tell("data", clan.OnClanDataChanged);
    Tell("mark", clan.OnClanMarkVersionResult);
    Tell("registered", clan.OnClanMarkRegisterResult);
    Tell("invited", clan.OnClanInvite);
    Tell("capes", clan.OnCapeNpc);
    // The own character's event carries the whole record, so this picks out the two fields that
    // clan messages change here.
    Tell("own", rig->Self().OnSelfInfoReceived,
         [](const SelfPlayerInfo& own) { return Fields(own.ClanName, own.ClanGrade); });
    // Joining tells both the clan data and the own record. Its name is written as w2 and r'', the
    // length and the bare characters apart. F0 is ð in clan and member names, which are read as
    // Latin-1, but ğ in notices and memos. Point method 2 and a donation without a name are
    // ignored, and a bare 19 reports -1 and 0.
    Check({
        {0x3C, "02 01 w321 w77 d0 w5 0A 0B 0C 09 w9 w2 r'\xF0z' 03 00", "data; own ðz,3"},
        {0x3C, "0D 01 w9 w2 w30 t'\xF0' w1 t'\xF0' 01 09 3C w101 01 t'\xF0' d700", "data"},
        {0x3C, "3B 01 d500 d9000", "data"},
        {0x3C, "3C 01 02", ""},
        {0x3C, "3C 01 01", "data"},
        {0x3C, "40 01 t'\xF0' d70000", "data"},
        {0x3C, "40 01 t'' d5", ""},
        {0x3C, "62 w300", "data"},
        {0x3C, "19 w-2 w7", "mark -2,7"},
        {0x3C, "19", "mark -1,0"},
        {0x3C, "1A w5", "registered 5"},
        {0x3C, "11 01 w700 w-5 t'\xF0'", "invited 700,-5,ð"},
    });
    const SelfPlayerInfo& own = rig->Self().SelfInfo();
    EXPECT_EQ(Fields(own.ClanId, own.ClanName, own.ClanGrade, own.CapeId, own.CapeRed, own.CapeGreen),
              "77,ðz,3,5,10,11");
    const ClanMemberInfo& member = clan.ClanMembers().at(0);
    EXPECT_EQ(Fields(member.Name, member.DutyCode, member.Level, member.ClassId, member.IsOnline, member.Memo,
                     member.HoursSinceLastLogin),
              "ð,1,60,101,true,ğ,700");
    // The online count of 300 comes from message 62, which overrides what the roster of one member
    // gave.
    EXPECT_EQ(Fields(clan.ClanNotice(), clan.ClanMemberCapacity(), clan.ClanOnlineCount()), "ğ,30,300");
    EXPECT_EQ(Fields(*clan.ClanAvailableNP(), *clan.ClanFundNP(), *clan.ClanPointMethod()), "500,9000,1");
    // The nameless donation that followed has not replaced this one.
    EXPECT_EQ(Fields(clan.ClanDonations()[0].MemberName, clan.ClanDonations()[0].DonatedNP), "ð,70000");
    // The online count may also come as a single byte: 0A is 10. Message 0C changes the grade of
    // the own clan and leaves the name alone.
    Check({{0x3C, "62 0A", "data"}, {0x3C, "0C 01 w77 05 00", "own ðz,5"}, {0x3C, "1B", "capes 0"}});
    EXPECT_EQ(Fields(clan.ClanOnlineCount(), own.ClanGrade), "10,5");
    // Discards what the incoming messages caused to be sent, so the list below holds the requests
    // alone.
    rig.Sent();
    clan.RequestClanNpInfo();
    clan.RequestClanMark(5);
    clan.RequestClanDonationList();
    clan.SendClanInvite(700);
    clan.SendClanLeave();
    clan.SendClanMemo("ğ");
    clan.SendClanViceChief("Av");
    clan.SendClanOfficer("Av");
    clan.SendClanHandover("Av");
    clan.RequestTopClans();
    ExpectSent({"3C 3B", "3C 23 w5", "3C 40", "3C 02 w700", "3C 03", "3C 58 03 t'\xF0'", "3C 0A t'Av'",
                "3C 0B t'Av'", "3C 3F t'Av'", "3C 41"});
}

TEST_F(PartyMessages, PartyBoardAndRanking) {
    Tell("board", rig->PartyBoard().OnPartyBoardResult);
    // Writes out the rows as well, because the page number and page count alone would not show how
    // a row was read.
    Tell("page", rig->PartyBoard().OnPartyBoardList, [](u16 page, int pages, const auto& rows) {
        std::string text = Fields(page, pages);
        for (const PartyBoardRow& r : rows)
            text += " | " + Fields(r.Nation, r.Name, r.Class, r.Level, r.Party, r.Message, r.Zone, r.Members);
        return text;
    });
    Tell("ranking", rig->PkRanking().OnPkRank);
    Tell("statues", rig->Statues().OnHavelmereStatuesChanged);
    // Reports the size because the event hands on the payload in full: 09 04 01 gives 3, with the
    // leading bytes included.
    Tell("worn", rig->Party().OnViewInfoPreview, [](ByteSpan payload) { return payload.size(); });
    // In a page row the byte before the message tells a party, 03, from a single player, 02, and a
    // level of -1 survives as a signed value. The page count 4 stands at the very end, behind the
    // rows. Opcodes 80 and E9 both feed the ranking and raise the same event.
    Check({
        {0x4F,
         "00 0B 01 w2 w2 01 09 t'\xF0' w300 w9 w-1 03 a'\xF0' 15 05 02 09 t'Av' w1 w9 w60 02 a'' 16 01 d4",
         "page 2,4 | 1,ğ,300,-1,true,ğ,21,5 | 2,Av,1,60,false,,22,1"},
        {0x4F, "00 01 01", "board 1,true"},
        {0x4F, "00 06 02", "board 6,false"},
        {0x80, "01 w1 t'\xF0' 01 w7 w8 t'\xF0' d70000 w9 FE w0 w3 d5 w6", "ranking"},
        {0xE9, "D5 03 w1 d70000 w300 01 w1 05", "ranking"},
        {0xE9, "90 01 01 01 02 03 t'\xF0' d70000 0B w300 d1 d2 d3 d4 d5 d6 d7 d8", "statues"},
        {0x5B, "09 04 01", "worn 3"},
    });
    // The symbol byte FE is signed and gives -2.
    const PkRankEntry& best = rig->PkRanking().PkRankDorvak.at(0);
    EXPECT_EQ(Fields(best.Name, best.Nation, best.ClanId, best.MarkVersion, best.Clan, best.Loyalty,
                     best.Bonus, best.Symbol, best.SymbolId),
              "ğ,1,7,8,ğ,70000,9,-2,5");
    EXPECT_EQ(rig->PkRanking().PkRankRewards.at(0).Count, 300);
    const HavelmereStatueEntry& statue = rig->Statues().HavelmereStatues().at(0);
    // Index 7 is the last of the eight equipment values, so a wrong count or order would show
    // here.
    EXPECT_EQ(Fields(statue.Nation, statue.Rank, statue.Name, statue.Loyalty, statue.Race, statue.ClassId,
                     statue.Equipment[7]),
              "2,3,ğ,70000,11,300,8");
    rig->PkRanking().RequestPkRank();
    rig->PartyBoard().RequestPartyBoard({300, 1, 21, 4});
    // The flag picks the sub code: false gives 02 here and true gives 06, just as a wanted entry
    // is 04 with false and 05 with true. An empty filter is still written out, as five zero bytes.
    rig->PartyBoard().DeletePartyBoard(false, {});
    rig->PartyBoard().RegisterPartyWanted(9, "ğ", {}, false);
    // Accepting is 02 and declining 03, not 1 and 0 as one might expect from the bool.
    rig->Party().ReplyVsOffer(true);
    rig->Party().ReplyVsOffer(false);
    rig->Party().ReplyPartyInvite(true);
    ExpectSent({"80 01", "4F 00 0B w300 01 15 04", "4F 00 02 w0 00 00 00",
                "4F 00 04 w9 w0 t'\xF0' w0 00 00 00", "E9 F8 02", "E9 F8 03", "2F 02 01"});
}

}  // namespace ZoMobile
