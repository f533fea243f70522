#pragma once

#include <filesystem>

#include "diagnostics/capture/capture.h"
#include "engine/scene/component.h"

namespace ZoMobile {

/// Records half a minute of play, frame by frame, and then writes a report and three tables into the data
/// folder. One capture runs at a time, in whichever client; it ends early with its object.
class ZoPerformanceRecorder final : public Component {
public:
    static constexpr float Duration = 30;
    static constexpr std::size_t MostSamples = 8192;
    static constexpr const char* BaselineKey = "ZO.Performance.Baseline.v1";

    static void Begin(SceneObject& owner);
    static void StopCapture();
    static bool IsRecording() { return Measuring::Capture; }
    static float SecondsLeft();

    static const std::string& LastReport();
    static const std::filesystem::path& LastCsvPath();
    static const std::string& Status();
    /// Later reports are compared with the last capture; false while there is no finished one.
    static bool SaveBaseline();
    static void ResetStatics();

    void OnFrame() override;
    void OnPause(bool paused) override;
    void OnDisabled() override { Finish(); }

private:
    void StartCapture();
    void TakeSample();
    void Finish();
    void WriteFiles() const;

    Capture capture_;
    bool recording_ = false;
    float started_ = 0;
    std::int64_t firstFrame_ = 0, lastTiming_ = 0, heap_ = 0;
};

}  // namespace ZoMobile
