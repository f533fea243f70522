/*
 * Lets the player drag a panel by a grip, keeps it inside its surroundings and remembers where it
 * was left. MakeMovable restores the saved position and attaches the handle; OnDrag then moves and
 * clamps the panel, and OnDragEnd saves its position.
 */
#include "ui/widgets/drag_handle.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "base/settings.h"
#include "engine/canvas/canvas.h"

namespace ZoMobile {

void SocialDragHandle::Clamp(UiRect* panel) {
    const SceneObject* around = panel ? panel->Owner().Parent() : nullptr;
    const UiRect* parent = around ? UiRect::Of(*around) : nullptr;
    if (!parent) return;
    // What lies directly on the screen keeps out of a phone's notch.
    const auto* canvas = around->Get<Canvas>();
    const Rect room = canvas ? canvas->SafeArea() : parent->Area(), box = parent->AreaOf(*panel);
    constexpr float Noticed = 0.01f;
    Vec2 shift(0);
    // In a room from 0 to 100, a box from 90 to 120 is shifted by -20. One too large to fit, from
    // -10 to 120, is shifted by 10, so its lower edge wins.
    for (int axis : {0, 1})
        shift[axis] =
            std::max(room.Min()[axis] - box.Min()[axis], std::min(0.0f, room.Max()[axis] - box.Max()[axis]));
    if (glm::length(shift) > Noticed) panel->SetPosition(panel->Position() + shift);
}

void SocialDragHandle::OnDrag(PointerEvent& event) {
    if (!Panel) return;
    event.click = false;
    Panel->Owner().SetSiblingIndex(-1);
    const Canvas* canvas = Panel->InCanvas();
    // The move is divided by the canvas factor, so 40 at factor 2 shifts the panel by 20;
    // LeastFactor keeps the divisor from getting too small.
    const float factor = canvas ? std::max(canvas->Root().Factor(), LeastFactor) : 1;
    Panel->SetPosition(Panel->Position() + event.moved / factor);
    Clamp(Panel.Get());
}

void SocialDragHandle::OnDragEnd(PointerEvent&) {
    if (!Panel || PreferenceKey.empty()) return;
    Settings::SetFloat(PreferenceKey + ".X", Panel->Position().x);
    Settings::SetFloat(PreferenceKey + ".Y", Panel->Position().y);
    Settings::Save();
}

void MakeMovable(UiRect& panel, const Component& grip, const std::string& key) {
    panel.SetPosition({Settings::GetFloat(key + ".X", panel.Position().x),
                       Settings::GetFloat(key + ".Y", panel.Position().y)});
    // A position saved on a larger screen may lie outside this one.
    SocialDragHandle::Clamp(&panel);
    auto& handle = grip.Owner().Add<SocialDragHandle>();
    handle.Panel = &panel;
    handle.PreferenceKey = key;
    handle.LeastFactor = 0.01f;
}

}  // namespace ZoMobile
