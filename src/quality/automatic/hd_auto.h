#pragma once

#include "base/event.h"
#include "quality/performance_options.h"

namespace ZoMobile {

/// With a floor for the frame rate, ground tier and grass are not fixed: they walk a ladder between nothing
/// and what the player chose. It steps down quickly when frames are slow, and up in trials; a step that
/// failed is left alone for longer and longer. One for the process, and remembered from run to run.
class ZoHdAuto {
public:
    static bool Active(const ZoPerformanceOptions& options) {
        return options.hdFpsFloor >= 1 && options.mapGroundHd >= 1;
    }
    // What is to be shown.
    static int Hd(const ZoPerformanceOptions& options);
    static int Grass(const ZoPerformanceOptions& options);
    /// Once a frame, by the ground of the client in front. `now` is unscaled time.
    static void Tick(const ZoPerformanceOptions& options, float now, bool measuring);
    /// The highest step.
    static int Last();

    static inline Event<> Changed;
    static void ResetStatics();
};

}  // namespace ZoMobile
