#include "engine/canvas/over_keyboard.h"

#include <algorithm>

#include "engine/canvas/canvas.h"
#include "engine/canvas/control.h"
#include "engine/canvas/input_field.h"
#include "engine/canvas/pointer.h"
#include "engine/platform/device.h"
#include "engine/platform/input.h"

namespace ZoMobile {
inline namespace Engine {

static Ref<SceneObject> lifted;
static std::vector<Ref<Canvas>> inFront;  ///< with what it has on canvases of their own

/// What stands on a root canvas by itself.
static SceneObject* WindowOf(const UiRect& field) {
    const SceneObject& root = field.InCanvas()->Root().Owner();
    SceneObject* window = &field.Owner();
    while (window->Parent() && window->Parent() != &root) window = window->Parent();
    return window;
}

/// The smallest part of the window that has the field and, lower, a button: a question with its answers.
static Rect QuestionOf(const UiRect& field, const SceneObject& window) {
    const float low = field.ScreenArea().y;
    for (const SceneObject* part = &field.Owner(); part != &window;) {
        part = part->Parent();
        for (const Button* button : part->AllBelow<Button>())
            if (button->Rectangle().ScreenArea().y < low) return UiRect::Of(*part)->ScreenArea();
    }
    return field.ScreenArea();
}

/// Where it is lifted to, other things may stand, which are not to cover it.
static void PutInFront(const SceneObject* window) {
    constexpr int Above = 10;
    for (const auto& canvas : std::exchange(inFront, {}))
        if (canvas) canvas->SetOrder(canvas->Order() - Above);
    if (!window) return;
    for (Canvas* canvas : window->AllBelow<Canvas>(Among::All))
        if (canvas->HasOwnOrder()) inFront.emplace_back(canvas);
    for (const auto& canvas : inFront) canvas->SetOrder(canvas->Order() + Above);
}

static void Lift(SceneObject& window, float by) {
    const float before = window.LocalPosition().y;
    if (before == by) return;
    window.SetLocalPosition({0, by, 0});
    if (before == 0 || by == 0) PutInFront(by == 0 ? nullptr : &window);
}

bool LiftedOverKeyboard() { return lifted && lifted->LocalPosition().y != 0; }

void KeepOverKeyboard() {
    constexpr float Margin = 0.015f;  // of the screen's height
    const Device& device = Device::Current();
    const float keyboard = device.KeyboardArea().Max().y;
    const InputField* field = keyboard > 0 && CanvasInput::Typing() ? CanvasInput::Selected() : nullptr;
    SceneObject* window = field ? WindowOf(field->Rectangle()) : nullptr;
    if (lifted && lifted != window) {
        // A press beside the field closes the keyboard; what it came down on must still be there at its
        // release, which has been told when this is called.
        const auto held = [](const Touch& touch) { return !touch.ended && !touch.cancelled; };
        if (!window && std::ranges::any_of(Input::Touches(), held)) return;
        Lift(*lifted, 0);
    }
    lifted = window;
    if (!window) return;
    const float factor = field->Rectangle().InCanvas()->Factor();
    const float margin = Margin * device.screenSize.y, already = window->LocalPosition().y * factor;
    Rect area = QuestionOf(field->Rectangle(), *window);
    if (area.height + 2 * margin > device.screenSize.y - keyboard) area = field->Rectangle().ScreenArea();
    const float low = area.y - already, high = area.Max().y - already;
    const float needed = keyboard + margin - low, most = device.screenSize.y - margin - high;
    Lift(*window, std::max(0.0f, std::min(needed, most)) / factor);
}

}  // namespace Engine
}  // namespace ZoMobile
