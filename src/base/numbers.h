#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace ZoMobile {

/// To the nearest whole number, halves to the even one: the system's one way of rounding.
inline float RoundEven(float value) { return std::nearbyint(value); }
inline double RoundEven(double value) { return std::nearbyint(value); }
/// The same as an integer; numbers that do not fit end at its limits, and no number reads as 0.
int RoundToInt(double value);

/// Like std::clamp, but defined for limits in the wrong order: the lower one is tested first.
template <class T>
constexpr T Clamp(T value, T low, T high) {
    return value < low ? low : value > high ? high : value;
}
inline float Clamp01(float value) { return Clamp(value, 0.0f, 1.0f); }
inline float Lerp(float from, float to, float share) { return from + (to - from) * Clamp01(share); }

enum class NumberStyle {
    Invariant,  ///< 1,234.5
    Turkish     ///< 1.234,5
};

/// Exactly so many decimals: "0.00".
std::string Fixed(double value, int decimals, NumberStyle style = NumberStyle::Invariant);
/// At most so many decimals, without zeros at the end: "0.##".
std::string UpTo(double value, int decimals, NumberStyle style = NumberStyle::Invariant);
/// With groups of three digits: "12,345" or "12.345".
std::string Grouped(std::int64_t value, NumberStyle style = NumberStyle::Invariant);
/// Three digits from ten thousand on: "9,999", "12.3K", "1.23M", "4B".
std::string Shortened(std::uint64_t value);
/// Upper-case hexadecimal digits, at least so many.
std::string Hex(std::uint64_t value, int digits = 2);

/// Whole text as a number, white space at the ends allowed; nothing when it is none or does not fit.
std::optional<std::int64_t> ParseInteger(std::string_view text);
std::optional<double> ParseNumber(std::string_view text);

}  // namespace ZoMobile
