/*
 * Turns an area into an item slot that draws icon, count, level and name, and sorts pointer events
 * into taps, holds and drags. Slots have to be made by Attach, since Set and Show use icon_ and
 * count_ unchecked. A press notes its time in downAt_; OnFrame turns it into a LongPress when it
 * lasts, and held_ then keeps its release from counting as a tap. A drag either carries the item,
 * with one ghost picture shared by all slots, or goes to a handler further up, kept in behind_.
 */
#include "ui/widgets/merchant_slot.h"

#include "base/clock.h"
#include "base/numbers.h"
#include "base/text.h"
#include "catalogs/items/equipment_names.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "engine/canvas/elements.h"
#include "engine/draw/painted_texture.h"
#include "ui/items/item_colors.h"
#include "ui/widgets/art_parts.h"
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
    slot.scale_ = SlotTextScale(slot.Area());
    slot.icon_ = &AddImage(area, "Icon", Place::Fill());
    slot.icon_->SetEnabled(false);
    slot.count_ = &AddLabel(area, "Count", Place::Fill(2, 1, 2, 1), "",
                            {.size = RoundEven(11 * slot.scale_), .align = Corner::BottomRight});
    slot.count_->Owner().Add<Outline>().Set({0, 0, 0, 1}, {1, -1});
    return slot;
}

void MerchantSlot::Set(std::uint32_t itemId, int shownCount) {
    // Showing an empty item first wipes the name that an earlier Show may have left; without
    // shown_ the next Show draws everything anew.
    if (shown_) Show({});
    shown_.reset();
    ItemId = itemId;
    icon_->SetColor(Color(1));
    icon_->SetSprite(ZoItemIcons::Get(itemId));
    icon_->SetEnabled(icon_->GetSprite() != nullptr);
    count_->SetText(itemId != 0 && shownCount > 1 ? std::to_string(shownCount) : "");
    ShowLevel(Owner(), itemId);
}

UiRect& MerchantSlot::Area() const { return *UiRect::Of(Owner()); }

void MerchantSlot::Show(const ZoItemSlot& item) {
    constexpr Color NoPicture{0.35f, 0.35f, 0.35f, 0.9f}, Locked{0.62f, 0.78f, 1, 1};
    constexpr int ShortName = 14;
    ItemId = item.Id;
    // A picture that was missing may have come since.
    if (shown_ == item && (item.IsEmpty() || icon_->GetSprite())) return;
    if (!shown_) StyleCount(*count_, scale_);
    shown_ = item;

    const Ref<Sprite> picture = ZoItemIcons::Get(item.Id);
    icon_->SetSprite(picture);
    icon_->SetEnabled(!item.IsEmpty());
    // A missing picture outweighs the lock: a locked item without one is grey, not tinted.
    icon_->SetColor(!picture ? NoPicture : item.Flag == LockedItemFlag ? Locked : Color(1));
    const bool counted = !item.IsEmpty() && (CountsOne || item.Count > 1);
    count_->SetText(
        counted ? ZoItemTooltipCatalog::CountLabel(item.Id, item.Count, std::uint16_t(item.Duration)) : "");
    ShowLevel(Owner(), item.Id);
    if (name_) name_->SetText("");
    if (item.IsEmpty() || picture) return;
    if (!name_)
        name_ = &Outlined(AddLabel(Owner(), "Label", Place::Fill(2 * scale_, 0, 0, 0), "",
                                   {.size = RoundEven(8 * scale_), .cut = true}),
                          {0, 0, 0, 0.95f});
    name_->SetText(std::string(FirstUnits(EquipmentNameCatalog::NameOf(item.Id), ShortName)));
    name_->SetColor(ColorOfItem(item.Id));
}

/// Four bright arcs with dim gaps between them.
static Ref<Sprite> RingSprite() {
    static Ref<Sprite> sprite;
    if (!sprite)
        sprite = Sprite::Whole(PaintTexture(64, 64, [](Vec2 pixel) {
            const Vec2 d = pixel - 31.5f;
            // Opaque from radius 28.3 to 29.7 and fading to nothing one pixel further on both
            // sides: at 27.8 the edge is 0.5.
            const float radius = std::hypot(d.x, d.y),
                        edge = Clamp01(std::min(radius - 27.3f, 30.7f - radius));
            if (edge <= 0) return Color(0);
            // Four waves a turn; the threshold below zero makes each bright arc about 49 degrees
            // and each gap about 41.
            const bool bright = std::sin(4 * std::atan2(d.y, d.x)) > -0.15f;
            return Rgb(bright ? 0xFFD75E : 0xFFB53D, RoundEven((bright ? 235 : 48) * edge) / 255);
        }));
    return sprite;
}

