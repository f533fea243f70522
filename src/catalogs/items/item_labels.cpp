/*
 * Answers the questions about items that need no item table: tables built into the program turn
 * codes for kinds, item types and classes into labels, colours and yes or no. A code outside its
 * table gets a neutral answer instead of an error, so callers can pass on codes as they read them.
 * Nothing here changes at run time, and the methods can be called in whatever order.
 */
#include <algorithm>
#include <iterator>

#include "catalogs/items/item_tooltip_catalog.h"

namespace ZoMobile {

namespace {

struct KindLabel {
    int kind;
    std::string_view label;
};
// The codes have gaps, so the table is searched and not indexed. Labels repeat (80 and 110 are
// both "Staff"), so a label cannot be turned back into its kind.
constexpr KindLabel KindLabels[] = {
    {11, "Dagger"},
    {21, "One-handed Sword"},
    {22, "Two-handed Sword"},
    {31, "Axe"},
    {32, "Two-handed Axe"},
    {41, "Club"},
    {42, "Two-handed Club"},
    {43, "Jamadar"},
    {51, "Spear"},
    {52, "Long Spear"},
    {60, "Shield"},
    {61, "Pickaxe"},
    {62, "Pitchfork"},
    {63, "Fishing Rod"},
    {70, "Bow"},
    {71, "Crossbow"},
    {80, "Staff"},
    {91, "Earring"},
    {92, "Necklace"},
    {93, "Ring"},
    {94, "Belt"},
    {95, "Quest Item"},
    {97, "Potion"},
    {98, "Upgrade Scroll"},
    {101, "Familiar"},
    {110, "Staff"},
    {120, "Arrow"},
    {130, "Javelin"},
    {140, "Light"},
    {150, "Familiar egg"},
    {151, "Familiar"},
    {152, "Familiar"},
    {160, "Ring"},
    {170, "Auto Loot"},
    {171, "Tavisk"},
    {172, "Package"},
    {173, "Package"},
    {174, "Package"},
    {175, "Food"},
    {176, "Food"},
    {181, "Priest Weapon"},
    {200, "Ysgar Armor"},
    {210, "Warrior Armor"},
    {220, "Rogue Armor"},
    {230, "Magician Armor"},
    {240, "Priest Armor"},
    {250, "Scroll"},
    {252, "Skill"},
    {253, "Sealed Item"},
    {254, "Skill Scroll"},
    {255, "Premium"},
};

// Separate from KindLabels: kind 61 has a label but is not listed here. A new kind that takes
// upgrades has to be entered in both.
constexpr int UpgradableKinds[] = {11, 21, 22, 31, 32, 41,  42,  43,  51,  52,  60,  70,  71,
                                   80, 91, 92, 93, 94, 110, 160, 181, 200, 210, 220, 230, 240};

// The place in the list is the class code minus 1, so code 13 is "Ysgar". ClassLines uses the same
// codes; reordering one means changing the other.
constexpr std::string_view ClassNames[] = {"Warrior",   "Rogue",           "Mage",          "Priest",
                                           "Berserker", "Guardian",        "Hunter",        "Penetrator",
                                           "Sorcerer",  "Enchanter",       "Shaman",        "Dark Priest",
                                           "Ysgar",     "Berserker Ysgar", "Guardian Ysgar"};

/// A class and what it can become, by their codes.
constexpr int ClassLines[][3] = {{1, 5, 6}, {2, 7, 8}, {3, 9, 10}, {4, 11, 12}, {13, 14, 15}};

// Each part must lie within 0 to 255, or it spills into the byte of the next. Packed(148, 163,
// 184) gives 0xFFB8A394.
constexpr std::uint32_t Packed(std::uint32_t red, std::uint32_t green, std::uint32_t blue) {
    return red | green << 8 | blue << 16 | 0xFF000000;
}
struct ItemType {
    std::string_view grade;
    std::uint32_t color;
};
constexpr std::uint32_t PlainColor = Packed(148, 163, 184);
// Indexed by item type, so the order counts: 4, 5, 11 and 12 are also the numbers that
// item_tooltip_catalog.cpp works with. Types 0, 7, 9 and 10 have a colour but no grade name.
constexpr ItemType ItemTypes[] = {
    {"", Packed(255, 255, 255)},
    {"Magic", Packed(128, 128, 255)},
    {"Rare", Packed(255, 255, 0)},
    {"Craft", Packed(128, 255, 0)},
    {"Unique", Packed(220, 199, 124)},
    {"Upgrade", Packed(200, 124, 199)},
    {"Event", Packed(251, 146, 60)},
    {"", PlainColor},
    {"Tavisk", Packed(0, 255, 204)},
    {"", PlainColor},
    {"", PlainColor},
    {"Reverse", Packed(247, 129, 190)},
    {"Reverse Unique", Packed(254, 154, 46)},
};

// Both the table and the fallback live as long as the program, so the reference stays valid. Types
// -1 and 13 get the fallback.
const ItemType& TypeAt(int itemType) {
    static constexpr ItemType none{"", PlainColor};
    return itemType >= 0 && itemType < int(std::size(ItemTypes)) ? ItemTypes[itemType] : none;
}

}  // namespace

std::string_view ZoItemTooltipCatalog::KindName(int kind) {
    for (const KindLabel& known : KindLabels)
        if (known.kind == kind) return known.label;
    // Kind 0, which KindOf gives for an item that the table lacks, ends here too.
    return "Others";
}

bool ZoItemTooltipCatalog::UpgradableKind(int kind) {
    return std::find(std::begin(UpgradableKinds), std::end(UpgradableKinds), kind) !=
           std::end(UpgradableKinds);
}

std::uint32_t ZoItemTooltipCatalog::ItemTypeColor(int itemType) { return TypeAt(itemType).color; }
std::string_view ZoItemTooltipCatalog::GradeName(int itemType) { return TypeAt(itemType).grade; }

std::string_view ZoItemTooltipCatalog::ClassName(int code) {
    return code >= 1 && code <= int(std::size(ClassNames)) ? ClassNames[code - 1] : "";
}

int ZoItemTooltipCatalog::ClassGroupOf(int classId) {
    // The last two digits hold the class code: 205 gives 5, while 216 gives 0 because no class has
    // code 16.
    int code = classId % 100;
    return code >= 1 && code <= 15 ? code : 0;
}

// Takes the player's class as a code from 1 to 15, as ClassGroupOf gives it; a full id such as 205
// stands in no line.
bool ZoItemTooltipCatalog::ClassFits(int itemClass, int playerClass) {
    if (playerClass <= 0) return true;
    for (const auto& line : ClassLines) {
        auto from = std::find(std::begin(line), std::end(line), itemClass);
        // The search starts at the item's own class, so only that class and those behind it in the
        // line fit: an item for 1 fits 1, 5 and 6, one for 6 fits only 6.
        if (from != std::end(line)) return std::find(from, std::end(line), playerClass) != std::end(line);
    }
    // An item class in no line, such as 0, shuts nobody out.
    return true;
}

}  // namespace ZoMobile
