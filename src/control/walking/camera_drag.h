#pragma once

#include "base/event.h"
#include "engine/canvas/elements.h"
#include "engine/canvas/pointer.h"

namespace ZoMobile {

/// The part of the screen behind all windows: dragging there turns the camera, tapping there means the world.
class CameraDragArea final : public Component,
                             public PointerDownHandler,
                             public PointerUpHandler,
                             public PointerClickHandler,
                             public DragHandler {
public:
    static CameraDragArea& Add(Parent parent);

    bool IsDragging() const { return dragging_; }
    /// Pixels since the last call.
    Vec2 TakeDelta() { return std::exchange(delta_, Vec2(0)); }
    /// Somebody tapped on the world, at that pixel.
    Event<Vec2> OnTap;

    // Elements that hand on drags that began on them call these, too.
    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override { OnTap(event.position); }
    void CancelPointer(int pointer);
    void OnDisabled() override { Reset(); }
    void OnFocus(bool focused) override;

private:
    void Reset();

    Vec2 delta_{0}, last_{0};
    int pointer_ = 0;
    bool dragging_ = false;
};

/// A small stick that looks around while the character walks on as it did.
class FreeLookEye final : public Component,
                          public PointerDownHandler,
                          public PointerUpHandler,
                          public DragHandler {
public:
    static FreeLookEye& Add(Parent parent);

    bool IsHeld() const { return held_; }
    /// 1 long at most.
    Vec2 LookStick() const { return look_; }

    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnDisabled() override { Reset(); }
    void OnFocus(bool focused) override;

private:
    void Reset();
    void Look(Vec2 direction);

    Ref<UiRect> eye_;
    Vec2 look_{0};
    int pointer_ = 0;
    bool held_ = false;
};

}  // namespace ZoMobile
