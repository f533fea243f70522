/*
 * The clan page, its marks, its crest and the cape table are tested by feeding rosters and clan
 * packets (opcode 0x3C) and checking what the page says and sends. ClanPageTest::Open brings the
 * page to its resting state and drops what opening it has sent, so each later check of rig.Sent()
 * sees only the packets of its own step. Several tests change the roster or the connection between
 * a question and its confirmation, as the page must judge by what is true at the second press.
 */
#include "tests/windows/party/party_rig.h"
#include "windows/party/clan/cape_table.h"
#include "windows/party/clan/clan_window.h"
#include "windows/party/clan/crest_window.h"
#include "world/entities/plates/clan_mark_pictures.h"
#include "world/entities/plates/clan_marks.h"

namespace ZoMobile {

struct ClanPageTest : PartyWindowsTest {
    void Open(u16 members) {
        Part<ZoClanWindow>().Open();
        Roster(members);
        rig.Sent();
    }
};

TEST_F(ClanPageTest, TheRosterPagesAndForgetsWhoHasLeft) {
    Open(12);
    EXPECT_FALSE(Named("text_notice").Get<Label>()->Style().tags);
    Click("page_on");
    // The pages hold five members, counted from Uye0. Row 3 of the second page is therefore Uye8.
    Click("btn_selected3");
    // Twelve members fill three pages, so the second of these clicks has nowhere to go. The last
    // page holds Uye10 and Uye11, and its row 2 is empty and cannot be selected.
    for (int i = 0; i < 2; ++i) Click("page_on");
    EXPECT_EQ(Text("text_character"), "Uye10");
    EXPECT_TRUE(Named("img_class_9").Active());
    EXPECT_FALSE(Named("btn_selected2").Get<Button>()->Usable());
    Click("btn_clan_remove");
    // The choice outlives the turning of pages: the question still names Uye8.
    EXPECT_TRUE(Says("Uye8 klandan çıkarılsın mı?"));
    Click("btn_purge_cancel");
    // Uye8 is no longer among the eight. With nobody chosen, the same button asks the chief
    // whether to disband the clan.
    Roster(8);
    Click("btn_clan_remove");
    EXPECT_TRUE(Says("Klan dağıtılsın mı?"));
    EXPECT_THAT(rig.Sent(), IsEmpty());
    rig->SetStage(SessionStage::Reconnecting);
    Click("btn_purge_ok");
    EXPECT_TRUE(Says("Sunucuya gönderilemedi."));
}

/// The clan ends when its chief leaves.
TEST_F(ClanPageTest, WhoBecameChiefMeanwhileDoesNotLeaveAsAMember) {
    Open(2);
    // The second argument makes the player an ordinary member, who is asked about leaving. The
    // next roster makes them chief again while the question is open, and the yes given to the old
    // question must send nothing.
    Roster(2, 5);
    Click("btn_clan_remove");
    ASSERT_TRUE(Says("Klandan ayrılmak istiyor musun?"));
    Roster(2);
    rig.Sent();
    Click("btn_purge_ok");
    EXPECT_THAT(rig.Sent(), IsEmpty());
}

TEST_F(ClanPageTest, ResultsStandOnThePageAlone) {
    Part<ZoClanWindow>();
    rig.Receive(0x3C, u8(1), u8(3));  // a founding that failed, of which the innkeeper tells
    Frames(2);
    EXPECT_FALSE(Says("Hedef ölü."));
    Open(2);
    // The same result code is told now, because the page is open to show it.
    rig.Receive(0x3C, u8(2), u8(3));
    EXPECT_TRUE(Says("Hedef ölü."));
}

TEST_F(ClanPageTest, AMarkOfAnotherVersionIsNotAskedForAgainAndAgain) {
    ZoClanMarkStore::Boot();
    Open(2);
    rig->Self().SelfInfo().ClanMarkVersion = 1;
    // 77 is the clan's id; the request names no version, so the answer may bring a different one
    // than expected.
    const auto request = ElementsAre(Packet(0x3C, u8(35), u16(77)));
    Roster(2);
    EXPECT_THAT(rig.Sent(), request);
    ZoClanMarkStore::Clear();  // another client connects meanwhile
    EXPECT_THAT(rig.Sent(), request);
    const Bytes image = WritePng(2, 2, Bytes(16, 255));
    // The mark arrives as version 2 while the clan is said to have 1. It is accepted as it is, for
    // asking again would bring the same answer without end; only the change to version 3 asks
    // anew.
    rig.Receive(0x3C, u8(35), u16(1), u16(0), u16(77), u16(2), u16(image.size()), ByteSpan(image));
    EXPECT_THAT(rig.Sent(), IsEmpty());
    rig->Self().SelfInfo().ClanMarkVersion = 3;
    Roster(2);
    EXPECT_THAT(rig.Sent(), request);
    // The store is shared by the whole program, so it is started afresh for the tests that follow.
    ZoClanMarkStore::Boot();
}

TEST_F(ClanPageTest, WithoutItsDialogsNothingGoesOutUnasked) {
    Files::TemporaryFolder content;
    Files::Replace(content.Path() / "UI/ZO/re_clan_window.bytes", R"({"rect": [0, 0, 500, 500], "children": [
        {"type": "button", "id": "btn_clan_remove", "rect": [0, 0, 50, 50]},
        {"type": "button", "id": "btn_clan_memo", "rect": [0, 50, 50, 100]},
        {"type": "button", "id": "btn_clan_party", "rect": [0, 100, 50, 150]}]})");
    // The layout must be mounted before Open, which builds the window from it. It has three
    // buttons and none of the dialogs.
    AssetStore::Mount(content.Path());
    Open(2);
    EXPECT_FALSE(Named("btn_clan_party").Get<Button>()->Usable());
    Click("btn_clan_memo");
    // Without its own dialog the removal falls back on a common question with btn_yes, and the
    // packet waits for that yes.
    Click("btn_clan_remove");
    EXPECT_THAT(rig.Sent(), IsEmpty());
    Click("btn_yes");
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(0x3C, u8(3))));
}

