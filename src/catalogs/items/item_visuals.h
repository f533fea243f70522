#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace ZoMobile {

/// What an item looks like on a character: its model, where that is worn, and what glows on it. Items of one
/// base share a row; the last three digits of an item's id pick its extension. From "ZoItemVisualMap".
class ZoItemVisualDatabase {
public:
    struct Visual {
        std::uint32_t ItemId = 0;
        std::int32_t ResourceId = 0;
        std::uint8_t AttachPoint = 0;
        std::uint8_t Fire = 0, Ice = 0, Lightning = 0, Poison = 0, Rarity = 0;

        bool IsWeapon() const { return AttachPoint < 5; }
        /// The name of its model file: "1_6930_20_0". The third group is the part of a set.
        std::string ResourceStem() const { return StemOf(ResourceId); }
    };

    /// Nothing for item 0 and for items that show nothing.
    static std::optional<Visual> TryGet(std::uint32_t itemId);
    /// For armour the race is added to the second group: each race has its own model of a piece.
    static std::string StemOf(std::int32_t resourceId, int race = 0);

    /// The next look-up reads the table again; a new run of the client starts so.
    static void Reset();
};

}  // namespace ZoMobile
