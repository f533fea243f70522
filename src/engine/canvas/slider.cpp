/*
 * Keeps a value within a range and shows it by moving the anchors of a handle and a filling.
 * Presses and drags go through Follow to Set, which raises OnChanged; SetQuietly and SetRange
 * change the value without it.
 */
#include "engine/canvas/slider.h"

#include "base/numbers.h"
#include "engine/canvas/ui_rect.h"

namespace ZoMobile {
inline namespace Engine {

void Slider::Set(float value) {
    float before = value_;
    SetQuietly(value);
    // Compared after limiting and rounding, so a drag within one whole step raises nothing.
    if (value_ != before) InOwnWorld([this] { OnChanged(value_); });
}

void Slider::SetQuietly(float value) {
    value = Clamp(value, lowest_, highest_);
    value_ = whole_ ? RoundEven(value) : value;
    Show();
}

void Slider::SetRange(float lowest, float highest, bool wholeNumbers) {
    lowest_ = lowest;
    highest_ = highest;
    whole_ = wholeNumbers;
    SetQuietly(value_);
}

void Slider::SetHandle(UiRect* handle) {
    handle_ = handle;
    Show();
}
void Slider::SetFilling(UiRect* filling) {
    filling_ = filling;
    Show();
}

void Slider::Show() {
    // An empty range would divide by zero, so it shows as 0.
    float share = highest_ > lowest_ ? (value_ - lowest_) / (highest_ - lowest_) : 0;
    if (handle_)
        handle_->SetAnchors({share, handle_->GetPlace().anchorMin.y},
                            {share, handle_->GetPlace().anchorMax.y});
    if (filling_)
        filling_->SetAnchors({0, filling_->GetPlace().anchorMin.y},
                             {share, filling_->GetPlace().anchorMax.y});
}

void Slider::OnPointerDown(PointerEvent& event) {
    Control::OnPointerDown(event);
    Follow(event);
}
void Slider::OnDrag(PointerEvent& event) { Follow(event); }

void Slider::Follow(const PointerEvent& event) {
    if (event.button != PointerButton::Left || !UsableNow()) return;
    UiRect* way = handle_ && handle_->Owner().Parent() ? UiRect::Of(*handle_->Owner().Parent()) : nullptr;
    const UiRect& track = way ? *way : Rectangle();
    Rect area = track.Area();
    if (area.width <= 0) return;
    // On a range from 10 to 20 and a track 200 wide, a finger at 50 gives 12.5 before any
    // rounding.
    Set(lowest_ + (highest_ - lowest_) * Clamp01((track.FromScreen(event.position).x - area.x) / area.width));
}

}  // namespace Engine
}  // namespace ZoMobile