void MerchantSlot::SetRing(std::optional<Color> tint, float startDegrees) {
    if (tint && !ring_) {
        ring_ = &AddImage(Owner(), "RightClickExchangeRing", Place::Fill(), {.sprite = RingSprite()});
        // Right above the icon, so that count and name stay readable over the ring.
        ring_->Owner().SetSiblingIndex(icon_->Owner().SiblingIndex() + 1);
    }
    if (ring_) ring_->SetEnabled(tint.has_value());
    ringTint_ = tint.value_or(Color(1));
    ringStart_ = startDegrees;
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
    const float now = Clock::UnscaledTime();
    if (ring_ && ring_->Enabled()) {
        // 75 degrees a second make a full turn in 4.8 seconds, while the opacity swings between
        // 0.61 and 0.95.
        ring_->Rectangle().SetTurn(ringStart_ - 75 * now);
        ring_->SetColor({Vec3(ringTint_), 0.78f + 0.17f * std::sin(3 * now)});
    }
    if (downAt_ < 0 || held_ || now - downAt_ < HoldSeconds) return;
    downAt_ = -1;
    // Set before LongPress runs, since that may call LetTapFollow to clear it again, or end the
    // slot.
    held_ = true;
    Run(LongPress);
}

void MerchantSlot::OnPointerClick(PointerEvent& event) {
    if (event.button == PointerButton::Right && !held_) return Run(RightClick ? RightClick : LongPress);
    TapUnlessHeld();
}

void MerchantSlot::OnPointerEnter(PointerEvent& event) {
    if (auto hover = Hover; hover && !event.dragged) hover(true);
}
// Told even when the entering went unreported because of a drag, so false can come without a true
// before it.
void MerchantSlot::OnPointerExit(PointerEvent&) {
    if (auto hover = Hover) hover(false);
}

void MerchantSlot::TapUnlessHeld() {
    // The mark is used up here, so a hold swallows one tap and not the next.
    if (!std::exchange(held_, false)) Run(Tap);
}

// ---- Drags

void MerchantSlot::OnDragBegin(PointerEvent& event) {
    downAt_ = -1;
    behind_ = nullptr;
    dragged_ = 0;
    // A slot with nothing to carry, or nobody to take it, leaves the drag to what lies behind. A
    // refusal by MayDrag is not passed on.
    if (!DropOn || ItemId == 0 || !icon_->Enabled()) return PassOn(event);
    if (MayDrag && !MayDrag()) return event.RefuseDrag();
    auto* canvas = Owner().GetAbove<Canvas>();
    if (!canvas) return;
    dragged_ = ItemId;
    ShowGhost(canvas->Root(), event);
}

/// To the nearest one above that wants it.
void MerchantSlot::PassOn(PointerEvent& event) {
    for (SceneObject* object = Owner().Parent(); object && !behind_; object = object->Parent()) {
        auto* handler = object->Get<DragHandler>();
        if (!handler) continue;
        // A handler that sets this does not want the drag itself, and the search goes on above it.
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
    ghost->SetColor(icon_->GetSprite() ? Color(1) : icon_->Style().color);
    // As large as the slot looks, whatever scales lie between.
    ghost->Rectangle().SetSize(UiRect::Of(Owner())->ScreenArea().Size() / root.Factor());
    ghost->Rectangle().SetPosition(root.Rectangle().FromScreen(event.position));
}

void MerchantSlot::OnDrag(PointerEvent& event) {
    if (behind_) behind_->OnDrag(event);
    if (dragged_ && ghost)
        ghost->Rectangle().SetPosition(UiRect::Of(*ghost->Owner().Parent())->FromScreen(event.position));
}

void MerchantSlot::OnDragEnd(PointerEvent& event) {
    SceneObject* target = event.over.Get();
    // Decided before anything is called, as the handlers below may move or destroy the target.
    bool elsewhere = !target || target->GetAbove<MerchantSlot>() != this;
    if (behind_) behind_->OnDragEnd(event);
    if (const std::uint32_t dragged = std::exchange(dragged_, 0)) {
        if (ghost) ghost->Owner().SetActive(false);
        if (elsewhere) {
            // Another item may have come into the slot meanwhile.
            if (auto drop = DropOn; drop && ItemId == dragged) drop(target);
            return;
        }
    }
    // Let go over the slot itself, a drag counts as a tap, be it the slot's own or one passed on.
    if (elsewhere)
        held_ = false;
    else
        TapUnlessHeld();
}

void MerchantSlot::OnDisabled() {
    downAt_ = -1;
    // The ghost hangs on the root canvas, so it would stay visible without its slot.
    if (std::exchange(dragged_, 0) && ghost) ghost->Owner().SetActive(false);
}

}  // namespace ZoMobile
