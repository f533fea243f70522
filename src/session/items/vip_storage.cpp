/*
 * Runs the client's side of the premium storage by sending requests and changing the local copy
 * only when the answers come. A request first checks its arguments and the current state, then
 * leaves a Pending entry in pending_ and sends the packet. HandleVipWarehousePacket finds the
 * matching entry again and uses the places, item and count kept there to update items_ and the
 * bag. The storage must have been opened before keys or items can be moved, and an opening can
 * pass through the password question first. Listeners learn of it all through the events.
 */
#include "session/items/vip_storage.h"

#include <algorithm>
#include <utility>

#include "session/entry/heartbeat.h"
#include "session/items/items.h"
#include "session/items/storage_items.h"
#include "session/session.h"

namespace ZoMobile {

// HandleOpened reports Unreadable for an answer that claims success but whose items cannot be
// parsed. OnlyPage fills the page field of the key and move packets, because this storage has no
// further pages.
constexpr std::uint8_t Success = 1, Unreadable = 2, OnlyPage = 0;

bool VipStorageFamily::IsVipKey(std::uint32_t itemId) {
    return std::ranges::find(VipKeyItems, itemId) != VipKeyItems.end();
}

int VipStorageFamily::VipKeyBagSlot() const {
    for (int position = 0; position < ZoInventory::HaveMax; ++position)
        if (IsVipKey(link_.Session().Items().Inventory().BagSlot(position).Id)) return position;
    return -1;
}

// ---- Requests

bool VipStorageFamily::Busy() const { return pending_.Busy(StorageGuard); }

/// What an answer is about that fits these operations.
std::optional<VipStorageFamily::Pending> VipStorageFamily::TakePending(
    std::initializer_list<Operation> operations) {
    return pending_.Take(link_.Session().Heartbeat().AnsweredBefore(), [&](const Pending& request) {
        return std::ranges::count(operations, request.operation) > 0;
    });
}

bool VipStorageFamily::RequestVipOpen(std::uint16_t npcId) {
    npcId_ = npcId;
    if (!link_.MayPlay() || Busy()) return false;
    pending_.Add({VipOpen});
    return link_.Send(WizVipwarehouse, VipOpen, npcId_, ShortLatinText{""});
}

// The length is compared exactly and each character must be a digit, so "0427" goes out while
// "427" and "42a7" are refused before anything is queued.
bool VipStorageFamily::SendPassword(Operation operation, std::string_view password) {
    if (password.size() != PasswordLength || password.find_first_not_of("0123456789") != password.npos)
        return false;
    pending_.Add({operation});
    return link_.Send(WizVipwarehouse, operation, ShortLatinText{password});
}

bool VipStorageFamily::RequestVipEnterPassword(std::string_view password) {
    return link_.MayPlay() && SendPassword(VipEnterPassword, password);
}

bool VipStorageFamily::RequestVipSetPassword(std::string_view password) {
    return link_.MayPlay(Allow::AnyStage) && SendPassword(VipSetPassword, password);
}

bool VipStorageFamily::RequestVipUseKey(int bagPosition) {
    // Using a key needs the NPC's id in the packet, so a storage that was opened with id 0 cannot
    // take one.
    if (!MayUse() || npcId_ == 0 || bagPosition < 0 || bagPosition >= ZoInventory::HaveMax) return false;
    const std::uint32_t key = link_.Session().Items().Inventory().BagSlot(bagPosition).Id;
    if (!IsVipKey(key)) return false;
    const auto place = std::uint8_t(bagPosition);
    // The bag position is kept because HandleKey needs it to take the key out of the bag.
    pending_.Add({VipUseKey, place});
    return link_.Send(WizVipwarehouse, VipUseKey, npcId_, key, OnlyPage, place, std::uint8_t{0});
}

// Nothing moves locally here. The entry holds all that ApplyVipMove needs once the server agrees.
bool VipStorageFamily::SendMove(Pending move) {
    pending_.Add(move);
    return link_.Send(WizVipwarehouse, move.operation, std::uint16_t{0}, move.itemId, OnlyPage, move.source,
                      move.destination, move.count);
}

// Source and destination change sides with the direction. A deposit from bag position 7 into slot
// 3 is kept as source 7 and destination 3, a withdrawal the other way round as source 3 and
// destination 7.
bool VipStorageFamily::RequestVipTransfer(bool deposit, std::uint8_t slot, std::uint8_t bagPosition,
                                          std::uint16_t count) {
    if (!MayUse() || slot >= VipSlotCount || bagPosition >= ZoInventory::HaveMax) return false;
    const ZoItemSlot &carried = link_.Session().Items().Inventory().BagSlot(bagPosition),
                     &stored = items_[slot];
    if (deposit)
        return MayMoveStack(carried, stored, count) &&
               SendMove({VipDeposit, bagPosition, slot, carried.Id, count});
    return MayMoveStack(stored, carried, count) &&
           SendMove({VipWithdraw, slot, bagPosition, stored.Id, count});
}

// Moves a whole stack, and only into an empty slot, so ApplyVipMove never has to merge or swap.
bool VipStorageFamily::RequestVipSlotMove(std::uint8_t source, std::uint8_t destination) {
    if (!MayUse() || source >= VipSlotCount || destination >= VipSlotCount) return false;
    const ZoItemSlot& item = items_[source];
    return !item.IsEmpty() && items_[destination].IsEmpty() &&
           SendMove({VipMove, source, destination, item.Id, item.Count});
}

bool VipStorageFamily::Brings(int bagPosition) const {
    return pending_.StillDue(link_.Session().Heartbeat().AnsweredBefore(), [&](const Pending& request) {
        return request.operation == VipWithdraw && request.destination == bagPosition;
    });
}

void VipStorageFamily::CloseVipWarehouse() {
    open_ = false;
    // Requests that touch the bag stay, so that their answers still change it after the closing.
    // Openings, passwords and moves inside the storage are dropped.
    pending_.Forget([](const Pending& request) {
        const Operation waiting = request.operation;
        return waiting != VipDeposit && waiting != VipWithdraw && waiting != VipUseKey;
    });
    OnVipClosed();
}

void VipStorageFamily::Reset() {
    // Clearing comes before CloseVipWarehouse, which by itself would keep the requests that touch
    // the bag. Listeners of OnVipClosed then find the storage already empty.
    pending_.Clear();
    keyActive_ = false;
    expiresAt_ = 0;
    items_ = {};
    CloseVipWarehouse();
}

// ---- Answers

void VipStorageFamily::HandleVipWarehousePacket(ByteSpan payload) {
    // The handlers below read the first two bytes without asking again.
    if (payload.size() < 2) return;
    const std::uint8_t operation = payload[0], result = payload[1];
    if (operation == VipOpen) return HandleOpened(payload);
    if (operation == VipUseKey) return HandleKey(payload);
    if (operation == VipSetPassword && result == Success) passwordSet_ = true;
    // An opening may be answered with the question for the password.
    const bool mayAsk = operation == VipEnterPassword && result == Success;
    // When no question is possible the list names the same operation twice, which matches just
    // what naming it once would. A result without a waiting request changes no items and is only
    // reported.
    if (const auto request = TakePending({Operation(operation), mayAsk ? VipOpen : Operation(operation)})) {
        if (mayAsk && request->operation == VipOpen) {
            passwordSet_ = true;
            open_ = false;
            return OnVipPasswordRequired();
        }
        // Password operations pass through here too; ApplyVipMove leaves everything as it is for
        // them.
        if (result == Success) ApplyVipMove(*request);
        OnVipChanged();
    }
    OnVipActionResult(operation, result);
}

void VipStorageFamily::HandleOpened(ByteSpan payload) {
    constexpr std::size_t Head = 23;
    // The content may come in answer to the opening itself or to the password, so either one is
    // settled. The entry is not needed further, as the answer brings the whole state.
    TakePending({VipOpen, VipEnterPassword});
    const std::uint8_t result = payload[1];
    // The items are parsed straight into items_, so a failure empties them rather than leave a
    // half-read list.
    if (result != Success || !TryParseWarehouseItems(payload, Head, items_)) {
        items_ = {};
        open_ = false;
        return OnVipActionResult(VipOpen, result != Success ? result : Unreadable);
    }
    passwordSet_ = payload[2] != 0;
    keyActive_ = payload[3] != 0;
    expiresAt_ = ReadAt<std::uint32_t>(payload, 4);
    // The state is complete before the first event, so a listener may read any of it.
    open_ = true;
    OnVipOpened();
    OnVipChanged();
    OnVipActionResult(VipOpen, Success);
}

void VipStorageFamily::HandleKey(ByteSpan payload) {
    const auto use = TakePending({VipUseKey});
    if (payload[1] == Success) {
        keyActive_ = true;
        // A shorter answer still activates the key but leaves the known expiry as it was.
        if (payload.size() >= 7) expiresAt_ = ReadAt<std::uint32_t>(payload, 3);
        ZoInventory& inventory = link_.Session().Items().Inventory();
        // The bag may have changed since the request, so the slot is touched only if it still
        // holds a key. The count is compared before it is lowered: 3 keys leave 2, and a single
        // key leaves an empty slot.
        if (ZoItemSlot key = use ? inventory.BagSlot(use->source) : ZoItemSlot(); IsVipKey(key.Id))
            inventory.SetBagSlot(use->source, key.Count-- >= 2 ? key : ZoItemSlot{});
    }
    OnVipChanged();
    OnVipActionResult(VipUseKey, payload[1]);
}

// The answer is read only for its operation and result, so places, item and count come from the
// request.
void VipStorageFamily::ApplyVipMove(const Pending& move) {
    if (move.operation == VipMove) items_[move.destination] = std::exchange(items_[move.source], {});
    ZoInventory& bag = link_.Session().Items().Inventory();
    if (move.operation == VipDeposit)
        Deposit(bag, move.source, items_[move.destination], move.itemId, move.count);
    if (move.operation == VipWithdraw)
        Withdraw(items_[move.source], bag, move.destination, move.itemId, move.count);
}

}  // namespace ZoMobile
