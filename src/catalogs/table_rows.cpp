#include "catalogs/table_rows.h"

#include "base/text.h"
#include "content/content_resources.h"

namespace ZoMobile {

TableRow::TableRow(std::string_view line, char separator) : line_(line) {
    for (std::string_view field : Split(line, separator)) fields_.emplace_back(field);
}

std::optional<std::vector<TableRow>> ReadTable(std::string_view path, char separator) {
    auto file = ZoContentResources::Load<DataAsset>(path);
    if (!file) return std::nullopt;
    std::vector<TableRow> rows;
    for (std::string_view line : Split(file->Text(), '\n'))
        if (line = Trimmed(line); !line.empty() && line[0] != '#') rows.emplace_back(line, separator);
    return rows;
}

std::optional<std::vector<TableRow>> ReadTabTable(std::string_view path) {
    auto file = ZoContentResources::Load<DataAsset>(path);
    if (!file) return std::nullopt;
    std::vector<TableRow> rows;
    for (std::string_view line : Split(file->Text(), '\n')) {
        while (line.ends_with('\r')) line.remove_suffix(1);
        if (!line.empty()) rows.emplace_back(line, '\t');
    }
    return rows;
}

}  // namespace ZoMobile
