#pragma once

#include "tests/voice/sounds.h"
#include "voice/service/room_service.h"
#include "voice/voice_chorda.h"
#include "voice/voice_network.h"

namespace ZoMobile {

/// The voice of a player beside the one in front: a backend of their own, and a mouth.
struct VoicePlayer {
    /// Into the channel of the session's party.
    Routine Join(Ref<TarrowOnlineSession> session) {
        network.Bind(session);
        const auto config = network.RequestConfigAsync();
        const auto channel = network.RequestChannelAsync();
        co_await channel.Arrival();
        co_await backend.InitializeAsync(config.Value(), network.Tokens());
        backend.SetMicMuted(false);
        co_await backend.LoginAsync(config.Value().User, "");
        co_await backend.JoinAsync(channel.Value().Name);
    }
    bool Hears(std::string_view name) const {
        const auto found = backend.Participants().find(name);
        return found != backend.Participants().end() && found->second.Speaking;
    }

    Mouth mouth;
    PartyVoiceNetwork network;
    PartyVoiceChorda backend{std::make_unique<RoomService>(mouth.Opener())};
};

}  // namespace ZoMobile
