#pragma once

#include <atomic>
#include <cstdint>

namespace ZoMobile {

enum class GameServerPhase : std::uint8_t {
    AwaitingVersionCheck,
    AwaitingLogin,
    CharacterSelect,
    WaitingForGameStart,
    InGame
};

const char* NameOf(GameServerPhase phase);

/// How far the conversation with a game server has come, and what a client may say there.
class GameServerConnectionState {
public:
    GameServerPhase Phase() const { return phase_; }
    void AdvanceTo(GameServerPhase phase) { phase_ = phase; }
    bool IsAllowed(std::uint8_t opcode) const;
    /// No opcode is exempt from the phases.
    static bool AlwaysAllowed(std::uint8_t /*opcode*/) { return false; }

private:
    std::atomic<GameServerPhase> phase_{GameServerPhase::AwaitingVersionCheck};
};

}  // namespace ZoMobile
