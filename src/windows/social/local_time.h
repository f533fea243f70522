#pragma once

#include <cstdint>
#include <string>

/// Times of lines, as the device's wall clock shows them. Ticks are 100 ns since the start of year 1.
namespace ZoMobile::LocalTime {

std::int64_t Now();
std::int64_t FromUnix(std::uint32_t seconds);
/// "21:05"
std::string OfDay(std::int64_t ticks);
/// "PM 9:05"
std::string OfHalfDay(std::int64_t ticks);

}  // namespace ZoMobile::LocalTime
