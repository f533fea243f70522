/*
 * Boils the frame times of a sample down to a few figures and words the report of the section
 * test. Compute serves each sample of the probe; Display is taken before anything is switched, and
 * Text is called once the rows and both baselines are filled. A row's gain is the difference of
 * two medians, which single slow frames hardly move, and Text ranks the rows by it.
 */
#include "diagnostics/section_test/probe_report.h"

#include <algorithm>

#include "base/clock.h"
#include "base/measuring/timing.h"
#include "diagnostics/wording.h"
#include "engine/draw/gpu/graphics_card.h"
#include "engine/draw/passes/pipeline.h"
#include "engine/platform/device.h"
#include "engine/platform/machine.h"
#include "engine/scene/scene.h"
#include "quality/performance_manager.h"
#include "quality/performance_settings.h"

namespace ZoMobile {

namespace {

// Indexed by the number of the preset, so the order must follow its enum.
constexpr const char* PresetNames[] = {"Performance", "Balanced", "Quality", "Custom", "FullHd"};
const char* PresetName() { return PresetNames[int(ZoPerformanceSettings::Current().preset)]; }

std::string Ms(double value) { return Figure(value, 1, "-"); }
// The sign changes at -0.05, where one decimal starts to show it. So -0.04 reads +0.0 and not
// -0.0, and -0.3 reads -0.3.
std::string Signed(double value) { return (value <= -0.05 ? "-" : "+") + Fixed(std::abs(value), 1); }
std::string Short(const FrameStats& stats) {
    return fmt::format("{} ms (GPU {}, p95 {}, tk {})", Ms(stats.Median), Ms(stats.Gpu), Ms(stats.P95),
                       stats.Spikes);
}
// The rate comes from the median: 20 ms read 50.0 FPS. The lower bound keeps the zero median of an
// empty sample from dividing by zero.
std::string Baseline(const FrameStats& stats) {
    return Fixed(1000 / std::max(0.001, stats.Median), 1) + " FPS, " + Short(stats);
}

}  // namespace

FrameStats FrameStats::Compute(std::vector<float>& frames, std::vector<float>& gpu) {
    const std::size_t count = frames.size();
    // Without frames all figures are 0, Gpu included.
    if (count == 0) return {};
    std::ranges::sort(frames);
    std::ranges::sort(gpu);
    // Relies on the sorting above. With an even count the upper of the two middle values is the
    // median, so 10, 20, 30, 40 give 30. For ten frames P95 is index 9, the longest. A spike is
    // longer than 50 ms; one of exactly 50 does not count.
    return {.Median = frames[count / 2],
            .P95 = frames[std::min(count - 1, std::size_t(float(count) * 0.95f))],
            .Gpu = gpu.empty() ? -1 : gpu[gpu.size() / 2],
            .Spikes = int(frames.end() - std::ranges::upper_bound(frames, SpikeMs)),
            .Frames = int(count)};
}

std::string ProbeReport::Display(const Camera* camera) {
    const RenderPipeline& pipeline = RenderPipeline::Current();
    const ZoPerformanceOptions& options = ZoPerformanceSettings::Current();
    // The size that the world is drawn in: 2400 by 1080 at a scale of 0.8 gives 1920 by 864. A
    // missing camera is reported below as post-processing off.
    const Vec2 pixels = Device::Current().screenSize * pipeline.renderScale;
    ReportText out;
    out.Line("Görüntü: 3D %{} ({}x{}) | MSAA {} | HDR {} | post-process {} | gölge mesafesi {} m",
             RoundToInt(100 * pipeline.renderScale), RoundToInt(pixels.x), RoundToInt(pixels.y),
             pipeline.samples, OnOff(pipeline.hdr), OnOff(camera && camera->postProcessing),
             Fixed(pipeline.shadowDistance, 0));
    out.Line(
        "Ayar: profil {} | kalite koruması {} | parlama {} | 3D sınırı {} | dinamik çözünürlük {} | oyuncu "
        "sınırı {} | görüş {} m | FPS ayarı {} | akıcılık önceliği {} | MSAA ayarı {}",
        PresetName(), OnOff(options.preserveVisualQuality), OnOff(options.screenBloom),
        options.renderHeight < 1 ? "ekran" : std::to_string(options.renderHeight) + "p",
        OnOff(options.dynamicResolution), options.maxCharacters, Fixed(options.viewDistance, 0), options.fps,
        OnOff(options.smoothMode), OnOff(!options.msaaOff));
    return out.text;
}

std::string ProbeReport::Text(const ZoPerformanceManager* manager) const {
    const Device& device = Device::Current();
    ReportText out;
    out.Line("ZO TELEFON BÖLÜM TESTİ {} sahne={}", Clock::LocalTime("%Y-%m-%d %H:%M"),
             Scenes::Active().Name());
    out.Line("Cihaz: {} | {} | {} | ekran {}x{} {} Hz", Machine::This().model, GraphicsCard::This().name,
             GraphicsCard::Api, device.screenSize.x, device.screenSize.y, Fixed(device.refreshRate, 0));
    out.Line("Kalite {} | FPS sınırı (testten önce) {} | Pellor {}", PresetName(), frameCap,
             RenderPipeline::Name);
    // Display has ended its own lines, so it is appended as it is.
    out.text += display;
    if (manager)
        out.Line("Görünen: oyuncu {}, bot {}, NPC/mob {}", manager->Visible().players,
                 manager->Visible().bots, manager->Visible().npcs);
    out.Line("Temel başta: {}", Baseline(first));
    // Warns when the last baseline is over 15 percent slower than the first, so from 20 ms on
    // anything above 23. The sections in between were then measured under changing conditions.
    out.Line("Temel sonda: {}{}", Baseline(last),
             last.Median > 1.15 * first.Median ? "  [ISINMA/YAVAŞLAMA OLABİLİR]" : "");
    out.Line("GC 0, {} sn, {} kare", Fixed(seconds, 0), frames);

    out.Line("Kod bölümleri (ms/kare | en kötü ms | çağrı):");
    for (std::size_t w = 0; w < ZoRuntimeTiming::Size; ++w) {
        // The total is spread over all frames of the test, at least one, so that a test without
        // frames does not divide by zero.
        const ZoRuntimeTiming::Total total = ZoRuntimeTiming::Of(WorkKind(w));
        const double each = ZoRuntimeTiming::Milliseconds(total.ticks) /
                            double(std::max<std::int64_t>(frames, 1)),
                     worst = ZoRuntimeTiming::Milliseconds(total.peak);
        // Either limit is enough. A single 12 ms call in 6000 frames averages only 0.002 ms but is
        // still listed for its peak.
        if (each >= 0.02 || worst >= 5)
            out.Line("  {}: {} | {} | {}", ZoRuntimeTiming::Label(WorkKind(w)), Fixed(each, 2),
                     Fixed(worst, 1), total.calls);
    }

    out.Line("Kapatınca kazanç (medyan kare ms; GPU ayrı; ±1 ms gürültü):");
    // Ranked in a copy, since Text is const and rows keep the order of the test.
    std::vector<Row> ranked = rows;
    // The greatest gain first; features whose absence made frames slower end up at the bottom with
    // a negative gain.
    std::ranges::stable_sort(ranked, std::greater(), &Row::Gain);
    // The GPU gain is given only if both samples have a GPU time, since the -1 of a missing one
    // would enter the difference as if measured.
    for (const Row& row : ranked)
        out.Line("  {} ms{}  {}  | açık {} / kapalı {}", Signed(row.Gain()),
                 row.on.Gpu >= 0 && row.off.Gpu >= 0 ? " (GPU " + Signed(row.on.Gpu - row.off.Gpu) + ")" : "",
                 row.name, Short(row.on), Short(row.off));
    return out.text;
}

}  // namespace ZoMobile
