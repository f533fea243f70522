/*
 * Finds the canvas for a client's windows and keeps those windows stacked. Each window has a
 * canvas with an order counted from the root's, and among siblings of the same order the last lies
 * in front. PlaceWindowAboveHotbar sets this up and starts one persistent listener, which hands
 * the foremost element under a new touch to BringToFront.
 */
#include "ui/ui_canvas.h"

#include <algorithm>

#include "core/client_context.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/in_sight.h"
#include "engine/canvas/pointer.h"
#include "engine/platform/device.h"
#include "engine/platform/input.h"
#include "engine/scene/scene.h"
#include "ui/hud_parts.h"

namespace ZoMobile {

Canvas* ZoUiCanvas::Find() {
    if (auto* hud = ZoClientContext::Find<HudHost>())
        if (auto* canvas = hud->Owner().GetAbove<Canvas>()) return &canvas->Root();
    // Among root canvases that take input the highest order wins; of equals the first one found
    // stays.
    Canvas* topmost = nullptr;
    for (Canvas* canvas : ZoClientContext::FindAll<Canvas>())
        if (canvas->IsRoot() && canvas->Owner().Get<InputReceiver>() &&
            (!topmost || canvas->Order() > topmost->Order()))
            topmost = canvas;
    return topmost;
}

/// Brings the window that is touched to the front.
struct ZoWindowFocus final : Component {
    void OnFrame() override {
        for (const Touch& touch : Input::Touches()) {
            if (!touch.began) continue;
            auto hits = CanvasInput::At(touch.position);
            if (!hits.empty()) ZoUiCanvas::BringToFront(*hits.front());
        }
    }
    static void Ensure() {
        static Ref<ZoWindowFocus> instance;
        if (!instance) instance = &Scenes::MakePersistent("ZoWindowFocus").Add<ZoWindowFocus>();
    }
};

void ZoUiCanvas::PlaceWindowAboveHotbar(UiRect& window, int above) {
    SceneObject& object = window.Owner();
    const Canvas* around = object.GetAbove<Canvas>(Among::All);
    int order = around ? around->Root().Order() : 0;
    // With a root at order 10 and `above` 6 the window gets 10 + 2 + 6 = 18.
    object.GetOrAdd<Canvas>().SetOrder(order + Windows + above);
    object.GetOrAdd<InputReceiver>();
    object.GetOrAdd<ZoWindowFront>();
    ZoWindowFocus::Ensure();
}

// Climbs from the element towards the root and keeps the last canvas with its own order, so a
// touch on a nested one moves the whole outer window.
void ZoUiCanvas::BringToFront(SceneObject& hit) {
    const Canvas* window = nullptr;
    for (SceneObject* object = &hit; object; object = object->Parent()) {
        const auto* canvas = object->Get<Canvas>();
        if (!canvas) continue;
        if (canvas->IsRoot()) break;
        if (canvas->HasOwnOrder()) window = canvas;
    }
    // What stands below the windows, such as the hotbar at 1, keeps its place among its siblings.
    if (window && window->Order() >= window->Root().Order() + Windows) window->Owner().SetSiblingIndex(-1);
}

bool ZoUiCanvas::ScreenCovered() {
    const Vec2 screen = Device::Current().screenSize;
    return std::ranges::any_of(CanvasesInSight(), [&](const CanvasInSight& seen) {
        // An order of exactly Notices does not count, so a toast cannot cover the screen for
        // itself.
        return seen.canvas->Order() > Notices && Covers(seen.area, {0, 0, screen.x, screen.y});
    });
}

void ZoWindowFront::OnEnabled() { Owner().SetSiblingIndex(-1); }

}  // namespace ZoMobile
