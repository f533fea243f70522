#pragma once

#include <span>

#include "base/bytes.h"
#include "session/items/item_slot.h"

namespace ZoMobile {

class ZoInventory;

/// Seconds for which an unanswered request of a storage holds the next one back.
inline constexpr double StorageGuard = 8;

/// Reads one record of a storage for each slot. Slots may be overwritten although it fails.
bool TryParseWarehouseItems(ByteSpan data, std::size_t offset, std::span<ZoItemSlot> slots);

/// There are so many in the source, and no other item lies in the destination.
bool MayMoveStack(const ZoItemSlot& source, const ZoItemSlot& destination, std::uint32_t count);
/// What the server has confirmed; false when the source no longer holds so many of that item.
bool MoveStack(ZoItemSlot& source, ZoItemSlot& destination, std::uint32_t itemId, std::uint32_t count);
/// The same from the bag into a storage, or out of it.
void Deposit(ZoInventory& bag, int position, ZoItemSlot& stored, std::uint32_t itemId, std::uint32_t count);
void Withdraw(ZoItemSlot& stored, ZoInventory& bag, int position, std::uint32_t itemId, std::uint32_t count);

}  // namespace ZoMobile
