/*
 * Holds the frame rate by sleeping until a shared due time, then moving that time on by one frame.
 */
#include "engine/platform/frame_pace.h"

#include <algorithm>
#include <chrono>
#include <thread>

#include "base/measuring/timing.h"

namespace ZoMobile {
inline namespace Engine {

using Steady = std::chrono::steady_clock;

static int cap = 60;
static Steady::time_point due;

void FramePace::SetCap(int framesPerSecond) { cap = std::max(framesPerSecond, 0); }
int FramePace::Cap() { return cap; }

void FramePace::Wait() {
    if (cap == 0) return;
    const auto measured = ZoRuntimeTiming::Measure(FrameMarker::PaceWait);
    // Returns at once when due has passed. At a cap of 60, a frame 2 ms late still counts from
    // due; one 20 ms late counts from 5 ms ago.
    std::this_thread::sleep_until(due);
    // A late frame does not make the next ones hurry.
    due = std::max(due, Steady::now() - std::chrono::milliseconds(5)) +
          std::chrono::duration_cast<Steady::duration>(std::chrono::duration<double>(1.0 / cap));
}

}  // namespace Engine
}  // namespace ZoMobile
