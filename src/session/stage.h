#pragma once

#include <cstdint>

namespace ZoMobile {

/// How far a session has come. Stored and sent nowhere, but shown by name.
enum class SessionStage : std::uint8_t {
    Idle,
    ConnectingToLogin,
    LoginVersionCheck,
    LoginCrypto,
    LoggingIn,
    FetchingServerList,
    ServerListReady,
    ConnectingToGame,
    GameVersionCheck,
    GameLoggingIn,
    FetchingCharacterList,
    CharacterListReady,
    CreatingCharacter,
    SelectingCharacter,
    CharacterSelected,
    EnteringWorld,
    InWorld,
    Failed,
    Reconnecting
};

const char* NameOf(SessionStage stage);

}  // namespace ZoMobile
