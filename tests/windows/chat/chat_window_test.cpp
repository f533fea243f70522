/*
 * Feeds typed text, taps and chat packets to the chat window, then checks the packets sent, the
 * log, the stored settings and the canvas versions. Reading rig.Sent() also empties it, so each
 * check covers only what was sent since the last one, and a bare call throws away what does not
 * matter. The order of the steps within a test therefore counts.
 */
#include "base/settings.h"
#include "chat_rig.h"

namespace ZoMobile {

namespace {

// The type is the channel: below, 1 is ordinary talk, 2 a private message and 5 a shout.
WirePacket Said(u8 type, const std::string& text) { return Packet(WizChat, type, GameText{text}); }
// Looks up a private partner. The answer has the same head, then 1 and the name if the partner was
// found, or 0.
WirePacket Asked(const std::string& name) { return Packet(WizChatTarget, u8(1), GameText{name}); }

}  // namespace

TEST_F(ChatWindowTest, SaysWhatIsTyped) {
    Type("  Iiı ŞĞÜ selam  ");
    // Blanks at both ends are cut off, while the Turkish letters arrive unchanged.
    EXPECT_THAT(rig.Sent(), ElementsAre(Said(1, "Iiı ŞĞÜ selam")));
    EXPECT_EQ(Line().Text(), "");
    // Enter alone begins the next line.
    Type("/bilinmeyen");
    // A command that nobody knows goes out as ordinary talk.
    EXPECT_THAT(rig.Sent(), ElementsAre(Said(1, "/bilinmeyen")));
    Tap(Named("btn_shout"));
    Push({.kind = InputEvent::Kind::Text, .text = "hey"});
    Tap(Named("SendButton"));
    EXPECT_THAT(rig.Sent(), ElementsAre(Said(5, "hey")));
    EXPECT_TRUE(Line().Editing());

    // This one is handled on the spot: without a chat room it ends as a notice in the box and
    // sends nothing.
    Type("\\oda");
    EXPECT_THAT(rig.Sent(), IsEmpty());
    EXPECT_EQ(box->Lines(InfoChannel::Notice).back().text, "Bir sohbet odasında değilsin.");

    // The hook sees the line first, and true means that it is dealt with. It is static, so it has
    // to be cleared again or it would reach into later tests.
    ZoChatWindow::RunCommand = [](std::string_view line) { return line == "/town"; };
    EXPECT_TRUE(ZoChatWindow::SubmitLine("/town"));
    ZoChatWindow::RunCommand = nullptr;
    EXPECT_THAT(rig.Sent(), IsEmpty());
    // What cannot be sent stays.
    rig->SetStage(SessionStage::Reconnecting);
    Type("dur");
    EXPECT_EQ(Line().Text(), "dur");
}

TEST_F(ChatWindowTest, APrivateMessageWaitsForItsPartner) {
    Type("merhaba");
    rig.Sent();
    Tap(Named("btn_private"));
    EXPECT_EQ(Line().Text(), "@");
    Tap(Named("btn_normal"));
    EXPECT_EQ(Line().Text(), "");
    Tap(Named("btn_private"));
    // The first word after the @ is the partner and the rest is the message, without the second
    // blank between them. Only the name is sent now; "gel" waits for the answer.
    Push({.kind = InputEvent::Kind::Text, .text = "Marisk  gel"});
    Hit(Key::Return);
    EXPECT_THAT(rig.Sent(), ElementsAre(Asked("Marisk")));
    // Asking for somebody else meanwhile must not lose it.
    Type("@Tavenn sen de");
    EXPECT_EQ(Line().Text(), "@Tavenn sen de");
    // The answer's spelling of the name is the one that the log shows, although "Marisk" was
    // typed.
    rig.Receive(WizChatTarget, u8(1), i16(1), GameText{"MARISK"});
    EXPECT_THAT(rig.Sent(), ElementsAre(Said(2, "gel")));
    Frames(1);
    EXPECT_THAT(Log(), testing::HasSubstr("→ MARISK : gel"));

    // The partner is remembered, so a line without a name goes out once, with no new request.
    Line().SetText("yine");
    Hit(Key::Return);
    Hit(Key::Return);
    EXPECT_THAT(rig.Sent(), ElementsAre(Said(2, "yine")));

    Type("@Yok selam");
    // A result of 0 means that nobody was found: the log says so and the typed text comes back
    // into the line.
    rig.Receive(WizChatTarget, u8(1), i16(0));
    Frames(1);
    EXPECT_THAT(Log(), testing::HasSubstr("Özel mesaj hedefi bulunamadı."));
    EXPECT_EQ(Line().Text(), "@Yok selam");
    rig.Sent();
    for (int i = 0; i < 2; ++i) Hit(Key::Return);
    EXPECT_THAT(rig.Sent(), ElementsAre(Asked("Yok"))) << "and not the partner before";
    // After this refusal no partner is left, so text without a name goes to nobody.
    Line().SetText("orada mısın");
    rig.Receive(WizChatTarget, u8(1), i16(0));
    for (int i = 0; i < 2; ++i) Hit(Key::Return);
    EXPECT_THAT(rig.Sent(), IsEmpty());
    // An answer that never comes does not block the others.
    for (bool lost : {false, true}) {
        Line().SetText("");
        Type("@Uzak selam");
        if (lost) rig->Chat().ForgetPrivateChat();
        // Six seconds pass in one frame. Unanswered or forgotten by the session, the request gives
        // its text back in both rounds.
        Frames(1, 6);
        EXPECT_EQ(Line().Text(), "@Uzak selam");
    }
}

// Colour tags that pair up stay. A line break becomes a blank, an unclosed colour is closed before
// the line's own white ends, and a stray closing tag, a size tag or a tag in the sender's name
// loses its "<" and turns into plain letters.
TEST_F(ChatWindowTest, NobodySpeaksInAnothersName) {
    const struct {
        std::string sender, text, shown;
    } cases[] = {
        {"Marisk", "1 < 2", "<color=#FFFFFF>Marisk : 1  2</color>"},
        {"Marisk", "a\nSistem : b", "<color=#FFFFFF>Marisk : a Sistem : b</color>"},
        {"Marisk", "<COLOR=#ff0000>a", "<color=#FFFFFF>Marisk : <color=#ff0000>a</color></color>"},
        {"Marisk", "</color><color=#ff0000><b>a</b></color></color>b",
         "<color=#FFFFFF>Marisk : /color><color=#ff0000><b>a</b></color>/color>b</color>"},
        {"<b>Marisk", "<color=#ff0000>a</color><size=90>b",
         "<color=#FFFFFF>b>Marisk : <color=#ff0000>a</color>size=90>b</color>"},
    };
    for (const auto& c : cases) {
        Hear(1, c.sender, c.text);
        Frames(1);
        const std::string log = Log();
        // Compares the last line of the log. With a single entry rfind finds nothing, and npos + 1
        // wraps to 0, which takes the whole log.
        EXPECT_EQ(log.substr(log.rfind('\n') + 1), c.shown);
    }
}

TEST(ChatHistory, ColouredNoticesStayAsTheyAre) {
    ChatHistory history;
    const std::string duel = "- <color=#f08080>Marisk</color> has been avenged -";
    history.Add({ChatType::DeathNotice, "", duel});
    history.Add({ChatType::DeathNotice, "", "duel"});
    // Only the notice without a colour of its own is wrapped in the yellow one.
    EXPECT_EQ(history.Write("").text, duel + "\n<color=#FFFF00>duel</color>");
}

TEST_F(ChatWindowTest, MutedChannelsAreNotKept) {
    Tap(Named("btn_filter"));
    Tap(Named("btn_check_shout"));
    Hear(5, "Marisk", "satılık");
    Hear(1, "Marisk", "selam");
    Hear(7, "", "bakım");
    Hear(36, "Marisk", "?");
    // The shout is muted and type 36 is not kept either, which leaves the talk and the type 7
    // message.
    EXPECT_EQ(chat->History().Entries().size(), 2u);
    Tap(Named("btn_shout"));
    EXPECT_EQ(chat->History().Entries().back().message, "Blocked shout messages.");
    // Each default is the opposite of the expected value, so a setting that was never stored fails
    // here.
    EXPECT_EQ(Settings::GetInt("ZO.Chat.UIF.Listen.shout", 1), 0);
    EXPECT_EQ(Settings::GetInt("ZO.Chat.UIF.Listen.party", 0), 1);
}

TEST_F(ChatWindowTest, WhatAnotherClientChoseMeanwhileStaysStored) {
    // The window already exists and has its own idea of these two. If a tap wrote back more than
    // what it changed, it would undo them.
    Settings::SetInt("ZO.Chat.UIF.Listen.clan", 0);
    Settings::SetInt("ZO.Chat.UIF.Mode", 1);
    Tap(Named("btn_chat_lock"));
    Tap(Named("btn_filter"));
    Tap(Named("btn_check_party_force"));
    const std::pair<const char*, int> stored[] = {
        {"Listen.clan", 0}, {"Mode", 1}, {"Locked", 1}, {"Listen.party", 0}, {"Listen.shout", 1}};
    for (const auto& [name, value] : stored)
        EXPECT_EQ(Settings::GetInt(std::string("ZO.Chat.UIF.") + name, -1), value) << name;
}

TEST_F(ChatWindowTest, KeepsTheNewestLinesAndWhereTheReaderIs) {
    // Of 201 lines the first, "0", falls out. Only the last carries a rank, which must end up in
    // its icon.
    for (int i = 0; i < 201; ++i) Hear(1, "Marisk", std::to_string(i), i == 200 ? 7 : 0);
    Frames(2);
    ASSERT_EQ(chat->History().Entries().size(), 200u);
    EXPECT_EQ(chat->History().Entries().front().message, "1");
    EXPECT_EQ(chat->History().Entries().back().icon, ChatHistory::RankIcon | 7);

    auto& view = *Named("Log").Get<ScrollView>();
    EXPECT_NEAR(view.Offset(), view.MostOffset(), 0.01f);
    // A reader 100 above the end keeps that place when a line arrives; one who is at the end
    // follows the newest.
    view.SetOffset(view.MostOffset() - 100);
    const float offset = view.Offset();
    Hear(1, "Marisk", "yeni");
    Frames(2);
    EXPECT_NEAR(view.Offset(), offset, 0.01f);
    view.SetOffset(view.MostOffset());
    Hear(1, "Marisk", "daha yeni");
    Frames(2);
    EXPECT_NEAR(view.Offset(), view.MostOffset(), 0.01f);
}

TEST_F(ChatWindowTest, ALookWithoutTheLineShowsItWhileTyping) {
    // The line is hidden by the alpha of its parent's group, so it can still be found and typed
    // into.
    auto seen = [this] { return Line().Owner().Parent()->Get<UiGroup>()->Alpha() > 0; };
    for (int i = 0; i < 3; ++i) Tap(Named("btn_option"));
    EXPECT_FALSE(seen());
    EXPECT_FALSE(Named("Log").ActiveInHierarchy());
    EXPECT_EQ(Settings::GetInt("ZO.Chat.UIF.Mode"), 3);
    Hit(Key::Return);
    EXPECT_TRUE(seen());
    Push({.kind = InputEvent::Kind::Text, .text = "selam"});
    Hit(Key::Return);
    EXPECT_THAT(rig.Sent(), ElementsAre(Said(1, "selam")));
    EXPECT_FALSE(seen());
    Type("yine");
    EXPECT_THAT(rig.Sent(), ElementsAre(Said(1, "yine")));
}

/// The canvases of chat and box count how often they were drawn anew.
TEST_F(ChatWindowTest, AFrameWithoutNewsRebuildsNothing) {
    Hear(1, "Marisk", "selam");
    box->Add("bir", 0xFFFFFF, InfoChannel::Information);
    Frames(5);
    auto versions = [this] {
        std::vector<std::uint64_t> all;
        for (const char* part : {"ZoChatWindow_re_chatting_box", "ZoInformationBox"})
            all.push_back(Named(part).Get<Canvas>()->Drawing().version);
        return all;
    };
    const auto before = versions();
    for (int i = 0; i < 100; ++i) {
        Frames(1);
        // Stops at the first frame that draws something anew, and names it.
        ASSERT_EQ(versions(), before) << "frame " << i;
    }
    Hear(1, "Marisk", "yine");
    Frames(1);
    const auto after = versions();
    // Index 0 is the chat and 1 the box: a new chat line must leave the box's canvas alone.
    EXPECT_GT(after[0], before[0]);
    EXPECT_EQ(after[1], before[1]);
}

}  // namespace ZoMobile
