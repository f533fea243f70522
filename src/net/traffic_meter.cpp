/*
 * Turns raw counts into the figures that Results() hands out. The reading thread only adds to
 * atomic counters, while the main thread keeps the slowest handler and pump in plain fields.
 * Pumped closes a window once a second or more has passed, and FinishWindow divides by its true
 * length.
 */
#include "net/traffic_meter.h"

#include <algorithm>

namespace ZoMobile {

void TrafficMeter::Handled(std::uint8_t opcode, double seconds) {
    if (seconds * 1000 <= peakHandler_) return;
    peakHandler_ = seconds * 1000;
    slowestOpcode_ = opcode;
}

void TrafficMeter::Pumped(double started, double now, double oldestQueuedAt) {
    results_.DispatchMilliseconds = (now - started) * 1000;
    results_.OldestDispatchMilliseconds = std::max(0.0, now - oldestQueuedAt) * 1000;
    peakPump_ = std::max(peakPump_, results_.DispatchMilliseconds);
    if (now - windowStart_ >= 1) FinishWindow(now);
}

void TrafficMeter::FinishWindow(double now) {
    double seconds = now - windowStart_;
    std::uint64_t sum = 0;
    std::uint32_t highest = 0;
    for (std::size_t opcode = 0; opcode < packets_.size(); ++opcode) {
        // Reads and clears in one step, so that a packet counted meanwhile falls into the next
        // window instead of getting lost.
        std::uint32_t count = packets_[opcode].exchange(0);
        sum += count;
        if (count <= highest) continue;
        highest = count;
        results_.BusiestOpcode = static_cast<std::uint8_t>(opcode);
    }
    results_.PacketsPerSecond = static_cast<double>(sum) / seconds;
    results_.BusiestOpcodePerSecond = highest / seconds;
    results_.ReceiveKilobytesPerSecond = static_cast<double>(bytes_.exchange(0)) / (seconds * 1024);
    results_.SlowestOpcode = slowestOpcode_;
    results_.PeakDispatchMilliseconds = peakPump_;
    results_.PeakHandlerMilliseconds = peakHandler_;
    peakPump_ = peakHandler_ = 0;
    windowStart_ = now;
}

}  // namespace ZoMobile
