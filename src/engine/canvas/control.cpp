/*
 * Keeps the pressed, hovered, chosen and usable state of controls and shows it on their target
 * graphic. Pointer and enable events set flags and then call ShowState, which picks one colour or
 * sprite by rank. A colour may fade in through a routine. One static reference holds the chosen
 * control for all of them. Buttons and toggles turn a left click into their event while they are
 * usable.
 */
#include "engine/canvas/control.h"

#include "base/clock.h"
#include "engine/canvas/canvas_drawing.h"
#include "engine/canvas/cover.h"
#include "engine/canvas/image.h"
#include "engine/scene/fields.h"

namespace ZoMobile {
inline namespace Engine {

void FromJson(const JsonValue& json, ControlLook& look) {
    if (const JsonValue* colors = json.Find("colors"))
        FromJson(*colors, look.emplace<ControlColors>());
    else if (const JsonValue* sprites = json.Find("sprites"))
        FromJson(*sprites, look.emplace<ControlSprites>());
    else
        look = PlainLook{};
}

static Ref<Control>& ChosenOne() {
    static Ref<Control> control;
    return control;
}

Control* Control::Chosen() { return ChosenOne().Get(); }

void Control::Choose(Control* control) {
    // The new one is stored before either redraws, since ShowState asks Chosen() which of them it
    // is.
    Ref<Control> before = std::exchange(ChosenOne(), control);
    if (before == control) return;
    if (before) before->ShowState();
    if (control) control->ShowState();
}

void Control::SetUsable(bool usable) {
    if (usable == usable_) return;
    usable_ = usable;
    ShowState();
}

bool Control::UsableNow() const {
    if (!usable_) return false;
    // One enabled group that is not usable, on the object itself or anywhere above, is enough for
    // a no; disabled groups do not count.
    for (const SceneObject* above = &Owner(); above; above = above->Parent())
        if (auto* group = above->Get<UiGroup>(); group && group->Enabled() && !group->Usable()) return false;
    return true;
}

Graphic* Control::Target() const { return target_ ? target_.Get() : Owner().Get<Graphic>(); }

void Control::SetTarget(Graphic* target) {
    target_ = target;
    ShowState(true);
}

void Control::SetLook(ControlLook look) {
    if (Graphic* target = Target()) {
        // ShowState sets only the colour or only the sprite, and neither for a PlainLook, so what
        // the former look had set would stay.
        target->SetStateColor(Color(1));
        if (auto* image = kinds::CastComponent<Image>(target)) image->SetStateSprite(nullptr);
    }
    look_ = std::move(look);
    ShowState(true);
}

// ---- The look of a state

void Control::ShowState(bool atOnce) {
    Graphic* target = Target();
    if (!target) return;
    bool usable = UsableNow();
    auto pick = [&](const auto& look, const auto& normal) {
        // The first match wins: pressed and hovered together show pressed. Normal comes in
        // separately because ControlSprites has no such field.
        return !usable            ? look.disabled
               : pressed_         ? look.pressed
               : hovered_         ? look.highlighted
               : Chosen() == this ? look.chosen
                                  : normal;
    };
    if (auto* sprites = std::get_if<ControlSprites>(&look_)) {
        auto* image = kinds::CastComponent<Image>(target);
        if (image) image->SetStateSprite(pick(*sprites, Ref<Sprite>()));
    } else if (auto* colors = std::get_if<ControlColors>(&look_)) {
        Color color = pick(*colors, colors->normal);
        // A running fade would write over the new colour. Setting the colour directly at
        // fadeSeconds 0 also keeps Fade from dividing by zero.
        fading_.Stop();
        if (atOnce || colors->fadeSeconds <= 0 || !Running())
            target->SetStateColor(color);
        else if (target->StateColor() != color)
            fading_ = Start(Fade(color, colors->fadeSeconds));
    }
}

Routine Control::Fade(Color to, float seconds) {
    Color from = Target()->StateColor();
    float begin = Clock::UnscaledTime();
    while (Target()) {
        float share = (Clock::UnscaledTime() - begin) / seconds;
        Target()->SetStateColor(share < 1 ? from + (to - from) * share : to);
        if (share >= 1) break;
        co_await NextFrame();
    }
}

void Control::OnPointerDown(PointerEvent& event) {
    if (event.button != PointerButton::Left) return;
    pressed_ = true;
    ShowState();
}
void Control::OnPointerUp(PointerEvent& event) {
    if (event.button != PointerButton::Left) return;
    pressed_ = false;
    ShowState();
}
void Control::OnPointerEnter(PointerEvent& event) {
    hovered_ = event.pointer < 0;  // a finger does not hover
    ShowState();
}
void Control::OnPointerExit(PointerEvent&) {
    hovered_ = false;
    ShowState();
}

void Control::OnEnabled() {
    CanvasPart::OnEnabled();
    ShowState(true);
}
void Control::OnDisabled() {
    CanvasPart::OnDisabled();
    // Flags left set would show again in OnEnabled.
    pressed_ = hovered_ = false;
    if (Chosen() == this) Choose(nullptr);
    // Choose may just have begun a fade; this puts the final colour in place at once.
    ShowState(true);
}

void Control::Join(CanvasNode& node) { node.control = this; }

// ---- Buttons

void Button::SetClick(std::function<void()> handler) {
    OnClick.Clear();
    if (handler) OnClick.Subscribe(std::move(handler));
}

void Button::Click() {
    if (UsableNow()) InOwnWorld([this] { OnClick(); });
}

void Button::OnPointerClick(PointerEvent& event) {
    if (event.button == PointerButton::Left) Click();
}

// ---- Toggles

void Toggle::Set(bool on) {
    if (on == on_) return;
    // The value changes before the event, so a handler that calls Set with it again returns at
    // once.
    SetQuietly(on);
    InOwnWorld([&] { OnChanged(on); });
}

void Toggle::SetQuietly(bool on) {
    on_ = on;
    if (mark_) mark_->SetEnabled(on);
}

void Toggle::SetMark(Graphic* mark) {
    mark_ = mark;
    // Brings the new mark in line with the present value, without an event.
    SetQuietly(on_);
}

void Toggle::OnPointerClick(PointerEvent& event) {
    // Only the click asks for usability; Set from code works regardless.
    if (event.button == PointerButton::Left && UsableNow()) Set(!on_);
}

}  // namespace Engine
}  // namespace ZoMobile
