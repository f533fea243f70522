/*
 * Finds the stick's place anew after each animation step: a default spot at the left, plus the
 * player's stored offset, fitted into the safe area and beside a neighbour that is shown. The
 * stored offset is not changed by the fitting, so the stick returns once the neighbour is gone.
 */
#include "control/walking/joystick_layout.h"

#include "base/numbers.h"
#include "base/settings.h"
#include "control/walking/virtual_joystick.h"
#include "engine/canvas/over_keyboard.h"

namespace ZoMobile {

static constexpr const char *KeyX = "ZO.Joystick.Pos.X", *KeyY = "ZO.Joystick.Pos.Y";

Vec2 ZoJoystickLayout::Offset() {
    return {Clamp(Settings::GetFloat(KeyX), -200.0f, 1600.0f),
            Clamp(Settings::GetFloat(KeyY), -800.0f, 800.0f)};
}

void ZoJoystickLayout::Nudge(Vec2 by) {
    // Starts from the limited offset, so pushing on against a limit does not pile up.
    const Vec2 offset = Offset() + by;
    Settings::SetFloat(KeyX, Clamp(offset.x, -200.0f, 1600.0f));
    Settings::SetFloat(KeyY, Clamp(offset.y, -800.0f, 800.0f));
}

void ZoJoystickLayout::ResetPosition() {
    Settings::Delete(KeyX);
    Settings::Delete(KeyY);
}

Vec2 ZoJoystickLayout::Fit(Vec2 wanted, Vec2 half, const Rect& inside, const std::optional<Rect>& neighbour) {
    auto clamp = [&](Vec2 middle) {
        // In an area smaller than the stick, most would fall below least; raising it keeps the
        // clamp valid.
        const Vec2 least = inside.Min() + half, most = glm::max(least, inside.Max() - half);
        return glm::clamp(middle, least, most);
    };
    Vec2 middle = clamp(wanted);
    if (!neighbour) return middle;
    const Vec2 low = neighbour->Min(), high = neighbour->Max();
    // Edges that merely touch do not count as overlapping.
    if (!(low.x < middle.x + half.x && middle.x - half.x < high.x && low.y < middle.y + half.y &&
          middle.y - half.y < high.y))
        return middle;
    constexpr float Gap = 16;
    // With the neighbour's top at 300 and a half height of 100 the middle goes to 416, if the area
    // reaches 516. Otherwise right, then left are tried; failing all, the clamp below may leave an
    // overlap.
    const float above = high.y + half.y + Gap;
    if (above + half.y <= inside.Max().y)
        middle.y = above;
    else if (inside.Max().x >= high.x + Gap + 2 * half.x)
        middle.x = high.x + half.x + Gap;
    else if (inside.x <= low.x - Gap - 2 * half.x)
        middle.x = low.x - half.x - Gap;
    else
        middle.y = above;
    return clamp(middle);
}

void ZoJoystickLayout::OnAfterAnimation() {
    UiRect* rect = UiRect::Of(Owner());
    const Canvas* canvas = rect ? rect->InCanvas() : nullptr;
    const auto* stick = Owner().Get<VirtualJoystick>();
    // A held stick must not move away under the finger.
    if (!canvas || (stick && stick->IsHeld()) || LiftedOverKeyboard()) return;
    const Rect inside = canvas->SafeArea();
    const Vec2 half = rect->Size() / 2.0f;
    std::optional<Rect> neighbour;
    if (neighbour_ && neighbour_->Owner().ActiveInHierarchy())
        neighbour = canvas->Rectangle().AreaOf(*neighbour_);
    const Vec2 wanted = inside.Min() + half + Vec2(24, 0.42f * inside.height) + Offset();
    const Vec2 fitted = Fit(wanted, half, inside, neighbour);
    // Writes only real changes, sparing the rectangle needless updates.
    if (rect->Position() != fitted) rect->SetPosition(fitted);
}

}  // namespace ZoMobile
