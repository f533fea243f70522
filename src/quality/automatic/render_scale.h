#pragma once

#include <optional>
#include <vector>

#include "base/vectors.h"
#include "engine/draw/passes/graphics_time.h"
#include "engine/draw/passes/pipeline.h"
#include "quality/performance_options.h"

namespace ZoMobile {

/// What the control of the render scale knows of a frame.
struct ScaleFrame {
    float now = 0;           ///< unscaled seconds
    float milliseconds = 0;  ///< that the last frame took
    std::optional<GraphicsTime::Timing> graphics;
    Vec2 screen{1280, 720};
    float refreshRate = 60;
    int frameCap = 0;
    bool loading = false;  ///< visuals are being built
    bool probing = false;  ///< the device's frame rate is being tested
};

/// Sets the render scale and the samples of a world's pipeline: as high as the options allow, or lower while
/// frames are slow. "Dynamic" resolution follows the graphics card's time a little; the smooth mode goes by
/// frame times, much further, and tries each raise before it believes in it.
class RenderScaleControl {
public:
    /// `source` is what the game starts with.
    RenderScaleControl(RenderPipeline& pipeline, const RenderPipeline& source)
        : pipeline_(pipeline), source_(source) {}

    float Scale() const { return scale_; }
    float MaximumRenderScale(const ZoPerformanceOptions& options, Vec2 screen) const;
    static float SmoothMinimum(float maximum, Vec2 screen);
    static bool SmoothMode(const ZoPerformanceOptions& options) {
        return options.enabled && options.smoothMode && !options.preserveVisualQuality;
    }

    void ApplyResolutionSettings(const ZoPerformanceOptions& options, const ScaleFrame& frame);
    /// In each frame of the client in front.
    void UpdateResolution(const ZoPerformanceOptions& options, const ScaleFrame& frame);
    /// Forgets what the smooth mode has learnt, which otherwise passes from world to world.
    static void ResetSmooth();

private:
    /// One second of frames: what three quarters of them kept to, and the graphics card's median or 0.
    struct Window {
        float scale, frame, gpu;
        bool msaa;
    };
    struct Limits {
        const ZoPerformanceOptions& options;
        float now, least, most;
    };

    void SetResolution(float scale);
    void ApplyMsaa(const ZoPerformanceOptions& options);
    void UpdateDynamic(const ZoPerformanceOptions& options, const ScaleFrame& frame);

    // In smooth_scale.cpp.
    void BeginSmooth(const Limits& limits);
    static bool SmoothMsaaOff();
    void SetSmooth(float scale);
    void UpdateSmooth(const Limits& limits, const ScaleFrame& frame);
    std::optional<Window> Sample(const ScaleFrame& frame);
    void AfterSlow(const Limits& limits, const Window& window);
    void FailRaise(const Limits& limits, const Window& window);
    void Descend(const Limits& limits, const Window& window);
    void GiveUp(const Limits& limits, const Window& window);
    void AfterFast(const Limits& limits, const Window& window, float displayGoal);
    void TryRaise(const Limits& limits, const Window& window);
    void AddToTrail(const Window& window);

    RenderPipeline& pipeline_;
    const RenderPipeline source_;
    float scale_ = 1;
    std::optional<Vec2> screen_;  ///< when the options were last applied

    float nextCheck_ = 0;
    int slowWindows_ = 0, fastWindows_ = 0;
    std::int64_t timingStamp_ = -1;  ///< of the last graphics time that was used

    struct Smooth {
        std::vector<float> frames, gpu;
        int slow = 0, fast = 0, tight = 0;  ///< windows in a row
        float windowEnd = 0, loadingSince = 0;
        std::optional<float> trialFrom;  ///< the scale before a raise that is being tried
        bool msaaTrial = false;
        float trialEnd = 0, trialGpu = 0;
        std::vector<Window> trail;  ///< of the descent that is under way
    };
    Smooth smooth_;
};

}  // namespace ZoMobile
