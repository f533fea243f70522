/*
 * Walks a ladder of ground tiers and grass levels so that the frame rate keeps to the player's
 * floor. Tick measures windows of two seconds and hands the result to Drop or TryRaising; both
 * change the step through Go, which stores it and raises Changed. Hd and Grass translate the step
 * back into options. The ladder and the measuring belong to the process, and Sync runs before they
 * are used, since it rebuilds them when the options differ.
 */
#include "quality/automatic/hd_auto.h"

#include <fmt/format.h>
#include <algorithm>
#include <array>
#include <limits>
#include <numeric>

#include "base/clock.h"
#include "base/numbers.h"
#include "base/settings.h"
#include "base/text.h"
#include "engine/platform/frame_pace.h"

namespace ZoMobile {

namespace {

constexpr std::string_view Key = "ZO.HdAuto.v1";
// In seconds.
constexpr float Window = 2;  ///< of measuring
constexpr float Quiet = 3;   ///< after a change, before it is measured
constexpr float Trial = 5;   ///< after that, until a raise has proved itself
constexpr float Roomy = 6;   ///< of fast frames before a raise
constexpr float FirstRetry = 60, MaxRetry = 900;
constexpr float Recent = 90;  ///< a drop so soon after a raise counts against it
// Above any step, so the comparisons with `blocked` fail while nothing is blocked.
constexpr int Never = std::numeric_limits<int>::max();
constexpr float LongAgo = -1000;

/// Step 0 is the classic ground; then come all levels of grass for each tier.
struct Ladder {
    int floor = 0, hd = 0, grass = 0;  ///< the options that it was built for
    int step = -1;

