#pragma once

#include "engine/canvas/pointer.h"
#include "engine/canvas/ui_rect.h"

namespace ZoMobile {

/// A grip that moves the state bar within the HUD, and stores where it was let go.
class StateBarDragMove final : public Component, public DragHandler {
public:
    static constexpr const char *PrefX = "ZO.StateBar.X2", *PrefY = "ZO.StateBar.Y2";

    /// It hangs by its upper left corner.
    Ref<UiRect> Panel;

    void OnDrag(PointerEvent& event) override;
    void OnDragEnd(PointerEvent& event) override;
};

}  // namespace ZoMobile
