/*
 * Runs a capture from start to files. Begin puts the recorder on an object and StartCapture
 * switches on the process-wide timers and the skill trace; OnFrame then takes one sample a frame
 * until time or room runs out. However a capture ends, it goes through Finish, which switches the
 * measuring off, builds the report and writes the files. The results lie in `last`, apart from the
 * component, so the static getters still answer after the recorder is gone.
 */
#include "diagnostics/capture/recorder.h"

#include "base/clock.h"
#include "base/files.h"
#include "base/record.h"
#include "base/settings.h"
#include "diagnostics/capture/capture_report.h"
#include "diagnostics/capture/surroundings.h"
#include "diagnostics/capture/trace_report.h"
#include "engine/draw/graphics.h"
#include "engine/draw/passes/graphics_time.h"
#include "engine/platform/machine.h"
#include "engine/scene/scene.h"
#include "quality/performance_manager.h"
#include "ui/taskbar.h"

namespace ZoMobile {

namespace {

constexpr std::size_t SamplesOfOneHeapReading = 30;

/// Of the process, whichever client records.
struct Outcome {
    // Set from StartCapture until Finish, so it also tells whether there is a capture to stop.
    Ref<ZoPerformanceRecorder> recorder;
    std::optional<CaptureSummary> summary;
    std::filesystem::path csv;
    std::string report =
        "Henüz kayıt yok. 30 sn kaydı başlat, panel kapanınca kalabalığa gir ve skill kullan. Sonra buradan "
        "raporu kopyala.";
    std::string status = "30 saniyelik ölçüm CSV olarak kaydedilir.";
} last;

// Stored text that cannot be read as a summary counts as no baseline, so the report is still made,
// only without a comparison.
std::optional<CaptureSummary> StoredBaseline() {
    try {
        return ReadJson<CaptureSummary>(Settings::GetText(ZoPerformanceRecorder::BaselineKey));
    } catch (const DataError&) {
        return {};
    }
}

}  // namespace

const std::string& ZoPerformanceRecorder::LastReport() { return last.report; }
const std::filesystem::path& ZoPerformanceRecorder::LastCsvPath() { return last.csv; }
const std::string& ZoPerformanceRecorder::Status() { return last.status; }

void ZoPerformanceRecorder::ResetStatics() {
    // Has to come first: Finish writes its results into `last`, and clearing that before would
    // lose the recorder while it is still running.
    StopCapture();
    last = {};
    ZoSkillPerformanceTrace::Reset();
}

void ZoPerformanceRecorder::Begin(SceneObject& owner) {
    if (IsRecording() || !owner.ActiveInHierarchy()) return;
    // StartCapture describes the current world, so the owner's world must be the current one for
    // that call.
    const World::Scope scope(owner.InWorld());
    owner.GetOrAdd<ZoPerformanceRecorder>().StartCapture();
}

void ZoPerformanceRecorder::StopCapture() {
    if (last.recorder) last.recorder->InOwnWorld([] { last.recorder->Finish(); });
}

float ZoPerformanceRecorder::SecondsLeft() {
    return last.recorder ? std::max(Duration - (Clock::UnscaledTime() - last.recorder->started_), 0.0f) : 0;
}

// Affects the next capture to finish; the report already held in `last` keeps its old comparison.
bool ZoPerformanceRecorder::SaveBaseline() {
    if (!last.summary) return false;
    Settings::SetText(BaselineKey, WriteJson(*last.summary));
    Settings::Save();
    return true;
}

void ZoPerformanceRecorder::StartCapture() {
    capture_ = DescribeSurroundings(Owner().InScene().Name());
    // Room for the most samples OnFrame allows, so the vector does not reallocate in the middle of
    // the measurement.
    capture_.samples.reserve(MostSamples);
    // The counts at the start; Finish replaces them with the difference.
    capture_.logs = Log::Written();
    started_ = Clock::UnscaledTime();
    // The first keeps OnFrame from sampling before a frame is complete, the second keeps out GPU
    // times that began before the capture.
    firstFrame_ = lastTiming_ = Clock::FrameNumber();
    recording_ = Measuring::Capture = true;
    ZoSkillPerformanceTrace::Start(MostSamples, TracedActors());
    ZoRuntimeTiming::Start();
    last.recorder = this;
    last.summary.reset();
    last.status = "Ölçüm sürüyor (30 sn). Paneli kapatıp aynı rotada oyna.";
}

void ZoPerformanceRecorder::OnFrame() {
    if (!recording_ || Clock::FrameNumber() == firstFrame_) return;
    TakeSample();
    // The sample limit comes first only at high rates: 8192 samples in 30 seconds is about 273
    // FPS.
    if (SecondsLeft() <= 0 || capture_.samples.size() == MostSamples) Finish();
}

void ZoPerformanceRecorder::OnPause(bool paused) {
    if (paused) Finish();
}

/// Of the frame before this one, which is the last that is complete.
void ZoPerformanceRecorder::TakeSample() {
    // Taken before the sample is added, so it is the new sample's own index.
    const std::size_t index = capture_.samples.size();
    const std::int64_t frame = Clock::FrameNumber() - 1;
    auto ticks = [frame](auto what) { return ZoRuntimeTiming::ReadFrame(frame, what); };
    CaptureSample& sample = capture_.samples.emplace_back();
    sample.time = Clock::UnscaledTime() - started_;
    sample.frame = Clock::UnscaledFrameTime() * 1000;
    sample.frameNumber = frame;
    // The timers came on in the middle of the first one.
    if (frame != firstFrame_) {
        // This sum includes the waits for presenting and pacing, while mainWork below is the loop
        // alone. The first sample keeps its -1 and so drops out of the averages.
        sample.cpu = ticks(FrameMarker::Loop) + ticks(FrameMarker::Present) + ticks(FrameMarker::PaceWait);
        sample.mainWork = ZoRuntimeTiming::Milliseconds(ticks(FrameMarker::Loop));
        sample.presentWait = ZoRuntimeTiming::Milliseconds(ticks(FrameMarker::Present));
    }
    sample.animation = ticks(FrameMarker::SamplePose);
    sample.draws = Graphics::Drawn.calls;
    sample.batches = Graphics::Drawn.looks;
    // Samples 0, 30, 60 and so on read the heap, and those between repeat the last reading. As
    // index 0 reads too, no value from an earlier capture is used.
    if (index % SamplesOfOneHeapReading == 0) heap_ = Machine::HeapBytes();
    sample.usedMemory = heap_;

    GraphicsTime::Capture();
    // The latest result can stay the same over several frames, so each is taken once. Starts of
    // 101, 101 and 103 give a time, a -1 and another time.
    if (const auto timing = GraphicsTime::Latest(); timing && timing->start > lastTiming_) {
        lastTiming_ = timing->start;
        if (timing->milliseconds > 0) sample.gpu = timing->milliseconds;
    }
    for (std::size_t w = 0; w < sample.work.size(); ++w) sample.work[w] = ticks(WorkKind(w));
    for (std::size_t m = 0; m < sample.markers.size(); ++m)
        sample.markers[m] =
            EngineMetrics[m].marker && frame != firstFrame_ ? ticks(*EngineMetrics[m].marker) : -1;
    SampleClient(sample);
    if (const auto* manager = ZoPerformanceManager::Instance()) manager->CaptureSkillTrace(index);
}

void ZoPerformanceRecorder::Finish() {
    // Pausing, disabling, stopping and the time limit all lead here; clearing the flag at once
    // lets only the first of them through.
    if (!std::exchange(recording_, false)) return;
    // Measuring ends before the report is built, so that this work is not measured. The trace is
    // stopped but not yet cleared, because the report and the skill table still read it.
    Measuring::Capture = false;
    ZoRuntimeTiming::Stop();
    ZoSkillPerformanceTrace::Stop();
    last.recorder = nullptr;
    const Log::Counts before = capture_.logs, now = Log::Written();
    capture_.logs = {now.infos - before.infos, now.warnings - before.warnings, now.errors - before.errors};
    // Summarize and CaptureReport need a sample. Without one the summary stays empty, as
    // StartCapture left it, and SaveBaseline returns false.
    if (capture_.samples.empty()) {
        last.report = "Ölçülecek tamamlanmış kare yok; tekrar kayıt başlat.";
    } else {
        last.report = CaptureReport(capture_, StoredBaseline());
        last.summary = Summarize(capture_);
    }
    // Report and summary are already in `last`, so a failed write costs only the files and is told
    // in the status.
    try {
        WriteFiles();
        last.status = "Ölçüm kaydedildi: PerformanceCaptures/" + last.csv.filename().string();
        Log::Info("ZO_PERFORMANCE_CAPTURE: {}", last.csv.string());
        ZoTaskbar::Notify("FPS kaydı tamamlandı. FPS test kutusundan raporu kopyalayabilirsin.");
    } catch (const std::exception& error) {
        last.status = std::string("Ölçüm kaydedilemedi: ") + error.what();
        Log::Warn("{}", last.status);
    }
    ZoSkillPerformanceTrace::Clear();
    capture_ = {};
}

void ZoPerformanceRecorder::WriteFiles() const {
    // One name with the time in it is shared by the four files of a capture.
    const std::string base =
        (Files::PersistentFolder() / "PerformanceCaptures" / Clock::LocalTime("%Y%m%d-%H%M%S-%f")).string();
    Files::Replace(base + ".csv", FrameCsv(capture_));
    // Set only after the table is written, so a failure there leaves the path of the earlier
    // capture.
    last.csv = base + ".csv";
    Files::Replace(base + ".txt", last.report);
    Files::Replace(base + ".engine.csv", EngineCsv(capture_));
    Files::Replace(base + ".skills.csv", TraceReport::Csv());
}

}  // namespace ZoMobile
