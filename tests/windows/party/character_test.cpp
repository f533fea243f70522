/*
 * Pages and windows around the player's character are opened on a test HUD, fed with server
 * packets and read back by their texts. Time passes only when a test moves rig.clock or runs
 * frames, so a silence is made by passing the clock and then running a frame that notices it. As
 * in the other window tests, rig.Sent() empties the list that it returns.
 */
#include "session/items/items.h"
#include "tests/windows/party/party_rig.h"
#include "windows/character/achieve_window.h"
#include "windows/character/pages/friend_window.h"
#include "windows/character/pages/title_window.h"
#include "windows/character/pet_window.h"
#include "windows/character/view_info_window.h"

namespace ZoMobile {

TEST_F(PartyWindowsTest, StatPointsGoOneByOneAndStopOnSilence) {
    ZoCharacterStateWindow::Show();
    // The strength is at 250, so ten points shrink to the five that still fit below the limit.
    Click("StatTouch_STR");
    Click("AddTen");
    EXPECT_TRUE(Says("0/5 işlendi")) << "the stat ends at 255";
    rig->Self().NotifyStats();
    EXPECT_THAT(rig.Sent(), testing::SizeIs(1)) << "other news are no answer";
    rig.Receive(WizPointChange, u8(1), u8(251), u8(0), u16(1000), u16(0), u16(0), u32(0), u16(1000), u16(0));
    EXPECT_TRUE(Says("1/5 işlendi"));
    // Seven points were free. One is spent and four are still set aside, which leaves 2 to give;
    // after the silence the four come back, hence the 6 below.
    EXPECT_EQ(Text("Text_BonusPoint"), "2");
    // The next point goes out only when the answer to the one before has come, so there is one
    // packet at a time.
    EXPECT_THAT(rig.Sent(), testing::SizeIs(1));
    rig.clock.Pass(5.3);
    Frames(1);
    EXPECT_TRUE(Says("Sunucu yanıtı gelmedi"));
    EXPECT_EQ(Text("Text_BonusPoint"), "6");
}

TEST_F(PartyWindowsTest, TheKeyDoesNothingWhileANameIsTyped) {
    auto& friends = Part<ZoFriendWindow>();
    friends.Open();
    Click("btn_add");
    for (bool typing : {true, false}) {
        for (auto kind : {InputEvent::Kind::KeyDown, InputEvent::Kind::KeyUp}) {
            Input::Push({.kind = kind, .key = Key::U});
            Frames(1);
        }
        // While the name dialog is open the key must leave the page alone. Cancelling the dialog
        // gives the key its meaning back, and the second round closes the page.
        EXPECT_EQ(friends.PageOpen(), typing);
        if (typing) Click("İptal");
    }
}

TEST_F(PartyWindowsTest, APageOfAnotherClientLeavesThisOneAlone) {
    auto& friends = Part<ZoFriendWindow>();
    friends.Open();
    {
        // The scope makes the other world the current one until the brace closes. Opening a page
        // there must not close the friends page here; opening one in this world does, as a world
        // shows one page at a time.
        World::Scope scope(Scenes::Create("World_Other").InWorld());
        AddElement(Canvas::Make("HUD", 0), "HUD", Place::Fill()).Owner().Add<TestHud>();
        ZoCharacterStateWindow::Show();
        EXPECT_TRUE(ZoCharacterStateWindow::IsOpen());
    }
    EXPECT_TRUE(friends.PageOpen());
    ZoCharacterStateWindow::Show();
    EXPECT_FALSE(friends.PageOpen());
}

TEST_F(PartyWindowsTest, TitlesTellOfSilenceAndOfAFailedRemoval) {
    Part<ZoTitleWindow>().Open();
    EXPECT_TRUE(Says("Yükleniyor"));
    rig.clock.Pass(7);
    Frames(1);
    EXPECT_TRUE(Says("verisi göndermedi"));
    Achievements(2);
    rig.Sent();
    Click("Img_Open_0");
    Click("btn_apply");
    // The title is already worn, so applying it takes it off: the packet has no id after the
    // sub-code.
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(0x99, u8(18))));
    rig.Receive(0x99, u8(18), u16(1), u8(2));
    EXPECT_TRUE(Says("Görünen unvan değiştirilemedi."));
}

