#pragma once

#include <array>
#include <cstdint>
#include <optional>

namespace ZoMobile {

/// What new characters wear, in the order of appearances.
class ZoNewCharSet {
public:
    using Outfit = std::array<std::uint32_t, 8>;
    /// None for classes that nobody can begin as.
    static std::optional<Outfit> EquipmentFor(std::uint16_t classId);
};

}  // namespace ZoMobile
