/*
 * Steers the render scale by frame times. Sample gathers a second of frames into a Window;
 * UpdateSmooth compares it with memory.goal and hands it to AfterSlow, which undoes a trial,
 * descends or accepts a slower goal, or to AfterFast, which ends trials and starts new ones. What
 * was learnt of the device lies in memory, shared by all controls in the process, while smooth_
 * holds the counts and trials of one control. BeginSmooth has to come first, as it sets the scale
 * and the end of the first window.
 */
#include <algorithm>
#include <cmath>
#include <utility>

#include "base/numbers.h"
#include "quality/automatic/render_scale.h"

namespace ZoMobile {

namespace {

constexpr float Tolerance = 0.001f;
constexpr std::size_t MostSamples = 128, LeastSamples = 5, SmoothTrail = 16;
// In seconds.
constexpr float TrialTime = 3, Believed = 300;
constexpr float SmoothRetry = 20, LongestRetry = 180;
constexpr float SmoothMsaaRetry = 600, LongestMsaaRetry = 3600, MsaaRest = 120;
constexpr float FlapHold = 60, LongestFlapHold = 600;

/// A scale that was too much for the device; none while `scale` is 0.
struct TooHigh {
    float scale = 0, gpu = 0, until = 0;
    bool Forbids(float wanted, float now) const {
        return scale > 0 && now < until && wanted >= scale - Tolerance;
    }
};

/// What was learnt of the device. A new world begins where the last one ended.
struct Memory {
    float scale = -1;
    float goal = 0;  ///< for a frame, in milliseconds
    int cap = 0;     ///< of the frame rate, that the goal was made for
    float retryAt = 0, retryDelay = SmoothRetry;
    TooHigh ceiling;  ///< where a raise failed
    float slope = 0;  ///< graphics time for each unit of the scale's square
    TooHigh flap;     ///< what was last left downwards
    float flapHold = FlapHold;
    float futile = 0, futileUntil = 0;  ///< a frame time at which fewer pixels did not help
    bool msaaOff = false;
    float msaaRetryAt = 0, msaaDelay = SmoothMsaaRetry;

