/*
 * Checks that the genie mode follows the server's answers and not the player's requests. The mode
 * matters beyond its own messages, since a running mode changes how movement is sent. Answer()
 * delivers the reply to a start, and the tests read the state, the events and the log.
 */
#include "session/self/genie.h"
#include "session/self/movement.h"

#include <gtest/gtest.h>

#include "base/log.h"
#include "tests/session/self/character_test.h"

namespace ZoMobile {

namespace {

struct GenieTest : CharacterTest {
    void Answer(u8 sub, u16 result = 1, u16 hours = 30) { rig.Receive(WizGenie, u8(1), sub, result, hours); }
    GenieFamily& Genie() { return rig->Genie(); }
    static constexpr u8 Start = 4, Hours = 6;
};

}  // namespace

TEST_F(GenieTest, OnlyTheServerSwitchesTheMode) {
    Log::Capture log;
    EXPECT_FALSE(Genie().RequestGenieStop());
    EXPECT_TRUE(Genie().RequestGenieStart());
    EXPECT_FALSE(Genie().GenieActive());
    // A result of 0 refuses the start, so the mode stays off.
    Answer(Start, 0);
    EXPECT_FALSE(Genie().GenieActive());
    Answer(Start);
    EXPECT_TRUE(Genie().GenieActive());
    EXPECT_EQ(Genie().GenieHours(), 30);
    EXPECT_TRUE(log.Has("AÇILDI (paket 4, saat 30) neden: bizim isteğimiz (başlat)"));
    rig.clock.Pass(3);
    // No hours left ends the mode without a stop message.
    rig.Receive(WizGenie, u8(1), Hours, u16(0));
    EXPECT_FALSE(Genie().GenieActive());
    // No request has been made since the last start, so the log blames the server.
    Answer(Start);
    EXPECT_TRUE(log.Has("neden: SUNUCU KENDİLİĞİNDEN"));
}

TEST_F(GenieTest, ActsTravelInsideTheRunningMode) {
    rig->Movement().SendRotation(90);
    Answer(Start);
    rig->Movement().SendRotation(90);
    // 90 degrees are 1.5708 radians, sent in hundredths as 157. While the mode runs, the same
    // value travels inside a genie packet.
    EXPECT_THAT(rig.Sent(),
                ElementsAre(Packet(WizRotate, i16(157)), Packet(WizGenie, u8(2), u8(2), i16(157))));
}

TEST_F(GenieTest, APartyPassIsSentWhenItChanges) {
    // Four calls succeed but two packets leave. The trimmed "abc" equals the second call's, and an
    // empty pass counts as switched off, like the third call.
    EXPECT_TRUE(Genie().SetGeniePartyPass(true, " abc "));
    EXPECT_TRUE(Genie().SetGeniePartyPass(true, "abc"));
    EXPECT_TRUE(Genie().SetGeniePartyPass(false, "abc"));
    EXPECT_TRUE(Genie().SetGeniePartyPass(true, ""));
    auto none = Packet(Varlock, u8(0xE8), u8(0), GameText{""});
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(Varlock, u8(0xE8), u8(1), GameText{"abc"}), none));
    // Forgets what was sent last, so the same "off" goes out again.
    Genie().ResetGeniePartyPass();
    Genie().SetGeniePartyPass(false, "");
    EXPECT_THAT(rig.Sent(), ElementsAre(none));
}

TEST_F(GenieTest, OptionsAndOtherPlayersModes) {
    Heard changed(Genie().OnGenieChanged);
    Heard others(Genie().OnPlayerGenieChanged);
    // Parentheses make this a hundred sevens; 99 of them are too few and change nothing.
    Bytes options(100, 7);
    rig.Receive(WizGenie, u8(1), u8(2), ByteSpan(options).first(99));
    EXPECT_THAT(changed.Take(), IsEmpty());
    rig.Receive(WizGenie, u8(1), u8(2), ByteSpan(options));
    EXPECT_EQ(Genie().GenieServerOptions(), options);
    rig.Receive(WizGenie, u8(1), u8(7), u16(99), u8(1));
    EXPECT_THAT(others.Take(), ElementsAre("99 1"));
}

}  // namespace ZoMobile
