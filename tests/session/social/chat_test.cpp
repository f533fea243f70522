/*
 * Feeds raw packets to a session and checks what chat and chat rooms tell their listeners, and
 * what the session sends in return. One rig carries both directions: Receive plays the server,
 * Sent holds the session's own packets, and the clock moves only when a test passes time. The
 * listeners gather each event as one line of text, and Take empties them, so a later check sees
 * only what came after the last one. Much of this is about order: a whisper needs a confirmed
 * partner first, and a late answer must not be credited to a newer request.
 */
#include "session/social/chat.h"

#include "base/log.h"
#include "session/entry/heartbeat.h"
#include "session/social/chat_rooms.h"
#include "tests/session/self/character_test.h"

namespace ZoMobile {

namespace {

// Both listeners are subscribed through the rig of the base class, which is built before them, so
// no packet of a test can slip by unheard.
struct ChatTest : CharacterTest {
    void Say(u8 type, const char* sender, const char* text) {
        // The first byte after the text, here 3, is the one that ends up in LastChatRank. The
        // sender has a short length prefix, the text a long one.
        rig.Receive(WizChat, type, u8(1), i16(50), ShortGameText{sender}, GameText{text}, u8(3), u8(0));
    }
    Heard<const std::string&, u32, InfoChannel> info{rig->Chat().OnInfoMessage};
    Heard<u8, const std::string&, const std::string&> lines{rig->Chat().OnChatReceived};
};

}  // namespace

// The three refusals come first, so the empty Sent proves that a refused line leaves nothing on
// the wire. Blanks at both ends are cut off before sending, and a line of nothing but blanks
// counts as empty.
TEST_F(ChatTest, SendsTrimmedLinesThatFit) {
    ChatFamily& chat = rig->Chat();
    EXPECT_FALSE(chat.SendChat(1, " \t "));
    // One letter too many: 129 is refused, while the 128 at the end still goes out.
    EXPECT_FALSE(chat.SendChat(1, std::string(129, 'a')));
    EXPECT_FALSE(chat.SendChat(ChatType::Private, "psst"));
    EXPECT_THAT(rig.Sent(), IsEmpty());
    EXPECT_TRUE(chat.SendChat(1, "  selam ş  "));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizChat, u8(1), GameText{"selam ş"})));
    EXPECT_TRUE(chat.SendChat(1, std::string(128, 'a')));
}

// Each logged entry reads text, colour as a decimal number, channel. Type 5 reaches the log only
// without a sender, and type 7 gets its sender put in front: 13172680 is C8FFC8. Whatever the log
// does, the line itself is heard once in each case.
TEST_F(ChatTest, SomeLinesGoToTheMessageLogToo) {
    struct {
        u8 type;
        const char* sender;
        std::vector<std::string> logged;
    } cases[] = {
        {1, "Marisk", {}},           {5, "Marisk", {}},
        {5, "", {"hey 16752704 0"}}, {7, "Marisk", {"Marisk : hey 13172680 0"}},
        {8, "", {"hey 16769380 0"}},
    };
    for (auto& c : cases) {
        Say(c.type, c.sender, "hey");
        EXPECT_EQ(lines.Take().size(), 1u);
        EXPECT_EQ(info.Take(), c.logged);
        EXPECT_EQ(rig->Chat().LastChatRank, 3);
    }
    // An empty text is dropped before it becomes a line, whoever sent it.
    Say(1, "Marisk", "");
    EXPECT_THAT(lines.Take(), IsEmpty());
    Say(ChatType::System, "", "Bakım");
    // Of all the lines above only the one of type System is kept here; the four kinds in the table
    // leave no trace.
    EXPECT_THAT(rig->Chat().RecentSystemChat(), ElementsAre("Bakım"));
}

