/*
 * Sends a clock report every ten seconds and a ping every three while the link allows play, and
 * measures the round trip. At most one ping is awaited at a time, so an answer needs no number to
 * be matched. The answers also yield a time before which older requests can be considered settled.
 */
#include "session/entry/heartbeat.h"

#include <algorithm>

#include "base/clock.h"
#include "net/connection.h"

namespace ZoMobile {

namespace {
constexpr float pingInterval = 3;
constexpr float speedCheckInterval = 10;
constexpr std::int64_t pingLostAfterMs = 10000;
}  // namespace

void HeartbeatFamily::Restart() {
    speedCheckInitialized_ = false;
    // Both times are due now, so the next permitted Tick sends both.
    nextSpeedCheckTime_ = nextPingTime_ = static_cast<float>(Clock::RealSeconds());
    pingSentAt_ = -1;
    ForgetAnswers();
}

void HeartbeatFamily::ForgetAnswers() {
    answeredBefore_.reset();
    connectedAt_ = Clock::RealSeconds();
}

// Without a ping answer the limit trails the clock by ten seconds but never precedes the
// connection: connected at 100, it is 100 at 105 and 120 at 130.
double HeartbeatFamily::AnsweredBefore() const {
    if (answeredBefore_) return *answeredBefore_;
    return std::max(connectedAt_, Clock::RealSeconds() - pingLostAfterMs / 1000.0);
}

void HeartbeatFamily::Tick() {
    if (!link_.MayPlay(Allow::Suspended)) return;
    auto now = static_cast<float>(Clock::RealSeconds());
    if (now >= nextSpeedCheckTime_) {
        link_.Send(WizSpeedCheck, !speedCheckInitialized_, now);
        speedCheckInitialized_ = true;
        nextSpeedCheckTime_ = now + speedCheckInterval;
    }
    if (now >= nextPingTime_) TickPing(now);
}

// A ping sent at 0 is still awaited at 3, 6 and 9; at 12 it counts as lost, PingMs turns -1 and a
// new one goes out.
void HeartbeatFamily::TickPing(float now) {
    nextPingTime_ = now + pingInterval;
    if (pingSentAt_ >= 0) {
        if (Clock::Milliseconds() - pingSentAt_ <= pingLostAfterMs) return;
        pingMs_ = -1;
    }
    pingSentAt_ = Clock::Milliseconds();
    link_.Send(WizPing);
}

void HeartbeatFamily::HandlePing(ZoByteBuffer&) {
    // It may answer a ping that kept a paused app's connection alive, and come minutes late.
    if (const auto sent = link_.Game()->TakePing()) answeredBefore_ = sent;
    if (pingSentAt_ < 0) return;
    pingMs_ = static_cast<int>(Clock::Milliseconds() - pingSentAt_);
    pingSentAt_ = -1;
}

}  // namespace ZoMobile