TEST_F(ClanPageTest, SamplesInRowsOfTheLayoutAreNotShown) {
    Files::TemporaryFolder content;
    Files::Replace(content.Path() / "UI/ZO/re_clan_window.bytes", R"({"rect": [0, 0, 500, 500], "children": [
        {"id": "grp_member_list_0", "rect": [0, 0, 500, 40], "children": [
            {"type": "string", "id": "text_character", "rect": [0, 0, 90, 40], "text": "Sample name"},
            {"type": "string", "id": "text_rank", "rect": [90, 0, 180, 40], "text": "Sample rank"}]}]})");
    // Both texts of the row are samples, and neither may be left standing, whether or not the
    // roster has something to put in its place.
    AssetStore::Mount(content.Path());
    Open(1);
    EXPECT_TRUE(Says("Selvora"));
    EXPECT_FALSE(Says("Sample"));
}

TEST_F(ClanPageTest, ADonationNeedsTwoPressesForTheSameAmount) {
    Open(2);
    Click("btn_clan_point");
    // The player has 5000 points and must keep 1.000 of them. So 4001 is too much, as 999 would be
    // left, while 4000 just passes. 4294967296 is one more than 32 bits hold and counts as no
    // valid number.
    rig.Receive(0x3C, u8(59), u8(1), u32(5000), u32(12345));
    rig.Sent();
    for (auto [typed, answer] : {std::pair("4294967296", "Geçerli bir"),
                                 {"4001", "en az 1.000"},
                                 {"400", "400 NP bağışı için"},
                                 {"4000", "4.000 NP bağışı için"}}) {
        Write("edit_point", typed);
        Click("btn_save");
        EXPECT_TRUE(Says(answer)) << typed;
    }
    // This press confirms the 4000 and sends it; the next finds the donation under way and sends
    // nothing.
    Click("btn_save");
    Click("btn_save");
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(0x3C, u8(61), u32(4000))));
    rig.Pump(12.1);
    EXPECT_TRUE(Says("doğrulanamadı"));
}

TEST_F(ClanPageTest, TheMethodIsTheClansUntilThePlayerChooses) {
    Open(2);
    for (bool chooses : {false, true}) {
        Click("btn_clan_save");
        Click("btn_method");
        if (chooses) Click("btn_autosave");
        // The clan's setting arrives after the player may have chosen. It sets the method in the
        // first round, where 2 is sent, but must not overwrite the choice in the second, where 1
        // is sent.
        rig.Receive(0x3C, u8(60), u8(1), u8(1));
        rig.Sent();
        Click("btn_confirm");
        EXPECT_THAT(rig.Sent(), ElementsAre(Packet(0x3C, u8(60), u8(chooses ? 1 : 2))));
    }
}

TEST_F(ClanPageTest, ACrestIsSentOnlyWhenItCouldBeReadAndIsAllowed) {
    Part<ZoCrestWindow>().Begin();
    auto tryWith = [&](int width, int height) {
        Files::Replace(Files::PersistentFolder() / "symbol.png",
                       WritePng(width, height, Bytes(width * height * 4, 255)));
        for (int tap = 0; tap < 2; ++tap) Click("btn_ok");
        if (canvas->Owner().FindBelow("btn_yes", Among::Active)) Click("btn_yes");
        rig.Sent();
        // This is the server's leave to send the crest. Packets from before it are dropped, so the
        // result holds only what the leave set off.
        rig.Receive(0x3C, u8(25), i16(1));
        return rig.Sent();
    };
    // A picture 4097 pixels wide is refused, and the leave finds nothing to send.
    EXPECT_THAT(tryWith(4097, 1), IsEmpty());
    const Bytes sent = tryWith(64, 16).at(0).payload;
    // Three bytes stand before the mark of 2102 bytes. Decoding it gives 32 x 32 pixels, so the
    // picture of 64 x 16 was brought to the size of a mark, and its white stayed white.
    ASSERT_EQ(sent.size(), 3u + 2102);
    EXPECT_EQ(DecodeClanMark(ByteSpan(sent).subspan(3))->pixels, Bytes(32 * 32 * 4, 255));
}

TEST(CapeTable, KeepsTheRowsBeforeItsEnd) {
    // The table announces two rows but breaks off three bytes into the second. The first row is
    // whole and is kept, and its name byte 0xD6 is turned into "Ö".
    const Bytes file{2, 0, 0x2D, 1, 9, 0, 0, 0, 8, 0, 0, 0, 3, 2, 1, 0, 0xD6, 5, 0, 1};
    const auto rows = ReadCapeTable(file);
    ASSERT_EQ(rows.size(), 1u);
    EXPECT_EQ(std::tuple(rows[0].Pattern(), rows[0].Shade(), rows[0].Price, rows[0].Cont, rows[0].Name),
              std::tuple(3, 1, 9u, 8u, "Ö"));
}

}  // namespace ZoMobile
