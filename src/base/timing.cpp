/*
 * Sums up the time that Scope objects report through Add, one slot for each kind of work. A scope
 * begun while measuring is on still reports if it ends after the switch-off.
 */
#include "base/timing.h"

#include <array>
#include <chrono>

namespace ZoMobile {

static std::array<ZoRuntimeTiming::Total, static_cast<std::size_t>(WorkKind::Count)> totals;

void ZoRuntimeTiming::Switch(bool on) {
    // Only going from off to on clears the sums; they stay readable after switching off.
    if (on && !on_) totals = {};
    on_ = on;
}

ZoRuntimeTiming::Total ZoRuntimeTiming::Of(WorkKind kind) { return totals[static_cast<std::size_t>(kind)]; }

void ZoRuntimeTiming::BeginFrame() {
    if (!on_) return;
    for (Total& total : totals) total.frame = 0;
}

std::int64_t ZoRuntimeTiming::Now() { return std::chrono::steady_clock::now().time_since_epoch().count(); }

void ZoRuntimeTiming::Add(WorkKind kind, std::int64_t nanoseconds) {
    Total& total = totals[static_cast<std::size_t>(kind)];
    total.nanoseconds += nanoseconds;
    total.frame += nanoseconds;
    ++total.calls;
    if (nanoseconds > total.longest) total.longest = nanoseconds;
}

}  // namespace ZoMobile
