#pragma once

#include <string>

#include "session/session_link.h"

namespace ZoMobile {

struct ZoPacket;

/// What happens after the game connection was lost in the world: the session waits, connects anew, shows that
/// it is the same character, and settles.
class RecoveryFamily {
public:
    explicit RecoveryFamily(SessionLink& link) : link_(link) {}

    enum class RecoveryPhase : std::uint8_t { None, Waiting, Connecting, AwaitingReply, Settling };

    bool IsReconnecting() const { return phase_ != RecoveryPhase::None; }
    const std::string& LastDisconnectReason() const { return lastReason_; }

    void Tick() {}
    void Reset() { phase_ = RecoveryPhase::None; }

    // What the game connection reports.
    void Authenticate() {}
    void HandleLoss(const std::string& reason);
    void HandleProtocolError(const std::string& error);
    /// Until the server has taken the character back, only its answer to that counts.
    bool LetsThrough(const ZoPacket& packet) const;

private:
    SessionLink& link_;
    RecoveryPhase phase_ = RecoveryPhase::None;
    std::string lastReason_;
};

}  // namespace ZoMobile
