/*
 * Checks both directions of the voice messages, which share opcode 0xE9 and the first byte 0xC6.
 * Requests are compared as raw bytes; replies are turned into one text by a common listener, so a
 * table can hold packet and outcome side by side.
 */
#include "session/party/voice.h"

#include "tests/session/session_rig.h"

namespace ZoMobile {

TEST(PartyVoice, RequestsGoOutOnlyInTheWorld) {
    {
        SessionRig idle(SessionStage::Idle);
        EXPECT_FALSE(idle->Voice().PartyVoiceReady());
        EXPECT_FALSE(idle->Voice().RequestPartyVoiceConfig());
    }
    SessionRig rig;
    EXPECT_TRUE(rig->Voice().RequestPartyVoiceConfig());
    EXPECT_TRUE(rig->Voice().RequestPartyVoiceChannel());
    // 0x0102 travels low byte first as 2, 1, 0, 0. Both texts have two-byte lengths, and "é" is
    // the single byte 0xE9.
    EXPECT_TRUE(rig->Voice().RequestPartyVoiceToken(0x0102, PartyVoiceJoin, "me", "é"));
    EXPECT_THAT(rig.Sent(),
                ElementsAre(WirePacket{0xE9, {0xC6, 1}}, WirePacket{0xE9, {0xC6, 2}},
                            WirePacket{0xE9, {0xC6, 3, 2, 1, 0, 0, 2, 2, 0, 'm', 'e', 1, 0, 0xE9}}));
}

TEST(PartyVoice, RepliesBecomeEvents) {
    SessionRig rig;
    std::string told;
    // The bar follows empty fields too, so "2|||||" shows a status and four empty texts.
    auto tell = [&](const auto&... fields) { ((told += fmt::format("{}|", fields)), ...); };
    rig->Voice().OnPartyVoiceConfig.Subscribe(tell);
    rig->Voice().OnPartyVoiceChannel.Subscribe(tell);
    rig->Voice().OnPartyVoiceToken.Subscribe(tell);
    const Log::Capture log;
    const std::pair<Bytes, std::string> cases[] = {
        {{0xC6, 1, 1, 1, 0, 's', 1, 0, 'd', 1, 0, 'i', 1, 0, 'u'}, "1|s|d|i|u|"},
        {{0xC6, 1, 2}, "2|||||"},
        {{0xC6, 2, 1, 1, 0, 'c'}, "1|c|"},
        {{0xC6, 2, 4, 9}, "4||"},
        {{0xC6, 3, 7, 1, 0, 0, 1, 1, 0, 't'}, "263|1|t|"},
        {{0xC6, 3, 7, 0, 0, 0, 5}, "7|5||"},
        {{0xC6, 4, 1}, ""},
        {{0xC6}, ""},
        {{0xC6, 1, 1, 9, 0, 's'}, ""}};
    // A status other than 1 still raises its event with empty texts. The last three raise none,
    // and the nine replies together log one line.
    for (const auto& [bytes, expected] : cases) {
        rig.Receive(WirePacket{0xE9, bytes});
        EXPECT_EQ(std::exchange(told, ""), expected);
    }
    EXPECT_THAT(log.Lines(), ElementsAre(testing::HasSubstr("ZOMOBILE_PARTYVOICE: paket okunamadı: ")));
}

}  // namespace ZoMobile
