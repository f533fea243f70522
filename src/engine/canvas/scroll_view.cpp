/*
 * Scrolls content by moving its rectangle, and keeps a bar in step with it. Drags, the wheel,
 * gliding and the bar all end in SetOffset, which limits the move and calls ShowBar; that updates
 * the bar and raises OnScrolled. The offset is not stored but measured from the rectangles, so
 * OnFrame also catches changes made elsewhere.
 */
#include "engine/canvas/scroll_view.h"

#include <cmath>

#include "base/clock.h"
#include "base/numbers.h"
#include "engine/canvas/canvas_drawing.h"

namespace ZoMobile {
inline namespace Engine {

// ---- The bar

void ScrollBar::SetHandle(UiRect* handle) {
    handle_ = handle;
    Show(position_, share_);
}

// At position 1 with a share of 0.25 the handle reaches from 0.75 to 1 of its parent. Without a
// handle the values are kept until SetHandle shows them.
void ScrollBar::Show(float position, float share) {
    position_ = Clamp01(position);
    share_ = Clamp01(share);
    if (!handle_) return;
    float low = position_ * (1 - share_);
    const Place& place = handle_->GetPlace();
    handle_->SetAnchors({place.anchorMin.x, low}, {place.anchorMax.x, low + share_});
}

static const UiRect* WayOf(const Ref<UiRect>& handle) {
    return handle && handle->Owner().Parent() ? UiRect::Of(*handle->Owner().Parent()) : nullptr;
}

void ScrollBar::OnPointerDown(PointerEvent& event) {
    Control::OnPointerDown(event);
    const UiRect* way = WayOf(handle_);
    if (!way || event.button != PointerButton::Left) return;
    Rect handle = way->AreaOf(*handle_);
    float y = way->FromScreen(event.position).y;
    // Beside the handle, its middle jumps to the finger.
    bool onHandle = y >= handle.y && y < handle.y + handle.height;
    grabbed_ = onHandle ? y - handle.y : handle.height / 2;
    if (!onHandle) OnDrag(event);
}

void ScrollBar::OnDrag(PointerEvent& event) {
    const UiRect* way = WayOf(handle_);
    // With a share of 1 the handle has no way to go, and the division below would be by zero.
    if (!way || event.button != PointerButton::Left || !UsableNow() || share_ >= 1) return;
    Rect area = way->Area();
    float low = way->FromScreen(event.position).y - grabbed_ - area.y;
    // On a way 200 high with a share of 0.25 the handle can travel 150, so a low edge at 75 means
    // position 0.5.
    Show(low / (area.height * (1 - share_)), share_);
    if (view_) view_->SetPosition(position_);
}

// ---- The view

void ScrollView::SetContent(UiRect* content) { content_ = content; }

void ScrollView::SetContentHeight(float height) {
    if (!content_) return;
    // A new height may move the content's top edge, depending on its pivot; the old offset is put
    // back, or less if the content became too short.
    float offset = Offset();
    content_->SetHeight(height);
    SetOffset(offset);
}

void ScrollView::SetBar(ScrollBar* bar) {
    bar_ = bar;
    if (bar) bar->view_ = this;
    // No real limit is negative, so ShowBar cannot return early and the new bar is filled in.
    shownMost_ = -1;
    ShowBar();
}

float ScrollView::MostOffset() const {
    return content_ ? std::max(0.0f, Rectangle().AreaOf(*content_).height - Rectangle().Height()) : 0;
}

float ScrollView::Offset() const {
    if (!content_) return 0;
    Rect view = Rectangle().Area(), content = Rectangle().AreaOf(*content_);
    return content.y + content.height - view.y - view.height;
}

void ScrollView::SetOffset(float offset) {
    if (!content_) return;
    // With content of 500 in a view of 200 the limit is 300: asked for 400 while at 250, it moves
    // by 50.
    float step = Clamp(offset, 0.0f, MostOffset()) - Offset();
    if (std::abs(step) > 0.001f) content_->SetPosition(content_->Position() + Vec2(0, step));
    ShowBar();
}

float ScrollView::Position() const {
    float most = MostOffset();
    return most > 0 ? 1 - Clamp01(Offset() / most) : 1;
}
void ScrollView::SetPosition(float position) { SetOffset((1 - Clamp01(position)) * MostOffset()); }

/// Follows what was moved or resized, by whomever.
void ScrollView::ShowBar() {
    float offset = Offset(), most = MostOffset();
    if (offset == shownOffset_ && most == shownMost_) return;
    // Remembered before the event is raised, so a handler that sets the same offset again does not
    // raise it endlessly.
    shownOffset_ = offset;
    shownMost_ = most;
    if (bar_) {
        float height = Rectangle().Height();
        bar_->Owner().SetActive(most > 0 || settings.barAlwaysShown);
        // A view of 200 with 300 left to scroll gives a share of 0.4.
        bar_->Show(Position(), height > 0 ? height / (height + most) : 1);
    }
    InOwnWorld([this] { OnScrolled(); });
}

void ScrollView::OnDragBegin(PointerEvent& event) {
    if (!settings.drag || MostOffset() <= 0) return event.HandDragOn();
    dragging_ = true;
    Stop();
}

void ScrollView::OnDrag(PointerEvent& event) {
    if (!dragging_) return;
    const UiRect& own = Rectangle();
    float step = own.FromScreen(event.position).y - own.FromScreen(event.position - event.moved).y;
    SetOffset(Offset() + step);
    float seconds = Clock::UnscaledFrameTime();
    // Averaging with the last speed smooths uneven frames: from rest, 10 units in 0.02 seconds
    // give 250, not 500.
    if (seconds > 0) speed_ = std::lerp(speed_, step / seconds, 0.5f);
}

void ScrollView::OnDragEnd(PointerEvent&) {
    dragging_ = false;
    if (!settings.inertia) Stop();
}

void ScrollView::OnWheel(PointerEvent& event) {
    Stop();
    SetOffset(Offset() - event.wheel.y * settings.wheelStep);
}

void ScrollView::OnFrame() {
    float seconds = Clock::UnscaledFrameTime();
    if (dragging_) {
        speed_ *= std::pow(0.001f, seconds);  // a finger that rests takes the speed out
    } else if (speed_ != 0) {
        // The power makes slowing independent of the frame rate: at 0.135 a second, half a second
        // leaves about 0.37.
        speed_ *= std::pow(settings.slowing, seconds);
        float before = Offset();
        SetOffset(before + speed_ * seconds);
        // An offset that did not change means an end was reached.
        if (std::abs(speed_) < 1 || Offset() == before) Stop();
    }
    // Brings the content back within its ends if it or the view was resized.
    SetOffset(Offset());
}

void ScrollView::OnDisabled() {
    CanvasPart::OnDisabled();
    Stop();
}

void ScrollView::Join(CanvasNode&) {}

}  // namespace Engine
}  // namespace ZoMobile
