/*
 * Matches the display to the chosen frame rate: the performance policy says which refresh rates
 * fit, and the lowest of those is asked of the device.
 */
#include "quality/display_refresh.h"

#include <cmath>

#include "engine/platform/device.h"
#include "quality/performance_policy.h"

namespace ZoMobile {

static float requested = 0;

double ZoDisplayRefresh::Current() { return Device::Current().refreshRate; }

bool ZoDisplayRefresh::Supports(int fps, bool mobile) {
    if (ZoPerformancePolicy::SupportsFps(fps, mobile, Current())) return true;
    if (!mobile) return false;
    for (float rate : Device::Current().refreshRates)
        if (ZoPerformancePolicy::SupportsFps(fps, true, rate)) return true;
    return false;
}

// If 60 and 120 fit, 60 is asked for. A refused request stores 0, so the next call tries again; if
// no rate fits, the display is left alone.
void ZoDisplayRefresh::Request(int fps) {
    float best = 0;
    for (float rate : Device::Current().refreshRates)
        if (ZoPerformancePolicy::SupportsFps(fps, true, rate) && (best == 0 || rate < best)) best = rate;
    if (best == 0 || std::abs(best - requested) <= 0.01f) return;
    requested = Device::Current().AskRefreshRate(best) ? best : 0;
}

void ZoDisplayRefresh::ResetStatics() { requested = 0; }

}  // namespace ZoMobile