    int Last() const { return hd * (grass + 1); }
    // With hd 2 and grass 3 a tier has four steps and Last() is 8: step 4 is tier 1 with grass 3,
    // step 5 is tier 2 with grass 0.
    int TierNow() const { return step <= 0 ? 0 : (step - 1) / (grass + 1) + 1; }
    int GrassNow() const { return step <= 0 ? 0 : (step - 1) % (grass + 1); }
};

/// Begins anew with each ladder. -1 is none.
struct Measuring {
    std::array<float, 512> frames{};
    int count = 0, slow = 0, trialFrom = -1, blocked = Never;
    float windowStart = -1, quietUntil = 0, roomySince = -1, trialUntil = 0;
    float retryAt = 0, retryDelay = FirstRetry, raisedAt = LongAgo;
};

Ladder ladder;
Measuring state;
std::int64_t lastFrame = -1;

// A stored step counts only on the ladder it was stored for; with other options, or text that does
// not parse, the walk begins at 1, which is tier 1 without grass.
int StoredStep() {
    const std::string stored = Settings::GetText(Key);
    const auto parts = Split(stored, '|');
    const bool same = parts.size() == 4 && ParseInteger(parts[0]) == ladder.floor &&
                      ParseInteger(parts[1]) == ladder.hd && ParseInteger(parts[2]) == ladder.grass;
    const auto step = same ? ParseInteger(parts[3]) : std::nullopt;
    return step ? int(Clamp<std::int64_t>(*step, 0, ladder.Last())) : 1;
}

void Sync(const ZoPerformanceOptions& options) {
    const Ladder old = ladder;
    if (old.step >= 0 && old.floor == options.hdFpsFloor && old.hd == options.mapGroundHd &&
        old.grass == options.mapGrass)
        return;
    ladder = {options.hdFpsFloor, options.mapGroundHd, options.mapGrass, 0};
    if (old.step < 0) ladder.step = StoredStep();
    // Tier and grass are kept as far as the new options go: step 9 of hd 3, grass 2 becomes (2 -
    // 1) * 2 + 1 + 1 = 4 with hd 2, grass 1. Step 0 stays 0.
    if (old.step > 0)
        ladder.step = (std::min(old.TierNow(), ladder.hd) - 1) * (ladder.grass + 1) +
                      std::min(old.GrassNow(), ladder.grass) + 1;
    state = {};
}

void Go(int next, float now) {
    ladder.step = Clamp(next, 0, ladder.Last());
    state.count = 0;
    state.windowStart = state.roomySince = -1;
    state.quietUntil = now + Quiet;
    Settings::SetText(Key, fmt::format("{}|{}|{}|{}", ladder.floor, ladder.hd, ladder.grass, ladder.step));
    ZoHdAuto::Changed.Raise();
}

/// The frame rate without the slowest tenth of the frames, when a window closes.
std::optional<float> Measure(float now) {
    if (state.windowStart < 0) {
        state.windowStart = now;
        state.count = 0;
        return {};
    }
    if (state.count < std::ssize(state.frames))
        state.frames[state.count++] = Clock::UnscaledFrameTime() * 1000;
    if (now - state.windowStart < Window) return {};
    const int count = std::exchange(state.count, 0);
    state.windowStart = now;
    if (count < 2) return {};
    const auto first = state.frames.begin();
    std::sort(first, first + count);
    // Sorted, the slowest come last: of 120 frames 12 are left out, and at least one of a few,
    // which is why two are needed.
    const int kept = count - std::max(1, count / 10);
    return float(kept) * 1000 / std::max(std::accumulate(first, first + kept, 0.0f), 0.01f);
}

void Drop(bool verySlow, float now) {
    const bool trial = state.trialFrom >= 0;
    // A failed trial goes back to where it began; otherwise very slow frames halve the step, 9 to
    // 4, and slow ones take one off.
    const int next = trial ? state.trialFrom : verySlow ? ladder.step / 2 : ladder.step - 1;
    if (trial || now - state.raisedAt < Recent) {
        // The wait for the same step grows from 60 to 120, 240, 480 and 900 seconds; failing at a
        // different one starts again at 60.
        if (std::exchange(state.blocked, ladder.step) != ladder.step) state.retryDelay = FirstRetry;
        state.raisedAt = LongAgo;
        state.retryAt = now + state.retryDelay;
        state.retryDelay = std::min(2 * state.retryDelay, MaxRetry);
    }
    state.trialFrom = -1;
    // Counts as the first of two slow windows, so one more right after the pause lowers the step
    // again.
    state.slow = trial ? 0 : 1;
    Go(next, now);
}

void TryRaising(float now) {
    if (state.trialFrom >= 0) {
        if (now < state.trialUntil) return;
        state.trialFrom = -1;
        state.raisedAt = now;
        if (ladder.step >= state.blocked) state.blocked = Never;
    }
    if (state.roomySince < 0 || now - state.roomySince < Roomy || ladder.step >= ladder.Last()) return;
    if (ladder.step + 1 >= state.blocked && now < state.retryAt) return;
    state.slow = 0;
    state.trialFrom = ladder.step;
    state.trialUntil = now + Quiet + Trial;
    Go(ladder.step + 1, now);
}

}  // namespace

int ZoHdAuto::Hd(const ZoPerformanceOptions& options) {
    if (!Active(options)) return options.mapGroundHd;
    Sync(options);
    return ladder.TierNow();
}

int ZoHdAuto::Grass(const ZoPerformanceOptions& options) {
    if (!Active(options)) return options.mapGrass;
    Sync(options);
    return ladder.GrassNow();
}

int ZoHdAuto::Last() { return ladder.Last(); }

void ZoHdAuto::Tick(const ZoPerformanceOptions& options, float now, bool measuring) {
    if (std::exchange(lastFrame, Clock::FrameNumber()) == Clock::FrameNumber() || !Active(options)) return;
    Sync(options);
    if (!measuring || now < state.quietUntil) {
        state.windowStart = -1;
        return;
    }
    const std::optional<float> fps = Measure(now);
    if (!fps) return;

    // Nothing is asked for that the frame cap forbids.
    const float cap =
        FramePace::Cap() >= 1 ? float(FramePace::Cap()) : std::numeric_limits<float>::infinity();
    const float floor = std::min(float(ladder.floor), cap);
    // With floor and cap both 60, low and raise are both 55.8. Without a cap raise is 69, and
    // rates between the two neither lower the step nor count as roomy.
    const float raise = std::min(1.15f * floor, 0.93f * cap), low = 0.93f * floor;
    const bool slow = *fps < low, verySlow = *fps < 0.6f * low;
    state.slow = slow ? state.slow + 1 : 0;
    if (slow && ladder.step > 0 && (verySlow || state.trialFrom >= 0 || state.slow >= 2))
        return Drop(verySlow, now);
    // Roomy time is counted from the start of the window just closed, so three fast ones in a row
    // fill it.
    if (slow || *fps < raise)
        state.roomySince = -1;
    else if (state.roomySince < 0)
        state.roomySince = now - Window;
    TryRaising(now);
}

void ZoHdAuto::ResetStatics() {
    Changed.Clear();
    // A step of -1 makes the next Sync read the stored one again.
    lastFrame = ladder.step = -1;
    state = {};
}

}  // namespace ZoMobile
