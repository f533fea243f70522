/*
 * Gives the starting equipment of a new character, chosen by the last two digits of the class id.
 */
#include "catalogs/new_character_set.h"

namespace ZoMobile {

std::optional<ZoNewCharSet::Outfit> ZoNewCharSet::EquipmentFor(std::uint16_t classId) {
    static constexpr std::array<Outfit, 4> Sets = {
        {{216003011, 216001011, 0, 216002011, 216004011, 216005011, 149111071, 0},
         {256003071, 256001071, 0, 256002071, 256004071, 256005071, 111311041, 1111110049},
         {261003539, 261001539, 0, 261002539, 261004539, 261005539, 189101309, 0},
         {281003019, 281001019, 0, 281002019, 281004019, 281005019, 120510289, 179101299}}};
    // Class 203 gives 3 and so the third set; 205 gives 5 and no outfit. A job of 0 must be
    // refused before 1 is subtracted for the index.
    const std::size_t job = classId % 100;
    return job >= 1 && job <= Sets.size() ? std::optional(Sets[job - 1]) : std::nullopt;
}

}  // namespace ZoMobile
