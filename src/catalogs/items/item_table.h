#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <unordered_map>

#include "base/bytes.h"

namespace ZoMobile {

/// What an item's base says; its variants share it.
struct ItemBasic {
    std::uint32_t Id = 0;

    std::uint8_t ExtTable = 0;  ///< of the extensions that hold the variants
    std::uint8_t Kind = 0;      ///< of weapon, armour, accessory, consumable …
    std::uint8_t Slot = 0;      ///< kind of place where it is worn
    std::uint8_t Race = 0;      ///< 100 and above: the family of a set
    std::uint8_t RequiredClass = 0;
    std::uint8_t Countable = 0;  ///< 0 does not stack; 1 and 3 hide level and durability
    std::uint8_t Grade = 0;      ///< 1 to 3 are its item type
    std::uint8_t RequiredLevel = 0, HighestLevel = 0;
    std::array<std::uint8_t, 5> RequiredStats{};  ///< strength, health, dexterity, intelligence, magic power
    std::uint8_t RequiredRank = 0, RequiredTitle = 0;

    std::int16_t AttackPower = 0, AttackDelay = 0;
    std::int16_t Range = 0, Weight = 0;  ///< in tenths
    std::int16_t MaxDurability = 0, Defense = 0;

    std::string Name;  ///< may hold "<selfname>"
    std::string Description;
};

/// What one variant adds.
struct ItemExtension {
    std::uint8_t Table = 0;
    std::uint16_t Id = 0;        ///< from 1000 on the row belongs to one base item
    std::uint8_t Attribute = 0;  ///< its item type
    /// 0 attack power, 1 attack delay in percent, 2 attack power in percent, 3 dodging, 4 durability, 6
    /// defence, 7 to 13 defence against dagger, sword, club, axe, spear, arrow, jamadar
    std::array<std::int16_t, 14> Combat{};
    /// 0 to 3 flame, glacier, lightning, poison; 4 HP recovery, 5 MP damage, 6 MP recovery, 7 repelling
    std::array<std::uint8_t, 9> Element{};
    /// 0 to 4 the five stats, 5 HP, 6 MP, 7 to 12 resistance to flame, glacier, lightning, magic, poison,
    /// curse
    std::array<std::int16_t, 13> Bonus{};
    /// More than the base asks for: 0 level, 1 rank, 2 title, 3 to 7 the five stats
    std::array<std::int16_t, 8> Need{};
    std::string Header;  ///< the variant's own name
    std::string Description;
    std::uint32_t Base = 0;
};

struct ItemSetBonus {
    std::uint32_t Id = 0;
    std::array<std::int16_t, 23> Values{};
    std::string Name;
};

/// The item table in memory.
struct ItemTable {
    std::unordered_map<std::uint32_t, ItemBasic> basics;
    std::unordered_map<std::uint64_t, ItemExtension> extensions;
    std::unordered_map<std::uint32_t, ItemSetBonus> sets;

    /// Rows of a table hold for every base that names it (base 0), or for one base alone.
    static std::uint64_t ExtensionKey(std::uint32_t base, int table, int row) {
        return std::uint64_t{base} << 32 | std::uint64_t(table) << 16 | std::uint64_t(row);
    }
};

/// Throws when anything in the file is wrong.
ItemTable ReadItemTable(ByteSpan file);

}  // namespace ZoMobile
