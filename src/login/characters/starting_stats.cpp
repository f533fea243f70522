/*
 * Reads a comma-separated table of starting values into a map keyed by race and class, and answers
 * lookups from it. The lazy table runs the reader when it is first needed. An empty result is
 * dropped and read anew at the next lookup, while a filled one stays until Reset.
 */
#include "login/characters/starting_stats.h"

#include <array>
#include <unordered_map>

#include "base/log.h"
#include "base/numbers.h"
#include "base/text.h"
#include "catalogs/lazy_table.h"
#include "content/content_resources.h"

namespace ZoMobile {

using Table = std::unordered_map<std::uint32_t, ZoNewChrValue::Entry>;

// Race 12 with class 201 gives 120201. Classes must stay below 10000, or the keys of two races
// could meet.
static std::uint32_t Key(std::uint8_t race, std::uint16_t classId) { return race * 10000u + classId; }

static std::optional<std::int64_t> Number(std::string_view cell, std::int64_t most) {
    // Spaces outside the quotes go first, then the quotes; a number below 0 or above the limit
    // counts as none.
    cell = Trimmed(cell);
    while (cell.starts_with('"')) cell.remove_prefix(1);
    while (cell.ends_with('"')) cell.remove_suffix(1);
    auto number = ParseInteger(cell);
    return number && *number >= 0 && *number <= most ? number : std::nullopt;
}

/// Key, an unused cell, five stats and the bonus; headings and broken lines are skipped.
static void ReadRow(std::string_view line, Table& table) {
    constexpr std::string_view Heading = "\"1 -";
    const auto cells = Split(line, ',');
    if (line.starts_with(Heading) || cells.size() < 8) return;
    const auto key = Number(cells[0], UINT32_MAX);
    if (!key) return;
    // Values are collected first, so that a row with one bad cell leaves no half-filled entry in
    // the table.
    std::array<std::uint8_t, 6> values{};
    for (std::size_t i = 0; i < values.size(); ++i) {
        const auto value = Number(cells[i + 2], 255);
        if (!value) return;
        values[i] = static_cast<std::uint8_t>(*value);
    }
    // A later row with the same key replaces the earlier one.
    table[static_cast<std::uint32_t>(*key)] = {values[0], values[1], values[2],
                                               values[3], values[4], values[5]};
}

static Table Load() {
    Table table;
    auto file = ZoContentResources::Load<DataAsset>("ZoChrSelect/NewChrValue");
    if (!file) {
        Log::Warn("ZOMOBILE_NEWCHR: NewChrValue.csv missing");
        return table;
    }
    for (std::string_view line : Split(file->Text(), '\n')) ReadRow(Trimmed(line), table);
    Log::Info("ZOMOBILE_NEWCHR: loaded {} rows", table.size());
    return table;
}

static LazyTable<Table> rows{Load};

std::optional<ZoNewChrValue::Entry> ZoNewChrValue::TryGet(std::uint8_t race, std::uint16_t classId) {
    // Without a row it is asked for again each time.
    if (rows.IsRead() && rows->empty()) rows.Reset();
    auto row = rows->find(Key(race, classId));
    return row == rows->end() ? std::nullopt : std::optional(row->second);
}

void ZoNewChrValue::Reset() { rows.Reset(); }

}  // namespace ZoMobile
