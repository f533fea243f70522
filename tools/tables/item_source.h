#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "base/record.h"
#include "catalogs/items/item_table.h"

namespace ZoMobile::Tools {

/// An item as assets/ZoItemTooltipData.items.json tells it. "like" names an item of the list "shared", whose
/// values hold where it says nothing itself.
struct ItemSource {
    std::uint32_t id = 0;
    std::string name, text;
    int kind = 0, slot = 0;
    int forClass = 0, level = 0;
    std::array<std::uint8_t, 5> stats{};  ///< that the wearer needs
    int stacks = 0;
    int set = 0;  ///< its family, from 100 on
    // For an item that is something of its own: its item type (4 is unique), and what ItemExtension tells.
    int type = 0;
    std::vector<int> bonus, element;
    std::vector<int> worn;  ///< what a costume gives, as ItemSetBonus tells it
    int attack = 0, delay = 0, defense = 0, durability = 1;
    float range = 0, weight = 0.1f;  ///< metres; in the game's own unit
    std::string upgrades;            ///< name of its table of variants, if it has any
    std::uint32_t price = 0;
    std::string model;   ///< "1_2201_00_0"; of armour the second group is that without the race
    std::string weapon;  ///< as ZoWeaponTypes names it
    std::string icon;    ///< a brush of item_icons.cpp
    std::vector<std::string> colors;

    bool IsWeapon() const { return !weapon.empty(); }

    template <class Visitor>
    void Fields(Visitor& field) {
        field("id", id);
        field("name", name);
        field("text", text);
        field("kind", kind);
        field("slot", slot);
        field("class", forClass);
        field("level", level);
        field("stats", stats);
        field("stacks", stacks);
        field("set", set);
        field("type", type);
        field("bonus", bonus);
        field("element", element);
        field("worn", worn);
        field("attack", attack);
        field("delay", delay);
        field("defense", defense);
        field("durability", durability);
        field("range", range);
        field("weight", weight);
        field("upgrades", upgrades);
        field("price", price);
        field("model", model);
        field("weapon", weapon);
        field("icon", icon);
        field("colors", colors);
    }
};

/// Ten steps of upgrades, +1 to +10, in each of some blocks of ten rows.
struct UpgradeSource {
    int table = 0;
    std::vector<int> blocks;
    int attack = 0, defense = 0, durability = 0;  ///< more with each step

    template <class Visitor>
    void Fields(Visitor& field) {
        field("table", table);
        field("blocks", blocks);
        field("attack", attack);
        field("defense", defense);
        field("durability", durability);
    }
};

struct ItemSources {
    std::map<std::string, UpgradeSource> upgrades;
    /// By family: what each piece from the second on gives.
    std::map<std::string, std::vector<int>> sets;
    std::vector<ItemSource> items;
};
ItemSources ReadItemSources(std::string_view json);

struct ItemRows {
    std::vector<ItemBasic> basics;
    std::vector<ItemExtension> extensions;
    std::vector<ItemSetBonus> sets;
};
ItemRows RowsOf(const ItemSources& sources);
/// The form that ReadItemTable reads.
Bytes WriteItemTable(const ItemRows& rows);

/// All other tables that tell of items, by the path where the client looks for them.
std::map<std::string, Bytes> WriteItemSideTables(const ItemSources& sources);

}  // namespace ZoMobile::Tools
