/*
 * Cuts text assets into rows of fields. The readers share ReadRows and differ in how a line is
 * prepared before it is cut: trimmed, freed of returns, or emptied as a comment. A missing asset
 * gives nothing or false, while one without usable lines still counts as read. ForEachRow reads
 * the whole asset before it hands over the first row.
 */
#include "catalogs/table_rows.h"

#include <algorithm>

#include "base/log.h"
#include "base/text.h"
#include "content/traced_load.h"

namespace ZoMobile {

// Keeps the place of each separator and, last, the size of the line: "a,,b" gives 1, 2 and 4, so
// the fields are "a", "" and "b". The closing entry gives even an empty line one field.
TableRow::TableRow(std::string_view line, char separator) : line_(line) {
    ends_.reserve(std::size_t(std::ranges::count(line, separator)) + 1);
    for (std::size_t at = 0; at < line.size(); ++at)
        if (line[at] == separator) ends_.push_back(std::uint32_t(at));
    ends_.push_back(std::uint32_t(line.size()));
}

/// `prepare` makes a line what is to be cut into fields; an empty one is left out.
static std::optional<std::vector<TableRow>> ReadRows(std::string_view path, char separator,
                                                     std::string_view (*prepare)(std::string_view)) {
    auto file = TracedLoad<DataAsset>(path);
    if (!file) return std::nullopt;
    std::vector<TableRow> rows;
    rows.reserve(std::size_t(std::ranges::count(file->Text(), '\n')) + 1);
    for (std::string_view line : Split(file->Text(), '\n'))
        if (line = prepare(line); !line.empty()) rows.emplace_back(line, separator);
    return rows;
}

static std::string_view WithoutReturns(std::string_view line) {
    while (line.ends_with('\r')) line.remove_suffix(1);
    return line;
}
static std::string_view UnlessComment(std::string_view line) { return line.starts_with('#') ? "" : line; }

// Trimming comes first, so a "#" after blanks also makes a comment; in ForEachRow it must be the
// very first character.
std::optional<std::vector<TableRow>> ReadTable(std::string_view path, char separator) {
    return ReadRows(path, separator, [](std::string_view line) { return UnlessComment(Trimmed(line)); });
}

std::optional<std::vector<TableRow>> ReadTabTable(std::string_view path) {
    return ReadRows(path, '\t', WithoutReturns);
}

bool ForEachRow(std::string_view path, char separator, const std::function<void(const TableRow&)>& take) {
    const auto rows =
        ReadRows(path, separator, [](std::string_view line) { return UnlessComment(WithoutReturns(line)); });
    if (!rows) return false;
    for (const TableRow& row : *rows) {
        try {
            take(row);
        } catch (const std::exception& error) {
            Log::Warn("ZOMOBILE_TABLE: {}: {}: {}", path, row.Line(), error.what());
        }
    }
    return true;
}

}  // namespace ZoMobile