// One opcode carries several kinds of news, told apart by its second byte: 4 is loot, 5 an upgrade
// and 1 a coloured shout.
TEST_F(ChatTest, EverybodyHearsOfRareThings) {
    Heard found(rig->Chat().OnLootNotice);
    Heard made(rig->Chat().OnUpgradeNotice);
    rig.Receive(WizLogosshout, u8(2), u8(4), ShortGameText{"Marisk"}, u32(7), i8(12));
    // The same notice without its last byte. It must not be heard as loot with a made-up count, so
    // only one entry is expected below.
    rig.Receive(WizLogosshout, u8(2), u8(4), ShortGameText{"Marisk"}, u32(7));
    EXPECT_THAT(found.Take(), ElementsAre("Marisk 7 12"));
    // The 0 before the name marks the failure. It is told twice over, as an upgrade notice and as
    // a line for the log, where #7 stands for the item.
    rig.Receive(WizLogosshout, u8(2), u8(5), u8(0), ShortGameText{"Marisk"}, u32(7), u8(0));
    EXPECT_THAT(made.Take(), ElementsAre("Marisk 7 0 0"));
    // The colour comes as separate bytes, red first: 255, 128, 0 make FF8000, which is 16744448.
    rig.Receive(WizLogosshout, u8(2), u8(1), u8(255), u8(128), u8(0), u8(0), ShortGameText{"Bakım"});
    rig.Receive(WizNoticeSend, GameText{"Hoş geldin"});
    EXPECT_THAT(info.Take(), ElementsAre("Marisk has failed to upgrade #7. 16711935 0", "Bakım 16744448 0",
                                         "Hoş geldin 6605055 0"));
    // Shouts and notices are remembered as system chat, but the failed upgrade is not, though all
    // three went to the log.
    EXPECT_THAT(rig->Chat().RecentSystemChat(), ElementsAre("Bakım", "Hoş geldin"));
}

// The block works on the sender's name and covers both events: of two whispers, only Tavenn's is
// heard as a whisper and as a line.
TEST_F(ChatTest, BlockedPlayersAreNotHeard) {
    rig->Chat().ChatSenderBlocked = [](const std::string& name) { return name == "Marisk"; };
    Heard whispers(rig->Chat().OnPrivateMessageReceived);
    Say(ChatType::Private, "Marisk", "hey");
    Say(ChatType::Private, "Tavenn", "hey");
    EXPECT_EQ(whispers.Take().size(), 1u);
    EXPECT_EQ(lines.Take().size(), 1u);
}

// Asking for a partner opens a wait that ends in one of four ways, each told once: confirmed,
// answered with another name, expired, or answered by something unreadable. While it lasts,
// neither a second partner nor a private line is accepted. After each ending the next request must
// go through again.
TEST_F(ChatTest, APrivatePartnerIsConfirmedBeforeTheFirstLine) {
    ChatFamily& chat = rig->Chat();
    Heard selected(chat.OnChatTargetSelected);
    // The blanks are trimmed, and the answer may spell the name with other capitals: Marisk
    // confirms marisk.
    EXPECT_TRUE(chat.SelectChatTarget(" marisk "));
    EXPECT_FALSE(chat.SelectChatTarget("Tavenn"));
    EXPECT_FALSE(chat.SendChat(ChatType::Private, "hey"));
    rig.Receive(WizChatTarget, u8(1), i16(1), GameText{"Marisk"}, u8(1), u8(0));
    EXPECT_EQ(chat.CurrentPrivateTarget(), "Marisk");
    EXPECT_TRUE(chat.SendChat(ChatType::Private, "hey"));

    EXPECT_TRUE(chat.SelectChatTarget("Tavenn"));
    // Selvora is not who was asked for, so the wait ends without a partner, and the earlier Marisk
    // is gone as well.
    rig.Receive(WizChatTarget, u8(1), i16(1), GameText{"Selvora"});
    EXPECT_EQ(chat.CurrentPrivateTarget(), "");
    EXPECT_TRUE(chat.SelectChatTarget("Tavenn"));
    // No time has passed since the request, so there is nothing to expire yet; after 5 seconds the
    // same call ends the wait.
    EXPECT_FALSE(chat.ExpirePrivateTarget(5));
    rig.clock.Pass(5);
    EXPECT_TRUE(chat.ExpirePrivateTarget(5));
    EXPECT_TRUE(chat.SelectChatTarget("Tavenn"));
    rig.Receive(WizChatTarget, u8(1), i16(1), u16(40));  // cut off
    EXPECT_THAT(selected.Take(), ElementsAre("1 Marisk", "0 Selvora", "0 ", "0 "));
    // Succeeds only because the cut-off answer has closed the wait too. Were it merely ignored,
    // this request would be refused.
    EXPECT_TRUE(chat.SelectChatTarget("Tavenn"));
}

