#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "base/log_counts.h"
#include "base/measuring/timing.h"

namespace ZoMobile {

/// A stretch of the engine's frame in reports. Some have no marker: this engine has no editor, no thread that
/// draws and no collector of garbage.
struct EngineMetric {
    const char* label;
    const char* name;
    std::optional<FrameMarker> marker;
};
constexpr std::array<EngineMetric, 18> EngineMetrics{{
    {"Oyun döngüsü", "Loop", FrameMarker::Loop},
    {"Editor döngüsü", "EditorLoop", {}},
    {"Script Update toplam", "FrameCallbacks", FrameMarker::FrameCallbacks},
    {"Script OnAfterAnimation toplam", "AfterAnimation", FrameMarker::AfterAnimation},
    {"Render pipeline", "Drawing", FrameMarker::Drawing},
    {"Kamera çizim hazırlığı", "DrawList", FrameMarker::DrawList},
    {"Render thread döngüsü", "RenderThreadLoop", {}},
    {"GPU / sunum bekleme", "RenderThreadPresentWait", {}},
    {"Render thread bekleme", "RenderThreadWait", {}},
    {"FPS sınırı bekleme", "PaceWait", FrameMarker::PaceWait},
    {"Görüntüyü sunma", "Present", FrameMarker::Present},
    {"UI hazırlığı", "CanvasPrepare", FrameMarker::CanvasPrepare},
    {"UI geometri birleştirme", "CanvasBatch", FrameMarker::CanvasBatch},
    {"Animator", "Animation", FrameMarker::Animation},
    {"Animasyon motoru", "LegacyAnimation", {}},
    {"Fizik", "Physics", FrameMarker::Physics},
    {"Çöp toplama", "GarbageCollection", {}},
    {"Asset yükleme", "AssetLoad", FrameMarker::AssetLoad},
}};

/// One frame of a capture; -1 stands for what could not be measured.
struct CaptureSample {
    float time = 0;   ///< seconds since the start
    float frame = 0;  ///< milliseconds
    float renderScale = 1;
    std::int64_t frameNumber = 0;
    std::int64_t cpu = -1, render = -1, animation = -1;  ///< nanoseconds
    std::int64_t draws = -1, batches = -1;
    std::int64_t gc = -1, usedMemory = -1, graphicsMemory = -1, managedMemory = -1;  ///< bytes
    double gpu = -1, mainWork = -1, renderWork = -1, presentWait = -1;               ///< milliseconds
    int registered = 0, visible = 0, players = 0, bots = 0, npcs = 0;
    int activeNpcGraphs = 0, suspendedNpcGraphs = 0, characterSkeletons = 0;
    double dispatchMs = -1, queueAgeMs = -1, packetsPerSecond = -1, receiveKB = -1, packetPeakMs = -1;
    int queued = -1, slowOpcode = -1;
    std::array<std::int64_t, ZoRuntimeTiming::Size> work{};    ///< ticks
    std::array<std::int64_t, EngineMetrics.size()> markers{};  ///< nanoseconds
};

/// What a capture has recorded, beside the totals of the work timers and the skill trace.
struct Capture {
    std::string settings, scene, device, buildInfo;
    std::vector<CaptureSample> samples;
    Log::Counts logs;
};

/// The figures by which captures are compared.
struct CaptureSummary {
    std::string device, scene, settings, capturedAt;
    double frame = 0, p95 = 0, p99 = 0, cpu = 0, gpu = 0, memory = 0, draws = 0, scale = 0, players = 0,
           bots = 0;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("device", device);
        field("scene", scene);
        field("settings", settings);
        field("capturedAt", capturedAt);
        field("frame", frame);
        field("p95", p95);
        field("p99", p99);
        field("cpu", cpu);
        field("gpu", gpu);
        field("memory", memory);
        field("draws", draws);
        field("scale", scale);
        field("players", players);
        field("bots", bots);
    }
};

}  // namespace ZoMobile
