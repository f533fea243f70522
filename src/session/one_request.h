#pragma once

#include <optional>

#include "base/clock.h"
#include "session/entry/heartbeat.h"

namespace ZoMobile {

/// For what may be asked only once at a time, such as what costs, or what the same tap would take back: a
/// further request has to wait until the answer has come, or never will.
class OneRequest {
public:
    void Sent() { sentAt_ = Clock::RealSeconds(); }
    void Answered() { sentAt_.reset(); }
    bool Waits(const HeartbeatFamily& heartbeat) const {
        return sentAt_ && *sentAt_ >= heartbeat.AnsweredBefore();
    }

private:
    std::optional<double> sentAt_;
};

}  // namespace ZoMobile