// Answers come back in the order of the requests, so each request given up still has one on its
// way. Two were given up before Korhen, hence two answers are swallowed, even one without a name,
// and the third is his.
TEST_F(ChatTest, ALateWordOnOnePartnerIsNotTakenForAnothers) {
    ChatFamily& chat = rig->Chat();
    Heard selected(chat.OnChatTargetSelected);
    auto giveUp = [&](const char* name) {
        EXPECT_TRUE(chat.SelectChatTarget(name));
        rig.clock.Pass(5);
        EXPECT_TRUE(chat.ExpirePrivateTarget(5));
    };
    rig.Pump();  // an unanswered ping: the line is slow
    giveUp("Marisk");
    giveUp("Tavenn");
    EXPECT_TRUE(chat.SelectChatTarget("Korhen"));
    // Throws away what the two expiries told, so that the check below sees only the late answers.
    selected.Take();
    rig.Receive(WizChatTarget, u8(1), i16(1), GameText{"Marisk"});
    rig.Receive(WizChatTarget, u8(1), i16(0));
    EXPECT_THAT(selected.Take(), IsEmpty());
    rig.Receive(WizChatTarget, u8(1), i16(1), GameText{"Korhen"});
    EXPECT_EQ(chat.CurrentPrivateTarget(), "Korhen");

    giveUp("Marisk");
    selected.Take();
    rig.Receive(WizChatTarget, u8(1), i16(1), GameText{"Marisk"});
    EXPECT_THAT(selected.Take(), ElementsAre("1 Marisk")) << "nobody else was asked for since";
}

// A refusal from the server while a partner is set means that he is gone. The line last sent to
// him is handed back only if no ping has been answered since, as an answered ping shows that the
// server had dealt with the line before.
TEST_F(ChatTest, AWhisperThatNobodyHeardAnyMoreIsLostWithItsPartner) {
    ChatFamily& chat = rig->Chat();
    Heard lost(chat.OnPrivatePartnerLost);
    const auto whisper = [&](const char* text) {
        chat.SelectChatTarget("Marisk");
        rig.Receive(WizChatTarget, u8(1), i16(1), GameText{"Marisk"});
        EXPECT_TRUE(chat.SendChat(ChatType::Private, text));
    };
    rig.Receive(WizPing);
    rig->Heartbeat().Restart();
    whisper("bir");
    // Two refusals arrive, but the loss is told once: after the first there is no partner left to
    // lose.
    for (int i = 0; i < 2; ++i) rig.Receive(WizChatTarget, u8(1), i16(0));
    EXPECT_THAT(lost.Take(), ElementsAre("Marisk bir"));
    EXPECT_EQ(chat.CurrentPrivateTarget(), "");

    whisper("iki");
    rig.Pump(0.1);
    // This must come after the whisper and before the refusal, or the text would be handed back as
    // in the first case.
    rig.Receive(WizPing);
    rig.Receive(WizChatTarget, u8(1), i16(0));
    EXPECT_THAT(lost.Take(), ElementsAre("Marisk ")) << "who was still there a ping ago has heard it";
}

// The first name is the killer, the second the victim. Kind 1 puts the victim first and leaves out
// the place, kind 0 adds it as ( 3, 4 ). Only the opening bracket is taken out of a name, so
// Ta<b>venn becomes Tab>venn and cannot start a tag inside the coloured text.
TEST_F(ChatTest, DeathNoticesAreWrittenInTheNationsColours) {
    auto notice = [&](u8 kind) {
        rig.Receive(WizChat, ChatType::DeathNotice, u8(1), kind, u16(7), ShortGameText{"Ta<b>venn"}, u16(8),
                    ShortGameText{"Marisk"}, u16(3), u16(4));
    };
    notice(1);
    notice(0);
    const std::string killer = "<color=#00BFFF>Tab>venn</color>", victim = "<color=#F08080>Marisk</color>";
    EXPECT_THAT(lines.Take(), ElementsAre("26  - " + victim + " has been defeated by " + killer + " -",
                                          "26  - " + killer + " defeat " + victim + " ( 3, 4 ) -"));
}

