#pragma once

#include <array>
#include <atomic>

#include "net/connection.h"

namespace ZoMobile {

/// Counts a connection's traffic and sums it up once a second.
class TrafficMeter {
public:
    explicit TrafficMeter(double now) : windowStart_(now) {}

    // From the thread that reads.
    void CountPacket(std::uint8_t opcode) { ++packets_[opcode]; }
    void CountBytes(std::size_t count) { bytes_ += count; }

    // From the main thread; times in seconds.
    void Handled(std::uint8_t opcode, double seconds);
    void Pumped(double started, double now, double oldestQueuedAt);

    const ZoConnection::Statistics& Results() const { return results_; }

private:
    void FinishWindow(double now);

    std::array<std::atomic<std::uint32_t>, 256> packets_{};
    std::atomic<std::size_t> bytes_{0};
    double windowStart_;
    double peakPump_ = 0, peakHandler_ = 0;
    std::uint8_t slowestOpcode_ = 0;
    ZoConnection::Statistics results_;
};

}  // namespace ZoMobile
