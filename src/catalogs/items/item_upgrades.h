#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace ZoMobile {

/// How far an item was upgraded: +1 to +30, and 0 for not at all. The item table, the plus table "ZoItemPlus"
/// and the item's own name are asked in turn.
class ZoItemUpgradeCatalog {
public:
    static constexpr int HighestLevel = 30;

    static int PlusOf(std::uint32_t itemId);
    /// Nothing when only the name could tell.
    static std::optional<int> TryGetKnownPlusOf(std::uint32_t itemId);
    static int PlusFromName(std::string_view name);
    /// "Sword" becomes "Sword (+7)"; a level that the name already has is replaced.
    static std::string AddPlus(std::string name, std::uint32_t itemId);

    /// The next look-up reads the table again; a new run of the client starts so.
    static void Reset();
};

}  // namespace ZoMobile
