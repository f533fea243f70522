#include "tools/pack/recipes.h"
#include "tools/tables/item_source.h"
#include "tools/tables/skill_source.h"

namespace ZoMobile::Tools {

Bytes MakeItems(ByteSpan source, const std::string&, Pack& pack) {
    const ItemSources items = ReadItemSources(AsText(source));
    for (auto& [path, table] : WriteItemSideTables(items)) pack.Add(path, table);
    return WriteItemTable(RowsOf(items));
}

Bytes MakeSkills(ByteSpan source, const std::string& path, Pack& pack) {
    const auto skills = ReadJson<SkillSources>(AsText(source));
    auto tables = WriteSkillTables(skills);
    Bytes main = std::move(tables.extract(path + ".txt").mapped());
    for (auto& [place, table] : tables) pack.Add(place, table);
    return main;
}

}  // namespace ZoMobile::Tools
