/*
 * Plays a party's life through packets and touches: members join, fall ill, leave or are promoted,
 * and the bar, its menus and the party board must follow. Joins adds a member, or changes one who
 * is there already, while the short WizParty packets take members away or end the party. Rows
 * count from 0 in the order of joining, so who stands in a row can change during a test. Clicks
 * act at once, but pointer events and changes of layout need frames to take effect.
 */
#include "tests/windows/party/party_rig.h"
#include "ui/hud_place.h"
#include "windows/party/party_board_window.h"
#include "windows/party/party_window.h"

namespace ZoMobile {

TEST_F(PartyWindowsTest, TheBarComesAndGoesWithThePartyAndColoursAilments) {
    Part<ZoPartyWindow>();
    EXPECT_FALSE(canvas->Owner().FindBelow("ZoParty_compact"));
    Joins(7, "Marisk", true);
    for (auto [bit, fill] :
         {std::pair(4, "HPFill"), {3, "HP_slow"}, {1, "HP_lasting"}, {2, "HP_drop"}, {5, "HP_undead"}}) {
        // No ailment is taken off again, so each later colour has to show over the earlier ones.
        // The amount is 450 of 900 health, hence 0.5.
        rig.Receive(WizParty, u8(9), u16(7), u8(bit), u8(1));
        EXPECT_TRUE(Named(fill).Active()) << fill;
        EXPECT_EQ(Named(fill).Get<Image>()->Amount(), 0.5f);
        EXPECT_EQ(Named("HPFill").Active(), bit == 4);
    }
    ZoPartyWindow::TogglePanel();
    EXPECT_FALSE(Says("Marisk"));
    ZoPartyWindow::TogglePanel();
    EXPECT_TRUE(Says("Marisk"));
    rig.Receive(WizParty, u8(5));
    EXPECT_FALSE(Says("PARTY"));
}

TEST_F(PartyWindowsTest, TheBarIsHomeAgainAfterTheScreenWasSmallerWhereItHadSteppedAside) {
    Part<ZoPartyWindow>();
    Joins(321, "Selvora", true);
    Joins(322, "Korhen");
    Frames(2);
    const UiRect& bar = *UiRect::Of(Named("ZoParty_compact"));
    const Rect home = bar.ScreenArea();
    Image& other = AddImage(*canvas, "Other", Place::Between({0, 0}, {0.7f, 1}));
    StandOnHud(other.Rectangle(), HudPlace::StateBar);
    Frames(2);
    EXPECT_NE(bar.ScreenArea(), home);
    const Vec2 size = device.screenSize;
    // Narrows the screen to 80 percent and widens it again while the bar is still pushed aside.
    // The place it was pushed to must not be kept as its home.
    for (const Vec2 screen : {size * Vec2(0.8f, 1), size}) {
        device.screenSize = screen;
        // Setting the size alone announces nothing, so the device is told of the change by hand.
        device.OnScreenChanged();
        Frames(2);
    }
    other.Owner().SetActive(false);
    Frames(2);
    EXPECT_EQ(bar.ScreenArea(), home);
}

TEST_F(PartyWindowsTest, TheWholeBarStandsOnTheScreenThoughItWasPutOnALargerOne) {
    // The stored place has to be there before the bar comes up. It lies far beyond the right and
    // lower edges, which are the two edges checked at the end.
    Settings::SetFloat("ZO.party.x", 5000);
    Settings::SetFloat("ZO.party.y", -5000);
    Part<ZoPartyWindow>();
    Joins(321, "Selvora", true);
    Joins(322, "Korhen");
    Click("SettingsButton");
    Frames(2);
    const Rect said = UiRect::Of(Named("PartyStatus"))->ScreenArea();
    EXPECT_GE(said.y, 0);
    EXPECT_LE(said.Max().x, device.screenSize.x);
}

TEST_F(PartyWindowsTest, TheMenuStaysWithItsMemberWhenRowsMoveUp) {
    Part<ZoPartyWindow>();
    Joins(321, "Selvora", true);
    for (u16 id : {7, 8, 9}) Joins(id, "Uye" + std::to_string(id));
    Frames(1);
    const Vec2 at = UiRect::Of(Named("PartyMember2"))->ScreenArea().Center();
    // The finger rests for 60 frames on row 2, which is Uye8 (321, 7, 8, 9 from row 0), and this
    // long press opens the menu.
    Input::Push({.kind = InputEvent::Kind::PointerDown, .pointer = 0, .position = at});
    Frames(60);
    Input::Push({.kind = InputEvent::Kind::PointerUp, .pointer = 0, .position = at});
    Frames(1);
    // With 7 gone, Uye8 moves up to row 1 and Uye9 takes row 2. A menu that remembered the row
    // would now ask about Uye9.
    rig.Receive(WizParty, u8(4), u16(7));
    Tap(Named("btn_out"));
    EXPECT_TRUE(Says("Uye8 partiden atılsın mı?"));
}

TEST_F(PartyWindowsTest, WhoeverBecomesTheLeaderWhileAskedAboutLeavingDoesNotEndTheParty) {
    Part<ZoPartyWindow>();
    // The second round is the counterpart: without the promotion the same "yes" does send the
    // leave packet, so the first round cannot pass merely because the button does nothing.
    for (bool promoted : {true, false}) {
        rig.Receive(WizParty, u8(5));
        Joins(7, "Marisk", true);
        Joins(321, "Selvora");
        Frames(1);
        Click("CloseParty");
        ASSERT_TRUE(Says("Partiden ayrılmak istiyor musun?"));
        // Joining again with the leader's flag promotes her while the question is still open, so
        // the answer has to be judged by her rank at the click.
        if (promoted) Joins(321, "Selvora", true);
        rig.Sent();
        Click("btn_yes");
        const auto leave = testing::Contains(Packet(WizParty, u8(4), u16(321)));
        EXPECT_THAT(rig.Sent(), testing::Conditional(promoted, testing::Not(leave), leave));
    }
}

TEST_F(PartyWindowsTest, AnEntryMadeAloneGivesAPartyNoClasses) {
    Part<ZoPartyBoardWindow>().Open();
    // Page 10 counts from 0 and is shown as 11, in the middle of nine numbers. Its first row is
    // 121, that is 10 * 12 + 1.
    rig.Receive(WizPartyBbs, u8(0), u8(11), u8(1), u16(10), u16(1), u16(1), GameText{"Selvora"}, u16(201),
                u16(0), i16(70), u8(2), ShortGameText{"Av"}, u8(99), u8(1), i32(20));
    EXPECT_EQ(Text("text_00"), "121");
    EXPECT_EQ(Text("text_60"), "99");
    EXPECT_EQ(Text("string_page"), "7 8 9 10 [11] 12 13 14 15");
    Joins(7, "Marisk", true);
    rig.Sent();
    Click("btn_adjust");
    Click("btn_ok");
    EXPECT_THAT(rig.Sent(), IsEmpty()) << "no class is wanted yet";
    Click("btn_mage");
    Click("btn_ok");
    // Spelled out in bytes to pin the layout: numbers have their low byte first, so 4, 0 is the
    // mage's 4, and 2, 0 is the length of "Av". The 10, 0 near the end is the page.
    EXPECT_THAT(rig.Sent(),
                ElementsAre(WirePacket{0x4F, {0, 5, 4, 0, 10, 0, 2, 0, 'A', 'v', 10, 0, 0, 0, 0}}));
}

TEST_F(PartyWindowsTest, ATapOnTheOwnRowFramesItAndASlideOffDoesNothing) {
    Part<ZoPartyWindow>();
    Joins(321, "Selvora", true);
    Select(&AddTarget(50, "Kurt", true).Owner());
    Frames(1);
    const SceneObject& row = Named("PartyMember0");
    const Vec2 at = UiRect::Of(row)->ScreenArea().Center(), away = at + Vec2(500, 0);
    // The press begins on the row but is released 500 to the right of it, so it must not count as
    // a tap, and the wolf stays the target.
    for (auto [kind, position] : {std::pair(InputEvent::Kind::PointerDown, at),
                                  {InputEvent::Kind::PointerMove, away},
                                  {InputEvent::Kind::PointerUp, away}}) {
        Input::Push({.kind = kind, .pointer = 0, .position = position});
        Frames(2);
    }
    EXPECT_FALSE(row.FindBelow("Choice")->Active());
    EXPECT_TRUE(TargetSelector::Current()->CurrentTarget());
    Tap(row);
    EXPECT_TRUE(row.FindBelow("Choice")->Active());
    // Framing her own row gives up the former target.
    EXPECT_FALSE(TargetSelector::Current()->CurrentTarget());
}

TEST_F(PartyWindowsTest, TheBoardsPagesCanBeTurnedFasterThanTheyCome) {
    Part<ZoPartyBoardWindow>().Open();
    auto comes = [&](u16 page) { rig.Receive(WizPartyBbs, u8(0), u8(11), u8(1), page, u16(0), i32(9)); };
    auto asks = [](u16 page) { return Packet(WizPartyBbs, u8(0), u8(11), page, u8(0), u8(0), u8(0)); };
    rig.Pump();  // an unanswered ping: the line is slow
    comes(0);
    rig.Sent();
    // The second click counts on from the page last asked for, not from the one shown, so it asks
    // for 2 although 1 has not come yet.
    for (int i = 0; i < 2; ++i) Click("btn_page_up");
    comes(1);
    EXPECT_EQ(Text("string_page"), "1 [2] 3 4 5 6 7 8 9");
    Click("btn_page_up");
    EXPECT_THAT(rig.Sent(), ElementsAre(asks(1), asks(2), asks(3)));
    for (u16 page : {2, 3}) comes(page);
    // Page 3 is shown by now and nothing is awaited, so one step down is 2.
    Click("btn_page_down");
    EXPECT_THAT(rig.Sent(), ElementsAre(asks(2)));
}

TEST_F(PartyWindowsTest, TheBoardFindsTheFirstPartyThatSuits) {
    Part<ZoPartyBoardWindow>().Open();
    // Packet is used here just to lay out the fields; its payload becomes one row of the list.
    auto entry = [](const char* name, u16 wanted, i16 level, u8 kind, u8 members) {
        return Packet(0, u16(1), GameText{name}, wanted, u16(0), level, kind, ShortGameText{"Av"}, u8(21),
                      members)
            .payload;
    };
    auto list = [&](const auto&... entries) {
        rig.Receive(WizPartyBbs, u8(0), u8(11), u8(1), u16(0), u16(sizeof...(entries)), entries..., i32(1));
        Click("btn_autosearch");
    };
    // Each of these fails on one point: Berk is no party, Cem wants 14 = 2 + 4 + 8 and so not her
    // 1, Dila's level 61 is too far below, and Ece's party has its 8 members.
    const Bytes alone = entry("Berk", 101, 70, 2, 0), others = entry("Cem", 14, 70, 3, 2),
                lower = entry("Dila", 1, 61, 3, 2), full = entry("Ece", 1, 70, 3, 8);
    rig.Sent();
    list(alone, others, lower, full);
    EXPECT_THAT(rig.Sent(), IsEmpty());
    // Fatma stands just inside the limits: 3 includes 1, level 62 is near enough, and 7 members
    // leave one place.
    list(alone, others, lower, full, entry("Fatma", 3, 62, 3, 7));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizChatTarget, u8(1), LatinText{"Fatma"})));
}

}  // namespace ZoMobile
