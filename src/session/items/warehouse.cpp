/*
 * Keeps one local view that shows either the character's own warehouse or the clan's, and sends
 * the requests that move items and coins. Requests wait in pending_ with a mark for which of the
 * two they belong to, and HandleResult pairs each answer with its request before it changes
 * items_, the bag or the clan's coins. An opening replaces the whole view. The own coins and the
 * wallet come through HandleCoin64Sync instead, and personalCoins_ keeps the own balance while the
 * clan's is shown.
 */
#include "session/items/warehouse.h"

#include <algorithm>
#include <utility>

#include "base/log.h"
#include "session/entry/heartbeat.h"
#include "session/items/items.h"
#include "session/items/storage_items.h"
#include "session/merchants/services.h"
#include "session/nearby/states.h"
#include "session/session.h"

namespace ZoMobile {

constexpr std::uint8_t Coin64Warehouse = 0xF4;  // on the extension channel
// Caps one transfer with the own warehouse. Transfers with the clan's stop at UINT32_MAX, since
// their packet carries 32 bits.
constexpr std::uint64_t MostCoins = 90'000'000'000;

// The clan's warehouse counts without an NPC, because HandleOpened sets npcId_ to 0 for it.
bool WarehouseFamily::CanUseWarehouse() const {
    return open_ && (npcId_ != 0 || clan_) && link_.MayPlay(Allow::Suspended);
}
bool WarehouseFamily::WarehouseBusy() const { return pending_.Busy(StorageGuard); }

// With 5,000,000,000 in wallet_ that value is returned; with 300 the inventory's gold is, even if
// it differs.
std::uint64_t WarehouseFamily::WalletCoins() const {
    // Loot, trades and repairs tell the inventory's gold alone.
    return wallet_ > UINT32_MAX ? wallet_ : link_.Session().Items().Inventory().Gold();
}

// ---- Requests

bool WarehouseFamily::RequestWarehouseOpen() {
    const std::uint16_t npc = link_.Session().States().LastClickedNpcId();
    if (!link_.MayPlay(Allow::Suspended) || npc == 0) return false;
    npcId_ = npc;
    // The clan's items must not pass for the own ones until those have come.
    if (clan_) CloseWarehouse();
    return link_.Send(WizWarehouse, WarehouseOpen);
}

bool WarehouseFamily::RequestClanWarehouse() {
    return link_.MayPlay(Allow::Suspended) && link_.Send(WizClanwarehouse, WarehouseOpen, std::uint16_t{0});
}

bool WarehouseFamily::RequestWarehouseTransfer(bool deposit, std::uint8_t page, std::uint8_t slot,
                                               std::uint8_t bagPosition, std::uint32_t count) {
    const ZoInventory& inventory = link_.Session().Items().Inventory();
    // A move inside the bag that still waits could change the slots this request is checked
    // against.
    if (!MayAsk() || inventory.MovePending()) return false;
    // These limits keep the index inside items_: page 2, slot 5 is index 53, and the last one,
    // page 7, slot 23, is 191.
    if (page >= PageCount || slot >= WarehousePageSize || bagPosition >= ZoInventory::HaveMax) return false;
    const ZoItemSlot &carried = inventory.BagSlot(bagPosition),
                     &stored = items_[page * WarehousePageSize + slot];
    const ZoItemSlot& item = deposit ? carried : stored;
    if (!MayMoveStack(item, deposit ? stored : carried, count)) return false;
    const Operation operation = deposit ? WarehouseInput : WarehouseOutput;
    const std::uint8_t source = deposit ? bagPosition : slot, destination = deposit ? slot : bagPosition;
    // The 0 for coins marks the entry as one about an item.
    pending_.Add({operation, clan_, 0, page, source, destination, item.Id, count});
    return link_.Send(WarehouseOpcode(), operation, npcId_, item.Id, page, source, destination, count);
}

bool WarehouseFamily::RequestWarehouseSlotMove(std::uint8_t page, std::uint8_t source,
                                               std::uint8_t destination) {
    if (!MayAsk() || page >= PageCount || source >= WarehousePageSize || destination >= WarehousePageSize)
        return false;
    const ZoItemSlot& item = items_[page * WarehousePageSize + source];
    if (item.IsEmpty() || !items_[page * WarehousePageSize + destination].IsEmpty()) return false;
    // The count stays 0, as ApplyWarehouseMove shifts the whole slot and does not read it.
    pending_.Add({WarehouseMove, clan_, 0, page, source, destination, item.Id});
    return link_.Send(WarehouseOpcode(), WarehouseMove, npcId_, item.Id, page, source, destination);
}

bool WarehouseFamily::RequestWarehouseCoinTransfer(bool deposit, std::uint64_t amount) {
    // An amount of 0 must not pass, as Pending::IsCoins would then take the request for one about
    // an item.
    if (!MayAsk() || amount == 0 || amount > (clan_ ? UINT32_MAX : MostCoins) ||
        amount > (deposit ? WalletCoins() : coins_))
        return false;
    const Operation operation = deposit ? WarehouseInput : WarehouseOutput;
    pending_.Add({operation, clan_, amount});
    // Own coins travel as 64 bits on the extension channel. The clan's go out as an item with the
    // id GoldItemId and no places, and the cast loses nothing because the amount was limited
    // above.
    if (!clan_) return link_.Send(Varlock, Coin64Warehouse, operation, npcId_, amount);
    constexpr std::uint8_t NoPlace = 0;
    return link_.Send(WizClanwarehouse, operation, std::uint16_t{0}, GoldItemId, NoPlace, NoPlace, NoPlace,
                      std::uint32_t(amount));
}

bool WarehouseFamily::Brings(int bagPosition) const {
    // A coin withdrawal has destination 0 by default, so without the IsCoins test it would seem to
    // bring an item to bag position 0.
    return pending_.StillDue(link_.Session().Heartbeat().AnsweredBefore(), [&](const Pending& request) {
        return request.operation == WarehouseOutput && !request.IsCoins() &&
               request.destination == bagPosition;
    });
}

void WarehouseFamily::CloseWarehouse() {
    // The balance shown was the clan's, so the own one is put back before clan_ is cleared.
    if (clan_) coins_ = personalCoins_;
    open_ = clan_ = false;
    // A late coin answer would otherwise change coins_ after it has gone back to the own balance.
    // Item requests stay, and items_ is left in place for them.
    pending_.Forget(&Pending::IsCoins);
    OnWarehouseClosed();
}

void WarehouseFamily::Reset() {
    npcId_ = 0;
    coins_ = personalCoins_ = wallet_ = 0;
    items_ = {};
    pending_.Clear();
    // Comes last, so that listeners of OnWarehouseClosed see the emptied state.
    CloseWarehouse();
}

// ---- Answers

void WarehouseFamily::HandleWarehouseCore(ByteSpan payload, bool clan) {
    constexpr std::uint8_t LastResult = 5;
    if (payload.empty()) return;
    const std::uint8_t kind = payload[0];
    // An innkeeper's request is taken only from the own warehouse's packets and needs no second
    // byte.
    if (kind == WarehouseRequest && !clan) {
        if (OnInnMenu.HasListeners()) return OnInnMenu(link_.Session().States().LastClickedNpcId());
        link_.Session().Services().OpenWarehouseFromMenu();
    } else if (payload.size() >= 2 && kind == WarehouseOpen) {
        HandleOpened(payload, clan);
    } else if (payload.size() >= 2 && kind >= WarehouseInput && kind <= LastResult) {
        HandleResult(kind, payload[1] == 1, clan);
    }
}

void WarehouseFamily::HandleOpened(ByteSpan payload, bool clan) {
    // A refused clan opening has its own event only while no warehouse is open; otherwise it is
    // reported like any other failed action.
    if (payload[1] != 1)
        return clan && !open_ ? OnClanWarehouseFailed() : OnWarehouseActionResult(WarehouseOpen, false);
    // Parsing goes into a separate array, so an unreadable answer leaves the shown items as they
    // are.
    std::array<ZoItemSlot, WarehouseSize> items{};
    if (!TryParseWarehouseItems(payload, 6, items)) {
        Log::Warn("ZOMOBILE_WAREHOUSE: depo kaydi cozumlenemedi, bytes={}", payload.size());
        return OnWarehouseActionResult(WarehouseOpen, false);
    }
    items_ = items;
    coins_ = ReadAt<std::uint32_t>(payload, 2);
    if (clan) npcId_ = 0;
    // Opening the clan's warehouse drops every waiting request, while opening the own one drops
    // only the clan's. Without this an old answer could be applied to items of the other
    // warehouse.
    pending_.Forget([&](const Pending& request) { return clan || request.clan; });
    clan_ = clan;
    open_ = true;
    OnWarehouseOpened();
    OnWarehouseChanged();
}

// Coins of the clan are counted here, and a withdrawal stops at zero: taking 150 from a known 100
// leaves 0, where plain unsigned subtraction would wrap around.
void WarehouseFamily::HandleResult(std::uint8_t operation, bool success, bool clan) {
    const auto request = pending_.Take(
        link_.Session().Heartbeat().AnsweredBefore(),
        [&](const Pending& waiting) { return waiting.operation == operation && waiting.clan == clan; });
    // A result for the warehouse that is not shown matters only if a request waits for it, such as
    // a clan withdrawal after the closing.
    if (clan != clan_ && !request) return;
    if (request && !request->IsCoins()) {
        if (success) ApplyWarehouseMove(*request);
        OnWarehouseChanged();
    } else if (request && success && clan) {
        // The own warehouse's coins come with the wallet's.
        coins_ =
            operation == WarehouseInput ? coins_ + request->coins : coins_ - std::min(request->coins, coins_);
        OnWarehouseChanged();
    }
    OnWarehouseActionResult(operation, success);
}

void WarehouseFamily::ApplyWarehouseMove(const Pending& move) {
    ZoItemSlot* page = &items_[move.page * WarehousePageSize];
    if (move.operation == WarehouseMove) {
        // The slot may hold something else by now, and then nothing is moved.
        if (page[move.source].Id == move.itemId)
            page[move.destination] = std::exchange(page[move.source], {});
        return;
    }
    ZoInventory& bag = link_.Session().Items().Inventory();
    if (move.operation == WarehouseInput)
        Deposit(bag, move.source, page[move.destination], move.itemId, move.count);
    else
        Withdraw(page[move.source], bag, move.destination, move.itemId, move.count);
}

void WarehouseFamily::HandleCoin64Sync(ByteSpan payload) {
    wallet_ = ReadAt<std::uint64_t>(payload, 1);
    personalCoins_ = ReadAt<std::uint64_t>(payload, 9);
    // While the clan's warehouse is shown only personalCoins_ changes; CloseWarehouse brings it
    // into view later.
    if (!clan_) coins_ = personalCoins_;
    // The inventory's gold has 32 bits, so a wallet of 5,000,000,000 is stored there as
    // 4,294,967,295.
    link_.Session().Items().Inventory().SetGold(std::uint32_t(std::min<std::uint64_t>(wallet_, UINT32_MAX)));
    OnWarehouseChanged();
}

}  // namespace ZoMobile
