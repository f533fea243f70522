#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <limits>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/errors.h"
#include "base/numbers.h"
#include "base/vectors.h"

namespace ZoMobile {

/// A line of a data table, cut into fields.
class TableRow {
public:
    explicit TableRow(std::string_view line, char separator = ',');

    const std::string& Line() const { return line_; }
    std::size_t Size() const { return ends_.size(); }
    std::string_view Text(std::size_t field) const {
        const std::size_t end = ends_.at(field), start = field ? ends_[field - 1] + 1 : 0;
        return std::string_view(line_).substr(start, end - start);
    }
    /// Nothing for a field that is missing, no number, or does not fit.
    template <class T>
    std::optional<T> TryNumber(std::size_t field) const {
        auto number = field < Size() ? ParseInteger(Text(field)) : std::nullopt;
        if (!number || *number < std::int64_t{std::numeric_limits<T>::min()} ||
            *number > std::int64_t{std::numeric_limits<T>::max()})
            return std::nullopt;
        return static_cast<T>(*number);
    }
    /// Throws DataError instead.
    template <class T>
    T Number(std::size_t field) const {
        auto number = TryNumber<T>(field);
        if (!number) throw DataError("field " + std::to_string(field) + " is no fitting number");
        return *number;
    }
    /// So many finite numbers from that field on; nothing when one is missing or no such number.
    template <int Count>
    std::optional<glm::vec<Count, float>> TryDecimals(std::size_t first) const {
        glm::vec<Count, float> numbers;
        for (int i = 0; i < Count; ++i) {
            const auto number = first + i < Size() ? ParseNumber(Text(first + i)) : std::nullopt;
            if (!number || !(std::abs(*number) <= std::numeric_limits<float>::max())) return std::nullopt;
            numbers[i] = float(*number);
        }
        return numbers;
    }

private:
    std::string line_;
    std::vector<std::uint32_t> ends_;  ///< of each field in the line: tables have tens of thousands of rows
};

/// So many decimal numbers from that field on; nothing when one of them is missing or none.
template <std::size_t Count>
std::optional<std::array<float, Count>> TryFloats(const TableRow& row, std::size_t first) {
    std::array<float, Count> numbers;
    for (std::size_t i = 0; i < Count; ++i) {
        const auto number = first + i < row.Size() ? ParseNumber(row.Text(first + i)) : std::nullopt;
        if (!number) return std::nullopt;
        numbers[i] = static_cast<float>(*number);
    }
    return numbers;
}

/// The rows of a text asset, without empty lines and those that begin with "#"; nothing when it is missing.
std::optional<std::vector<TableRow>> ReadTable(std::string_view path, char separator = ',');
/// The same for tables with tabs between their fields, which know no comments. Fields keep their blanks, and
/// may be empty.
std::optional<std::vector<TableRow>> ReadTabTable(std::string_view path);
/// Hands each line of a text asset to `take`, but for empty ones and those that begin with "#". A row for
/// which it throws is logged, and costs only itself. False when there is no such asset.
bool ForEachRow(std::string_view path, char separator, const std::function<void(const TableRow&)>& take);

}  // namespace ZoMobile
