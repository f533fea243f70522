#pragma once

#include <array>
#include <cstdint>

namespace ZoMobile {

/// The item that stands for coins wherever a list of items carries them.
inline constexpr std::uint32_t GoldItemId = 900000000;

/// One place of an inventory, a storage or a trade, as the server describes it.
struct ZoItemSlot {
    std::uint32_t Id = 0;  ///< 0 when the place is empty
    std::int16_t Duration = 0;
    std::uint16_t Count = 0;
    std::uint8_t Flag = 0;  ///< sealed and the like
    std::uint16_t RentalMinutes = 0;
    std::uint32_t Expiration = 0;

    bool IsEmpty() const { return Id == 0; }
    friend bool operator==(const ZoItemSlot&, const ZoItemSlot&) = default;
};

/// What others see a character wear: item ids of the helmet, upper armour, shoulder, lower armour, gloves,
/// boots, right hand and left hand.
using AppearanceItems = std::array<std::uint32_t, 8>;
/// The equipment slots that these stand in, in the same order.
inline constexpr std::array<std::uint8_t, 8> AppearanceSlots = {1, 4, 5, 10, 12, 13, 6, 8};

}  // namespace ZoMobile
