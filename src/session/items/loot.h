#pragma once

#include <set>
#include <string_view>
#include <vector>

#include "base/event.h"
#include "session/items/item_slot.h"
#include "session/owed_answers.h"
#include "session/session_link.h"

namespace ZoMobile {

struct LootSlot {
    std::uint32_t ItemId = 0;  ///< 0 for an empty place
    std::uint16_t Count = 0;
};

struct TargetDropEntry {
    std::uint32_t ItemId = 0;
    std::uint16_t Rate = 0;
};

struct LootPickupResult {
    std::uint8_t Code = 0;
    std::uint32_t BundleId = 0;
    int BagPosition = -1;  ///< -1 when it did not go into the bag
    std::uint32_t ItemId = 0;
    std::uint16_t Count = 0;        ///< what the bag position holds now
    std::uint16_t PickedCount = 0;  ///< what was added to it
    std::uint32_t Gold = 0, ActualGold = 0;
    std::uint16_t SlotIndex = 0;  ///< place in the bundle

    /// By the player, or for it by its party.
    bool Taken() const { return Code == 1 || Code == 5; }
    bool BroughtItem() const { return Taken() && ItemId != 0 && ItemId != GoldItemId; }
};

/// Boxes on the ground, what is taken from them, and what is left lying.
class LootFamily {
public:
    explicit LootFamily(SessionLink& link) : link_(link) {}

    bool RequestLootBundle(std::uint32_t bundleId);
    /// What is on its way already is not asked for again: the server would say that there is nothing.
    bool RequestLootItem(std::uint32_t bundleId, std::uint32_t itemId, std::uint16_t slotIndex);
    /// What a kind of monster can drop.
    bool RequestTargetDrops(std::uint16_t prototypeId);

    /// Looting skips these items; gold is never skipped.
    bool IsLootItemBlocked(std::uint32_t itemId) const { return blockedLootItems_.contains(itemId); }
    const std::set<std::uint32_t>& BlockedLootItems() const { return blockedLootItems_; }
    /// At most 300 items.
    bool SaveBlockedDrops(const std::vector<std::uint32_t>& itemIds);
    bool ResetBlockedDrops();
    /// Takes the character's list from the settings, where the drop search window keeps it.
    void RestoreBlockedLootItems(std::string_view characterName);
    void ForgetBlockedLootItems() { blockedLootItems_.clear(); }

    /// Told whenever the character enters the world.
    void SendLootSettings();
    /// The server forgets both with the connection.
    void ResendLootFilters();

    void HandleLootDrop(ByteSpan payload);
    void HandleLootOpen(ByteSpan payload);
    void HandleLootPickup(ByteSpan payload);
    void HandleTargetDropList(ByteSpan payload);
    void HandleBlockedDropsReset(ByteSpan payload);

    /// The entity that dropped it, the bundle and its kind.
    Event<std::uint16_t, std::uint32_t, std::uint8_t> OnLootBundleDropped;
    Event<std::uint32_t, const std::vector<LootSlot>&> OnLootBundleOpened;
    Event<const LootPickupResult&> OnLootPickupResult;
    Event<std::uint16_t, const std::vector<TargetDropEntry>&> OnTargetDropList;
    Event<> OnBlockedDropsChanged;
    Event<> OnChestBlockReset;

private:
    struct Place {
        std::uint32_t bundle;
        std::uint16_t slot;
        bool operator==(const Place&) const = default;
    };

    void ReadPickup(ByteSpan payload, LootPickupResult& result);

    SessionLink& link_;
    std::set<std::uint32_t> blockedLootItems_;
    OwedAnswers<Place> asked_;
};

}  // namespace ZoMobile
