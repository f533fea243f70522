#pragma once

#include <optional>
#include <string>

#include "engine/canvas/elements.h"
#include "engine/canvas/pointer.h"

namespace ZoMobile {

class CameraDragArea;
class ZoHotbar;

/// What a finger does on a slot or button of the hotbar beside tapping it: it aims skills at the ground,
/// drops what it has dragged, moves the element while the hotbar is edited, and else turns the camera.
class HotbarTouch final : public Component,
                          public PointerDownHandler,
                          public PointerUpHandler,
                          public DragHandler,
                          public DropHandler {
public:
    Ref<ZoHotbar> hotbar;
    int slot = -1;        ///< its number; -1 for a button
    std::string control;  ///< its name, else empty

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnDragBegin(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnDragEnd(PointerEvent& event) override;
    void OnDrop(PointerEvent& event) override;
    void OnDisabled() override;

private:
    void EndAiming(const PointerEvent& event, bool cancelled);
    void Follow(const PointerEvent& event);

    int fingers_ = 0;            ///< that are on it
    std::optional<int> aiming_;  ///< the finger that does
    Vec2 aimedAt_{0};
    std::optional<Vec2> moving_;  ///< from the finger to the element's place
    Ref<CameraDragArea> camera_;
    int pointer_ = 0;  ///< the finger that drags; others wait until it is lifted
};

}  // namespace ZoMobile
