#pragma once

#include <cstdint>
#include <functional>

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/canvas/pointer.h"

namespace ZoMobile {

inline namespace Engine {
class Canvas;
}

/// Makes an area of a layout show an item, to be tapped, held, or dragged elsewhere. Drags that it has no use
/// for reach the list or window behind it.
class MerchantSlot final : public Component,
                           public PointerDownHandler,
                           public PointerUpHandler,
                           public PointerClickHandler,
                           public DragHandler {
public:
    /// That of the area, made if there is none yet.
    static MerchantSlot& Attach(SceneObject& area);

    void Set(std::uint32_t itemId, int shownCount);
    std::uint32_t ItemId = 0;  ///< 0 for none; setting it changes nothing that is seen

    std::function<void()> Tap;
    /// Held for half a second, or clicked with the right button.
    std::function<void()> LongPress;
    /// The item was dragged away, onto that object or onto none. Without it the slot cannot be dragged.
    std::function<void(SceneObject*)> DropOn;

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override;
    void OnDragBegin(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnDragEnd(PointerEvent& event) override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    void ShowGhost(const Canvas& root, const PointerEvent& event);
    void PassOn(PointerEvent& event);
    void TapUnlessHeld();

    Ref<Image> icon_;
    Ref<Label> count_;
    Ref<DragHandler> behind_;  ///< gets a drag that is not the slot's own
    float downAt_ = -1;
    bool held_ = false, dragging_ = false;
};

}  // namespace ZoMobile
