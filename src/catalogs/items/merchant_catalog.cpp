/*
 * Reads the binary catalog of shop goods and serves the products of a sell group. Each row of the
 * file belongs to one group and has 24 slots; the filled ones are appended to that group's list in
 * file order. The file is loaded at the first request, and any error leaves the catalog empty.
 */
#include "catalogs/items/merchant_catalog.h"

#include <algorithm>

#include "base/log.h"
#include "catalogs/lazy_table.h"
#include "content/content_resources.h"

namespace ZoMobile {

ZoMerchantCatalog::Groups ZoMerchantCatalog::Read(ByteSpan file) {
    constexpr std::uint32_t Version = 2, MostRows = 10'000;
    ByteReader in(file);
    if (AsText(in.Take(4)) != "ZOMS" || in.U32() != Version) throw DataError("merchant catalog version");
    std::uint32_t rows = in.U32();
    if (rows > MostRows) throw DataError("merchant row count");
    Groups groups;
    std::unordered_map<std::int32_t, int> lines;
    for (; rows; --rows) {
        in.Skip(4);
        const std::int32_t group = in.I32();
        auto& products = groups[group];
        const auto line = std::uint8_t(std::min(lines[group]++, LastLine));
        for (std::uint8_t slot = 0; slot < RowSlots; ++slot) {
            const std::uint32_t item = in.U32(), price = in.U32(), duration = in.U32();
            // An empty slot yields no product but still advances the slot number, so Index is the
            // place in the file's row, not in the list. A duration of 70000 is held at 65535,
            // where a plain cast would wrap it to 4464.
            if (item)
                products.push_back({item, price, std::uint16_t(std::min(duration, 0xFFFFu)), slot, line});
        }
    }
    if (!in.AtEnd()) throw DataError("merchant trailing data");
    return groups;
}

static ZoMerchantCatalog::Groups Load() {
    const auto file = ZoContentResources::Load<DataAsset>("UI/ZO/merchant_catalog");
    if (!file) return Log::Warn("ZO merchant: item sell catalog yok"), ZoMerchantCatalog::Groups();
    try {
        auto groups = ZoMerchantCatalog::Read(file->Data());
        Log::Info("ZO merchant: {} NPC satis grubu yuklendi", groups.size());
        return groups;
    } catch (const std::exception& error) {
        Log::Error("ZO merchant catalog: {}", error.what());
        return {};
    }
}

static LazyTable<ZoMerchantCatalog::Groups> table{Load};

// The reference leads into the table itself, or to one shared empty list, so callers should not
// keep it beyond a replacement of the table.
const std::vector<ZoMerchantCatalog::Product>& ZoMerchantCatalog::ForGroup(std::int32_t group) {
    static const std::vector<Product> none;
    const Groups& groups = *table;
    const auto found = groups.find(group);
    return found == groups.end() ? none : found->second;
}

void ZoMerchantCatalog::Use(Groups groups) { table.Use(std::move(groups)); }

}  // namespace ZoMobile
