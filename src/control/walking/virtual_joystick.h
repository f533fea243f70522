#pragma once

#include "engine/canvas/elements.h"
#include "engine/canvas/pointer.h"

namespace ZoMobile {

/// The stick on the screen that walks the own character. Pulled up far beyond its rim and let go, it stays
/// there, and the character runs on until the next touch, or until something holds it back.
class VirtualJoystick final : public Component,
                              public PointerDownHandler,
                              public PointerUpHandler,
                              public DragHandler {
public:
    static VirtualJoystick& Add(Parent parent);

    /// Right and forward, 1 long at most.
    Vec2 Value() const { return value_; }
    /// By a finger, or locked.
    bool IsHeld() const { return held_ || Locked(); }
    bool Locked() const { return locked_ && MayRun(); }
    /// The character has something else to do.
    void Unlock() {
        if (locked_) Reset();
    }

    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override { Follow(event); }
    void OnPointerUp(PointerEvent& event) override;
    void OnDisabled() override { Reset(); }
    void OnFocus(bool focused) override;
    void OnFrame() override;

private:
    static bool MayRun();
    void Follow(const PointerEvent& event);
    void Show(Vec2 value);
    void ShowLock();
    void Reset();

    Ref<Image> base_, knob_, lockMark_;
    Ref<Label> lockText_;
    Vec2 value_{0};
    int pointer_ = 0;
    bool held_ = false, locked_ = false;
    bool armed_ = false;  ///< letting go now locks it
};

}  // namespace ZoMobile
