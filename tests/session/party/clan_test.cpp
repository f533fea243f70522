/*
 * Checks what the session keeps about clans while packets arrive: the roster, the clan data of
 * players in view, a pending donation and clan marks. The helpers build the packets, and a test
 * looks at both the events and the stored state, since a refused packet has to leave both as they
 * were. The donation test also depends on order and time, because a request stays open until the
 * own points, a timeout or leaving the clan settles it.
 */
#include "session/party/clan.h"
#include "session/nearby/nearby.h"

#include "tests/session/self/character_test.h"

namespace ZoMobile {

namespace {

constexpr u16 Clan = 77;

struct ClanTest : CharacterTest {
    ClanTest() {
        self.ClanId = Clan;
        self.ClanName = "Varnholt";
        Enter();
    }
    static ZoByteBuffer Member(const char* name, u8 duty, bool online) {
        return ZoByteBuffer::Of(LatinText{name}, duty, u8(0), u8(60), u16(101), online, GameText{"memo"},
                                u32(5));
    }
    template <class... Members>
    void Roster(u16 capacity, u16 count, const Members&... members) {
        // The count is passed apart from the members so that a test can make the two disagree.
        rig.Receive(WizTarrowsProcess, u8(13), u8(1), u16(0), u16(2), capacity, GameText{"Duyuru"}, count,
                    members.View()...);
    }
    void Loyalty(u32 points) { rig.Receive(WizLoyaltyChange, u8(1), points, u32(0)); }
};

}  // namespace

TEST_F(ClanTest, ARosterCountsOnlyAsAWhole) {
    ClanFamily& clan = rig->Clan();
    Roster(50, 2, Member("Selvora", 1, true), Member("Marisk", 5, false));
    EXPECT_EQ(clan.ClanMembers().size(), 2u);
    EXPECT_EQ(clan.ClanOnlineCount(), 1);
    // Listens from here on, after the good roster, so a change told by one of the bad ones would
    // show up.
    Heard<> changes(clan.OnClanDataChanged);
    // Four rosters that must be refused as a whole: a member without a name, three promised and
    // one present, a capacity of 101, and two members where the capacity is 1.
    Roster(50, 2, Member("Selvora", 1, true), Member("", 5, false));
    Roster(50, 3, Member("Selvora", 1, true));
    Roster(101, 1, Member("Selvora", 1, true));
    Roster(1, 2, Member("Selvora", 1, true), Member("Marisk", 5, false));
    EXPECT_EQ(clan.ClanMembers().size(), 2u);
    // Names are matched without regard to case, and someone who is online already causes no
    // change.
    rig.Receive(WizTarrowsProcess, u8(39), ShortLatinText{"selvora"});  // is online already
    EXPECT_THAT(changes.Take(), IsEmpty());
    rig.Receive(WizTarrowsProcess, u8(39), ShortLatinText{"marisk"});
    EXPECT_EQ(clan.ClanOnlineCount(), 2);
    EXPECT_TRUE(clan.RequestClanPointMethodChange(1));
    // Method 1 is sent as 2.
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizTarrowsProcess, u8(60), u8(2))));
}

