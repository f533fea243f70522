/*
 * Plays the server to the mail window and compares what it shows with what it sends. Most tests
 * put something between a request and its answer: another letter, a changed bag slot, newly typed
 * text. The window then has to act on what the player saw or confirmed. Reading rig.Sent() also
 * empties it, so bare calls to it throw away earlier packets before a comparison.
 */
#include "session/entry/heartbeat.h"
#include "tests/windows/items/items_rig.h"
#include "windows/social/mail_window.h"

namespace ZoMobile {

struct MailTest : ItemsTest {
    ZoMailWindow& window = Add<ZoMailWindow>();

    /// Letters with the ids from 1 on.
    void List(u8 kind, u8 count) {
        ZoByteBuffer rows;
        // Each row carries its date as the digits yyMMdd, so 260102 is shown as 2026-01-02. The
        // count in the packet's head has to match the rows that follow.
        for (u32 id = 1; id <= count; ++id)
            rows.Append(ZoByteBuffer::Of(id, u8(1), ShortLatinText{"a"}, ShortLatinText{"b"}, u8(1),
                                         u32(260102), u16(9))
                            .View());
        rig.Receive(0x6A, u8(6), kind, i8(1), count, rows.View());
    }
};

TEST_F(MailTest, TheLetterThatIsSeenIsTheOneThatIsDeleted) {
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(0x6A, u8(6), u8(1))));
    window.Open();
    List(2, 2);
    EXPECT_TRUE(Reads("Tarih : 2026-01-02"));
    rig.Receive(0x6A, u8(6), u8(5), u8(1), u32(1), ShortLatinText{"text"});
    Named("group_mail01").Child("area_mail")->Get<Button>()->Click();
    // The text of the letter just clicked is refused, so letter 1 stays on the screen. Deleting
    // must name id 1 and not the row that was touched last.
    rig.Receive(0x6A, u8(6), u8(5), u8(0));
    rig.Sent();
    TapOn("btn_remove");
    TapOn("btn_yes");
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(0x6A, u8(6), u8(7), u8(1), u32(1))));
}

TEST_F(MailTest, TicksReachOverPagesButSixAreTooMany) {
    window.Open();
    TapOn("btn_remove_item");
    List(3, 6);
    // Six letters take more than one page, so it needs a tick-all on both pages to reach six, one
    // over the limit of five.
    for (const char* button :
         {"btn_remove_check_all", "btn_remove_next", "btn_remove_check_all", "btn_remove_delete"})
        TapOn(button);
    EXPECT_EQ(LastNotice(), "En çok 5 mektup birlikte silinebilir.");
    // The shorter list holds only ids 1 and 2. Their ticks survive it and those of the letters
    // that are gone do not count, hence the question about two.
    List(3, 2);
    TapOn("btn_remove_delete");
    EXPECT_TRUE(Reads("2 mektup silinsin mi?"));
}

TEST_F(MailTest, ALetterIsCheckedBeforeTheQuestion) {
    auto refusal = [&] {
        TapOn("btn_mailsend");
        return LastNotice();
    };
    auto attach = [&](const char* slot) {
        TapOn("area_item");
        TapOn(slot);
    };
    // Blanks around the name and its case must not hide that it is the player's own.
    ZoMailWindow::Compose(" selVORA ", "Konu");
    EXPECT_EQ(refusal(), "Kendine mektup gönderemezsin.");
    Fill("Marisk", "edit_receivername");
    EXPECT_EQ(refusal(), "Mesajını yaz.");
    Fill("Selam", "edit_text");
    // An item with an expiration is turned away when it is attached, not only when the letter is
    // sent.
    Inventory().SetBagSlot(0, {.Id = Sword, .Count = 1, .Expiration = 5});
    attach("Slot0");
    EXPECT_EQ(LastNotice(), "Bu item gönderilemez.");
    Put(1, Potion, 3);
    attach("Slot1");
    // Another item in the slot undoes the attachment, so the letter counts as having none until
    // Slot1 is chosen again.
    Put(1, Ring);
    EXPECT_EQ(refusal(), "Bu sunucuda mektupla birlikte bir item göndermek zorunlu.");
    attach("Slot1");
    // The fee is 10,000: 9,999 is refused and exactly 10,000 is enough.
    Inventory().SetGold(9999);
    EXPECT_EQ(refusal(), "Posta ücreti için yeterli Gildra yok.");
    Inventory().SetGold(10000);
    TapOn("btn_mailsend");
    EXPECT_TRUE(Reads("Marisk adlı oyuncuya\nBakır Yüzük ve 10,000 Gildra ücretle\nmektup gönderilsin mi?"));
    rig.Sent();
    Put(1, Potion, 200);  // as when the bag is sorted under the question
    TapOn("btn_yes");
    EXPECT_THAT(rig.Sent(), IsEmpty());
    EXPECT_EQ(LastNotice(), "Mektup gönderilemedi.");
}

