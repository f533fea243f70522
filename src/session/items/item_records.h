#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "base/bytes.h"
#include "session/items/item_slot.h"

namespace ZoMobile::PlayerPacketParser {

/// Reads one item record for each slot; the place behind them, or nothing when they do not fit the data.
std::optional<std::size_t> TryParseItems(ByteSpan data, std::size_t offset, std::span<ZoItemSlot> slots);

struct InventoryBlock {
    std::vector<ZoItemSlot> Slots;  ///< none when the block could not be read
    std::string Note;               ///< how it was read, or its bytes
};
/// Reads the whole inventory, which should start there. When it does not, it is searched nearby, and what
/// is found must agree with the equipment that is already known.
InventoryBlock ParseInventoryBlock(ByteSpan data, std::size_t start,
                                   const std::optional<AppearanceItems>& known);

}  // namespace ZoMobile::PlayerPacketParser
