/*
 * Answers how far an item is upgraded and writes that level into its name. A look-up asks the
 * header plus of the tooltip catalog first, then the binary table read here, then the catalog's
 * explicit upgrade; the item's own name comes last, and only for upgradable items. The table is
 * read at the first look-up into a list sorted by id, and the binary search depends on that order.
 * A missing or malformed file leaves the list empty, so the other sources still answer.
 */
#include "catalogs/items/item_upgrades.h"

#include <algorithm>
#include <vector>

#include "base/log.h"
#include "base/numbers.h"
#include "base/text.h"
#include "catalogs/items/equipment_names.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "catalogs/lazy_table.h"
#include "content/content_resources.h"

namespace ZoMobile {

namespace {

struct Row {
    std::uint32_t id;
    std::uint8_t level;
};

// The header takes 10 bytes: signature, 16-bit version and 32-bit row count. Five bytes follow for
// each row, so three rows need a file of exactly 25 bytes.
std::vector<Row> ReadRows(ByteSpan file) {
    constexpr std::uint32_t mostRows = 1'000'000;
    constexpr std::size_t headerSize = 10, rowSize = 5;
    ByteReader in(file);
    if (AsText(in.Take(4)) != "ZOPL" || in.U16() != 1) throw DataError("item + veri sürümü");
    std::uint32_t count = in.U32();
    // The count is checked before it is used for the reservation, so a wrong one cannot ask for a
    // huge block of memory.
    if (count > mostRows || file.size() != headerSize + rowSize * count)
        throw DataError("item + veri uzunluğu");
    std::vector<Row> rows;
    rows.reserve(count);
    for (std::uint32_t last = 0; count; --count) {
        // Braces evaluate their values from left to right, which keeps the id read before the
        // level.
        Row row{in.U32(), in.U8()};
        // Ids must rise strictly. Because last starts at 0, this also refuses id 0, and a
        // duplicate id throws like a misplaced one.
        if (row.id <= last || row.level < 1 || row.level > ZoItemUpgradeCatalog::HighestLevel)
            throw DataError("item + sıralaması");
        last = row.id;
        rows.push_back(row);
    }
    return rows;
}

std::vector<Row> Load() {
    auto file = ZoContentResources::Load<DataAsset>("ZoItemPlus");
    if (!file) {
        Log::Warn("ZOMOBILE_ITEM_PLUS: ZoItemPlus.bytes bulunamadı");
        return {};
    }
    try {
        return ReadRows(file->Data());
    } catch (const std::exception& error) {
        // One bad row discards the whole table, since ReadRows hands out no partial result.
        Log::Error("ZOMOBILE_ITEM_PLUS: {}", error.what());
        return {};
    }
}

LazyTable<std::vector<Row>> loaded{Load};

// Gives 0 for anything that is not a whole number from 1 to 30, so "31" counts as no level at all.
int LevelIn(std::string_view text) {
    auto level = ParseInteger(text);
    return level && *level >= 1 && *level <= ZoItemUpgradeCatalog::HighestLevel ? int(*level) : 0;
}

// Also drops the blanks before the cut: "Sword (+7)" cut at 6 leaves "Sword " and then "Sword".
void CutAt(std::string& name, std::size_t place) {
    name.resize(place);
    while (!name.empty() && IsBlank(name.substr(name.size() - 1))) name.pop_back();
}

}  // namespace

std::optional<int> ZoItemUpgradeCatalog::TryGetKnownPlusOf(std::uint32_t itemId) {
    if (!itemId) return std::nullopt;
    if (auto level = ZoItemTooltipCatalog::TryGetHeaderPlus(itemId)) return level;
    auto found = std::lower_bound(loaded->begin(), loaded->end(), itemId,
                                  [](const Row& row, std::uint32_t id) { return row.id < id; });
    // A level from this table is at least 1, as ReadRows refuses 0.
    if (found != loaded->end() && found->id == itemId) return found->level;
    if (auto upgrade = ZoItemTooltipCatalog::TryGetExplicitUpgrade(itemId)) return upgrade->Level;
    return std::nullopt;
}

int ZoItemUpgradeCatalog::PlusOf(std::uint32_t itemId) {
    if (auto level = TryGetKnownPlusOf(itemId)) return *level;
    return ZoItemTooltipCatalog::IsUpgradable(itemId) ? PlusFromName(EquipmentNameCatalog::RawNameOf(itemId))
                                                      : 0;
}

int ZoItemUpgradeCatalog::PlusFromName(std::string_view name) {
    // In "Sword (+7)" open is 6 and close is 9, so one character from place 8 is read. If the
    // brackets hold no valid level, the text after the last plus is tried, as in "Sword +7".
    if (auto open = name.rfind("(+"); open != name.npos)
        if (auto close = name.find(')', open); close != name.npos)
            if (int level = LevelIn(name.substr(open + 2, close - open - 2))) return level;
    auto plus = name.rfind('+');
    return plus == name.npos ? 0 : LevelIn(name.substr(plus + 1));
}

std::string ZoItemUpgradeCatalog::AddPlus(std::string name, std::uint32_t itemId) {
    if (name.empty()) return name;
    const int written = PlusFromName(name), known = PlusOf(itemId);
    // The level in the name counts only when nothing else gives one: a name with +5 for an item
    // known as +7 ends up with +7.
    const int level = written >= 1 && known <= 0 ? written : known;
    if (level < 1) return name;
    const auto open = name.rfind("(+");
    const bool atEnd = name.ends_with(')');
    if (written == level && open != name.npos && !atEnd) return name;  // it stands inside the name
    // The 3 stands for "(+" and the closing bracket. Any whole number in there is removed, even
    // one out of range such as 31. In the other branch a written level guarantees that a plus is
    // found.
    if (open != name.npos && atEnd && ParseInteger(name.substr(open + 2, name.size() - open - 3)))
        CutAt(name, open);
    else if (auto plus = name.rfind('+'); written >= 1 && ParseInteger(name.substr(plus + 1)))
        CutAt(name, plus);
    return name + " (+" + std::to_string(level) + ")";
}

void ZoItemUpgradeCatalog::Reset() { loaded.Reset(); }

}  // namespace ZoMobile
