#pragma once

#include <cstdint>
#include <optional>

namespace ZoMobile {

/// What a new character starts with, by race and class.
class ZoNewChrValue {
public:
    struct Entry {
        std::uint8_t Str = 0, Sta = 0, Dex = 0, Int = 0, Map = 0;
        std::uint8_t Bonus = 0;  ///< points that the player shares out
    };
    /// The table is read when it is first asked, and again as long as it was not there.
    static std::optional<Entry> TryGet(std::uint8_t race, std::uint16_t classId);
    /// Forgets the table; a new run of the client starts so.
    static void Reset();
};

}  // namespace ZoMobile
