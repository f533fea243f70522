#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace ZoMobile {

/// What traders ask and pay for items, from "UI/ZO/item_price".
class ZoItemPriceCatalog {
public:
    /// Nothing for what cannot be bought.
    static std::optional<std::uint32_t> TryBuyPrice(std::uint32_t itemId);
    /// Premium players get more.
    static std::optional<std::uint32_t> TrySellPrice(std::uint32_t itemId, bool premium);
    /// "1,234,567".
    static std::string Format(std::uint64_t value);

    /// The next look-up reads the table again; a new run of the client starts so.
    static void Reset();
};

}  // namespace ZoMobile
