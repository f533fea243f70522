/*
 * Asks the game server for what the party voice service needs and hands each answer straight to
 * listeners. The three requests go out under one opcode and differ in their command byte; the
 * answer carries the same byte, which picks the event to raise. No state is kept between the two,
 * so a token answer is matched to its request by the id it brings back.
 */
#include "session/party/voice.h"

#include "session/read_message.h"

namespace ZoMobile {

static constexpr std::uint8_t ConfigCommand = 1, ChannelCommand = 2, TokenCommand = 3;

bool VoiceFamily::SendPartyVoice(std::uint8_t command) {
    return link_.MayPlay() && link_.Send(Varlock, PartyVoiceOpcode, command);
}

bool VoiceFamily::RequestPartyVoiceConfig() { return SendPartyVoice(ConfigCommand); }
bool VoiceFamily::RequestPartyVoiceChannel() { return SendPartyVoice(ChannelCommand); }

bool VoiceFamily::RequestPartyVoiceToken(std::uint32_t requestId, std::uint8_t action,
                                         std::string_view fromUri, std::string_view channelUri) {
    // A URI of 65535 bytes still passes; one byte more in either of them and nothing is sent.
    if (std::max(fromUri.size(), channelUri.size()) > UINT16_MAX) return false;
    return link_.MayPlay() && link_.Send(Varlock, PartyVoiceOpcode, TokenCommand, requestId, action,
                                         LatinText{fromUri}, LatinText{channelUri});
}

void VoiceFamily::HandlePartyVoiceVarlock(ZoByteBuffer& in) {
    ReadMessage("ZOMOBILE_PARTYVOICE: paket okunamadı", [&] {
        // With fewer than two bytes left the text counts as absent and becomes empty instead of
        // failing the read.
        auto textIfAny = [&] { return in.Remaining() >= 2 ? in.ReadZoString() : ""; };
        in.Skip(1);
        const std::uint8_t command = in.ReadUInt8();
        if (command == ConfigCommand) {
            const std::uint8_t status = in.ReadUInt8();
            std::string texts[4];
            // Any other status brings no texts, so listeners get four empty ones with it.
            if (status == PartyVoiceOk)
                for (std::string& text : texts) text = in.ReadZoString();
            OnPartyVoiceConfig(status, texts[0], texts[1], texts[2], texts[3]);
        } else if (command == ChannelCommand) {
            const std::uint8_t status = in.ReadUInt8();
            if (OnPartyVoiceChannel.HasListeners()) OnPartyVoiceChannel(status, textIfAny());
        } else if (command == TokenCommand) {
            const std::uint32_t requestId = in.ReadUInt32();
            const std::uint8_t status = in.ReadUInt8();
            if (OnPartyVoiceToken.HasListeners()) OnPartyVoiceToken(requestId, status, textIfAny());
        }
    });
}

}  // namespace ZoMobile