TEST_F(ChatTest, TheExtensionChannelBringsNoticesAndBoxes) {
    Heard boxes(rig->Chat().OnMessageBox);
    rig.Receive(Varlock, u8(0xBC), GameText{"Dikkat"});
    // Only the lower three bytes of the colour count: FF0000FF becomes 0000FF, which is 255.
    rig.Receive(Varlock, u8(0xE4), u8(0), GameText{"Renkli"}, u32(0xFF0000FF));
    EXPECT_THAT(info.Take(), ElementsAre("Dikkat 16773803 0", "Renkli 255 0"));
    // Two different codes lead to the same event, one with a trailing byte and one without.
    rig.Receive(Varlock, u8(0xBE), GameText{"Baslik"}, GameText{"Metin"});
    rig.Receive(Varlock, u8(0xE4), u8(1), GameText{"Baslik"}, GameText{"Metin"}, u8(0));
    EXPECT_EQ(boxes.Take().size(), 2u);
}

// Creating and joining return true as soon as the request is sent; the current room changes only
// with the server's word, and -1 means none. Without a password the create packet has just a 0,
// while the join packet adds an empty text after it.
TEST_F(ChatTest, RoomsAreEnteredAndLeftWhenTheServerSaysSo) {
    ChatRoomsFamily& rooms = rig->ChatRooms();
    EXPECT_FALSE(rooms.SayInChatRoom("hey"));
    EXPECT_FALSE(rooms.LeaveChatRoom());
    EXPECT_TRUE(rooms.CreateChatRoom("Oda", "", 20));
    EXPECT_TRUE(rooms.JoinChatRoom(4, ""));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizNationChat, u8(11), u8(5), GameText{"Oda"}, u8(0), u16(20)),
                                        Packet(WizNationChat, u8(11), u8(6), u16(4), u8(0), u16(0))));
    rig.Receive(WizNationChat, u8(11), u8(6), u8(4), u16(4));  // wrong password
    EXPECT_EQ(rooms.CurrentChatRoom(), -1);
    rig.Receive(WizNationChat, u8(11), u8(6), u8(0), u16(4));
    EXPECT_EQ(rooms.CurrentChatRoom(), 4);
    EXPECT_TRUE(rooms.SayInChatRoom("hey"));
    rig.Receive(WizChat, ChatType::ChatRoom, u8(0), u16(0), GameText{"Marisk"}, GameText{"selam"});
    // The title in brackets is the one given to CreateChatRoom above, as no packet here has
    // carried a name for the room.
    EXPECT_THAT(info.Take(), ElementsAre("[Oda] Marisk : selam 8421631 0"));
    // The last byte decides: with 0 the room stays, with 1 it is over.
    rig.Receive(WizNationChat, u8(11), u8(11), u8(0));
    EXPECT_EQ(rooms.CurrentChatRoom(), 4);
    rig.Receive(WizNationChat, u8(11), u8(11), u8(1));
    EXPECT_EQ(rooms.CurrentChatRoom(), -1);
}

TEST_F(ChatTest, AListThatIsCutOffIsNoList) {
    int lists = 0;
    // Anything but a list of exactly one room adds 100, so a partial or empty list would show in
    // the count as clearly as a missing one.
    rig->ChatRooms().OnChatRoomList.Subscribe(
        [&](const auto& rooms) { lists += rooms.size() == 1 ? 1 : 100; });
    auto room = ZoByteBuffer::Of(u16(4), GameText{"Oda"}, u8(1), u8(0), u8(0), u16(2), u16(20));
    rig.Receive(WizNationChat, u8(11), u8(4), u16(1), room.View());
    EXPECT_EQ(lists, 1);
    Log::Capture log;
    // Promises 60000 rooms and holds one. The room that could be read must not be passed on by
    // itself.
    rig.Receive(WizNationChat, u8(11), u8(4), u16(60000), room.View());
    EXPECT_EQ(lists, 1);
    EXPECT_TRUE(log.Has("ZOMOBILE_CHATROOM: "));
}

}  // namespace ZoMobile
