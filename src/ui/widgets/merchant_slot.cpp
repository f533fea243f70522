#include "ui/widgets/merchant_slot.h"

#include "base/clock.h"
#include "engine/canvas/elements.h"
#include "ui/widgets/item_icons.h"

namespace ZoMobile {

/// The picture that follows a finger; one for all slots.
static Ref<Image> ghost;

MerchantSlot& MerchantSlot::Attach(SceneObject& area) {
    if (auto* slot = area.Get<MerchantSlot>()) return *slot;
    auto& slot = area.Add<MerchantSlot>();
    auto* surface = area.Get<Image>();
    if (!surface) {
        surface = &area.Add<Image>();
        surface->SetColor(Color(0));
    }
    surface->SetTakesTouches(true);
    slot.icon_ = &AddImage(area, "Icon", Place::Fill());
    slot.icon_->SetEnabled(false);
    slot.count_ =
        &AddLabel(area, "Count", Place::Fill(2, 1, 2, 1), "", {.size = 11, .align = Corner::BottomRight});
    slot.count_->Owner().Add<Outline>().Set({0, 0, 0, 1}, {1, -1});
    return slot;
}

void MerchantSlot::Set(std::uint32_t itemId, int shownCount) {
    ItemId = itemId;
    icon_->SetSprite(ZoItemIcons::Get(itemId));
    icon_->SetEnabled(icon_->GetSprite() != nullptr);
    count_->SetText(itemId != 0 && shownCount > 1 ? std::to_string(shownCount) : "");
}

// ---- Taps

static void Run(const std::function<void()>& action) {
    // A copy, since it may end the slot.
    if (auto running = action) running();
}

void MerchantSlot::OnPointerDown(PointerEvent&) {
    held_ = false;
    downAt_ = Clock::UnscaledTime();
}
void MerchantSlot::OnPointerUp(PointerEvent&) { downAt_ = -1; }

void MerchantSlot::OnFrame() {
    constexpr float HoldSeconds = 0.5f;
    if (downAt_ < 0 || held_ || Clock::UnscaledTime() - downAt_ < HoldSeconds) return;
    held_ = true;
    Run(LongPress);
}

void MerchantSlot::OnPointerClick(PointerEvent& event) {
    if (event.button == PointerButton::Right && !held_) return Run(LongPress);
    TapUnlessHeld();
}

void MerchantSlot::TapUnlessHeld() {
    if (!std::exchange(held_, false)) Run(Tap);
}

// ---- Drags

void MerchantSlot::OnDragBegin(PointerEvent& event) {
    downAt_ = -1;
    behind_ = nullptr;
    dragging_ = false;
    if (!DropOn || ItemId == 0 || !icon_->GetSprite()) return PassOn(event);
    auto* canvas = Owner().GetAbove<Canvas>();
    if (!canvas) return;
    dragging_ = true;
    ShowGhost(canvas->Root(), event);
}

/// To the nearest one above that wants it.
void MerchantSlot::PassOn(PointerEvent& event) {
    for (SceneObject* object = Owner().Parent(); object && !behind_; object = object->Parent()) {
        auto* handler = object->Get<DragHandler>();
        if (!handler) continue;
        event.handedOn = false;
        handler->OnDragBegin(event);
        if (!event.handedOn) behind_ = handler;
    }
    event.handedOn = false;
}

void MerchantSlot::ShowGhost(const Canvas& root, const PointerEvent& event) {
    constexpr int AboveEverything = 32000;
    if (!ghost) {
        ghost = &AddImage(root, "MerchantDragGhost", {});
        ghost->Owner().Add<Canvas>();
    }
    ghost->Owner().SetParent(&root.Owner(), Keep::Local);
    ghost->Owner().Get<Canvas>()->SetOrder(AboveEverything);
    ghost->Owner().SetActive(true);
    ghost->SetSprite(icon_->GetSprite());
    // As large as the slot looks, whatever scales lie between.
    ghost->Rectangle().SetSize(UiRect::Of(Owner())->ScreenArea().Size() / root.Factor());
    ghost->Rectangle().SetPosition(root.Rectangle().FromScreen(event.position));
}

void MerchantSlot::OnDrag(PointerEvent& event) {
    if (behind_) behind_->OnDrag(event);
    if (dragging_ && ghost)
        ghost->Rectangle().SetPosition(UiRect::Of(*ghost->Owner().Parent())->FromScreen(event.position));
}

void MerchantSlot::OnDragEnd(PointerEvent& event) {
    SceneObject* target = event.over.Get();
    bool elsewhere = !target || target->GetAbove<MerchantSlot>() != this;
    if (behind_) behind_->OnDragEnd(event);
    if (std::exchange(dragging_, false)) {
        if (ghost) ghost->Owner().SetActive(false);
        if (elsewhere) {
            if (auto drop = DropOn) drop(target);
            return;
        }
    }
    if (elsewhere)
        held_ = false;
    else
        TapUnlessHeld();
}

void MerchantSlot::OnDisabled() {
    if (std::exchange(dragging_, false) && ghost) ghost->Owner().SetActive(false);
}

}  // namespace ZoMobile
