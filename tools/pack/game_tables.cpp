/*
 * Makes the game's item and skill tables from their sources, along with the icons that belong to
 * them. In both cases the main table is returned to the caller, while side tables and pictures go
 * straight into the pack. Item icons share one sheet and are found through two text lists; each
 * skill icon is a file.
 */
#include <fmt/format.h>

#include "tools/drawing/icons.h"
#include "tools/pack/recipes.h"
#include "tools/tables/item_source.h"
#include "tools/tables/skill_source.h"

namespace ZoMobile::Tools {

namespace {

Bytes Copied(std::string_view text) { return {text.begin(), text.end()}; }

/// One sheet with a cell for each item, and the lists that lead there.
void AddItemIcons(const std::vector<ItemSource>& items, Pack& pack) {
    constexpr int cell = 64, shown = 45, columns = 10;
    // Rounded up, so 11 items take two rows.
    const int rows = (int(items.size()) + columns - 1) / columns;
    Painting sheet(columns * cell, rows * cell);
    std::string index, overrides;
    for (int i = 0; i < int(items.size()); ++i) {
        const ItemSource& item = items[std::size_t(i)];
        Painting icon = PaintItemIcon(item.icon, item.colors, shown);
        // Rows count from the top, but pictures from the bottom. With 30 items, number 23 has left
        // 192 and bottom 64 - 45 = 19, the upper left corner of its cell.
        const int left = i % columns * cell, bottom = (rows - i / columns) * cell - shown;
        for (int y = 0; y < shown; ++y)
            for (int x = 0; x < shown; ++x) sheet.At(left + x, bottom + y) = icon.At(x, y);
        // Items that look alike on a character have icons of their own; so each gets a name that no model
        // has.
        constexpr int icons = 90'000'000, each = 1000;
        // Name and number have the same digits: item 23 is 9_0023_00_0 here and 90023000 in the
        // overrides. The four digits suffice for positions up to 9999. Both come from the place in
        // the list, not from the item's id.
        index += fmt::format("9_{:04}_00_0\t0\t{}\n", i, i);
        overrides += fmt::format("{}\t{}\n", item.id, icons + i * each);
    }
    pack.Add("UI/ItemIcons/itemicons_0.png", sheet.Png());
    pack.Add("UI/ItemIcons/itemicons_index.txt", Copied(index));
    pack.Add("UI/ItemIcons/itemicon_overrides.txt", Copied(overrides));
}

void AddSkillIcons(const SkillSources& skills, Pack& pack) {
    constexpr int size = 64;
    auto add = [&](const std::string& name, const Painting& icon) {
        pack.Add(fmt::format("ZoSkillIcons/{}.png", name), icon.Png());
    };
    for (const SkillLine& line : skills.lines)
        for (const SkillSource& skill : line.skills)
            add(SkillIconName(line, skill), PaintSkillIcon(skill.icon, skill.colors, size));
    // A picture under a fixed name that belongs to no line or skill.
    add("skillicon_noimage", PaintSkillIcon("noimage", {"9A968C", "3A414D"}, size));
}

}  // namespace

// The path is not needed here, but the parameter keeps the same form as in MakeSkills.
Bytes MakeItems(ByteSpan source, const std::string&, Pack& pack) {
    const ItemSources items = ReadItemSources(AsText(source));
    for (auto& [path, table] : WriteItemSideTables(items)) pack.Add(path, table);
    AddItemIcons(items.items, pack);
    return WriteItemTable(RowsOf(items));
}

Bytes MakeSkills(ByteSpan source, const std::string& path, Pack& pack) {
    const auto skills = ReadJson<SkillSources>(AsText(source));
    auto tables = WriteSkillTables(skills);
    // Taken out of the map so that the loop below adds only the others. The path must name one of
    // the tables, since an empty node has no value to move.
    Bytes main = std::move(tables.extract(path + ".txt").mapped());
    for (auto& [place, table] : tables) pack.Add(place, table);
    AddSkillIcons(skills, pack);
    return main;
}

}  // namespace ZoMobile::Tools
