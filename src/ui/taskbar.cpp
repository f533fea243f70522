/*
 * Hands notices to Telling and keeps one line of text with the time until which it is taken.
 * ShowLine sets both; CanTell works out whether a message could be read there now, and Tells
 * whether this one is being read.
 */
#include "ui/taskbar.h"

#include <algorithm>

#include "base/clock.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/in_sight.h"
#include "engine/canvas/label.h"
#include "engine/canvas/ui_rect.h"
#include "engine/platform/device.h"
#include "ui/marks.h"
#include "ui/telling.h"

namespace ZoMobile {

void ZoTaskbar::Notify(std::string message) { Telling::Tell(std::move(message)); }

void ZoTaskbar::Notify(std::string message, std::function<void()> tapped) {
    Telling::Tell(std::move(message), std::move(tapped));
}

void ZoTaskbar::Report(const std::string& message) {
    // Without a current bar the message is dropped.
    if (ZoTaskbar* bar = ZoClientInstance<ZoTaskbar>::Current())
        bar->ShowLine(message, Telling::Seconds(message, Telling::InLine));
}

void ZoTaskbar::ShowLine(const std::string& message, double seconds) {
    if (!line_) return;
    line_->SetText(message);
    // A new message replaces the old one at once, along with its remaining time.
    lineUntil_ = Clock::RunningSeconds() + seconds;
}

bool ZoTaskbar::LineTaken() const { return Clock::RunningSeconds() < lineUntil_; }

bool ZoTaskbar::CanTell(const std::string& message) const {
    constexpr float Smallest = 0.75f;  // on a phone, less can hardly be read
    if (!line_ || !line_->Running() || HasMarks(message)) return false;
    const UiRect& place = line_->Rectangle();
    TextStyle small = line_->Style();
    // Measured at three quarters of the size, 15 for 20. A wrapped text has its width given, so
    // its height decides.
    small.size *= Smallest;
    small.smallestSize = 0;
    const bool fits = small.wrap ? TextHeight(message, small, place.Width()) <= place.Height()
                                 : TextWidth(message, small) <= place.Width();
    const Rect area = place.ScreenArea();
    auto covers = [&](const Rect& other) {
        // Areas that merely touch share no width or height and don't count as covered.
        const Rect both = Overlap(area, other);
        return both.width > 0 && both.height > 0;
    };
    if (!fits || covers(Device::Current().KeyboardArea())) return false;

    // Canvases without an order of their own are passed over, up to the one to look for among
    // those in sight.
    const Canvas* own = place.InCanvas();
    while (!own->HasOwnOrder()) own = own->Owner().Parent()->GetAbove<Canvas>();
    const auto seen = CanvasesInSight();
    const auto bar = std::ranges::find(seen, own, &CanvasInSight::canvas);
    // A canvas that isn't in the list is out of sight. Those after it count as in front, and one
    // that overlaps the line is enough to refuse.
    return bar != seen.end() &&
           std::none_of(bar + 1, seen.end(), [&](const CanvasInSight& front) { return covers(front.area); });
}

bool ZoTaskbar::Tells(const std::string& message) const {
    return LineTaken() && line_ && line_->Text() == message && CanTell(message);
}

}  // namespace ZoMobile
