/*
 * Moves a panel with the pointer inside the area of its parent, and stores the place once the drag
 * ends.
 */
#include "hud/state/state_bar_drag.h"

#include <algorithm>

#include "base/numbers.h"
#include "base/settings.h"
#include "engine/canvas/canvas.h"

namespace ZoMobile {

void StateBarDragMove::OnDrag(PointerEvent& event) {
    const Canvas* canvas = Panel ? Panel->InCanvas() : nullptr;
    const SceneObject* around = canvas ? Panel->Owner().Parent() : nullptr;
    const UiRect* hud = around ? UiRect::Of(*around) : nullptr;
    if (!hud) return;
    event.click = false;
    // A canvas factor of 2 turns 10 units of pointer movement into 5 of the panel.
    const Vec2 wanted = Panel->Position() + event.moved / std::max(canvas->Root().Factor(), 0.01f);
    // A panel larger than the HUD gets no room and stays in the corner.
    const Vec2 room = glm::max(hud->Area().Size() - Panel->Area().Size(), Vec2(0));
    Panel->SetPosition({Clamp(wanted.x, 0.0f, room.x), Clamp(wanted.y, -room.y, 0.0f)});
}

void StateBarDragMove::OnDragEnd(PointerEvent&) {
    if (!Panel) return;
    Settings::SetFloat(PrefX, Panel->Position().x);
    Settings::SetFloat(PrefY, Panel->Position().y);
    Settings::Save();
}

}  // namespace ZoMobile
