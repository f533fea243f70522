#pragma once

#include <chrono>

#include "base/clock.h"

namespace ZoMobile::Driver {

/// How long a play waits for something. The game's time may run faster than the servers and the loaders of a
/// busy machine, so these get some real time on top.
class Patience {
public:
    explicit Patience(double seconds = 20)
        : end_(Clock::RealSeconds() + seconds),
          realEnd_(std::chrono::steady_clock::now() + std::chrono::milliseconds(int(seconds * 3000))) {}

    bool Over() const { return Clock::RealSeconds() > end_ && std::chrono::steady_clock::now() > realEnd_; }

private:
    double end_;
    std::chrono::steady_clock::time_point realEnd_;
};

}  // namespace ZoMobile::Driver
