/*
 * Carries items between the premium warehouse and the bag, and from slot to slot within the
 * warehouse. Taps, right clicks and drops are resolved to a source and a goal, then end in Move or
 * in QueueTransfer. The latter records the transfer, asks for an amount where there is a choice,
 * and leads to SendTransfer, which checks the record against the present items. Items are not
 * changed here: requests go out through the storage, and the slots are redrawn when its events
 * call Refresh.
 */
#include "catalogs/items/item_tooltip_catalog.h"
#include "core/client_instance.h"
#include "session/items/items.h"
#include "session/items/vip_storage.h"
#include "ui/widgets/count_prompt.h"
#include "ui/widgets/merchant_slot.h"
#include "windows/items/bag/inventory_window.h"
#include "windows/items/storage/vip_window.h"

namespace ZoMobile {

/// The first bag position with a stack of that item, or -1.
static int BagStack(const ZoInventory& inventory, std::uint32_t itemId) {
    // Items that do not stack give -1 at once, so callers go on to look for a free place.
    if (ZoItemTooltipCatalog::IsStackable(itemId))
        for (int position = 0; position < ZoInventory::HaveMax; ++position)
            if (inventory.BagSlot(position).Id == itemId) return position;
    return -1;
}
// Tells whether the request went out, not whether it succeeded; that is reported by OnResult.
static const char* Outcome(bool sent) { return sent ? "Sunucu yanıtı bekleniyor." : "İşlem gönderilemedi."; }
static bool IsInside(const SceneObject& object, const SceneObject& other) {
    return &object == &other || object.IsBelow(other);
}

void ZoVipWarehouseWindow::AddSlot(std::uint8_t position, SceneObject& area) {
    MerchantSlot& view = MerchantSlot::Attach(area);
    // The handlers keep an index because slots_ is still growing while the layout is built, and a
    // reference into it could be left dangling by the next push_back.
    const std::size_t index = slots_.size();
    slots_.push_back({position, &view});
    view.Tap = [this, index] { Select(slots_[index]); };
    view.RightClick = [this, index] { Withdraw(slots_[index]); };
    view.LongPress = [&view] { view.LetTapFollow(); };
    view.DropOn = [this, index](SceneObject* target) { Drop(slots_[index], target); };
}

ZoItemSlot ZoVipWarehouseWindow::ItemOf(const Slot& slot) const {
    // Needs a session, as Storage() goes through it.
    return Storage().VipIsOpen() ? Storage().VipItems()[slot.position] : ZoItemSlot{};
}

// The object may lie deeper than the slot itself, so the slot view is sought upwards from it. Null
// when that view is not one of this window's.
const ZoVipWarehouseWindow::Slot* ZoVipWarehouseWindow::SlotUnder(const SceneObject& target) const {
    const MerchantSlot* view = target.GetAbove<MerchantSlot>();
    const auto found =
        std::ranges::find_if(slots_, [&](const Slot& slot) { return slot.view.Get() == view; });
    return found == slots_.end() ? nullptr : &*found;
}

// Null clears the choice. The old slot loses its tint before the new one gets it, so no more than
// one is marked.
void ZoVipWarehouseWindow::Choose(const Slot* slot) {
    if (selected_) selected_->view->Owner().Get<Image>()->SetColor(Color(0));
    selected_ = slot;
    if (selected_) selected_->view->Owner().Get<Image>()->SetColor({1, 0.8f, 0.2f, 0.42f});
}

void ZoVipWarehouseWindow::Select(const Slot& slot) {
    if (!Session()) return;
    // The chosen slot is copied to a local first, because Choose(nullptr) wipes selected_ before
    // the move needs it. A second tap on the same slot merely drops the choice.
    if (const Slot* from = selected_) {
        Choose(nullptr);
        if (from != &slot) Move(*from, slot);
    } else if (!ItemOf(slot).IsEmpty()) {
        Choose(&slot);
        Status("Hedef yuvaya dokun.");
    }
}

void ZoVipWarehouseWindow::Move(const Slot& from, const Slot& to) {
    // Within the warehouse an item goes to an empty slot and is not merged, not even with its own
    // kind.
    if (ItemOf(from).IsEmpty() || !ItemOf(to).IsEmpty()) return Status("Boş hedef yuva seç.");
    Status(Outcome(Storage().RequestVipSlotMove(from.position, to.position)));
}

void ZoVipWarehouseWindow::Withdraw(const Slot& slot) {
    if (!Session() || ItemOf(slot).IsEmpty()) return;
    // A stack of the same item is filled before a free place is taken.
    int goal = BagStack(Session()->Items().Inventory(), ItemOf(slot).Id);
    if (goal < 0) goal = Session()->Items().FreeBagPosition();
    goal < 0 ? Status("Çantada boş yuva yok.") : QueueTransfer(false, slot.position, goal);
}

void ZoVipWarehouseWindow::Drop(const Slot& slot, SceneObject* target) {
    Choose(nullptr);
    if (!target || !Session()) return;
    if (const Slot* to = SlotUnder(*target)) return Move(slot, *to);
    const auto* place = target->GetAbove<ZoInventoryWindow::SlotView>();
    if (!place || place->section != ZoInventoryWindow::Section::Bag) return;
    const ZoInventory& inventory = Session()->Items().Inventory();
    // Dropped on its own kind, the item stays with that place. Otherwise an existing stack wins:
    // with a stack of it at bag position 3, a drop on position 7 goes to 3. With no stack the
    // place under the pointer is used, and QueueTransfer refuses it if another item lies there.
    const int stack =
        inventory.BagSlot(place->pos).Id != ItemOf(slot).Id ? BagStack(inventory, ItemOf(slot).Id) : -1;
    QueueTransfer(false, slot.position, stack >= 0 ? stack : place->pos);
}

bool ZoVipWarehouseWindow::TryDepositFromInventory(std::uint8_t bagPosition, SceneObject* target) {
    auto* window = ZoClientInstance<ZoVipWarehouseWindow>::Current();
    // These checks are what Deposit relies on: a session, a valid bag position and a target within
    // the window. True means that the drop belonged here, even if Deposit then refuses it.
    if (!window || !window->Session() || !window->Visible() || !target ||
        bagPosition >= ZoInventory::HaveMax || !IsInside(*target, window->View().Root().Owner()))
        return false;
    window->Deposit(bagPosition, *target);
    return true;
}

void ZoVipWarehouseWindow::Deposit(std::uint8_t bagPosition, SceneObject& target) {
    const ZoItemSlot& item = Session()->Items().Inventory().BagSlot(bagPosition);
    if (item.IsEmpty()) return;
    const bool onKeySlot = keyIcon_ && IsInside(target, keyIcon_->Owner()), active = Storage().VipKeyActive();
    // Keys come before the test for an open storage, since activating one must work while it is
    // closed. With a key already active, another one dropped outside the key slot is stored like
    // an ordinary item.
    if (VipStorageFamily::IsVipKey(item.Id) && (onKeySlot || !active)) return UseKey(bagPosition);
    if (onKeySlot) return Status("Bu yuvaya yalnız [VIP] Vault / Safe Key bırakılır.");
    if (!Storage().VipIsOpen()) return Status("VIP depo açık değil.");
    if (!active) return Status("Önce VIP anahtarını anahtar yuvasına sürükle.");

    auto firstWith = [&](std::uint32_t itemId) -> const Slot* {
        const auto found =
            std::ranges::find_if(slots_, [&](const Slot& slot) { return ItemOf(slot).Id == itemId; });
        return found == slots_.end() ? nullptr : &*found;
    };
    const Slot* goal = SlotUnder(target);
    // A stackable item dropped on anything but its own kind is led to the first slot that holds
    // it. Failing that, the slot under the pointer stays the goal.
    if (ZoItemTooltipCatalog::IsStackable(item.Id) && (!goal || ItemOf(*goal).Id != item.Id))
        if (const Slot* stack = firstWith(item.Id)) goal = stack;
    // An empty slot has item id 0, so this finds the first free one.
    if (!goal) goal = firstWith(0);
    goal ? QueueTransfer(true, goal->position, bagPosition) : Status("VIP depoda boş yuva yok.");
}

void ZoVipWarehouseWindow::QueueTransfer(bool deposit, std::uint8_t slot, int bagPosition) {
    const ZoItemSlot &stored = Storage().VipItems()[slot],
                     &carried = Session()->Items().Inventory().BagSlot(bagPosition);
    // The slot is a warehouse position and bagPosition a bag position in both directions; the flag
    // alone decides which is source and which is goal.
    const ZoItemSlot &item = deposit ? carried : stored, &goal = deposit ? stored : carried;
    if (!Storage().VipIsOpen() || item.Count == 0) return;
    if (!goal.IsEmpty() && goal.Id != item.Id) return Status("Hedef yuvada farklı eşya var.");
    // Id and count are kept because the answer to the prompt comes later, when the place may hold
    // something else.
    transfer_ = {deposit, slot, std::uint8_t(bagPosition), item.Id, item.Count};
    // With one piece, or with no prompt at hand, there is nothing to ask and the whole count is
    // sent.
    if (!quantityPrompt_ || item.Count == 1) {
        if (quantityPrompt_) quantityPrompt_->Hide();
        return SendTransfer(item.Count);
    }
    quantityPrompt_->Ask("Aktarılacak adet", std::to_string(item.Count));
}

void ZoVipWarehouseWindow::ConfirmQuantity() {
    const auto count = quantityPrompt_->Number(transfer_.available);
    // The prompt stays open, so that the player can correct the number.
    if (!count || *count == 0) return Status("Geçerli adet gir.");
    quantityPrompt_->Hide();
    if (Session()) SendTransfer(std::uint16_t(*count));
}

void ZoVipWarehouseWindow::SendTransfer(std::uint16_t count) {
    // Taking the record out leaves an empty one behind, so the same transfer is not sent twice.
    const Transfer transfer = std::exchange(transfer_, {});
    // The bag may have changed while the player was typing.
    const ZoItemSlot& item = transfer.deposit ? Session()->Items().Inventory().BagSlot(transfer.bagPosition)
                                              : Storage().VipItems()[transfer.slot];
    // If the place now holds another item, no request is made and the player reads that sending
    // failed.
    Status(Outcome(item.Id == transfer.itemId && Storage().RequestVipTransfer(transfer.deposit, transfer.slot,
                                                                              transfer.bagPosition, count)));
}

}  // namespace ZoMobile
