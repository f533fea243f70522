#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace ZoMobile {

/// What items are called, from "EquipmentNames"; what stands there goes before the item table.
class EquipmentNameCatalog {
public:
    /// With its upgrade level; "-" for item 0.
    static std::string NameOf(std::uint32_t itemId);
    static std::string RawNameOf(std::uint32_t itemId);
    /// The first items whose names contain the text, without case.
    static std::vector<std::pair<std::uint32_t, std::string>> Search(std::string_view text, int limit);
    /// All known variants of an item, by id.
    static std::vector<std::uint32_t> Variants(std::uint32_t itemId);

    /// The next look-up reads the table again; a new run of the client starts so.
    static void Reset();
};

}  // namespace ZoMobile
