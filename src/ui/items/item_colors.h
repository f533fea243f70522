#pragma once

#include <cstdint>

#include "base/vectors.h"
#include "catalogs/items/item_tooltip_catalog.h"

namespace ZoMobile {

/// The flag of an item that its owner has locked with the password.
inline constexpr std::uint8_t LockedItemFlag = 4;

/// The colour that tells how rare an item is.
inline Color ColorOfItemType(int itemType) {
    const std::uint32_t packed = ZoItemTooltipCatalog::ItemTypeColor(itemType);
    return Color(packed & 0xFF, packed >> 8 & 0xFF, packed >> 16 & 0xFF, packed >> 24) / 255.0f;
}
inline Color ColorOfItem(std::uint32_t itemId) {
    return ColorOfItemType(ZoItemTooltipCatalog::ItemTypeOf(itemId));
}

}  // namespace ZoMobile
