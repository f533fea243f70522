/*
 * Turns a new screen size, regained focus or a resume into one redraw of all canvases, by way of a
 * single deadline that OnFrame checks.
 */
#include "core/ui_refresh.h"

#include "base/clock.h"
#include "engine/canvas/canvas.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"

namespace ZoMobile {

static constexpr double SettleSeconds = 0.35;

void ZoUiRefreshOnResize::Bootstrap() { Scenes::MakePersistent("ZO UI Refresh").Add<ZoUiRefreshOnResize>(); }

void ZoUiRefreshOnResize::OnStarted() { size_ = Device::Current().screenSize; }

void ZoUiRefreshOnResize::OnFrame() {
    if (size_ != Device::Current().screenSize) {
        size_ = Device::Current().screenSize;
        RefreshSoon();
    }
    if (!refreshAt_ || Clock::RealSeconds() < refreshAt_) return;
    refreshAt_ = 0;
    Canvas::RedrawAll();
}

void ZoUiRefreshOnResize::OnFocus(bool focused) {
    if (focused) RefreshSoon();
}
void ZoUiRefreshOnResize::OnPause(bool paused) {
    if (!paused) RefreshSoon();
}
// Each call moves the deadline: size changes at 10.0 and 10.2 seconds give one redraw at about
// 10.55.
void ZoUiRefreshOnResize::RefreshSoon() { refreshAt_ = Clock::RealSeconds() + SettleSeconds; }

}  // namespace ZoMobile
