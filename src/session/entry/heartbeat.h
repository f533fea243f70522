#pragma once

#include <optional>

#include "session/session_link.h"

namespace ZoMobile {

/// What the client reports in the world without being asked: the ping and its clock.
class HeartbeatFamily {
public:
    explicit HeartbeatFamily(SessionLink& link) : link_(link) {}

    /// The last round trip; -1 before the first answer and after a lost ping.
    int PingMs() const { return pingMs_; }
    /// The next Tick in the world reports both anew.
    void Restart();
    void Tick();
    void HandlePing(ZoByteBuffer& in);

    /// What was sent before that time is answered by now, or never will be: answers come in order. A server
    /// that answers no ping gets ten seconds for everything.
    double AnsweredBefore() const;
    /// Those to all that was asked before went with their connection.
    void ForgetAnswers();

private:
    void TickPing(float now);

    SessionLink& link_;
    int pingMs_ = -1;
    std::int64_t pingSentAt_ = -1;  ///< milliseconds; -1 when none is on its way
    float nextPingTime_ = 0;
    std::optional<double> answeredBefore_;
    double connectedAt_ = 0;
    bool speedCheckInitialized_ = false;
    float nextSpeedCheckTime_ = 0;
};

}  // namespace ZoMobile
