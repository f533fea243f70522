/*
 * Turns UTC into ticks that already contain the device's offset, then reads hour and minute from
 * them by plain division. Ticks that went through FromUtc must not go through it again, or the
 * offset counts twice.
 */
#include "windows/social/local_time.h"

#include <fmt/core.h>

#include <ctime>

#include "base/clock.h"

namespace ZoMobile::LocalTime {

namespace {

constexpr std::int64_t Second = 10'000'000, UnixEpoch = 62'135'596'800 * Second;

std::int64_t FromUtc(std::int64_t ticks) {
    const std::time_t seconds = (ticks - UnixEpoch) / Second;
    std::tm local{};
    localtime_r(&seconds, &local);
    // The offset is the one in force at that moment, so summer time is included.
    return ticks + local.tm_gmtoff * Second;
}

int Hour(std::int64_t ticks) { return static_cast<int>(ticks / Second / 3600 % 24); }
int Minute(std::int64_t ticks) { return static_cast<int>(ticks / Second / 60 % 60); }

}  // namespace

std::int64_t Now() { return FromUtc(Clock::UtcTicks()); }
std::int64_t FromUnix(std::uint32_t seconds) { return FromUtc(UnixEpoch + seconds * Second); }

std::string OfDay(std::int64_t ticks) { return fmt::format("{:02}:{:02}", Hour(ticks), Minute(ticks)); }

std::string OfHalfDay(std::int64_t ticks) {
    const int hour = Hour(ticks);
    // Shifts the hour into 1 to 12: 0 gives 12, 12 stays 12, 21 gives 9.
    return fmt::format("{} {}:{:02}", hour < 12 ? "AM" : "PM", (hour + 11) % 12 + 1, Minute(ticks));
}

}  // namespace ZoMobile::LocalTime
