#pragma once

#include <array>
#include <optional>

#include "base/event.h"
#include "session/items/item_slot.h"
#include "session/owed_answers.h"
#include "session/session_link.h"

namespace ZoMobile {

/// What innkeepers keep for the character or for its clan, and coins beyond 32 bits.
class WarehouseFamily {
public:
    explicit WarehouseFamily(SessionLink& link) : link_(link) {}

    static constexpr int WarehousePageSize = 24, PageCount = 8, WarehouseSize = WarehousePageSize * PageCount;
    enum Operation : std::uint8_t {
        WarehouseOpen = 1,
        WarehouseInput = 2,
        WarehouseOutput = 3,
        WarehouseMove = 4,
        WarehouseRequest = 16
    };

    const std::array<ZoItemSlot, WarehouseSize>& WarehouseItems() const { return items_; }
    bool WarehouseIsOpen() const { return open_; }
    bool WarehouseIsClan() const { return clan_; }
    /// Of the warehouse that is shown.
    std::uint64_t WarehouseCoins() const { return coins_; }
    /// What the character carries, beyond the 32 bits of the inventory's gold too.
    std::uint64_t WalletCoins() const;
    void SetWalletCoins(std::uint64_t coins) { wallet_ = coins; }
    bool CanUseWarehouse() const;
    bool WarehouseBusy() const;

    /// At the NPC that was last spoken to.
    bool RequestWarehouseOpen();
    bool RequestClanWarehouse();
    bool RequestWarehouseTransfer(bool deposit, std::uint8_t page, std::uint8_t slot,
                                  std::uint8_t bagPosition, std::uint32_t count);
    bool RequestWarehouseSlotMove(std::uint8_t page, std::uint8_t source, std::uint8_t destination);
    bool RequestWarehouseCoinTransfer(bool deposit, std::uint64_t amount);
    /// An item was asked for that goes to that position of the bag.
    bool Brings(int bagPosition) const;
    /// The server hears nothing of it. An item that is on its way still arrives.
    void CloseWarehouse();
    void Reset();

    void HandleWarehousePacket(ByteSpan payload) { HandleWarehouseCore(payload, false); }
    void HandleClanWarehousePacket(ByteSpan payload) { HandleWarehouseCore(payload, true); }
    void HandleCoin64Sync(ByteSpan payload);

    /// An innkeeper was spoken to. Where nobody listens the warehouse is opened at once.
    Event<std::uint16_t> OnInnMenu;
    Event<> OnWarehouseOpened, OnWarehouseClosed, OnWarehouseChanged, OnClanWarehouseFailed;
    /// The operation, and whether it was done.
    Event<std::uint8_t, bool> OnWarehouseActionResult;

private:
    /// Items and coins are answered alike.
    struct Pending {
        std::uint8_t operation;
        bool clan;
        std::uint64_t coins = 0;  ///< 0 when it is about an item
        std::uint8_t page = 0, source = 0, destination = 0;
        std::uint32_t itemId = 0, count = 0;

        bool IsCoins() const { return coins != 0; }
    };

    bool MayAsk() const { return CanUseWarehouse() && !WarehouseBusy(); }
    std::uint8_t WarehouseOpcode() const { return clan_ ? WizClanwarehouse : WizWarehouse; }
    void HandleWarehouseCore(ByteSpan payload, bool clan);
    void HandleOpened(ByteSpan payload, bool clan);
    void HandleResult(std::uint8_t operation, bool success, bool clan);
    void ApplyWarehouseMove(const Pending& move);

    SessionLink& link_;
    std::array<ZoItemSlot, WarehouseSize> items_{};
    bool open_ = false, clan_ = false;
    std::uint16_t npcId_ = 0;
    std::uint64_t coins_ = 0, personalCoins_ = 0, wallet_ = 0;
    OwedAnswers<Pending> pending_;
};

}  // namespace ZoMobile
