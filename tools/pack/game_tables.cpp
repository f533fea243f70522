#include "tools/pack/recipes.h"
#include "tools/tables/item_source.h"

namespace ZoMobile::Tools {

Bytes MakeItems(ByteSpan source, const std::string&, Pack& pack) {
    const ItemSources items = ReadItemSources(AsText(source));
    for (auto& [path, table] : WriteItemSideTables(items)) pack.Add(path, table);
    return WriteItemTable(RowsOf(items));
}

}  // namespace ZoMobile::Tools
