/*
 * Runs the hub's link, its window and private messages against scripted server packets and a clock
 * moved by Wait and Frames. A test usually joins, opens a tab or a whisper, writes, and then lets
 * the server accept, refuse or stay silent. Sent(kind) gives the packets since the last look, so
 * the order of these calls decides what an expectation covers. The rule behind many of the tests
 * is that text which was not delivered returns to the field it came from, without overwriting what
 * was typed since.
 */
#include "session/self/self.h"
#include "social_rig.h"
#include "windows/social/hub/view.h"

namespace ZoMobile {

using enum SocialHubLinkState;

struct HubTest : SocialTest {
    void OpenTab(int tab) {
        ZoSocialWindow::OpenFromHud();
        Wait(0.3);
        Press("Tab" + std::to_string(tab));
    }
    void Write(const std::string& text) {
        Field("Input").SetText(text);
        Press("Send");
    }
    // Carries the epoch and the last line number the client has, both 0 before the first join. The
    // server can tell from them what is missing.
    static WirePacket Hello(u32 epoch, u32 seq) { return Packet(Varlock, Hub, u8(1), epoch, seq); }
    static WirePacket List(u16 request, u16 offset, u8 filter = 0, const std::string& search = "") {
        return Packet(Varlock, Hub, u8(4), request, offset, u8(30), filter, ShortGameText{search});
    }
};

TEST_F(HubTest, ASilentServerIsAskedThreeTimesAndThenRarely) {
    StartHub();
    Wait(17);
    // Three tries fit into these 17 seconds. The state is still Joining, because the last one has
    // a moment left to be answered.
    EXPECT_THAT(Sent(Varlock), ElementsAre(Hello(0, 0), Hello(0, 0), Hello(0, 0)));
    EXPECT_EQ(hub->State(), Joining);
    Wait(3);
    OpenTab(0);
    Write("selam");
    EXPECT_THAT(Screen(), HasSubstr("sunucu desteklemiyor"));
    EXPECT_EQ(Field("Input").Text(), "selam");
    // In a minute and a half one more try goes out, so a server that learns of the hub later can
    // still be joined.
    Frames(90, 1);
    EXPECT_THAT(Sent(Varlock), ElementsAre(Hello(0, 0)));
    HubState(true);
    EXPECT_EQ(hub->State(), Online);
}

TEST_F(HubTest, ItPingsAndJoinsAgainWithWhatItHas) {
    JoinHub();
    HubLine(5, "Marisk", "selam");
    Frames(71, 1);
    const auto ping = Packet(Varlock, Hub, u8(5));
    EXPECT_THAT(Sent(Varlock), ElementsAre(ping, ping, Hello(7, 5)));
    HubState(false);
    // The pause before joining again is between 3 and 3.5 seconds.
    Wait(3);
    EXPECT_THAT(Sent(Varlock), IsEmpty());
    Wait(0.5);
    EXPECT_THAT(Sent(Varlock), ElementsAre(Hello(7, 5)));
}

TEST_F(HubTest, ARefusedLineComesBackUnlessSomethingNewIsTyped) {
    JoinHub();
    OpenTab(0);
    Write(" selam ");
    EXPECT_THAT(Sent(Varlock), ElementsAre(Packet(Varlock, Hub, u8(3), u16(1), GameText{"selam"})));
    EXPECT_EQ(Field("Input").Text(), "");
    rig.Receive(Varlock, Hub, u8(4), u16(1), u8(3), u16(0));
    EXPECT_THAT(Screen(), HasSubstr("en az 10. seviye"));
    EXPECT_EQ(Field("Input").Text(), "selam");

    Press("Send");
    Field("Input").SetText("başka");
    rig.Receive(Varlock, Hub, u8(4), u16(2), u8(9), u16(3));
    Press("Send");
    EXPECT_EQ(Field("Input").Text(), "başka");
    EXPECT_THAT(Screen(), AllOf(HasSubstr("3 sn sonra yazabilirsin."), HasSubstr("\n3 sn\n")));
    // The one packet is from the first press. The second fell into the three seconds of waiting
    // and sent nothing.
    EXPECT_EQ(Sent(Varlock).size(), 1u);
}

TEST_F(HubTest, ALateRefusalIsAboutItsOwnLine) {
    JoinHub();
    OpenTab(0);
    Write("bir");
    Wait(4.5);
    Write("iki");
    rig.Receive(Varlock, Hub, u8(4), u16(1), u8(3), u16(0));
    EXPECT_EQ(Field("Input").Text(), "bir");
    rig.Receive(Varlock, Hub, u8(4), u16(2), u8(0), u16(0));
    EXPECT_EQ(Field("Input").Text(), "bir");
}

TEST_F(HubTest, LinesAreNoMarkupAndThoseBelowAreCounted) {
    JoinHub();
    for (u32 seq = 1; seq <= 150; ++seq) HubLine(seq, "Marisk", "<b>" + std::to_string(seq));
    EXPECT_EQ(hub->Store()->GlobalUnread, 150);
    OpenTab(0);
    EXPECT_EQ(hub->Store()->GlobalUnread, 0);
    EXPECT_THAT(Screen(), HasSubstr("‹b›150"));
    // Rows are made just for what is in view, so 150 lines need fewer than ten objects.
    EXPECT_LT(Seen("List").Get<ScrollView>()->Content()->Owner().Children().size(), 10u);
    // Away from the end, new lines must not move the list; they are counted on a button that leads
    // down to them.
    Seen("List").Get<ScrollView>()->SetOffset(500);
    HubLine(151, "Marisk", "bir");
    HubLine(152, "Marisk", "iki");
    Frames(2);
    PressText("2 yeni mesaj");
    EXPECT_THAT(Screen(), AllOf(HasSubstr("iki"), Not(HasSubstr("yeni mesaj"))));
}

TEST_F(HubTest, DraftsSurviveTabsTheMailIconAndTheWayOutOfTheWorld) {
    JoinHub();
    OpenTab(0);
    Field("Input").SetText("herkese");
    ZoSocialWindow::OpenFromHud();
    ZoSocialWindow::Whisper("Marisk");
    Field("Input").SetText("sana");
    // Leaves the world while the question about Marisk is still unanswered.
    rig->SetStage(SessionStage::Idle);
    Wait(0.3);
    EXPECT_FALSE(SocialHubView::Available());
    rig->SetStage(SessionStage::InWorld);
    Wait(0.3);
    rig.Sent();
    ZoSocialWindow::Whisper("Marisk");
    EXPECT_THAT(Sent(WizChatTarget), ElementsAre(AskPartner("Marisk"))) << "the lost request blocks nothing";
    Wait(0.3);
    EXPECT_EQ(Field("Input").Text(), "sana");
    Press("Tab0");
    EXPECT_EQ(Field("Input").Text(), "herkese");
}

TEST_F(HubTest, APrivateDraftStaysWithItsCharacter) {
    JoinHub();
    ZoSocialWindow::Whisper("Marisk");
    Field("Input").SetText("gizli");
    // Read again after the character has changed, so the first store has to outlive the switch.
    const SocialHubStore& first = *hub->Store();
    const_cast<SelfPlayerInfo&>(rig->Self().SelfInfo()).Name = "Tuvarin";
    Wait(0.3);
    ZoSocialWindow::Whisper("Marisk");
    EXPECT_EQ(Field("Input").Text(), "");
    EXPECT_EQ(first.FindThread("Marisk")->Draft, "gizli");
}

TEST_F(HubTest, AWhisperWaitsForItsPartnerOrComesBack) {
    JoinHub();
    ZoSocialWindow::Whisper("marisk");
    Wait(0.3);
    Write("bir");
    EXPECT_THAT(Sent(WizChat), IsEmpty());
    ConfirmPartner("Marisk");
    EXPECT_THAT(Sent(WizChat), ElementsAre(Private("bir")));
    // The thread was opened as "marisk" and takes the spelling the server confirmed.
    EXPECT_EQ(hub->Store()->Threads[0]->Name, "Marisk");

    // The three ways a whisper fails: the server finds nobody, it confirms somebody other than
    // Tavenn, or six seconds pass without a word.
    const std::pair<std::function<void()>, const char*> failures[] = {
        {[&] { rig.Receive(WizChatTarget, u8(1), i16(0)); }, "Tavenn çevrimiçi değil"},
        {[&] { ConfirmPartner("Marisk"); }, "Tavenn özel mesaj kabul etmiyor."},
        {[&] { Wait(6.5); }, "Sunucu yanıt vermedi"}};
    ZoSocialWindow::Whisper("Tavenn");
    for (const auto& [answer, reason] : failures) {
        Write("iki");
        EXPECT_EQ(Field("Input").Text(), "");
        answer();
        Frames(2);
        EXPECT_THAT(hub->Store()->FindThread("Tavenn")->Lines.back().Text, HasSubstr(reason));
        EXPECT_EQ(Field("Input").Text(), "iki");
        EXPECT_THAT(Sent(WizChat), IsEmpty());
    }
}

TEST_F(HubTest, AWhisperToSomebodyWhoHasJustLeftComesBack) {
    JoinHub();
    Type("@Marisk bir");
    ConfirmPartner("Marisk");
    ZoSocialWindow::Whisper("Marisk");
    Wait(0.3);
    // Marisk is already the confirmed partner, so this goes out at once. The server's word that
    // nobody is there comes after it and is about this line.
    Write("iki");
    EXPECT_THAT(Sent(WizChat), ElementsAre(Private("bir"), Private("iki")));
    rig.Receive(WizChatTarget, u8(1), i16(0));
    Frames(2);
    const auto thread = hub->Store()->FindThread("Marisk");
    EXPECT_EQ(thread->Presence, SocialPresence::Offline);
    EXPECT_EQ(thread->Lines.back().Text, "Marisk çevrimiçi değil; mesaj gönderilmedi.");
    EXPECT_EQ(Field("Input").Text(), "iki");
    EXPECT_THAT(Log(), HasSubstr("Özel mesaj hedefi bulunamadı."));
    EXPECT_EQ(Line().Text(), "") << "it was not said there";

    Field("Input").SetText("");
    // Said from the chat line this time, so the chat line gets it back and the hub's field stays
    // empty.
    ZoChatWindow::SubmitLine("üç");
    ConfirmPartner("Marisk");
    rig.Receive(WizChatTarget, u8(1), i16(0));
    Frames(2);
    EXPECT_EQ(Line().Text(), "üç");
    EXPECT_EQ(Field("Input").Text(), "");
}

TEST_F(HubTest, ThePartnersPresenceFollowsTheServersWord) {
    JoinHub();
    const auto tavenn = hub->OpenThread("Tavenn"), korhen = hub->OpenThread("Korhen");
    EXPECT_EQ(tavenn->Presence, SocialPresence::Checking);
    EXPECT_EQ(korhen->Presence, SocialPresence::Unknown) << "one partner at a time";
    // The server is being asked about Tavenn, so nothing can go to Korhen. Tavenn may have one
    // line waiting, in any letter case, and a second is refused.
    EXPECT_FALSE(hub->SendPm("Korhen", "bir"));
    EXPECT_TRUE(hub->SendPm("TAVENN", "bir"));
    EXPECT_FALSE(hub->SendPm("Tavenn", "iki"));
    rig.Receive(WizChatTarget, u8(1), i16(1), GameText{"Tavenn"}, u8(3), u8(0));
    EXPECT_EQ(std::tuple(tavenn->Presence, tavenn->Rank, tavenn->Unread),
              std::tuple(SocialPresence::Online, 3, 0));
    EXPECT_THAT(Sent(WizChat), ElementsAre(Private("bir")));

    // The chat picks another partner on its own. Its confirmation must not send "bir" again.
    rig->Chat().SelectChatTarget("Marisk");
    ConfirmPartner("Marisk");
    EXPECT_THAT(Sent(WizChat), IsEmpty()) << "nothing is said twice";
    hub->OpenThread("Tavenn");
    rig.Receive(WizChatTarget, u8(1), i16(0));
    EXPECT_EQ(tavenn->Presence, SocialPresence::Offline);
    hub->OpenThread("Tavenn");
    rig.Receive(WizChatTarget, u8(1), i16(2), GameText{"Tavenn"});
    EXPECT_EQ(tavenn->Presence, SocialPresence::Refusing);

    Sent(WizChatTarget);
    hub->SetPmVisible("Korhen");
    Wait(0.3);
    EXPECT_EQ(korhen->Presence, SocialPresence::Checking);
    Wait(6.2);
    EXPECT_THAT(Sent(WizChatTarget), ElementsAre(AskPartner("Korhen"), AskPartner("Korhen")))
        << "who is shown is asked for until there is an answer";
}

TEST_F(HubTest, WhatLosesItsWorldComesBack) {
    JoinHub();
    OpenTab(0);
    Write("herkese");
    EXPECT_EQ(Field("Input").Text(), "");
    ZoSocialWindow::Whisper("Tavenn");
    Wait(0.3);
    Write("iki");
    EXPECT_EQ(Field("Input").Text(), "");
    // Both lines are unanswered when the world is lost: one waits for the hub, the other for its
    // partner.
    rig->SetStage(SessionStage::Idle);
    Wait(0.3);
    rig->SetStage(SessionStage::InWorld);
    Wait(0.3);
    ZoSocialWindow::Whisper("Tavenn");
    EXPECT_EQ(Field("Input").Text(), "iki");
    EXPECT_THAT(hub->Store()->FindThread("Tavenn")->Lines.back().Text, HasSubstr("mesaj gönderilemedi."));
    Wait(0.3);
    Press("Tab0");
    EXPECT_EQ(Field("Input").Text(), "herkese");
}

TEST_F(HubTest, TheInboxOfTheNextWorldKnowsTheRanks) {
    JoinHub();
    Hear(2, "Marisk", "bir", 21);
    // The new window has not heard the message with rank 21, so the rank must come from what
    // outlives the window.
    ZoClientInstance<ZoSocialWindow>::Current()->Destroy();
    Frames(1);
    HudParts::Current<ZoSocialWindow>();
    Wait(0.4);
    EXPECT_TRUE(Seen("ACS_re_whisper_close_Marisk").Child("RankSymbol")->Get<Image>()->Enabled());
}

TEST_F(HubTest, UnreadThreadsWaitInTheInboxUntilTheyAreSeen) {
    JoinHub();
    Hear(2, "Marisk", "bir");
    Hear(2, "Marisk", "iki");
    Wait(0.4);
    EXPECT_EQ(ZoSocialWindow::UnreadTotal(), 2);
    Press("ACS_re_whisper_close_Marisk");
    // Marisk's thread is open now, so this line is read on arrival and adds nothing to the total.
    Hear(2, "Marisk", "üç");
    Wait(0.4);
    EXPECT_EQ(ZoSocialWindow::UnreadTotal(), 0);
    EXPECT_FALSE(Named("PmInbox").Active());
    EXPECT_THAT(Screen(), HasSubstr("üç<size"));
}

TEST_F(HubTest, ARankedPartnerHasAFrame) {
    JoinHub();
    Hear(2, "Marisk", "selam");
    ZoSocialWindow::OpenFromHud();
    Wait(0.4);
    // Seen throws when nothing of that name is shown, which here proves that a partner without a
    // rank has no frame.
    EXPECT_THROW(Seen("RankFrame"), ArgumentError);
    Hear(2, "Tavenn", "selam", 8);
    Wait(0.4);
    const SceneObject& row = *Seen("RankFrame").Parent();
    EXPECT_EQ(row.FindBelow("Name")->Get<Label>()->Text(), "Tavenn");
    EXPECT_EQ(row.FindBelow("Name")->Get<Label>()->GetColor(), Rgb(0xD688FF));
}

TEST_F(HubTest, TheDirectoryAsksForWhatIsSeen) {
    JoinHub();
    OpenTab(1);
    Wait(0.5);
    EXPECT_THAT(Sent(Varlock), ElementsAre(List(1, 0)));
    HubPage(1, 5000, 0);
    Frames(2);
    EXPECT_THAT(Screen(), AllOf(HasSubstr("5000 oyuncu"), HasSubstr("Oyuncu0\n")));
    // Rows are 92 high, so row 65 is at the top. With 30 rows to a page it lies in the third,
    // which starts at 60.
    Seen("List").Get<ScrollView>()->SetOffset(92 * 65);
    Wait(0.5);
    EXPECT_THAT(Sent(Varlock), ElementsAre(List(2, 60)));

    // The second word comes 0.25 seconds after the first, while page 2 is still awaited. Just the
    // final word may be asked for.
    for (const char* typed : {"ma", "mar"}) {
        Field("Search").SetText(typed);
        Wait(0.25);
    }
    HubPage(2, 5000, 60);
    Wait(0.5);
    EXPECT_THAT(Sent(Varlock), ElementsAre(List(3, 0, 0, "mar")));
    Press("Filter1");
    hub->SetRosterQuery("", 0);  // as for another character
    Wait(0.8);
    // The last byte is the end of "mar": the window has put its own search and filter back.
    EXPECT_EQ(Sent(Varlock).back().payload.back(), 'r');
    EXPECT_EQ(hub->Roster()->Filter(), 1);
}

TEST_F(HubTest, BlockingIsStoredAndAnnouncedOnlyWhenItHappened) {
    JoinHub();
    HubLine(1, "Marisk", "birinci");
    HubLine(2, "Tavenn", "ikinci");
    OpenTab(0);
    PressText("birinci");
    PressText("Engelle");
    EXPECT_THAT(Screen(), AllOf(HasSubstr("Marisk engellendi"), Not(HasSubstr("birinci"))));
    EXPECT_EQ(Settings::GetText("ZO.Hub.Block.selvora"), "Marisk");
    Hear(1, "Marisk", "duyulmaz");
    Frames(1);
    EXPECT_THAT(Log(), Not(HasSubstr("duyulmaz")));

    // With Marisk already blocked, 199 of these fill the list of 200. Tavenn finds no room, so no
    // block may be announced.
    for (int i = 0; i < 200; ++i) hub->Store()->SetBlocked("Ad" + std::to_string(i), true);
    PressText("ikinci");
    PressText("Engelle");
    EXPECT_THAT(Screen(), Not(HasSubstr("Tavenn engellendi")));
}

TEST_F(SocialPhoneTest, TheHubStaysInTheSafeAreaAndAboveTheKeyboard) {
    JoinHub();
    ZoSocialWindow::Whisper("Marisk");
    Wait(0.3);
    const UiRect& panel = *UiRect::Of(*Seen("Composer").Parent());
    EXPECT_NEAR(panel.ScreenArea().x, 100, 0.5);
    EXPECT_LT(panel.ScreenArea().y, 486);
    Press("Input");
    // The keyboard reaches up to 486, and the panel keeps a margin of 14 from it and from the top
    // of the 1080 high screen.
    EXPECT_NEAR(panel.ScreenArea().y, 486 + 14, 0.5);
    EXPECT_NEAR(panel.ScreenArea().Max().y, 1080 - 14, 0.5);

    ConfirmPartner("Marisk");
    Push({.kind = InputEvent::Kind::Text, .text = "selam"});
    Press("Send");
    EXPECT_THAT(Sent(WizChat), ElementsAre(Private("selam")));
    // Sending closes the keyboard, and the panel comes down again.
    EXPECT_LT(panel.ScreenArea().y, 486);
}

}  // namespace ZoMobile
