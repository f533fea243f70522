/*
 * Links items to the skills they set off, in both directions, from one table that is loaded on
 * first use. The map answers by item, while the list beside it keeps the table's order, which the
 * map would lose.
 */
#include "catalogs/items/consumable_catalog.h"

#include <unordered_map>

#include "catalogs/lazy_table.h"
#include "catalogs/table_rows.h"

namespace ZoMobile {

namespace {

struct Uses {
    std::vector<std::uint32_t> items;  ///< in the order of the table
    std::unordered_map<std::uint32_t, std::uint32_t> skills;
};

Uses Load() {
    Uses uses;
    if (auto rows = ReadTable("UI/ZO/consumable_item_magic", '\t'))
        for (const TableRow& row : *rows) {
            // A repeated item keeps its first place in the list but takes the skill of its last
            // row.
            auto item = row.TryNumber<std::uint32_t>(0), skill = row.TryNumber<std::uint32_t>(1);
            // Item 0 is none; skills that need none may be listed so.
            if (row.Size() == 2 && item && *item != 0 && skill &&
                uses.skills.insert_or_assign(*item, *skill).second)
                uses.items.push_back(*item);
        }
    return uses;
}

LazyTable<Uses> loaded{Load};

const Uses& Table() { return *loaded; }

}  // namespace

const ZoSkillCatalog::Skill* ZoConsumableCatalog::TryGetSkill(std::uint32_t itemId) {
    const auto& skills = Table().skills;
    auto use = skills.find(itemId);
    // Without a row of its own, an item takes that of its thousand: 389123 is looked up as 389000.
    if (use == skills.end()) use = skills.find(itemId / 1000 * 1000);
    return use == skills.end() ? nullptr : ZoSkillCatalog::TryGet(use->second);
}

std::vector<std::uint32_t> ZoConsumableCatalog::ItemsFor(std::uint32_t skillId) {
    std::vector<std::uint32_t> items;
    // Load fills the list and the map together, so at() finds each listed item.
    for (std::uint32_t item : Table().items)
        if (Table().skills.at(item) == skillId) items.push_back(item);
    return items;
}

void ZoConsumableCatalog::Reset() { loaded.Reset(); }

}  // namespace ZoMobile
