/*
 * Plays a server to the party code: WizParty packets build and change the member list, and the
 * calls of the player go out as packets. The server does not say outright who leads, so the code
 * works it out from invitations sent, refused and accepted, and from a marker in the join packet.
 * The order of calls and packets in a test is therefore what it tests. Members() shows the outcome
 * as one line.
 */
#include "session/party/party.h"

#include "base/text.h"
#include "tests/session/self/character_test.h"

namespace ZoMobile {

namespace {

struct PartyTest : CharacterTest {
    // A marker of 100 names the leader; with 0 the code decides from the invitations. The id sits
    // where a refusal carries -1.
    void Join(i16 id, const char* name, u8 marker = 0) {
        rig.Receive(WizParty, u8(3), id, marker, GameText{name}, u16(800), u16(700), u8(60), u16(102),
                    u16(300), u16(200), u8(1));
    }
    /// The leader in capitals.
    std::string Members() {
        std::string names;
        for (const PartyMemberInfo& member : rig->Party().PartyMembers())
            names +=
                (names.empty() ? "" : " ") + (member.IsLeader ? UpperInvariant(member.Name) : member.Name);
        return names;
    }
    const PartyMemberInfo& Member(std::size_t row) { return rig->Party().PartyMembers().at(row); }
};

}  // namespace

TEST_F(PartyTest, WhoeverInvitesLeads) {
    EXPECT_TRUE(rig->Party().SendPartyInvite(" Marisk "));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizParty, u8(1), GameText{"Marisk"}, u8(0xFF))));
    // One join for the other player is enough: the inviter's own row is added in front, with the
    // 1000 HP of her own record.
    Join(50, "Marisk");
    EXPECT_EQ(Members(), "SELVORA Marisk");
    EXPECT_EQ(Member(0).Hp, 1000);
    // Inside a party the invitation goes out as 3 instead of 1.
    EXPECT_TRUE(rig->Party().SendPartyInvite("Tavenn"));
    EXPECT_TRUE(rig->Party().SendPartyKick(50));
    EXPECT_FALSE(rig->Party().SendPartyKick(321));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizParty, u8(3), GameText{"Tavenn"}, u8(0xFF)),
                                        Packet(WizParty, u8(4), u16(50))));
}

TEST_F(PartyTest, ARefusedInvitationIsNoBrokenPacket) {
    const Log::Capture log;
    // The packet ends after the -1, so the result has to be checked before any member field is
    // read, or the log would fill.
    rig.Receive(WizParty, u8(3), i16(-1));
    EXPECT_EQ(Members(), "");
    EXPECT_THAT(log.Lines(), IsEmpty());
}

TEST_F(PartyTest, WhoeverInvitesLeadsAsLongAsSomebodyMayAccept) {
    PartyFamily& party = rig->Party();
    // Two invitations, one refused, leave one open. Declining somebody else's must not touch that
    // count, so Tavenn's acceptance still makes Selvora the leader.
    for (const char* name : {"Marisk", "Tavenn"}) party.SendPartyInvite(name);
    rig.Receive(WizParty, u8(3), i16(-1));
    party.ReplyPartyInvite(false);  // to somebody else's
    Join(51, "Tavenn");
    EXPECT_EQ(Members(), "SELVORA Tavenn");
    rig.Receive(WizParty, u8(5));

    party.SendPartyInvite("Marisk");
    // One sent and one refused leaves none open, so the next join belongs to another's party, and
    // its first member leads.
    rig.Receive(WizParty, u8(3), i16(-1));
    Join(50, "Marisk");
    Join(321, "Selvora");
    EXPECT_EQ(Members(), "MARISK Selvora");
}

TEST_F(PartyTest, AnInvitedCharacterDoesNotLead) {
    rig->Party().SendPartyInvite("Marisk");
    // Accepting outweighs the own invitation sent before it.
    EXPECT_TRUE(rig->Party().ReplyPartyInvite(true));
    Join(50, "Marisk");
    Join(321, "Selvora");
    Join(51, "Tavenn");
    EXPECT_EQ(Members(), "MARISK Selvora Tavenn");
    EXPECT_FALSE(rig->Party().SendPartyPromote(50));
    // A second join for a known id updates that row: with the marker it moves to the front, and
    // the others keep their order.
    Join(51, "Tavenn", 100);
    EXPECT_EQ(Members(), "TAVENN Marisk Selvora");
    // Three members and ten more joins: five fit, then the list is full at eight.
    for (i16 id = 60; id < 70; ++id) Join(id, "x");
    EXPECT_EQ(rig->Party().PartyMembers().size(), 8u);
}

