/*
 * Turns what each shop sells into rows of a binary table, with price and durability looked up by
 * item id. The rows are gathered in a buffer of their own, since the header before them holds
 * their count. An item without a source entry stops the whole work with an error.
 */
#include <algorithm>

#include "tools/pack/pack.h"
#include "tools/tables/item_source.h"
#include "tools/tables/shop_stock.h"

namespace ZoMobile::Tools {

static ItemSources ReadItems(Pack& pack) {
    const std::string source = "ZoItemTooltipData.items.json";
    try {
        return ReadItemSources(AsText(pack.Take(source)));
    } catch (const DataError& error) {
        throw DataError(source + ": " + error.what());
    }
}

/// As catalogs/items/merchant_catalog.cpp reads it.
void WriteShopCatalog(Pack& pack) {
    // Longer stocks spill over: 30 items fill one row and put 6 into a second of the same group. A
    // stock without items gets no row.
    constexpr std::size_t RowSlots = 24;
    const ItemSources sources = ReadItems(pack);
    ByteWriter rows;
    std::uint32_t count = 0;
    for (const ShopStock& stock : ShopStocks())
        for (std::size_t first = 0; first < stock.items.size(); first += RowSlots) {
            rows.Put(++count).Put(stock.group);
            for (std::size_t i = first; i < first + RowSlots; ++i) {
                // Slots past the end of the stock are written too, from this untouched item, so
                // that all rows are equally long.
                ItemSource item;
                if (i < stock.items.size()) {
                    const auto found = std::ranges::find(sources.items, stock.items[i], &ItemSource::id);
                    if (found == sources.items.end())
                        throw DataError("tools/tables/shop_stock.h: a shop sells the unknown item " +
                                        std::to_string(stock.items[i]));
                    item = *found;
                }
                rows.Put(item.id).Put(item.price).Put(std::uint32_t(item.durability));
            }
        }
    pack.Add("UI/ZO/merchant_catalog.bytes",
             ByteWriter().Append(AsBytes("ZOMS")).Put(2u).Put(count).Append(rows.Data()).Release());
}

}  // namespace ZoMobile::Tools
