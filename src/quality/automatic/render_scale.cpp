/*
 * Sets a pipeline's render scale and samples from the options and the screen. UpdateResolution
 * runs in each frame and passes on to the smooth mode or to UpdateDynamic, which compares graphics
 * times with the frame's budget; a changed screen first goes through ApplyResolutionSettings,
 * which starts the counts anew. SetResolution changes the pipeline and scale_ together, so that
 * both hold the same clamped value.
 */
#include "quality/automatic/render_scale.h"

#include <algorithm>

#include "base/numbers.h"

namespace ZoMobile {

namespace {

constexpr float Tolerance = 0.001f;

float ShorterSide(Vec2 screen) { return std::max(std::min(screen.x, screen.y), 1.0f); }

}  // namespace

float RenderScaleControl::MaximumRenderScale(const ZoPerformanceOptions& options, Vec2 screen) const {
    if (!options.enabled && !options.preserveVisualQuality) return source_.renderScale;
    const float base = options.preserveVisualQuality ? 1 : std::min(source_.renderScale, 1.0f);
    if (options.renderHeight < 1) return base;
    const float side = ShorterSide(screen);
    // A height of 720 on a shorter side of 1080 asks for 0.67 but gets 0.75, the least allowed
    // there; base bounds both.
    return Clamp(float(options.renderHeight) / side, std::min(base, std::max(720 / side, 0.75f)), base);
}

float RenderScaleControl::SmoothMinimum(float maximum, Vec2 screen) {
    // Half the scale, or what gives 540 pixels if that is more: 0.5 on a side of 1080, 0.75 on one
    // of 720.
    return std::min(maximum, std::max(0.5f, 540 / ShorterSide(screen)));
}

void RenderScaleControl::SetResolution(float scale) {
    pipeline_.renderScale = scale_ = Clamp(scale, RenderPipeline::LeastScale, RenderPipeline::MostScale);
}

void RenderScaleControl::ApplyMsaa(const ZoPerformanceOptions& options) {
    const bool off = options.enabled && (options.msaaOff || (SmoothMsaaOff() && SmoothMode(options)));
    pipeline_.samples = off ? 1 : source_.samples;
}

void RenderScaleControl::ApplyResolutionSettings(const ZoPerformanceOptions& options,
                                                 const ScaleFrame& frame) {
    const float most = MaximumRenderScale(options, frame.screen);
    if (SmoothMode(options)) {
        BeginSmooth({options, frame.now, SmoothMinimum(most, frame.screen), most});
    } else {
        ResetSmooth();
        // Only with dynamic resolution does a scale already lowered outlast a change of options;
        // the first call has no screen_ yet and starts at the top.
        const bool keeps =
            screen_ && options.enabled && options.dynamicResolution && !options.preserveVisualQuality;
        SetResolution(keeps ? std::min(scale_, most) : most);
    }
    ApplyMsaa(options);
    screen_ = frame.screen;
    slowWindows_ = fastWindows_ = 0;
    nextCheck_ = frame.now + 1;
}

void RenderScaleControl::UpdateResolution(const ZoPerformanceOptions& options, const ScaleFrame& frame) {
    if (screen_ != frame.screen) ApplyResolutionSettings(options, frame);
    const float most = MaximumRenderScale(options, frame.screen);
    if (options.preserveVisualQuality)
        SetResolution(most);
    else if (SmoothMode(options))
        UpdateSmooth({options, frame.now, SmoothMinimum(most, frame.screen), most}, frame);
    else if (options.enabled && options.dynamicResolution)
        UpdateDynamic(options, frame);
}

void RenderScaleControl::UpdateDynamic(const ZoPerformanceOptions& options, const ScaleFrame& frame) {
    GraphicsTime::Capture();
    const float most = MaximumRenderScale(options, frame.screen), least = std::min(most, 0.85f);
    if (scale_ > most + Tolerance) SetResolution(most);
    if (frame.now < nextCheck_ || frame.loading) return;
    nextCheck_ = frame.now + 0.5f;
    const auto& timing = frame.graphics;
    // A graphics time is used once. Without a new one nothing is known of the card, so the rows of
    // slow and fast windows end.
    if (!timing || timing->milliseconds <= 0 || std::exchange(timingStamp_, timing->start) == timing->start) {
        slowWindows_ = fastWindows_ = 0;
        return;
    }
    const float budget = 1000 / (options.fps >= 1 ? float(options.fps) : std::max(60.0f, frame.refreshRate));
    // At 60 frames a second the budget is 16.7 ms: above 19.2 counts as slow, below 13.3 as fast.
    // Two slow checks take 0.05 off, while a rise of 0.025 needs four fast ones.
    slowWindows_ = timing->milliseconds > 1.15f * budget ? slowWindows_ + 1 : 0;
    fastWindows_ = timing->milliseconds < 0.8f * budget ? fastWindows_ + 1 : 0;
    if (slowWindows_ >= 2 && scale_ > least + Tolerance)
        SetResolution(std::max(least, scale_ - 0.05f));
    else if (fastWindows_ >= 4 && scale_ < most - Tolerance)
        SetResolution(std::min(most, scale_ + 0.025f));
    else
        return;
    slowWindows_ = fastWindows_ = 0;
}

}  // namespace ZoMobile