TEST_F(PartyTest, WhoeverInvitesWhileJoiningAnotherPartyDoesNotLead) {
    rig->Party().ReplyPartyInvite(true);
    rig->Party().SendPartyInvite("Korhen");
    Join(50, "Marisk", 100);
    Join(321, "Selvora");
    EXPECT_EQ(Members(), "MARISK Selvora");
}

TEST_F(PartyTest, TheOwnRowFollowsTheOwnCharacter) {
    Join(50, "Marisk");
    Join(321, "Selvora");
    Heard<> changes(rig->Party().OnPartyMembersChanged);
    // Party news about the own id is dropped, since the own character's record is the source for
    // that row.
    rig.Receive(WizParty, u8(6), i16(321), u16(9), u16(9), u16(9), u16(9));
    EXPECT_THAT(changes.Take(), IsEmpty());
    rig.Receive(WizParty, u8(6), i16(50), u16(800), u16(900), u16(300), u16(100));
    EXPECT_EQ(Member(0).Hp, 800);
    EXPECT_EQ(Member(0).Mp, 100);
    // This packet finds its member by name, whatever the case, and -5 HP is raised to 0.
    rig.Receive(WizPartyHp, u8(1), GameText{"marisk"}, i32(1000), i32(-5));
    EXPECT_EQ(Member(0).MaxHp, 1000);
    EXPECT_EQ(Member(0).Hp, 0);
    rig.Receive(WizParty, u8(9), i16(50), u8(8), u8(1));
    // Status 3 is ignored: the mask stays 8 and no event follows, which leaves three changes from
    // the last four packets.
    rig.Receive(WizParty, u8(9), i16(50), u8(3), u8(1));
    EXPECT_EQ(Member(0).StatusMask, 8);
    EXPECT_EQ(changes.Take().size(), 3u);
}

TEST_F(PartyTest, EndsWhenTheOwnCharacterLeaves) {
    Join(50, "Marisk");
    Join(321, "Selvora");
    // Starts as true so that the false can only come from the call.
    bool leader = true;
    EXPECT_TRUE(rig->Party().TryGetPartyRole(321, leader));
    EXPECT_FALSE(leader);
    int raw = 0;
    rig->Party().OnPartyPacket.Subscribe([&](ByteSpan payload) { raw += static_cast<int>(payload.size()); });
    rig.Receive(WizParty, u8(4), i16(321));
    EXPECT_FALSE(rig->Party().InParty());
    EXPECT_EQ(Members(), "");
    // The raw payload comes without its opcode: one byte for the 4 and two for the id.
    EXPECT_EQ(raw, 3);
    EXPECT_FALSE(rig->Party().LeaveParty());
}

TEST_F(PartyTest, DuelsHaveABetAndAnOddNumberOfKills) {
    PartyFamily& party = rig->Party();
    // Refused in turn for an even number of kills, for too many, and for a bet of zero; none of
    // them sends a packet.
    EXPECT_FALSE(party.SendVsOffer(50, 500, 2));
    EXPECT_FALSE(party.SendVsOffer(50, 500, 23));
    EXPECT_FALSE(party.SendVsOffer(50, 0, 21));
    EXPECT_TRUE(party.SendVsOffer(50, 500, 21));
    EXPECT_TRUE(party.RequestPlayerViewInfo(50));
    // The own id is asked for by name under 2, another player's by number under 5.
    EXPECT_TRUE(party.RequestPlayerViewInfo(321));
    EXPECT_THAT(rig.Sent(),
                ElementsAre(Packet(Varlock, u8(0xF8), u8(1), GameText{"500"}, GameText{"21"}, u16(50)),
                            Packet(WizUserInformatin, u8(5), u16(50)),
                            Packet(WizUserInformatin, u8(2), ShortGameText{"Selvora"})));
}

}  // namespace ZoMobile
