#pragma once

#include "catalogs/items/equipment_names.h"

namespace ZoMobile {

/// What an item is called; its id where it has no name.
inline std::string NameOrNumber(std::uint32_t itemId) {
    std::string name = EquipmentNameCatalog::NameOf(itemId);
    return name.empty() ? std::to_string(itemId) : name;
}

}  // namespace ZoMobile