    void SetGoal(float milliseconds) {
        goal = milliseconds;
        ceiling.scale = slope = flap.scale = retryAt = 0;
        retryDelay = SmoothRetry;
    }
    void LearnSlope(float higher, float higherGpu, float lower, float lowerGpu) {
        // Graphics time is taken to grow with the pixels, the square of the scale: 12 ms at 1 and
        // 8.4 ms at 0.8 give 3.6 / 0.36 = 10.
        const float pixels = higher * higher - lower * lower;
        if (higherGpu > 0 && lowerGpu > 0 && pixels > Tolerance)
            slope = std::max(0.0f, (higherGpu - lowerGpu) / pixels);
    }
};
Memory memory;

/// Empties the list; 0 when it had too few.
float TakeAt(std::vector<float>& samples, std::size_t index) {
    std::ranges::sort(samples);
    const float value = samples.size() < LeastSamples ? 0 : samples[index];
    samples.clear();
    return value;
}

}  // namespace

void RenderScaleControl::ResetSmooth() { memory = {}; }
bool RenderScaleControl::SmoothMsaaOff() { return memory.msaaOff; }

void RenderScaleControl::SetSmooth(float scale) {
    SetResolution(scale);
    memory.scale = scale_;
}

void RenderScaleControl::BeginSmooth(const Limits& limits) {
    SetSmooth(Clamp(memory.scale > 0 ? memory.scale : limits.most, limits.least, limits.most));
    // Only the last second of a window is sampled, so the first two after a start are left out.
    smooth_ = {.windowEnd = limits.now + 3, .loadingSince = limits.now};
}

std::optional<RenderScaleControl::Window> RenderScaleControl::Sample(const ScaleFrame& frame) {
    auto &frames = smooth_.frames, &gpu = smooth_.gpu;
    if (!frame.loading) smooth_.loadingSince = frame.now;
    // Loading that never ends is how this place is.
    const bool counts = !frame.probing && (!frame.loading || frame.now - smooth_.loadingSince >= 4);
    if (counts && frame.now >= smooth_.windowEnd - 1 && frames.size() < MostSamples) {
        frames.push_back(frame.milliseconds);
        GraphicsTime::Capture();
        const auto& timing = frame.graphics;
        if (timing && timing->milliseconds > 0 && std::exchange(timingStamp_, timing->start) != timing->start)
            gpu.push_back(float(timing->milliseconds));
    }
    if (frame.now < smooth_.windowEnd) return {};
    smooth_.windowEnd = frame.now + 1;
    // Has to be worked out before TakeAt, which empties the lists even when the window is then
    // thrown away.
    const bool enough = frames.size() >= LeastSamples && !frame.probing;
    // Of 60 sorted frames the one at index 45 is taken, so that a few long frames do not make a
    // window slow.
    const Window window{scale_, TakeAt(frames, frames.size() * 3 / 4), TakeAt(gpu, gpu.size() / 2),
                        pipeline_.samples > 1};
    return enough ? std::optional(window) : std::nullopt;
}

void RenderScaleControl::UpdateSmooth(const Limits& limits, const ScaleFrame& frame) {
    if (scale_ < limits.least - Tolerance || scale_ > limits.most + Tolerance)
        SetSmooth(Clamp(scale_, limits.least, limits.most));
    const std::optional<Window> window = Sample(frame);
    if (!window) return;

    float displayGoal = 1000 / (frame.refreshRate < 30 ? 60 : frame.refreshRate);
    if (frame.frameCap >= 1) displayGoal = std::max(displayGoal, 1000 / float(frame.frameCap));
    // The goal starts at 0, so the first window sets it. Later a new cap or a slower display does,
    // as the goal may not be shorter than the display allows.
    if (frame.frameCap != memory.cap || memory.goal < displayGoal) {
        memory.cap = frame.frameCap;
        memory.SetGoal(displayGoal);
        memory.futileUntil = 0;
        smooth_.trail.clear();
    }
    const float goal = memory.goal;
    // With a goal of 16.7 ms, slow is above 18 and fast is up to 17.2. A window between them ends
    // both rows and still goes to AfterFast.
    smooth_.slow = window->frame > 1.08f * goal ? smooth_.slow + 1 : 0;
    smooth_.fast = window->frame <= 1.03f * goal ? smooth_.fast + 1 : 0;
    smooth_.tight = goal > 1.01f * displayGoal && window->frame <= 0.8f * goal ? smooth_.tight + 1 : 0;
    smooth_.slow > 0 ? AfterSlow(limits, *window) : AfterFast(limits, *window, displayGoal);
}

// ---- Down

void RenderScaleControl::AddToTrail(const Window& window) {
    auto& trail = smooth_.trail;
    const bool other = trail.empty() || std::abs(trail.back().scale - window.scale) > Tolerance ||
                       trail.back().msaa != window.msaa;
    if (other && trail.size() < SmoothTrail)
        trail.push_back(window);
    else
        trail.back() = window;
}

void RenderScaleControl::AfterSlow(const Limits& limits, const Window& window) {
    if (!smooth_.trail.empty()) AddToTrail(window);
    // One slow window is enough against a trial; otherwise it takes two in a row.
    if (!smooth_.trialFrom && !smooth_.msaaTrial && smooth_.slow < 2) return;
    smooth_.tight = smooth_.fast = smooth_.slow = 0;
    if (std::exchange(smooth_.msaaTrial, false)) {
        memory.msaaOff = true;
        memory.msaaRetryAt = limits.now + memory.msaaDelay;
        memory.msaaDelay = std::min(2 * memory.msaaDelay, LongestMsaaRetry);
        ApplyMsaa(limits.options);
    } else if (smooth_.trialFrom) {
        FailRaise(limits, window);
    } else if (limits.now < memory.futileUntil &&
               std::abs(window.frame - memory.futile) <= 0.05f * memory.futile) {
        // Fewer pixels did not help at about this frame time before, so it is accepted as the goal
        // instead of descending again.
        memory.SetGoal(1.02f * window.frame);
        memory.futileUntil = limits.now + Believed;
    } else if (window.msaa || scale_ > limits.least + Tolerance) {
        Descend(limits, window);
    } else {
        GiveUp(limits, window);
    }
}

void RenderScaleControl::FailRaise(const Limits& limits, const Window& window) {
    memory.ceiling = {scale_, window.gpu, limits.now + Believed};
    // Must come before SetSmooth: here scale_ is still the scale that failed, and trialFrom the
    // one to go back to.
    memory.LearnSlope(scale_, window.gpu, *smooth_.trialFrom, smooth_.trialGpu);
    SetSmooth(*std::exchange(smooth_.trialFrom, std::nullopt));
    memory.retryAt = limits.now + memory.retryDelay;
    // The waits are 20, 40, 80, 160, then 180 seconds, until a raise outlasts its trial or the
    // goal is set anew.
    memory.retryDelay = std::min(2 * memory.retryDelay, LongestRetry);
}

void RenderScaleControl::Descend(const Limits& limits, const Window& window) {
    if (smooth_.trail.empty()) AddToTrail(window);
    const bool verySlow = window.frame > 1.3f * memory.goal;
    if (verySlow) smooth_.slow = 1;  // the next slow window acts at once
    const float lower = std::max(limits.least, scale_ - (verySlow ? 0.1f : 0.05f));
    // With a most of 1 the scale goes to 0.95 and 0.9; as 0.85 would be below nine tenths, MSAA
    // goes first and the scale stays. It also goes when the scale has reached its least.
    if (window.msaa && (lower < 0.9f * limits.most - Tolerance || scale_ <= limits.least + Tolerance)) {
        memory.msaaOff = true;
        memory.msaaRetryAt = std::max(memory.msaaRetryAt, limits.now + MsaaRest);
        return ApplyMsaa(limits.options);
    }
    const bool again = std::abs(scale_ - memory.flap.scale) <= Tolerance;
    // Leaving the same scale downwards again doubles the time it is held back, from 60 up to 600
    // seconds, which damps swinging between two scales.
    memory.flapHold = again ? std::min(2 * memory.flapHold, LongestFlapHold) : FlapHold;
    memory.flap = {scale_, window.gpu, limits.now + memory.flapHold};
    SetSmooth(lower);
}

/// Nothing is left to lower. The goal becomes what the device can do, and the scale the highest one on the
/// way down that was hardly slower.
void RenderScaleControl::GiveUp(const Limits& limits, const Window& window) {
    // Comes first because it clears the ceiling and the slope that are set below.
    memory.SetGoal(1.02f * window.frame);
    auto& trail = smooth_.trail;
    // For a trail of 1.0 at 30 ms, 0.9 at 24 and 0.5 at 22, the limit is 25.3: the scale returns
    // to 0.9, the goal becomes 24.5, and 1.0 the ceiling.
    const auto enough =
        std::ranges::find_if(trail, [&](const Window& step) { return step.frame <= 1.15f * window.frame; });
    if (enough != trail.end()) {
        memory.goal = std::max(memory.goal, 1.02f * enough->frame);
        // The descent gained hardly anything over its first scale, so AfterSlow is told not to
        // repeat it at this frame time. Otherwise the entry found is not the first one, and
        // enough[-1] exists.
        if (std::abs(enough->scale - trail.front().scale) <= Tolerance) {
            memory.futile = enough->frame;
            memory.futileUntil = limits.now + Believed;
        } else if (const Window& before = enough[-1]; before.scale > enough->scale + Tolerance) {
            memory.ceiling = {before.scale, before.gpu, limits.now + Believed};
            if (before.msaa == enough->msaa)
                memory.LearnSlope(before.scale, before.gpu, enough->scale, enough->gpu);
        }
        SetSmooth(Clamp(enough->scale, limits.least, limits.most));
    }
    trail.clear();
}

// ---- Up

void RenderScaleControl::AfterFast(const Limits& limits, const Window& window, float displayGoal) {
    smooth_.trail.clear();
    // A trial that got this far without a slow window has succeeded, so the waits start from their
    // shortest again.
    if (limits.now >= smooth_.trialEnd) {
        if (std::exchange(smooth_.trialFrom, std::nullopt)) memory.retryDelay = SmoothRetry;
        if (std::exchange(smooth_.msaaTrial, false)) memory.msaaDelay = SmoothMsaaRetry;
    }
    if (smooth_.tight > 4) {
        memory.SetGoal(std::max(displayGoal, 1.02f * window.frame));
        smooth_.tight = smooth_.fast = 0;
        return;
    }
    if (smooth_.tight > 0 || smooth_.fast < 4 || smooth_.trialFrom || smooth_.msaaTrial) return;
    if (scale_ < limits.most - Tolerance) return TryRaise(limits, window);
    // MSAA comes back last: at the highest scale, after 30 fast windows in a row and its own
    // waiting time, and then only on trial.
    if (!memory.msaaOff || limits.options.msaaOff || source_.samples <= 1 || smooth_.fast < 30 ||
        limits.now < memory.msaaRetryAt)
        return;
    memory.msaaOff = false;
    smooth_.msaaTrial = true;
    smooth_.fast = 0;
    smooth_.trialEnd = limits.now + TrialTime;
    ApplyMsaa(limits.options);
}

void RenderScaleControl::TryRaise(const Limits& limits, const Window& window) {
    const TooHigh &ceiling = memory.ceiling, &flap = memory.flap;
    const float higher = std::min(limits.most, scale_ + (ceiling.scale > 0 || flap.scale > 0 ? 0.05f : 0.1f));
    // With a slope of 10, going from 0.8 to 0.9 adds 0.17 * 10 = 1.7 ms; without one the time
    // grows with the pixels, from 8 ms to 10.1.
    const float predicted = memory.slope > 0 ? window.gpu + (higher * higher - scale_ * scale_) * memory.slope
                                             : window.gpu * (higher / scale_) * (higher / scale_);
    bool blocked = false;
    // Graphics times decide where both are known, retryAt otherwise. That early return leaves
    // `fast` as it is, so the next fast window asks again, while `blocked` demands four more.
    if (ceiling.Forbids(higher, limits.now)) {
        if (window.gpu > 0 && ceiling.gpu > 0)
            blocked = predicted > 0.97f * ceiling.gpu;
        else if (limits.now < memory.retryAt)
            return;
    }
    // Without graphics times the scale that was last left stays shut until its hold runs out.
    if (flap.Forbids(higher, limits.now) &&
        !(window.gpu > 0 && std::max(window.gpu, predicted) <= 0.97f * flap.gpu))
        blocked = true;
    smooth_.fast = 0;
    if (blocked) return;
    smooth_.trialFrom = scale_;
    smooth_.trialEnd = limits.now + TrialTime;
    smooth_.trialGpu = window.gpu;
    SetSmooth(higher);
}

}  // namespace ZoMobile
