#pragma once

#include <optional>
#include <string>
#include <vector>

namespace ZoMobile {

class ZoPerformanceManager;
inline namespace Engine {
class Camera;
}

/// Of the frames of one sample, in milliseconds.
struct FrameStats {
    static constexpr float SpikeMs = 50;
    double Median = 0, P95 = 0, Gpu = 0;  ///< Gpu is -1 where the device cannot tell
    int Spikes = 0, Frames = 0;

    /// Sorts both.
    static FrameStats Compute(std::vector<float>& frames, std::vector<float>& gpu);
};

/// What a section test has found.
struct ProbeReport {
    struct Row {
        std::string name;
        FrameStats on, off;
        double Gain() const { return on.Median - off.Median; }
    };
    std::string display;
    int frameCap = 0;  ///< before the test
    FrameStats first, last;
    std::vector<Row> rows;
    std::int64_t frames = 0;
    float seconds = 0;

    /// Two lines on how the current world is drawn.
    static std::string Display(const Camera* camera);
    /// With the totals of the work timers.
    std::string Text(const ZoPerformanceManager* manager) const;
};

}  // namespace ZoMobile
