#pragma once

#include <optional>

#include "base/event.h"
#include "session/items/inventory.h"
#include "session/owed_answers.h"
#include "session/session_link.h"

namespace ZoMobile {

/// The inventory and every change of it. Nothing changes before the server says so.
class ItemsFamily {
public:
    explicit ItemsFamily(SessionLink& link) : link_(link) {}

    ZoInventory& Inventory() { return inventory_; }
    const ZoInventory& Inventory() const { return inventory_; }

    /// An empty position of the bag that nothing is on its way to from a storage; -1 for none.
    int FreeBagPosition() const;
    /// Directions are those of ZoInventory, positions count within their part of the inventory.
    bool RequestItemMove(std::uint8_t direction, std::uint8_t source, std::uint8_t destination);
    /// Destroys an item: type 1 is worn, 0 in the bag.
    bool RequestItemRemove(std::uint8_t type, std::uint8_t position, std::uint32_t itemId);
    /// An unanswered request holds others back for 8 seconds.
    bool RemovePending() const;
    void ForgetRemoval() { removals_.Clear(); }

    void HandleItemMove(ByteSpan payload);
    void HandleItemRemove(ByteSpan payload);
    void HandleItemCounts(ByteSpan payload);
    void HandleGold(ByteSpan payload);
    void HandleWeight(ByteSpan payload);

    Event<bool> OnItemRemoveResult;
    /// Kind (1 more, 2 less), by how much, and the gold now.
    Event<std::uint8_t, std::uint32_t, std::uint32_t> OnGoldChanged;
    /// An item, and how many of it were used up.
    Event<std::uint32_t, std::uint32_t> OnItemStackConsumed;

private:
    struct Removal {
        int index;
        std::uint32_t itemId;
    };

    /// The server takes one change of the inventory at a time, trade with NPCs included.
    bool MayChange() const;
    bool MayWear(std::uint32_t itemId, int slot) const;
    bool HandsAllow(std::uint8_t direction, ZoInventory::Move move) const;
    void ApplyItemMoveStats(ByteSpan payload);

    SessionLink& link_;
    ZoInventory inventory_;
    OwedAnswers<Removal> removals_;
};

}  // namespace ZoMobile
