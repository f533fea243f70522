#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "base/bytes.h"

namespace ZoMobile {

/// What each sell group of the NPC shops offers, from "UI/ZO/merchant_catalog".
class ZoMerchantCatalog {
public:
    static constexpr int RowSlots = 24, LastLine = 11;
    struct Product {
        std::uint32_t ItemId = 0;
        std::uint32_t ListedPrice = 0;  ///< counts only where the price table has none
        std::uint16_t Duration = 0;
        std::uint8_t Index = 0, Line = 0;  ///< its slot and row, by which the server knows it
    };
    using Groups = std::unordered_map<std::int32_t, std::vector<Product>>;

    /// In the order of the file; empty for an unknown group.
    static const std::vector<Product>& ForGroup(std::int32_t group);
    /// Throws DataError.
    static Groups Read(ByteSpan file);
    /// In place of the file; for tests.
    static void Use(Groups groups);
};

}  // namespace ZoMobile
