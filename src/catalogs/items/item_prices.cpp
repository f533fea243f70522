/*
 * Works out what items cost and bring in from one binary price table. The table sits in a
 * LazyTable that Load fills; Find turns an item id into an amount, and the two Try methods shape
 * that amount for buying or selling. A missing or broken file leaves the table empty, so look-ups
 * then give nothing.
 */
#include "catalogs/items/item_prices.h"

#include <algorithm>
#include <unordered_map>

#include "base/log.h"
#include "base/numbers.h"
#include "catalogs/lazy_table.h"
#include "content/content_resources.h"

namespace ZoMobile {

namespace {

struct Row {
    std::uint32_t price;
    std::uint8_t saleType, extTable;
};
struct Prices {
    std::unordered_map<std::uint32_t, Row> rows;
    std::unordered_map<std::uint32_t, std::uint8_t> multipliers;  ///< by extension table × 1000 + row
};
// The amount has 64 bits because a 32-bit price times a multiplier of up to 255 may not fit in 32.
struct Price {
    std::uint64_t amount;
    bool sellsInFull;
};

constexpr std::uint8_t SellsInFull = 1;

// Gives the whole table or throws: a wrong header, too high a count or bytes left at the end
// reject the file.
Prices ReadPrices(ByteSpan file) {
    constexpr std::uint32_t mostRows = 200'000, mostMultipliers = 500'000;
    // Bytes per row in the file, 4 + 4 + 1 + 1 and 4 + 1; they must follow the reads in the loops
    // below.
    constexpr std::size_t rowSize = 10, multiplierSize = 5;
    ByteReader in(file);
    if (AsText(in.Take(4)) != "ZOIP" || in.U16() != 1) throw DataError("sürüm");
    Prices prices;
    std::uint32_t count = in.U32();
    if (count > mostRows) throw DataError("satır");
    prices.rows.reserve(in.Count(count, rowSize));
    for (; count; --count) {
        std::uint32_t id = in.U32();
        // Braces evaluate from left to right, which keeps the reads in file order. A later row
        // with the same id replaces the earlier one.
        prices.rows[id] = {in.U32(), in.U8(), in.U8()};
    }
    count = in.U32();
    if (count > mostMultipliers) throw DataError("ext");
    prices.multipliers.reserve(in.Count(count, multiplierSize));
    for (; count; --count) {
        std::uint32_t key = in.U32();
        prices.multipliers[key] = in.U8();
    }
    if (!in.AtEnd()) throw DataError("son");
    return prices;
}

Prices Load() {
    auto file = ZoContentResources::Load<DataAsset>("UI/ZO/item_price");
    if (!file) {
        Log::Warn("ZO item price: veri yok");
        return {};
    }
    try {
        return ReadPrices(file->Data());
    } catch (const std::exception& error) {
        Log::Error("ZO item price: {}", error.what());
        return {};
    }
}

LazyTable<Prices> loaded{Load};

/// A price beyond what a purse holds stays the highest one, and does not begin again at nothing.
std::uint32_t Payable(std::uint64_t amount) {
    return std::uint32_t(std::min<std::uint64_t>(amount, UINT32_MAX));
}

std::optional<Price> Find(std::uint32_t itemId) {
    if (!itemId) return std::nullopt;
    const auto& rows = loaded->rows;
    // An item's own row holds its final price; no multiplier is applied.
    if (auto own = rows.find(itemId); own != rows.end())
        return Price{own->second.price, own->second.saleType == SellsInFull};
    auto base = rows.find(itemId / 1000 * 1000);
    if (base == rows.end()) return std::nullopt;
    const Row& row = base->second;
    // Item 123456005 without a row of its own uses base 123456000. If that names table 7, the key
    // is 7005, and a multiplier of 3 turns a price of 1000 into 3000.
    auto times = loaded->multipliers.find(row.extTable * 1000u + itemId % 1000);
    // A missing multiplier and one stored as 0 both count as 1, so the base price stands.
    std::uint32_t factor =
        times == loaded->multipliers.end() ? 1u : std::max<std::uint32_t>(times->second, 1);
    return Price{std::uint64_t{row.price} * factor, row.saleType == SellsInFull};
}

}  // namespace

std::optional<std::uint32_t> ZoItemPriceCatalog::TryBuyPrice(std::uint32_t itemId) {
    auto price = Find(itemId);
    return price && price->amount ? std::optional(Payable(price->amount)) : std::nullopt;
}

std::optional<std::uint32_t> ZoItemPriceCatalog::TrySellPrice(std::uint32_t itemId, bool premium) {
    auto price = Find(itemId);
    if (!price) return std::nullopt;
    // A price of 1000 brings in 1000 in full, 250 for premium players and 166 for others.
    const std::uint32_t share = price->sellsInFull ? 1 : premium ? 4 : 6;
    // The share is taken before the cap, so amounts beyond 32 bits are still divided correctly. A
    // known item brings in at least 1, even at price 0, where TryBuyPrice gives nothing.
    return std::max(Payable(price->amount / share), 1u);
}

std::string ZoItemPriceCatalog::Format(std::uint64_t value) {
    return Grouped(static_cast<std::int64_t>(value));
}

void ZoItemPriceCatalog::Reset() { loaded.Reset(); }

}  // namespace ZoMobile
