/*
 * Hides the system bars at the start, when focus returns and about every three seconds while no
 * keyboard is shown. A failure is only logged, so the next check tries again.
 */
#include "engine/platform/fullscreen.h"

#include "base/clock.h"
#include "base/log.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"

namespace ZoMobile {
inline namespace Engine {

void ZoFullscreen::Boot() {
    if (Device::Current().HasSystemBars()) Scenes::MakePersistent("ZoFullscreen").Add<ZoFullscreen>();
}

void ZoFullscreen::Apply() {
    try {
        Device::Current().HideSystemBars();
    } catch (const std::exception& error) {
        Log::Warn("ZOMOBILE_FULLSCREEN: {}", error.what());
    }
}

void ZoFullscreen::OnFocus(bool focused) {
    if (focused) Apply();
}

void ZoFullscreen::OnFrame() {
    constexpr double Interval = 3;
    if (Clock::RealSeconds() < nextCheck_) return;
    // Moves on even when the keyboard prevents the hiding, which then waits for a later check.
    nextCheck_ = Clock::RealSeconds() + Interval;
    // Hiding the bars would push the keyboard away too.
    if (!Device::Current().KeyboardShown()) Apply();
}

}  // namespace Engine
}  // namespace ZoMobile
