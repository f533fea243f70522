/*
 * Finds the model, the attach point and the glow values of an item. The rows of one text table
 * fill two maps, one of base items and one of extensions, and a look-up joins them: the base comes
 * from the item id with its last three digits cleared, the extension from those digits and the
 * table number that the base names. A resource id can then be turned into the name of a model
 * file.
 */
#include "catalogs/items/item_visuals.h"

#include <fmt/format.h>

#include <unordered_map>

#include "base/errors.h"
#include "base/log.h"
#include "catalogs/lazy_table.h"
#include "catalogs/table_rows.h"

namespace ZoMobile {

namespace {

struct BaseItem {
    std::int32_t extensionTable, resourceId;
    std::uint8_t attachPoint;
};
struct Extension {
    std::int32_t resourceOverride = 0;
    std::uint8_t fire = 0, ice = 0, lightning = 0, poison = 0, rarity = 0;
};
struct Tables {
    std::unordered_map<std::uint32_t, BaseItem> bases;
    std::unordered_map<std::int64_t, Extension> extensions;
};

// Costumes of this range look like the items that lie so much lower.
constexpr std::uint32_t CostumesStart = 808011000, CostumesCount = 5000, CostumesShift = 300010000;

// Table 12 and index 7 give 12007. Keys stay distinct as long as the index is below 1000, which
// the remainder in TryGet ensures for look-ups; 64 bits keep the product from overflowing.
std::int64_t ExtensionKey(std::int64_t table, std::int64_t index) { return table * 1000 + index; }

// A base row has exactly five fields, an extension row at least eight, with rarity as an optional
// ninth. Rows of another shape are passed over without a message, and a later row replaces an
// earlier one with the same key.
void ReadRow(Tables& tables, const TableRow& row) {
    if (row.Text(0) == "B" && row.Size() == 5) {
        const auto id = row.Number<std::uint32_t>(1);
        tables.bases[id] = {row.Number<std::int32_t>(2), row.Number<std::int32_t>(3),
                            row.Number<std::uint8_t>(4)};
    } else if (row.Text(0) == "E" && row.Size() >= 8) {
        const auto key = ExtensionKey(row.Number<std::int32_t>(1), row.Number<std::int32_t>(2));
        tables.extensions[key] = {
            row.Number<std::int32_t>(3), row.Number<std::uint8_t>(4),
            row.Number<std::uint8_t>(5), row.Number<std::uint8_t>(6),
            row.Number<std::uint8_t>(7), row.Size() > 8 ? row.Number<std::uint8_t>(8) : std::uint8_t(0)};
    }
}

Tables LoadTables() {
    Tables tables;
    const auto rows = ReadTable("ZoItemVisualMap");
    if (!rows) {
        Log::Warn("ZOMOBILE_ITEM_VISUAL: ZoItemVisualMap.tsv missing");
        return tables;
    }
    // The try stands inside the loop, so an invalid row costs only itself.
    for (const TableRow& row : *rows) try {
            ReadRow(tables, row);
        } catch (const DataError&) {
            Log::Warn("ZOMOBILE_ITEM_VISUAL: invalid catalog row: {}", row.Line());
        }
    Log::Info("ZOMOBILE_ITEM_VISUAL: bases={} extensions={}", tables.bases.size(), tables.extensions.size());
    return tables;
}

LazyTable<Tables> loaded{LoadTables};

}  // namespace

std::optional<ZoItemVisualDatabase::Visual> ZoItemVisualDatabase::TryGet(std::uint32_t itemId) {
    if (!itemId) return std::nullopt;
    const std::uint32_t baseId = itemId / 1000 * 1000;
    auto base = loaded->bases.find(baseId);
    // The subtraction is unsigned: ids below the start wrap to huge values, so one comparison
    // checks both ends of the range. Costume 808012345 has base 808012000 and borrows the row of
    // 508002000, but only if it has no row of its own.
    if (base == loaded->bases.end() && itemId - CostumesStart < CostumesCount)
        base = loaded->bases.find(baseId - CostumesShift);
    if (base == loaded->bases.end()) return std::nullopt;

    // Without an extension row the zeros remain, which means the resource of the base and no glow.
    Extension extension;
    if (auto found = loaded->extensions.find(ExtensionKey(base->second.extensionTable, itemId % 1000));
        found != loaded->extensions.end())
        extension = found->second;
    const std::int32_t resource =
        extension.resourceOverride ? extension.resourceOverride : base->second.resourceId;
    if (!resource) return std::nullopt;
    return Visual{itemId,           resource,        base->second.attachPoint,
                  extension.fire,   extension.ice,   extension.lightning,
                  extension.poison, extension.rarity};
}

// Resource 16930200 gives "1_6930_20_0", and with race 1 "1_6931_20_0". The race is added after
// the remainder is taken, so it cannot carry into the first group.
std::string ZoItemVisualDatabase::StemOf(std::int32_t id, int race) {
    return fmt::format("{}_{:04}_{:02}_{}", id / 10000000, id / 1000 % 10000 + race, id / 10 % 100, id % 10);
}

void ZoItemVisualDatabase::Reset() { loaded.Reset(); }

}  // namespace ZoMobile
