#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "session/item_slot.h"

namespace ZoMobile {

/// What new characters are shown in while they are made.
class ZoNewCharSet {
public:
    /// None for classes that nobody can begin as.
    static std::optional<AppearanceItems> EquipmentFor(std::uint16_t classId);
};

}  // namespace ZoMobile
