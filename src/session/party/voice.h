#pragma once

#include <string>

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

inline constexpr std::uint8_t PartyVoiceOpcode = 0xC6;
/// How the server answers.
inline constexpr std::uint8_t PartyVoiceOk = 1, PartyVoiceOff = 2, PartyVoiceNoParty = 4, PartyVoiceBusy = 5;
/// What a token is for.
inline constexpr std::uint8_t PartyVoiceLogin = 1, PartyVoiceJoin = 2;

/// What the game server hands out for the voice service. Nothing of it is kept or logged here.
class VoiceFamily {
public:
    explicit VoiceFamily(SessionLink& link) : link_(link) {}

    bool PartyVoiceReady() const { return link_.MayPlay(); }
    bool RequestPartyVoiceConfig();
    bool RequestPartyVoiceChannel();
    bool RequestPartyVoiceToken(std::uint32_t requestId, std::uint8_t action, std::string_view fromUri,
                                std::string_view channelUri);

    void HandlePartyVoiceVarlock(ZoByteBuffer& in);

    using Text = const std::string&;
    /// Status, server, domain, issuer and user.
    Event<std::uint8_t, Text, Text, Text, Text> OnPartyVoiceConfig;
    Event<std::uint8_t, Text> OnPartyVoiceChannel;
    /// The request's id, status and token.
    Event<std::uint32_t, std::uint8_t, Text> OnPartyVoiceToken;

private:
    bool SendPartyVoice(std::uint8_t command);

    SessionLink& link_;
};

}  // namespace ZoMobile
