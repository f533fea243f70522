/*
 * Drives the social overlay from outside: a test feeds in packets or touch input, lets frames run,
 * then compares the visible texts and the packets that left. Reading the sent packets also empties
 * the record, so an expectation covers only what has left since the previous reading. Waits carry
 * meaning too, since questions, notices and partner requests depend on elapsed time.
 */
#include "session/nearby/nearby.h"
#include "session/party/clan.h"
#include "social_rig.h"
#include "ui/hud_place.h"
#include "ui/widgets/text_prompt.h"

namespace ZoMobile {

// Hides the Told of SocialTest, which reads only the notice lines of the information box; tests on
// this fixture see the toast.
struct OverlayTest : SocialTest {
    /// In the toast, or else in the taskbar's line.
    std::string Told() const {
        const SceneObject* toast = canvas->Owner().FindBelow("ACS_SocialStatus");
        return Text(toast && toast->Active() ? "ACS_SocialStatus" : "Info");
    }
    // The centre is taken once, before the press, so the path stays the same even if the element
    // follows the finger. For {-400, 0} the finger passes -200, then reaches -400.
    void Drag(const SceneObject& element, Vec2 by) {
        const Vec2 from = UiRect::Of(element)->ScreenArea().Center();
        Push({.kind = InputEvent::Kind::PointerDown, .pointer = 0, .position = from});
        for (float share : {0.5f, 1.0f})
            Push({.kind = InputEvent::Kind::PointerMove, .pointer = 0, .position = from + by * share});
        Push({.kind = InputEvent::Kind::PointerUp, .pointer = 0, .position = from + by});
    }
};

TEST_F(OverlayTest, ANewNoticeTakesThePlaceAndTheTimeOfTheOld) {
    Hear(2, "Marisk", "hey");
    EXPECT_THAT(Told(), HasSubstr("Marisk"));
    Wait(3);
    // Comes three seconds after the whisper and has its own time: still there after 2.3 s, gone
    // after 2.6 s, with no whisper coming back behind it.
    ZoTaskbar::Notify("iki");
    Wait(2.3);
    EXPECT_EQ(Told(), "iki");
    Wait(0.3);
    EXPECT_THAT(Told(), testing::StartsWith("FPS"));
    ZoSocialWindow::ConfirmLeaveParty();
    Press("btn_yes");
    EXPECT_EQ(Told(), "Partiden ayrılamadı.");
}

TEST_F(OverlayTest, InvitationsAreAskedAndAnswered) {
    // In the third case the stake is a product: 4,000,000,000 times 21 is 84,000,000,000, which
    // does not fit in 32 bits and needs a wider type.
    const struct {
        WirePacket invitation;
        const char* question;
        WirePacket yes, no;
    } cases[] = {
        {Packet(0x2F, u8(2), i16(50), GameText{"Marisk"}), "Marisk seni partisine",
         Packet(0x2F, u8(2), u8(1)), Packet(0x2F, u8(2), u8(0))},
        {Packet(0x30, u8(1), u16(77)), "77 sana trade", Packet(0x30, u8(2), u8(1)),
         Packet(0x30, u8(2), u8(0))},
        {Packet(0xE9, u8(0xF8), GameText{"Marisk"}, u32(4'000'000'000), u16(21)), "risk: 84000000000 NP",
         Packet(0xE9, u8(0xF8), u8(2)), Packet(0xE9, u8(0xF8), u8(3))},
    };
    for (const auto& [invitation, question, yes, no] : cases)
        for (bool accept : {false, true}) {
            rig.Receive(invitation);
            EXPECT_THAT(Screen(), HasSubstr(question));
            Press(accept ? "btn_yes" : "btn_no");
            EXPECT_THAT(Sent(yes.opcode), ElementsAre(accept ? yes : no)) << question;
        }
    rig->Clan().OnClanInvite(50, 3, "Liman");
    // Yes was also the last button pressed in the loop, so this tap comes too soon and is dropped
    // while the question stays. After 0.4 s the same tap counts.
    Press("btn_yes");
    EXPECT_EQ(Sent(0x3C).size(), 0u) << "the second of two quick taps";
    Wait(0.4);
    Press("btn_yes");
    EXPECT_THAT(Sent(0x3C), ElementsAre(Packet(0x3C, u8(17), u8(1), u16(50), u16(3))));

    rig.Receive(0xE9, u8(0xF8), GameText{"Marisk"}, u32(1), u16(22));
    rig.Receive(0x2F, u8(3), i16(-2));
    EXPECT_THAT(Screen(), AllOf(HasSubstr("(kod -2)"), Not(HasSubstr("Evet"))));
}

TEST_F(OverlayTest, AnInvitationGoesWithWhatItInvitesTo) {
    rig.Receive(0x30, u8(1), u16(77));
    Frames(2);
    ASSERT_THAT(Screen(), HasSubstr("77 sana trade"));
    rig.Receive(0x30, u8(8));
    Frames(2);
    EXPECT_THAT(Screen(), Not(HasSubstr("77 sana trade")));

    rig.Receive(0x2F, u8(2), i16(50), GameText{"Marisk"});
    Frames(2);
    ASSERT_THAT(Screen(), HasSubstr("Marisk seni partisine"));
    // Losing the connection takes the question away without a refusal, unlike closing or replacing
    // it.
    rig->SetStage(SessionStage::Reconnecting);
    Frames(2);
    EXPECT_THAT(Screen(), Not(HasSubstr("Marisk seni partisine")));
    EXPECT_THAT(Sent(0x2F), IsEmpty());
}

TEST_F(OverlayTest, APreviewWithoutItsWindowIsToldInWords) {
    const auto head =
        Packet(0x5B, u8(9), u8(4), u8(1), ShortGameText{"Marisk"}, u8(1), u8(2), u16(103), u8(60), u32(7),
               u8(11), u8(12), u8(13), u8(14), u8(15), u32(500), u8(0), u32(0), u32(0));
    // 42 records of nine bytes, all zero but number 14, which starts at index 126. It is not worn,
    // so the list of worn items below stays at a dash.
    Bytes slots(42 * 9);
    slots[14 * 9] = 1;  // in the bag
    AssetStore::Reset();
    rig.Receive(0x5B, ByteSpan(head.payload), ByteSpan(slots));
    EXPECT_EQ(Text("BodyViewport"),
              "Nation 1 · Race 2 · Class 103\nLv 60   RB: 0\nNP 7 · Gildra 500\n"
              "STR 11  HP 12  DEX 13  INT 14  MP 15\n\nTakılı eşyalar:\n-");
    PressText("KAPAT");
    rig.Receive(head);
    EXPECT_THAT(Told(), HasSubstr("View Info okunamadı: "));
    EXPECT_FALSE(Named("ACS_SocialConfirm").Active());
}

TEST_F(OverlayTest, TheMenuSendsWhatItOffers) {
    const std::pair<const char*, WirePacket> entries[] = {
        {"btn_default00", Packet(0x30, u8(1), u16(50))},
        {"btn_default01", AskPartner("Marisk")},
        {"btn_default02", Packet(0x49, u8(3), LatinText{"Marisk"})},
        {"btn_dynamic04", Packet(0x2F, u8(1), GameText{"Marisk"}, u8(0xFF))}};
    for (const auto& [id, request] : entries) {
        ZoSocialWindow::ShowPlayerMenuAt(50, "Marisk", {1280, 720});
        EXPECT_LT(UiRect::Of(Seen("ACS_re_minimenu"))->ScreenArea().Max().x, 1280);
        Press(id);
        EXPECT_THAT(Sent(request.opcode), ElementsAre(request)) << id;
        EXPECT_FALSE(Named("ACS_re_minimenu").Active());
    }
    // Only the 3 gets through. 259 would turn into 3 if it were cut to one byte (259 - 256). The
    // 1000 is not typed here, so it comes from the form.
    for (const char* kills : {"2", "259", "3"}) {
        ZoSocialWindow::ShowPlayerMenu(&AddTarget(50, "Marisk"));
        Press("btn_default04");
        Field("Kills").SetText(kills);
        Press("Confirm");
    }
    EXPECT_THAT(Sent(0xE9),
                ElementsAre(Packet(0xE9, u8(0xF8), u8(1), GameText{"1000"}, GameText{"3"}, u16(50))));
    ZoSocialWindow::ShowPlayerMenu(&AddTarget(10'001, "Kurt", true));
    EXPECT_FALSE(Named("ACS_re_minimenu").Active());
}

TEST_F(OverlayTest, WithoutTheHubAToastLeadsToTheClassicWindow) {
    // Odd lines come from Marisk, even ones from MARISK. Opening one conversation clears all 65,
    // so names are matched without regard to case.
    for (int i = 1; i <= 65; ++i) Hear(2, i % 2 ? "Marisk" : "MARISK", fmt::format("satır {}.", i));
    EXPECT_EQ(ZoSocialWindow::UnreadTotal(), 65);
    EXPECT_TRUE(World::Shared().FindNamed("ZoChime"));
    Press("ACS_SocialStatus");
    EXPECT_EQ(ZoSocialWindow::UnreadTotal(), 0);
    EXPECT_EQ(Text("exit_chat_content"), "satır 2.");

    Field("edit_chat").SetText("cevap");
    Press("btn_send_mobile");
    // Falls while the partner is still being asked for, so it must not ask again. Unanswered, the
    // request ends within 5.2 s, and the text stays for the next try.
    Press("btn_send_mobile");
    EXPECT_THAT(Sent(WizChatTarget), ElementsAre(AskPartner("Marisk")));
    Wait(5.2);
    EXPECT_THAT(Told(), HasSubstr("çevrimiçi değil"));
    Press("btn_send_mobile");
    ConfirmPartner("Marisk");
    EXPECT_THAT(Sent(WizChat), ElementsAre(Private("cevap")));
    EXPECT_EQ(Field("edit_chat").Text(), "");

    Press("btn_hide");
    Press("ACS_re_whisper_close_Marisk");
    Press("btn_close");
    ZoSocialWindow::OpenFromHud();
    EXPECT_THAT(Told(), HasSubstr("Henüz özel mesaj yok."));
}

TEST_F(OverlayTest, WhatIsWrittenWhileThePartnerIsAskedForStays) {
    ZoSocialWindow::OpenWhisper("Marisk");
    Field("edit_chat").SetText("bir");
    Press("btn_send_mobile");
    // Typed between the tap and the answer. The confirmation sends the text as it was at the tap,
    // so this draft neither goes out nor is cleared.
    Field("edit_chat").SetText("bir daha");
    ConfirmPartner("Marisk");
    EXPECT_THAT(Sent(WizChat), ElementsAre(Private("bir")));
    EXPECT_EQ(Field("edit_chat").Text(), "bir daha");
    ZoSocialWindow::OpenWhisper("Tavenn");
    EXPECT_EQ(Field("edit_chat").Text(), "") << "it is not for everybody";
    ZoSocialWindow::OpenWhisper("marisk");
    EXPECT_EQ(Field("edit_chat").Text(), "bir daha");
}

TEST_F(OverlayTest, AWhisperThatNobodyHeardComesBackToItsWindow) {
    ZoSocialWindow::OpenWhisper("Marisk");
    const auto lose = [&] {
        ConfirmPartner("Marisk");
        rig.Receive(WizChatTarget, u8(1), i16(0));
        return Field("edit_chat").Text();
    };
    Field("edit_chat").SetText("bir");
    Press("btn_send_mobile");
    EXPECT_EQ(lose(), "bir");
    Field("edit_chat").SetText("");
    // Sent from the chat line, so the lost text returns there, without the @Marisk, and the
    // window's field stays empty.
    ZoChatWindow::SubmitLine("@Marisk iki");
    EXPECT_EQ(lose(), "");
    EXPECT_EQ(Line().Text(), "iki");
}

TEST_F(OverlayTest, ATapMeansTheQuestionThatTheFingerSaw) {
    const auto offer = [&](const char* name, u32 bet) {
        rig.Receive(Varlock, u8(0xF8), GameText{name}, bet, u16(1));
    };
    offer("Marisk", 10);
    Wait(1);
    const Vec2 yes = UiRect::Of(Seen("btn_yes"))->ScreenArea().Center();
    Push({.kind = InputEvent::Kind::PointerDown, .pointer = 0, .position = yes});
    // Replaces the question while the finger is down. The answer packet carries neither name nor
    // bet, so counting the release as a yes would accept 50000 for a player who saw 10.
    offer("Tavenn", 50000);
    Push({.kind = InputEvent::Kind::PointerUp, .pointer = 0, .position = yes});
    EXPECT_THAT(Sent(Varlock), IsEmpty());
    Wait(0.5);
    Press("btn_yes");
    EXPECT_THAT(Sent(Varlock), ElementsAre(Packet(Varlock, u8(0xF8), u8(2))));
}

TEST_F(OverlayTest, WhoeverWaitsForAnAnswerHearsNo) {
    const struct {
        WirePacket invitation, no;
    } cases[] = {
        {Packet(0x2F, u8(2), i16(50), GameText{"Marisk"}), Packet(0x2F, u8(2), u8(0))},
        {Packet(0x30, u8(1), u16(77)), Packet(0x30, u8(2), u8(0))},
        {Packet(0x3C, u8(17), u8(1), u16(50), u16(3), LatinText{"Liman"}),
         Packet(0x3C, u8(17), u8(0), u16(50), u16(3))},
        {Packet(0xE9, u8(0xF8), GameText{"Marisk"}, u32(9), u16(1)), Packet(0xE9, u8(0xF8), u8(3))},
    };
    for (const auto& [invitation, no] : cases) {
        rig.Receive(invitation);
        Press("btn_close");
        EXPECT_THAT(Sent(no.opcode), ElementsAre(no));
        rig.Receive(invitation);
        rig.Receive(invitation);
        EXPECT_THAT(Sent(no.opcode), IsEmpty()) << "the newer one would be refused";
        // Another question takes the box, so the invitation is refused, and only once although it
        // came twice.
        ZoSocialWindow::ConfirmLeaveParty();
        EXPECT_THAT(Sent(no.opcode), ElementsAre(no));
        Wait(10);
        Press("btn_close");
        EXPECT_THAT(Sent(no.opcode), IsEmpty());
    }
    rig.Receive(cases[0].invitation);
    Named("ZoUifMessageBox").Destroy();  // as the zone changes
    EXPECT_THAT(Sent(cases[0].no.opcode), ElementsAre(cases[0].no));
}

TEST_F(OverlayTest, NobodyHoldsTheScreenShutWithInvitations) {
    const auto invite = [&](const char* name) {
        rig.Receive(0x2F, u8(2), i16(50), GameText{name});
        Frames(2);
    };
    const WirePacket no = Packet(0x2F, u8(2), u8(0));
    for (int i = 0; i < 3; ++i) {
        invite("Marisk");
        // Asking again makes the question new: a yes this soon is ignored, while a no is taken at
        // once.
        invite("Marisk");
        Press("btn_yes");
        EXPECT_THAT(Sent(0x2F), IsEmpty());
        Press("btn_no");
        EXPECT_THAT(Sent(0x2F), ElementsAre(no));
    }
    invite("Tavenn");
    EXPECT_THAT(Screen(), HasSubstr("Tavenn seni partisine"));
    // Marisk, refused three times, is not shown for now. Tavenn's question has to go as well,
    // because the yes packet names nobody; one refusal is sent.
    invite("Marisk");
    EXPECT_THAT(Screen(), Not(HasSubstr("seni partisine"))) << "a yes would go to Marisk";
    EXPECT_THAT(Sent(0x2F), ElementsAre(no));
    Wait(10);
    invite("Marisk");
    EXPECT_THAT(Screen(), HasSubstr("Marisk seni partisine"));
}

TEST_F(OverlayTest, ARequestThatNobodyWaitsForDoesNotBlockWhispersForGood) {
    // Starts a request with no text waiting for its answer. It still blocks a whisper after 7 s
    // but not after 8.2 s, and the try in between does not prolong it.
    ASSERT_TRUE(GameSession::Current().ActiveSession()->Chat().SelectChatTarget("Marisk"));
    rig.Sent();
    Wait(7);
    ZoSocialWindow::Whisper("Tuvarin");
    EXPECT_TRUE(Sent(WizChatTarget).empty());
    Wait(1.2);
    ZoSocialWindow::Whisper("Tuvarin");
    EXPECT_THAT(Sent(WizChatTarget), ElementsAre(AskPartner("Tuvarin")));
}

TEST_F(OverlayTest, TheInboxRemembersOnlyAPlaceOfItsOwn) {
    Hear(2, "Marisk", "hey");
    // If the drag stored no place, the fallback of -1 would come back below and miss the 0.
    Drag(Seen("ACS_re_whisper_close_Marisk"), {-400, 0});
    EXPECT_NEAR(Settings::GetFloat("ZO.PM.X", -1), 0, 0.01);
    EXPECT_EQ(ZoSocialWindow::UnreadTotal(), 1) << "a drag is no tap";
    JoinHub();
    Hear(2, "Marisk", "hey");
    Wait(0.4);
    Drag(Seen("ACS_re_whisper_close_Marisk"), {100, 100});
    EXPECT_NEAR(Settings::GetFloat("ZO.PM.X", -1), 0, 0.01);
}

TEST_F(OverlayTest, ManyWhispersStayAboveTheInformationBox) {
    Image& stick = AddImage(*canvas, "Stick", Place::At(Corner::BottomLeft, {16, 300}, {173, 173}));
    StandOnHud(stick.Rectangle(), HudPlace::Stick);
    JoinHub();
    // Each round adds a conversation and measures again: the inbox has to keep its lower edge at
    // the box's top and its right edge near the box's right.
    for (const char* name : {"Marisk", "Tuvarin", "Korhen", "Derkan", "Bestrin"}) {
        Hear(2, name, "hey");
        Wait(0.4);
        const Rect inbox = UiRect::Of(Named("PmInbox"))->ScreenArea(),
                   box = ZoInformationBox::VisibleArea()->ScreenArea();
        EXPECT_NEAR(inbox.y, box.Max().y, 10) << name;
        EXPECT_NEAR(inbox.Max().x, box.Max().x, 64) << name;
    }
}

TEST_F(SocialPhoneTest, TheClassicWindowKeepsOutOfNotchAndKeyboard) {
    ZoSocialWindow::OpenWhisper("Marisk");
    const UiRect& window = *UiRect::Of(Seen("ACS_re_whisper_open"));
    EXPECT_NEAR(window.ScreenArea().x, 90, 0.5);
    Press("edit_chat");
    // The keyboard takes 0.45 of the height of 1080, which is 486, and the window sits 8 above it.
    // Sending lets the window drop back to 82.
    EXPECT_NEAR(window.ScreenArea().y, 486 + 8, 0.5);
    Push({.kind = InputEvent::Kind::Text, .text = "selam"});
    Press("btn_send_mobile");
    EXPECT_THAT(Sent(WizChatTarget), ElementsAre(AskPartner("Marisk")));
    EXPECT_NEAR(window.ScreenArea().y, 82, 0.5);
}

TEST_F(OverlayTest, OnlyTheLastPromptAnswers) {
    std::vector<std::string> answers;
    // The second prompt replaces the first, whose callback is never called. The title is captured
    // by value because the callback outlives the round.
    for (std::string title : {"bir", "iki"})
        ZoTextPrompt::AskText(
            title, [&answers, title](const std::string& text) { answers.push_back(title + text); });
    Push({.kind = InputEvent::Kind::Text, .text = " x"});
    Press("Tamam");
    EXPECT_THAT(answers, ElementsAre("iki x"));
    EXPECT_FALSE(canvas->Owner().FindBelow("ZoCmdPrompt"));
}

TEST_F(OverlayTest, TheChatListsThoseInViewInPages) {
    // Writes 15 players straight into the session's map, with names running against the ids: 50
    // becomes Ad150, 64 becomes Ad136. Sorted by name, 64 comes first.
    for (u16 id = 50; id < 65; ++id)
        const_cast<std::map<u16, PlayerSpawnInfo>&>(rig->Nearby().NearbyPlayers())[id] = [id] {
            PlayerSpawnInfo player;
            player.UserId = id;
            player.Name = fmt::format("Ad{}", 200 - id);
            return player;
        }();
    Wait(1.1);
    EXPECT_EQ(Text("base_num6"), "Ad136");
    // Three taps, yet the number stops at 3. With seven names a page, 15 players make pages of 7,
    // 7 and 1, so the row pressed next is Ad150, id 50.
    for (int i = 0; i < 3; ++i) Press("btn_right");
    EXPECT_EQ(Text("str_pagenum"), "3");
    Press("base_num6");
    Press("btn_default00");
    EXPECT_THAT(Sent(0x30), ElementsAre(Packet(0x30, u8(1), u16(50))));
    Press("btn_connect");
    EXPECT_FALSE(Named("base_num6").Active());

    const float beside = UiRect::Of(Seen("base_chat"))->ScreenArea().x;
    Press("btn_check_userinfo");
    EXPECT_NEAR(UiRect::Of(Seen("base_chat"))->ScreenArea().x, 0, 0.5);
    EXPECT_EQ(Settings::GetInt("ZO.Chat.UIF.UserList", 1), 0);
    Press("btn_check_userinfo");
    EXPECT_NEAR(UiRect::Of(Seen("base_chat"))->ScreenArea().x, beside, 0.5);
}

}  // namespace ZoMobile
