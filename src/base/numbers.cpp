/*
 * Turns numbers into display text and text back into numbers. The formatters first build their
 * text with a decimal point and with commas between thousands; Styled swaps the two signs as the
 * last step, because the trimming before it looks for the point. Parsing gives no value unless the
 * whole trimmed text is a number.
 */
#include "base/numbers.h"

#include <fmt/format.h>

#include <charconv>
#include <limits>

#include "base/text.h"

namespace ZoMobile {

int RoundToInt(double value) {
    // NaN would fail both comparisons below, and casting it or a value outside int is undefined.
    // Too large values stop at the limit: 3e9 gives 2147483647.
    if (std::isnan(value)) return 0;
    double rounded = RoundEven(value);
    if (rounded >= std::numeric_limits<int>::max()) return std::numeric_limits<int>::max();
    if (rounded <= std::numeric_limits<int>::min()) return std::numeric_limits<int>::min();
    return static_cast<int>(rounded);
}

static std::string Styled(std::string text, NumberStyle style) {
    if (style == NumberStyle::Turkish)
        for (char& c : text) c = c == '.' ? ',' : c == ',' ? '.' : c;
    return text;
}

std::string Fixed(double value, int decimals, NumberStyle style) {
    std::string text = fmt::format("{:.{}f}", value, decimals);
    // No minus before a number that is all zeros.
    if (text[0] == '-' && text.find_first_not_of("-0.") == std::string::npos) text.erase(0, 1);
    return Styled(std::move(text), style);
}

std::string UpTo(double value, int decimals, NumberStyle style) {
    std::string text = Fixed(value, decimals);
    // Without a point the zeros belong to the number: 100 must not become 1. With one, 2.50
    // becomes 2.5, and 3.00 loses the point as well.
    if (text.find('.') != std::string::npos) {
        text.erase(text.find_last_not_of('0') + 1);
        if (text.back() == '.') text.pop_back();
    }
    return Styled(std::move(text), style);
}

std::string Grouped(std::int64_t value, NumberStyle style) {
    std::string text = fmt::format("{}", value);
    auto first = text[0] == '-' ? 1 : 0;
    // Runs from right to left, so that an insertion does not shift the places still to come.
    // Stopping at first keeps -123456 from becoming -,123,456.
    for (auto at = static_cast<std::ptrdiff_t>(text.size()) - 3; at > first; at -= 3)
        text.insert(static_cast<std::size_t>(at), 1, ',');
    return Styled(std::move(text), style);
}

std::string Shortened(std::uint64_t value) {
    constexpr struct {
        std::uint64_t above;
        double unit;
        char letter;
    } steps[] = {{999'999'999, 1e9, 'B'}, {999'999, 1e6, 'M'}, {9'999, 1e3, 'K'}};
    // The largest step comes first because the first match returns. 12345 passes only the last one
    // and scales to 12.345, which keeps one decimal: 12.3K.
    for (const auto& step : steps) {
        if (value <= step.above) continue;
        double scaled = static_cast<double>(value) / step.unit;
        return UpTo(scaled, scaled >= 100 ? 0 : scaled >= 10 ? 1 : 2) + step.letter;
    }
    return Grouped(static_cast<std::int64_t>(value));
}

std::string Hex(std::uint64_t value, int digits) { return fmt::format("{:0{}X}", value, digits); }

template <class T>
static std::optional<T> Parse(std::string_view text) {
    // from_chars accepts neither leading blanks nor a plus sign, so both are removed first. It
    // stops at the first character it cannot use, hence the test of end: 12x is refused, as are
    // empty text and values out of range.
    text = Trimmed(text);
    if (text.starts_with('+')) text.remove_prefix(1);
    T value{};
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size() || text.empty()) return std::nullopt;
    return value;
}

std::optional<std::int64_t> ParseInteger(std::string_view text) { return Parse<std::int64_t>(text); }
std::optional<double> ParseNumber(std::string_view text) { return Parse<double>(text); }

}  // namespace ZoMobile