TEST_F(PartyWindowsTest, AchievementsPageAndTheirBannersTakeTurns) {
    auto& window = Part<ZoAchieveWindow>();
    Achievements(11);
    window.Open();
    Click("btn_Section_0");
    // A number beyond the last page goes to 3, one below the first goes to 1, and text that is no
    // number leaves the page where it was.
    for (auto [typed, page] : {std::pair("99", "3/3"), {"x", "3/3"}, {"-4", "1/3"}}) {
        Write("edit_page", typed);
        Click("btn_page");
        EXPECT_EQ(Text("str_page"), page) << typed;
    }
    window.Close();
    // Id 500 has no achievement and gets no banner, so the second banner is that of 3. Each stands
    // for its 4.5 seconds before the next.
    for (u16 id : {2, 500, 3}) rig.Receive(0x99, u8(1), id);
    for (const char* name : {"Av 2", "Av 3"}) {
        Frames(3);
        EXPECT_TRUE(Says(name));
        rig.clock.Pass(4.5);
    }
    Frames(1);
    EXPECT_FALSE(Says("Av "));
}

TEST_F(PartyWindowsTest, ASecondTapOnAnAchievementsGiftIsNoRefusal) {
    Part<ZoAchieveWindow>();
    Achievements(2);
    rig.Receive(WizAchieve, u8(2), u16(2), u16(0));
    EXPECT_TRUE(Says("Ödül alınamadı"));
    // The gift is granted and then refused, as happens when a second tap reaches the server. The
    // refusal must not replace the good news.
    for (u16 done : {1, 0}) rig.Receive(WizAchieve, u8(2), u16(2), done);
    EXPECT_TRUE(Says("Ödül verildi."));
}

TEST_F(PartyWindowsTest, AnInspectionCutShortKeepsWhatIsWhole) {
    Part<ZoViewInfoWindow>();
    // Packet is used only to lay out the bytes; its payload leaves out the opcode.
    const Bytes preview =
        Packet(0, u8(9), u8(4), u8(1), ShortGameText{"Marisk"}, u8(1), u8(14), u16(212), u8(60), u32(0),
               ByteSpan(Bytes{1, 2, 3, 4, 5}), u32(4'000'000'000), ByteSpan(Bytes(9 + 9)), u8(7), u8(7))
            .payload;
    // Thirty bytes are too few to show anybody, and Show says so by returning false.
    EXPECT_FALSE(ZoViewInfoWindow::Show(ByteSpan(preview).first(30)));
    ASSERT_TRUE(ZoViewInfoWindow::Show(preview));
    for (auto [id, text] : {std::pair("str_3", "Semvari"),
                            {"str_7", "2"},
                            {"str_6", "3"},
                            {"str_15", "0"},
                            {"text_gold", "4,000,000,000"}})
        EXPECT_EQ(Text(id), text);
    EXPECT_TRUE(Named("str_skill_2_4").Active());
    EXPECT_FALSE(Named("str_skill_2_1").Active());
}

TEST_F(PartyWindowsTest, ThePickGoesRoundTheBag) {
    Part<ZoPetWindow>().Open();
    Click(">Button");
    EXPECT_TRUE(Says("Eşya seç"));
    // Places 3 and 27 leave a wide gap, so each press must skip the empty places; with two items
    // the third press is back at the first name.
    rig->Items().Inventory().BagSlot(3) = {.Id = 600'001'000, .Count = 1};
    rig->Items().Inventory().BagSlot(27) = {.Id = 389'570'000, .Count = 1};
    for (const char* name : {"Pemmul Yemi", "Pemmul Yumurtası", "Pemmul Yemi"}) {
        Click("<Button");
        EXPECT_TRUE(Says(name));
    }
    // The last pick was the food, yet hatching speaks of the egg and asks for a name.
    Click("KuluçkaButton");
    EXPECT_TRUE(Says("Pemmul Yumurtası") && Says("bir ad yaz"));
}

}  // namespace ZoMobile