TEST_F(MailTest, FriendsWhoAreToldLateStandInTheAddressList) {
    ZoMailWindow::Compose("", "");
    TapOn("btn_address_list");
    EXPECT_TRUE(Reads("(arkadaş yok)"));
    // The list is already open when the friend is told, so it has to fill itself without being
    // opened again.
    rig.Receive(WizFriendProcess, u8(2), u16(1), LatinText{"Marisk"}, i16(5), u8(1));
    EXPECT_FALSE(Reads("(arkadaş yok)"));
    TapOn("Addr0");
    EXPECT_EQ(Seen("edit_receivername")->GetBelow<InputField>()->Text(), "Marisk");
}

TEST_F(MailTest, TheNextLetterOutlivesTheWordOnTheLast) {
    ZoMailWindow::Compose("Marisk", "Bir");
    Fill("ilk", "edit_text");
    Put(1, Ring);
    Inventory().SetGold(10000);
    for (const char* id : {"area_item", "Slot1", "btn_mailsend", "btn_yes"}) TapOn(id);
    // Typed while the first letter is still unanswered. The success that follows may clear only
    // the text that was sent, and this is no longer it.
    Fill("ikinci", "edit_text");
    auto text = [&] { return Seen("edit_text")->GetBelow<InputField>()->Text(); };
    rig.Receive(0x6A, u8(6), u8(6), i8(1));
    EXPECT_EQ(LastNotice(), "Mektup gönderildi. (10,000 Gildra)");
    EXPECT_EQ(text(), "ikinci");
    Fill("üçüncü", "edit_text");
    // Two letters are under way at once, "üçüncü" and then "dördüncü". The first answer belongs to
    // "üçüncü" and leaves the field alone; the second matches what stands there and empties it.
    for (int letter = 0; letter < 2; ++letter) {
        for (const char* id : {"btn_mailsend", "btn_yes"}) TapOn(id);
        if (letter == 0) Fill("dördüncü", "edit_text");
    }
    rig.Receive(0x6A, u8(6), u8(6), i8(1));
    EXPECT_EQ(text(), "dördüncü");
    rig.Receive(0x6A, u8(6), u8(6), i8(1));
    EXPECT_EQ(text(), "");
}

TEST_F(MailTest, AGiftThatComesLateLeavesTheNextLetterAlone) {
    window.Open();
    ZoByteBuffer rows;
    // Unlike the rows of List, these have a 2 in front of the item fields, which come before the
    // date.
    for (u32 id : {1, 2})
        rows.Append(ZoByteBuffer::Of(id, u8(1), ShortLatinText{"a"}, ShortLatinText{"b"}, u8(2), Sword,
                                     u16(1), u32(0), u32(260102), u16(9))
                        .View());
    rig.Receive(0x6A, u8(6), u8(2), i8(1), u8(2), rows.View());
    rig.Receive(0x6A, u8(6), u8(5), u8(1), u32(1), ShortLatinText{"first"});
    // Whatever the restarted heartbeat sends is drained here, so that the comparison below sees
    // the request for the gift alone.
    rig->Heartbeat().Restart();
    rig.Pump();
    rig.Sent();
    for (int tap = 0; tap < 2; ++tap) TapOn("btn_receive_item");
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(0x6A, u8(6), u8(4), u32(1))));
    rig.Receive(0x6A, u8(6), u8(5), u8(1), u32(2), ShortLatinText{"second"});
    // This answers the request for letter 1, though letter 2 is open by now. Its text and its
    // button for the gift must both stay.
    rig.Receive(0x6A, u8(6), u8(4), i8(1));
    EXPECT_TRUE(Seen("str_mailtext"));
    EXPECT_TRUE(Seen("btn_receive_item"));
}

}  // namespace ZoMobile
