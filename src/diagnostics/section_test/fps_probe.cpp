/*
 * Finds what each feature costs by sampling frame times with it on and then off. Begin adds the
 * component, OnStarted collects the sections, and Run waits for loading to calm down, samples the
 * untouched world, goes through the sections, samples the untouched world again and publishes.
 * Measuring::SectionTest marks the test as running from Begin until OnDestroyed, which also gives
 * back the frame cap, the render scale and a section that is still off. Code that changes the
 * world for the test therefore has to leave enough behind for OnDestroyed to undo it.
 */
#include "diagnostics/section_test/fps_probe.h"

#include "base/clock.h"
#include "base/files.h"
#include "engine/draw/passes/graphics_time.h"
#include "engine/draw/passes/pipeline.h"
#include "engine/platform/device.h"
#include "engine/platform/frame_pace.h"
#include "quality/performance_manager.h"

namespace ZoMobile {

namespace {

// Also the mark by which OnDestroyed sees that the cap in force is still the test's own.
constexpr int Uncapped = 1000;

// Only compared with its earlier value, to see whether a player or mob was built in between.
std::int64_t LoadCalls() {
    return ZoRuntimeTiming::Of(WorkKind::PlayerSpawn).calls + ZoRuntimeTiming::Of(WorkKind::MobSpawn).calls;
}

}  // namespace

void ZoDeviceFpsProbe::ResetStatics() {
    Status.clear();
    LastReport.reset();
    Completed = false;
}

void ZoDeviceFpsProbe::Begin(SceneObject& owner) {
    if (Running() || !owner.ActiveInHierarchy()) return;
    if (Measuring::Capture) {
        Status = "Önce 30 sn kaydı bitmeli.";
        return;
    }
    Completed = false;
    // Cleared only in OnDestroyed, so it must not be set without a component to follow. The
    // refusals above come first for that reason.
    Measuring::SectionTest = true;
    owner.Add<ZoDeviceFpsProbe>();
}

void ZoDeviceFpsProbe::OnStarted() {
    const Scene* scene = nullptr;
    for (const Scene* one : InWorld().Scenes())
        if (one->Name().starts_with("World_")) scene = one;
    if (!scene) {
        Status = "Dünya sahnesi yok; oyuna girince tekrar dene.";
        // OnDestroyed still runs and raises Finished, but holding_ is false by then, so cap and
        // scale are left alone.
        return Destroy();
    }
    const auto* manager = Owner().Get<ZoPerformanceManager>();
    Camera* camera = manager && manager->WorldCamera() ? manager->WorldCamera() : Camera::Main();
    baseScale_ = holdScale_ = RenderPipeline::Current().renderScale;
    report_.display = ProbeReport::Display(camera);
    // A placeholder without actions: Run takes the first baseline at index 0 and switches nothing.
    sections_.push_back({"(temel)"});
    // Takes holdScale_ by reference. The resolution sections change that value, and Run's listener
    // carries it to the pipeline.
    AddDisplaySections(sections_, camera, holdScale_);
    AddTerrainSections(sections_, *scene);
    AddObjectSections(sections_, *scene, Owner());
    // Room for 128 frames a second over the 2 seconds of a sample, so that the lists need not grow
    // while frames are timed.
    frameMs_.reserve(256);
    gpuMs_.reserve(256);
    Start(Run());
}

Routine ZoDeviceFpsProbe::Run() {
    report_.frameCap = FramePace::Cap();
    FramePace::SetCap(Uncapped);
    holding_ = true;
    // Written again before each drawing, so that a scale set elsewhere meanwhile does not get into
    // the samples.
    Listen(Camera::OnBeforeDrawing, [this](Camera&) { RenderPipeline::Current().renderScale = holdScale_; });
    co_await AwaitQuiet();

    ZoRuntimeTiming::Start();
    const std::int64_t firstFrame = Clock::FrameNumber();
    const float start = Clock::UnscaledTime();
    for (std::size_t i = 0; i < sections_.size(); ++i) {
        const Section& section = sections_[i];
        Status =
            fmt::format("Bölüm testi {}/{}: {} — telefona dokunma.", i + 1, sections_.size(), section.Name);
        if (i == 0) {
            co_await Sample(report_.first);
            continue;
        }
        ProbeReport::Row row{section.Name};
        // Sampled anew right before switching off, so that slow drift, such as a warming device,
        // weighs on both samples alike. With settling, a section takes 2 times 2.8 seconds.
        co_await Sample(row.on);
        // Noted before Off runs, so that OnDestroyed can undo it if the test ends during the
        // sample.
        switchedOff_ = &section;
        section.Off();
        co_await Sample(row.off);
        // Cleared before On runs, so that OnDestroyed does not switch the section on a second
        // time.
        std::exchange(switchedOff_, nullptr)->On();
        report_.rows.push_back(std::move(row));
    }
    co_await Sample(report_.last);
    ZoRuntimeTiming::Stop();
    report_.frames = Clock::FrameNumber() - firstFrame;
    report_.seconds = Clock::UnscaledTime() - start;
    // Must come before Destroy, as listeners of Finished read Completed and LastReport.
    Publish();
    Destroy();
}

/// Until nobody has been built for a while.
Routine ZoDeviceFpsProbe::AwaitQuiet() {
    ZoRuntimeTiming::Start();
    const float start = Clock::UnscaledTime();
    std::int64_t loads = 0;
    // Leaves after 3 seconds without a new build, and after 60 in any case. If the last build is
    // seen at second 10, sampling starts at about 13.
    for (float loadedAt = start;
         Clock::UnscaledTime() - loadedAt < IdleNeeded && Clock::UnscaledTime() - start < IdleTimeout;) {
        if (std::exchange(loads, LoadCalls()) != LoadCalls()) loadedAt = Clock::UnscaledTime();
        Status = "Yükleme bitmesi bekleniyor...";
        co_await NextFrame();
    }
}

Routine ZoDeviceFpsProbe::Sample(FrameStats& stats) {
    for (const float end = Clock::UnscaledTime() + Settle; Clock::UnscaledTime() < end;) co_await NextFrame();
    frameMs_.clear();
    gpuMs_.clear();
    // The card answers some frames late; its latest answer at first is of the state before.
    const std::int64_t firstFrame = Clock::FrameNumber();
    for (const float end = Clock::UnscaledTime() + Measure;;) {
        GraphicsTime::Capture();
        co_await NextFrame();
        // The frame that crosses the end is not counted.
        if (Clock::UnscaledTime() >= end) break;
        frameMs_.push_back(Clock::UnscaledFrameTime() * 1000);
        if (const auto timing = GraphicsTime::Latest();
            timing && timing->start >= firstFrame && timing->milliseconds > 0)
            gpuMs_.push_back(float(timing->milliseconds));
    }
    stats = FrameStats::Compute(frameMs_, gpuMs_);
}

void ZoDeviceFpsProbe::Publish() {
    LastReport = report_.Text(Owner().Get<ZoPerformanceManager>());
    try {
        Files::Replace(Files::PersistentFolder() / "fps_probe.txt", *LastReport);
    } catch (const std::exception&) {
        // The clipboard has it.
    }
    Device::Current().SetClipboard(*LastReport);
    Completed = true;
    Status = "Bölüm testi bitti; rapor panoya kopyalandı.";
}

void ZoDeviceFpsProbe::OnDestroyed() {
    Measuring::SectionTest = false;
    if (holding_) {
        ZoRuntimeTiming::Stop();
        const auto* manager = Owner().Get<ZoPerformanceManager>();
        // The manager may have chosen another scale during the test, so its present one is taken
        // before that of the start.
        RenderPipeline::Current().renderScale = manager ? manager->ResolutionScale() : baseScale_;
        // A manager that has gone before has given the cap back itself.
        if (FramePace::Cap() == Uncapped) FramePace::SetCap(report_.frameCap);
    }
    if (switchedOff_) switchedOff_->On();
    // Last, so that listeners find the world restored and Running() false, and could begin anew.
    Finished();
}

}  // namespace ZoMobile