TEST_F(ClanTest, WhoLeavesKeepsNothingButAFreeCape) {
    PlayerSpawnInfo player;
    player.UserId = 50, player.Name = "Marisk", player.Nation = 1, player.Level = 60, player.Race = 1,
    player.ClassId = 101, player.RestState = 1;
    rig.Receive(WizUserInout, u8(1), u8(0), u16(50), Realm::PlayerRecord(player).View());
    ASSERT_TRUE(rig->Nearby().FindPlayer(50));
    auto join = [&](i16 cape, u8 grade) {
        rig.Receive(WizTarrowsProcess, u8(2), u8(1), u16(50), u16(9), u32(0), cape, u8(1), u8(2), u8(3),
                    u8(0), u16(0), LatinText{"Ostrel"}, grade, u8(0));
    };
    // Grade 6 is refused, so the player stays without a clan; grade 5 is accepted.
    join(97, 6);
    EXPECT_EQ(rig->Nearby().FindPlayer(50)->ClanId, 0);
    join(97, 5);
    EXPECT_EQ(rig->Nearby().FindPlayer(50)->ClanName, "Ostrel");
    // Sub code 16 does not take the player out of the clan, unlike the 3 used below.
    rig.Receive(WizTarrowsProcess, u8(16), u8(1), u16(50), u16(9), u8(0));
    EXPECT_EQ(rig->Nearby().FindPlayer(50)->ClanId, 9);
    for (i16 cape : {97, 12}) {
        join(cape, 5);
        // Joining does not make him chief, so the rank is written into the live record to prove
        // that leaving resets it.
        rig->Nearby().FindPlayer(50)->ClanFame = ClanDuty::Chief;
        rig.Receive(WizTarrowsProcess, u8(3), u8(1), u16(50), u16(9), u8(0));
        EXPECT_EQ(rig->Nearby().FindPlayer(50)->ClanId, 0);
        EXPECT_EQ(rig->Nearby().FindPlayer(50)->ClanFame, 0) << "nor in the next clan";
        // Cape 97 is not tied to the clan and stays with its colours, blue being the 3 from the
        // join packet. Cape 12 goes back to -1 and its colours to 0.
        EXPECT_EQ(rig->Nearby().FindPlayer(50)->CapeId, cape == 97 ? 97 : -1);
        EXPECT_EQ(rig->Nearby().FindPlayer(50)->CapeBlue, cape == 97 ? 3 : 0);
    }
}

TEST_F(ClanTest, ADonationIsConfirmedByTheOwnPoints) {
    ClanFamily& clan = rig->Clan();
    Heard confirmed(clan.OnClanNpDonationConfirmed), unconfirmed(clan.OnClanNpDonationUnconfirmed);
    // 4001 is more than may be given and 4000 is not. While that request is open a second one is
    // refused, even for 1 point.
    EXPECT_FALSE(clan.RequestClanNpDonation(4001));
    EXPECT_TRUE(clan.RequestClanNpDonation(4000));
    EXPECT_FALSE(clan.RequestClanNpDonation(1));
    // A balance of 1001 is one point short of confirming the 4000, and 1000 confirms it.
    Loyalty(1001);
    EXPECT_TRUE(clan.ClanNpDonationPending());
    Loyalty(1000);
    EXPECT_THAT(confirmed.Take(), ElementsAre("4000"));
    Loyalty(5000);
    EXPECT_TRUE(clan.RequestClanNpDonation(30));
    // Seven points gained in between raise the balance to wait for: 5007 - 30 = 4977, not 4970.
    Loyalty(5007);
    Loyalty(4977);
    EXPECT_THAT(confirmed.Take(), ElementsAre("30"));

    Loyalty(5000);
    EXPECT_TRUE(clan.RequestClanNpDonation(10));
    // The request is still open after 11.9 s and is given up by 12.1 s. That frees the way for the
    // next one.
    rig.Pump(11.9);
    EXPECT_THAT(unconfirmed.Take(), IsEmpty());
    rig.Pump(0.2);
    EXPECT_THAT(unconfirmed.Take(), ElementsAre("10"));
    EXPECT_TRUE(clan.RequestClanNpDonation(20));
    // The own character, 321, leaves the clan. The open request ends at once without the timeout,
    // and without a clan further ones are refused.
    rig.Receive(WizTarrowsProcess, u8(3), u8(1), u16(321), Clan, u8(0));
    EXPECT_THAT(unconfirmed.Take(), ElementsAre("20"));
    EXPECT_FALSE(clan.RequestClanNpDonation(20));
}

TEST_F(ClanTest, MarksAreHandedOnOnlyWhole) {
    std::vector<std::string> marks;
    // The event is static and does not belong to this rig's session, and the handler refers to the
    // local list. The subscription must therefore end before the list goes away.
    Subscription listening = ClanFamily::OnClanMark.Subscribe([&](u16 clan, u16 version, ByteSpan image) {
        marks.push_back(std::to_string(clan) + " " + std::to_string(version) + " " +
                        std::string(AsText(image)));
    });
    // Three bytes of image follow in both packets. Length 3 fits and is handed on; length 4
    // promises one byte too many and is dropped.
    for (u16 length : {3, 4})
        rig.Receive(WizTarrowsProcess, u8(35), u16(1), u16(0), Clan, u16(2), length, u8('p'), u8('n'),
                    u8('g'));
    listening.End();
    EXPECT_THAT(marks, ElementsAre("77 2 png"));
}

}  // namespace ZoMobile
