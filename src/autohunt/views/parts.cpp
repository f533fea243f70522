/*
 * Keeps a window where the player left it, measured from the canvas's upper right corner, and
 * within the safe area. Placing, resizing and dragging all end in ClampWindow, but after
 * construction only Shift changes and stores the remembered spot. The slider input turns the
 * finger's place on a track into a fraction.
 */
#include "autohunt/views/parts.h"

#include "autohunt/genie_window.h"
#include "base/numbers.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/destroy_children.h"
#include "ui/widgets/drag_relay.h"
#include "ui/widgets/skill_icons.h"

namespace ZoMobile {

Ref<Sprite> GenieSkillIcon(const ZoSkillCatalog::Skill& skill) {
    const auto texture = ZoSkillIcons::Get(skill);
    return texture ? Sprite::Whole(texture) : nullptr;
}

GenieFrame::GenieFrame(ZoGenieWindow& genie, Canvas& canvas, std::string name, const char* key, Vec2 size,
                       Vec2 firstPosition)
    : genie_(genie),
      key_(std::string("ZoGenie.") + key),
      home_(Settings::GetFloat(key_ + "X", firstPosition.x),
            Settings::GetFloat(key_ + "Y", firstPosition.y)) {
    window_ = &AddElement(canvas, std::move(name), Place::At(Corner::TopRight, home_, size));
    ZoUiCanvas::PlaceWindowAboveHotbar(*window_);
    ClampWindow();
}

UiRect& GenieFrame::Clear(Vec2 size) {
    DestroyChildren(window_->Owner());
    window_->SetSize(size);
    ClampWindow();
    return *window_;
}

void GenieFrame::ClampWindow() {
    constexpr float margin = 8;
    if (!window_) return;
    const Canvas& canvas = window_->InCanvas()->Root();
    const Rect safe = canvas.SafeArea();
    // For a window 661 wide on a fully safe canvas of 1280, x may lie between -611 and -8.
    const Vec2 corner = canvas.Rectangle().Area().Max(), high = safe.Max() - corner - margin,
               low = safe.Min() - corner + window_->Size() + margin;
    // A window too large for the room has low above high; taking the lesser keeps the bounds in
    // order, and the upper right corner wins. home_ is untouched, so the window can return there
    // later.
    window_->SetPosition(glm::clamp(home_, glm::min(high, low), high));
}

void GenieFrame::Shift(Vec2 delta) {
    home_ = window_->Position() + delta;
    ClampWindow();
    // Takes the clamped place, so dragging beyond an edge doesn't add up.
    home_ = window_->Position();
    Settings::SetFloat(key_ + "X", window_->Position().x);
    Settings::SetFloat(key_ + "Y", window_->Position().y);
}

void GenieFrame::AddDragHandle(const Rect& area, float scale) {
    AddImage(*window_, "GenieDragHandle", GeniePlace(area, scale), GenieTouchArea)
        .Owner()
        .Add<DragRelay>()
        .Dragged = [this](Vec2 moved) {
        Shift(moved);
        genie_.ClosePicker();
    };
}

void GenieFrame::Destroy() {
    if (window_) window_->Owner().Destroy();
}

void GenieSliderInput::OnDrag(PointerEvent& event) {
    const UiRect& track = *UiRect::Of(Owner());
    const float fraction = Clamp01((track.FromScreen(event.position).x - track.Area().x) / track.Width());
    if (marker) marker->SetPosition({fraction * track.Width(), 0});
    // Called unchecked, so onValue must be set before the first touch.
    onValue(fraction);
}

}  // namespace ZoMobile
