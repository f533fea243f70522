/*
 * Sorts the touches on one slot or button into aiming a skill, moving the element, or turning the
 * camera, and takes what is dropped on a slot. The press decides whether a finger aims; if none
 * does, the start of a drag chooses between moving and camera, and pointer_ keeps that finger
 * until it lifts. Each press holds the hotbar once, and lifting or OnDisabled gives the hold back.
 */
#include "windows/hotbar/hotbar_touch.h"

#include <algorithm>

#include "control/skills/ground_skill_target.h"
#include "control/walking/camera_drag.h"
#include "core/client_context.h"
#include "engine/platform/device.h"
#include "engine/platform/input.h"
#include "ui/widgets/merchant_slot.h"
#include "windows/hotbar/hotbar.h"
#include "windows/hotbar/skill_drag.h"

namespace ZoMobile {

namespace {

/// The system has taken the touch away, or it ended beyond the screen.
bool WasCancelled(const PointerEvent& event) {
    const auto touches = Input::Touches();
    // A finger that slides off the screen counts as cancelled, so leaving the edge does not
    // release the skill normally.
    const Vec2 screen = Device::Current().screenSize, at = event.position;
    return at.x < 0 || at.y < 0 || at.x > screen.x || at.y > screen.y ||
           std::any_of(touches.begin(), touches.end(),
                       [&](const Touch& touch) { return touch.pointer == event.pointer && touch.cancelled; });
}

}  // namespace

// ---- Aiming

void HotbarTouch::OnPointerDown(PointerEvent& event) {
    ++fingers_;
    hotbar->Hold(1);
    if (!aiming_ && event.button == PointerButton::Left && slot >= 0 && hotbar->BeginAiming(slot, event)) {
        aiming_ = event.pointer;
        // Remembered because OnDisabled has no event to take a position from.
        aimedAt_ = event.position;
    }
    if (aiming_) event.click = false;  // that of another finger, too
}

void HotbarTouch::OnPointerUp(PointerEvent& event) {
    // OnDisabled may already have returned the holds; a late lift must not return one twice.
    if (fingers_ > 0) hotbar->Hold(-1);
    fingers_ = std::max(fingers_ - 1, 0);
    if (aiming_ == event.pointer) EndAiming(event, WasCancelled(event));
}

void HotbarTouch::EndAiming(const PointerEvent& event, bool cancelled) {
    aiming_.reset();
    if (auto* aim = ZoClientContext::Find<ZoGroundSkillTarget>())
        aim->Release(event.pointer, event.position, cancelled);
}

void HotbarTouch::OnDisabled() {
    if (hotbar) hotbar->Hold(-fingers_);
    fingers_ = 0;
    // The element is going away under the finger, so the skill is ended as cancelled.
    if (aiming_) EndAiming({.pointer = *aiming_, .position = aimedAt_}, true);
    if (camera_) camera_->CancelPointer(pointer_);
    camera_ = nullptr;
    moving_.reset();
}

// ---- Dragging

void HotbarTouch::OnDragBegin(PointerEvent& event) {
    if (aiming_ || moving_ || camera_) return;
    pointer_ = event.pointer;
    if (hotbar->Editing()) {
        const UiRect& rect = *UiRect::Of(Owner());
        // Measured from where the finger went down, in the parent's units, so the element does not
        // jump when the drag is recognised. Pressed at 90 on an element at 100, a finger at 130
        // puts it at 140.
        moving_ = rect.Position() - UiRect::Of(*Owner().Parent())->FromScreen(event.pressedAt);
        return;
    }
    camera_ = ZoClientContext::Find<CameraDragArea>();
    // The press landed here, so the camera area is told of it before it gets any movement.
    if (camera_) camera_->OnPointerDown(event);
}

void HotbarTouch::OnDrag(PointerEvent& event) {
    // Checked before pointer_, which OnDragBegin does not set for an aiming finger.
    if (aiming_ == event.pointer) {
        aimedAt_ = event.position;
        if (auto* aim = ZoClientContext::Find<ZoGroundSkillTarget>())
            aim->Drag(event.pointer, event.position);
    } else if (event.pointer != pointer_) {
        return;
    } else if (moving_) {
        Follow(event);
    } else if (camera_) {
        camera_->OnDrag(event);
    }
}

void HotbarTouch::Follow(const PointerEvent& event) {
    UiRect& rect = *UiRect::Of(Owner());
    const Vec2 at = UiRect::Of(*Owner().Parent())->FromScreen(event.position) + *moving_;
    // Only shows the element there; Move saves the place when the drag ends.
    rect.SetPosition(hotbar->Within(at, std::max(rect.Width(), rect.Height())));
}

void HotbarTouch::OnDragEnd(PointerEvent& event) {
    if (event.pointer != pointer_) return;
    if (moving_) {
        Follow(event);
        moving_.reset();
        // For a button slot is -1, and Move goes by its name.
        hotbar->Move(slot, control, UiRect::Of(Owner())->Position());
    }
    if (camera_) camera_->OnPointerUp(event);
    camera_ = nullptr;
}

void HotbarTouch::OnDrop(PointerEvent& event) {
    if (slot < 0 || !event.dragged) return;
    // The handle carries no skill itself; the hotbar knows the chosen one.
    if (event.dragged->Get<SkillDragHandle>())
        hotbar->AssignSkill(hotbar->ChosenSkill(), slot);
    else if (const auto* item = event.dragged->GetAbove<MerchantSlot>(); item && item->InBag)
        hotbar->AssignItem(item->ItemId, slot);
}

}  // namespace ZoMobile
