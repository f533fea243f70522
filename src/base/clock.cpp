/*
 * Keeps two kinds of time: values latched in one record, which BeginFrame moves on from
 * RealSeconds, and live readings taken from the system at each call. SetTimeScale and EndRest just
 * leave a mark in that record, which takes effect at the next BeginFrame. While a Manual exists,
 * RealSeconds and UtcTicks follow atomics that it moves by hand, and so do the frame, Milliseconds
 * and LocalTime; ThreadSeconds still reads the processor clock.
 */
#include "base/clock.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <ctime>
#include <utility>

namespace ZoMobile::Clock {

namespace {

constexpr std::int64_t TicksAtUnixEpoch = 621'355'968'000'000'000;
constexpr double LongestGameFrame = 1.0 / 3;

/// Goes on while a phone sleeps, unlike the library's steady clock.
double SinceBoot() {
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}
const double processStart = SinceBoot();

struct Latched {
    double time = 0, frameTime = 0, unscaled = 0, unscaledFrame = 0, smooth = 1.0 / 60, running = 0;
    std::int64_t frame = 0;
    float scale = 1;
    bool rested = false;
};
Latched latched;

std::atomic<bool> manual{false};
std::atomic<double> manualSeconds{0};
std::atomic<std::int64_t> manualUtc{0};

}  // namespace

float Time() { return static_cast<float>(latched.time); }
float FrameTime() { return static_cast<float>(latched.frameTime); }
float UnscaledTime() { return static_cast<float>(latched.unscaled); }
float UnscaledFrameTime() { return static_cast<float>(latched.unscaledFrame); }
float SmoothFrameTime() { return static_cast<float>(latched.smooth); }
double RunningSeconds() { return latched.running; }
std::int64_t FrameNumber() { return latched.frame; }

double RealSeconds() {
    if (manual) return manualSeconds;
    return SinceBoot() - processStart;
}

// The small addition makes up for binary fractions: a product of 1000.9999999999 becomes 1001, not
// 1000.
std::int64_t Milliseconds() { return static_cast<std::int64_t>(std::floor(RealSeconds() * 1000.0 + 1e-6)); }

double ThreadSeconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

std::int64_t UtcTicks() {
    if (manual) return manualUtc;
    auto now = std::chrono::system_clock::now().time_since_epoch();
    return TicksAtUnixEpoch + std::chrono::duration_cast<std::chrono::nanoseconds>(now).count() / 100;
}

std::string LocalTime(const char* format) {
    std::int64_t sinceUnix = UtcTicks() - TicksAtUnixEpoch;
    std::time_t seconds = sinceUnix / 10'000'000;
    std::string pattern = format;
    if (auto at = pattern.find("%f"); at != std::string::npos) {
        // Adding 1000 and dropping the first digit keeps the leading zeros: 7 ms becomes 1007 and
        // then "007". This happens before strftime, which has no %f of its own.
        std::string millis = std::to_string(1000 + sinceUnix / 10'000 % 1000).substr(1);
        pattern.replace(at, 2, millis);
    }
    std::tm local{};
    localtime_r(&seconds, &local);
    char text[128];
    return std::string(text, std::strftime(text, sizeof text, pattern.c_str(), &local));
}

void SetTimeScale(float scale) { latched.scale = scale; }
void EndRest() { latched.rested = true; }

void BeginFrame() {
    double now = RealSeconds();
    // The first frame has none before it to measure from and so takes no time.
    latched.unscaledFrame = latched.frame == 0 ? 0 : now - latched.unscaled;
    latched.unscaled = now;
    const double shortened = std::min(latched.unscaledFrame, LongestGameFrame);
    latched.frameTime = shortened * latched.scale;
    const bool rested = std::exchange(latched.rested, false);
    // After a gap of 2 s at scale 1, frameTime is 1/3 either way. Without a rest, game time gains
    // 1/3 and running time 2; after EndRest it is the other way round. The exchange above clears
    // the mark, so it counts for one frame.
    latched.time += rested ? latched.unscaledFrame * latched.scale : latched.frameTime;
    latched.running += rested ? shortened : latched.unscaledFrame;
    latched.smooth += (shortened - latched.smooth) * 0.1;
    ++latched.frame;
}

// There is one place for the saved state, so one Manual may live at a time.
static Latched beforeManual;

Manual::Manual(double realSeconds) {
    beforeManual = latched;
    manualSeconds = realSeconds;
    manualUtc = 638'000'000'000'000'000;
    manual = true;
    // Frame 1 rather than 0 lets the next BeginFrame measure from realSeconds instead of taking
    // itself for the first.
    latched = Latched{.time = realSeconds, .unscaled = realSeconds, .frame = 1};
}

Manual::~Manual() {
    manual = false;
    latched = beforeManual;
}

void Manual::Pass(double seconds) {
    manualSeconds = manualSeconds + seconds;
    // Rounds to whole ticks: a frame of 1/60 s adds 166,667.
    manualUtc += static_cast<std::int64_t>(std::llround(seconds * 1e7));
}

void Manual::Frame(double seconds) {
    Pass(seconds);
    BeginFrame();
}

void Manual::SetUtcTicks(std::int64_t ticks) { manualUtc = ticks; }

}  // namespace ZoMobile::Clock
