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

    RecoveryPhase Phase() const { return phase_; }
    bool IsReconnecting() const { return phase_ != RecoveryPhase::None; }
    /// The last recovery was refused or broke off.
    bool ReconnectFailed() const { return failed_; }
    /// Connection attempts since the loss.
    int ReconnectAttempts() const { return attempts_; }
    /// For the recovery window; empty when there is nothing to say.
    const std::string& ReconnectMessage() const { return message_; }
    const std::string& LastDisconnectReason() const { return lastReason_; }

    bool CanRetryReconnect() const { return phase_ == RecoveryPhase::Waiting; }
    /// Whole seconds until the next attempt.
    int ReconnectWaitSeconds() const;
    /// The next attempt starts with the next Pump.
    void RetryReconnectNow();

    void Tick();
    void Reset();

    // What the game connection reports.
    void Authenticate();
    void HandleLoss(const std::string& reason);
    void HandleProtocolError(const std::string& error);
    /// Until the server has taken the character back, only its answer to that counts.
    bool LetsThrough(const ZoPacket& packet) const;
    void HandleReconnectReply(ZoByteBuffer& in);

private:
    void DropConnection();
    void ScheduleReconnect();
    void RejectReconnect(const std::string& message);
    void Accept(ZoByteBuffer& in);
    void Connect();
    void Resume();
    void Enter(RecoveryPhase phase, float seconds, std::string message);

    SessionLink& link_;
    RecoveryPhase phase_ = RecoveryPhase::None;
    float deadline_ = 0;
    bool failed_ = false;
    int attempts_ = 0;
    std::string message_, lastReason_;
};

}  // namespace ZoMobile
