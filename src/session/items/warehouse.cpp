#include "session/items/warehouse.h"

#include <algorithm>
#include <utility>

#include "base/clock.h"
#include "base/log.h"
#include "session/items/items.h"
#include "session/items/storage_items.h"
#include "session/merchants/services.h"
#include "session/nearby/states.h"
#include "session/session.h"

namespace ZoMobile {

constexpr std::uint8_t Coin64Warehouse = 0xF4;  // on the extension channel
constexpr std::uint64_t MostCoins = 90'000'000'000;

bool WarehouseFamily::CanUseWarehouse() const {
    return open_ && (npcId_ != 0 || clan_) && link_.MayPlay(Allow::Suspended);
}
bool WarehouseFamily::WarehouseBusy() const {
    return pending_ && Clock::RealSeconds() - pending_->sentAt < StorageGuard;
}
bool WarehouseFamily::CoinTransferBusy() const {
    return pendingCoins_ && Clock::RealSeconds() - pendingCoins_->sentAt < StorageGuard;
}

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

void WarehouseFamily::Await(std::uint8_t operation, std::uint8_t page, std::uint8_t source,
                            std::uint8_t destination, std::uint32_t itemId, std::uint32_t count) {
    pending_ = PendingItem{operation, page, source, destination, itemId, count, clan_, Clock::RealSeconds()};
    // Items and coins are answered alike, so only one of them may wait.
    pendingCoins_.reset();
}

bool WarehouseFamily::RequestWarehouseTransfer(bool deposit, std::uint8_t page, std::uint8_t slot,
                                               std::uint8_t bagPosition, std::uint32_t count) {
    const ZoInventory& inventory = link_.Session().Items().Inventory();
    if (!MayAsk() || inventory.MovePending()) return false;
    if (page >= PageCount || slot >= WarehousePageSize || bagPosition >= ZoInventory::HaveMax) return false;
    const ZoItemSlot &carried = inventory.BagSlot(bagPosition),
                     &stored = items_[page * WarehousePageSize + slot];
    const ZoItemSlot& item = deposit ? carried : stored;
    if (!MayMoveStack(item, deposit ? stored : carried, count)) return false;
    const Operation operation = deposit ? WarehouseInput : WarehouseOutput;
    const std::uint8_t source = deposit ? bagPosition : slot, destination = deposit ? slot : bagPosition;
    Await(operation, page, source, destination, item.Id, count);
    return link_.Send(WarehouseOpcode(), operation, npcId_, item.Id, page, source, destination, count);
}

bool WarehouseFamily::RequestWarehouseSlotMove(std::uint8_t page, std::uint8_t source,
                                               std::uint8_t destination) {
    if (!MayAsk() || page >= PageCount || source >= WarehousePageSize || destination >= WarehousePageSize)
        return false;
    const ZoItemSlot& item = items_[page * WarehousePageSize + source];
    if (item.IsEmpty() || !items_[page * WarehousePageSize + destination].IsEmpty()) return false;
    Await(WarehouseMove, page, source, destination, item.Id, 0);
    return link_.Send(WarehouseOpcode(), WarehouseMove, npcId_, item.Id, page, source, destination);
}

bool WarehouseFamily::RequestWarehouseCoinTransfer(bool deposit, std::uint64_t amount) {
    if (!MayAsk() || amount == 0 || amount > (clan_ ? UINT32_MAX : MostCoins) ||
        amount > (deposit ? WalletCoins() : coins_))
        return false;
    const Operation operation = deposit ? WarehouseInput : WarehouseOutput;
    pendingCoins_ = PendingCoins{operation, amount, Clock::RealSeconds()};
    pending_.reset();
    if (!clan_) return link_.Send(Varlock, Coin64Warehouse, operation, npcId_, amount);
    constexpr std::uint8_t NoPlace = 0;
    return link_.Send(WizClanwarehouse, operation, std::uint16_t{0}, GoldItemId, NoPlace, NoPlace, NoPlace,
                      std::uint32_t(amount));
}

void WarehouseFamily::CloseWarehouse() {
    if (clan_) coins_ = personalCoins_;
    open_ = clan_ = false;
    pendingCoins_.reset();
    OnWarehouseClosed();
}

void WarehouseFamily::Reset() {
    npcId_ = 0;
    coins_ = personalCoins_ = wallet_ = 0;
    items_ = {};
    pending_.reset();
    CloseWarehouse();
}

// ---- Answers

void WarehouseFamily::HandleWarehouseCore(ByteSpan payload, bool clan) {
    constexpr std::uint8_t LastResult = 5;
    if (payload.empty()) return;
    const std::uint8_t kind = payload[0];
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
    if (payload[1] != 1)
        return clan && !open_ ? OnClanWarehouseFailed() : OnWarehouseActionResult(WarehouseOpen, false);
    std::array<ZoItemSlot, WarehouseSize> items{};
    if (!TryParseWarehouseItems(payload, 6, items)) {
        Log::Warn("ZOMOBILE_WAREHOUSE: depo kaydi cozumlenemedi, bytes={}", payload.size());
        return OnWarehouseActionResult(WarehouseOpen, false);
    }
    items_ = items;
    coins_ = ReadAt<std::uint32_t>(payload, 2);
    if (clan) {
        npcId_ = 0;
        pendingCoins_.reset();
    }
    if (clan || (pending_ && pending_->clan)) pending_.reset();
    clan_ = clan;
    open_ = true;
    OnWarehouseOpened();
    OnWarehouseChanged();
}

void WarehouseFamily::HandleResult(std::uint8_t operation, bool success, bool clan) {
    const bool awaited = pending_ && pending_->operation == operation && pending_->clan == clan;
    if (clan != clan_ && !awaited) return;
    if (awaited) {
        const PendingItem move = *std::exchange(pending_, std::nullopt);
        if (success) ApplyWarehouseMove(move);
        OnWarehouseChanged();
    } else if (pendingCoins_ && pendingCoins_->operation == operation) {
        const std::uint64_t amount = std::exchange(pendingCoins_, std::nullopt)->amount;
        // The own warehouse's coins come with the wallet's.
        if (success && clan) {
            coins_ = operation == WarehouseInput ? coins_ + amount : coins_ - std::min(amount, coins_);
            OnWarehouseChanged();
        }
    }
    OnWarehouseActionResult(operation, success);
}

void WarehouseFamily::ApplyWarehouseMove(const PendingItem& move) {
    ZoItemSlot* page = &items_[move.page * WarehousePageSize];
    if (move.operation == WarehouseMove) {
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
    if (!clan_) coins_ = personalCoins_;
    link_.Session().Items().Inventory().SetGold(std::uint32_t(std::min<std::uint64_t>(wallet_, UINT32_MAX)));
    OnWarehouseChanged();
}

}  // namespace ZoMobile
