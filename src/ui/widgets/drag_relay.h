#pragma once

#include <functional>

#include "base/settings.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/pointer.h"

namespace ZoMobile {

/// Hands drags on, in units of the root canvas. What they have set is saved at their end.
struct DragRelay final : Component, DragHandler {
    std::function<void(Vec2 moved)> Dragged;

    void OnDrag(PointerEvent& event) override {
        const Canvas* canvas = Owner().GetAbove<Canvas>(Among::All);
        if (Dragged) Dragged(event.moved / (canvas ? std::max(canvas->Root().Factor(), 0.01f) : 1));
    }
    void OnDragEnd(PointerEvent&) override { Settings::Save(); }
};

}  // namespace ZoMobile
