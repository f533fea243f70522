/*
 * Turns a class id into a display name: the last two digits choose a row of a fixed table and the
 * hundreds choose its column. Ids without a row still get a text, made from the number.
 */
#include "catalogs/character_class.h"

#include <array>

namespace ZoMobile {

std::string CharacterClassInfo::Name(std::uint16_t classId) {
    struct Names {
        const char *dorvak, *aurenth;
    };
    // The position is the key: job n stands in row n - 1, so rows must not be reordered or left
    // out.
    static constexpr std::array<Names, 15> Jobs = {{{"Warrior", "Warrior"},
                                                    {"Rogue", "Rogue"},
                                                    {"Mage", "Mage"},
                                                    {"Priest", "Priest"},
                                                    {"Berserker", "Blade"},
                                                    {"Guardian", "Protector"},
                                                    {"Hunter", "Ranger"},
                                                    {"Penetrator", "Assassin"},
                                                    {"Sorcerer", "Mage"},
                                                    {"Necromancer", "Enchanter"},
                                                    {"Shaman", "Cleric"},
                                                    {"Dark Priest", "Druid"},
                                                    {"Ysgar", "Ysgar"},
                                                    {"Ysgar Master", "Ysgar Master"},
                                                    {"Ysgar Specialist", "Ysgar Specialist"}}};
    const std::size_t job = classId % 100;
    // Job 0 would wrap the unsigned index below, so 100 and 216 both end here, as "Class 100" and
    // "Class 216".
    if (job == 0 || job > Jobs.size()) return "Class " + std::to_string(classId);
    // 106 gives "Guardian" and 206 "Protector"; hundreds other than 1 take the second column.
    return classId / 100 == 1 ? Jobs[job - 1].dorvak : Jobs[job - 1].aurenth;
}

}  // namespace ZoMobile
