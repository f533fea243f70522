#include "engine/canvas/over_keyboard.h"

#include "engine/canvas/canvas.h"
#include "engine/canvas/input_field.h"
#include "engine/canvas/pointer.h"
#include "engine/platform/device.h"
#include "engine/platform/input.h"

namespace ZoMobile {
inline namespace Engine {

/// What stands on a root canvas by itself.
static SceneObject* WindowOf(const InputField& field) {
    SceneObject* window = &field.Owner();
    while (window->Parent() && window->Parent()->GetAbove<Canvas>(Among::All) &&
           !(window->Parent()->Get<Canvas>() && window->Parent()->Get<Canvas>()->IsRoot()))
        window = window->Parent();
    return window;
}

static void Lift(SceneObject& window, float by) {
    if (window.LocalPosition().y != by) window.SetLocalPosition({0, by, 0});
}

void KeepOverKeyboard() {
    static Ref<SceneObject> lifted;
    constexpr float Margin = 0.015f;  // of the screen's height
    const Device& device = Device::Current();
    const float keyboard = device.KeyboardArea().Max().y;
    const InputField* field = keyboard > 0 && CanvasInput::Typing() ? CanvasInput::Selected() : nullptr;
    SceneObject* window = field ? WindowOf(*field) : nullptr;
    if (lifted && lifted != window) {
        // A press beside the field closes the keyboard; what it came down on must still be there at its
        // release.
        if (!window && !Input::Touches().empty()) return;
        Lift(*lifted, 0);
    }
    lifted = window;
    if (!window) return;
    const float factor = field->Owner().GetAbove<Canvas>(Among::All)->Factor();
    const float margin = Margin * device.screenSize.y, already = window->LocalPosition().y * factor;
    const Rect area = UiRect::Of(field->Owner())->ScreenArea();
    const float low = area.y - already, high = area.Max().y - already;
    const float needed = keyboard + margin - low, most = device.screenSize.y - margin - high;
    Lift(*window, std::max(0.0f, std::min(needed, most)) / factor);
}

}  // namespace Engine
}  // namespace ZoMobile
