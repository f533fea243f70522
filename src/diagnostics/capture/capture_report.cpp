/*
 * Turns a finished capture into text: the written report, the few figures by which captures are
 * compared, and two CSV tables. CaptureReport builds one Report, whose constructor summarizes the
 * capture, and then runs its sections in order, each adding lines to the same text. Averages and
 * peaks come from SpreadOf, which leaves out negative values so that a missing measurement does
 * not pull a mean down. The totals of the work timers and the skill trace are not part of the
 * Capture but are read from process-wide state, so the report has to be made before that state is
 * cleared or started anew.
 */
#include "diagnostics/capture/capture_report.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numeric>

#include "base/clock.h"
#include "diagnostics/capture/trace_report.h"
#include "engine/draw/gpu/graphics_card.h"
#include "engine/platform/machine.h"

namespace ZoMobile {

namespace {

using Sample = CaptureSample;
using Timing = ZoRuntimeTiming;

// Divisors for SpreadOf: bytes to mebibytes, and nanoseconds to milliseconds.
constexpr double Mebibyte = 1 << 20, Millisecond = 1e6;
constexpr const char* FrameTimer = "ZoRuntimeTiming";

std::string Number(double value) { return Figure(value, 2, "desteklenmiyor"); }

/// Of one figure, over the samples that have it; -1 where none has.
struct Spread {
    // Both start below any value SpreadOf accepts, so the first accepted one becomes the peak even
    // if it is 0.
    double average = -1, peak = -1;
    int count = 0;
};
// The field may be a member pointer or a callable, since std::invoke takes both; Markers needs a
// callable to reach one element of an array. Readings of -1, 1048576 and 3145728 bytes with
// Mebibyte as the unit give an average of 2, a peak of 3 and a count of 2.
template <class Field>
Spread SpreadOf(const Capture& capture, Field field, double unit = 1) {
    Spread spread;
    double sum = 0;
    for (const Sample& sample : capture.samples) {
        const double value = double(std::invoke(field, sample)) / unit;
        // Dividing by a positive unit keeps the sign, so -1 is still recognized here, while a
        // measured 0 counts as a value.
        if (value < 0) continue;
        sum += value;
        spread.peak = std::max(spread.peak, value);
        ++spread.count;
    }
    if (spread.count) spread.average = sum / spread.count;
    return spread;
}

/// The places of the largest so many of `count` values; of equal ones the first.
template <class Value>
std::vector<std::size_t> Largest(std::size_t count, std::size_t most, Value value) {
    // Indexes are sorted instead of values, so that callers can look up the whole sample, marker
    // or timer afterwards. Values 5, 9, 9, 1 with a most of 2 give the places 1 and 2.
    std::vector<std::size_t> order(count);
    std::iota(order.begin(), order.end(), 0);
    std::stable_sort(order.begin(), order.end(),
                     [&](std::size_t a, std::size_t b) { return value(a) > value(b); });
    // Without the minimum, a short list would be padded with zeros, and place 0 would be reported
    // several times.
    order.resize(std::min(count, most));
    return order;
}

// Holds references to the capture and its samples, so it must not outlive them. The capture needs
// at least one sample, because the summary picks percentiles out of the frame times and later
// sections divide by the sample count.
class Report : public ReportText {
public:
    explicit Report(const Capture& capture)
        : capture_(capture), samples_(capture.samples), summary_(Summarize(capture)) {}

    void Frames() {
        // The total time is won back from the mean, which works as long as no frame time is
        // negative, for SpreadOf would leave such a sample out of its count.
        const double worst = SpreadOf(capture_, &Sample::frame).peak, count = double(samples_.size()),
                     sum = summary_.frame * count;
        // Counts the frames longer than a limit, from the sample at place `first` on. Passing 1
        // leaves out the first sample and is a valid start only because there is at least one.
        auto above = [&](float limit, std::size_t first = 0) {
            return std::count_if(samples_.begin() + std::ptrdiff_t(first), samples_.end(),
                                 [=](const Sample& sample) { return sample.frame > limit; });
        };
        Line("ZO FPS TEŞHİSİ v6 / {}", Clock::LocalTime("%Y-%m-%d %H:%M:%S"));
        Line("{}\n{}\nSahne: {}\n{}", capture_.device, capture_.buildInfo, capture_.scene, capture_.settings);
        Line("Kayıt: {} sn / {} kare", Number(sum / 1000), samples_.size());
        // Frames divided by total time, not the mean of the single rates: frames of 10 and 30 ms
        // give 2 * 1000 / 40 = 50 FPS, where averaging 100 and 33.3 would give 66.7. The lower
        // bounds keep both divisions away from zero.
        Line("Ortalama FPS: {} | En düşük tek kare FPS: {}", Number(count * 1000 / std::max(1.0, sum)),
             Number(1000 / std::max(0.01, worst)));
        Line("Kare ms ort / P95 / P99 / en kötü: {} / {} / {} / {}", Number(summary_.frame),
             Number(summary_.p95), Number(summary_.p99), Number(worst));
        // The first limit lies just above 1000 / 30, so a steady 30 FPS is not counted as slow.
        // The groups overlap: a frame of 120 ms is in all three.
        Line(">33 ms: {} | >50 ms: {} | >100 ms: {}", above(33.34f), above(50), above(100));
        // No garbage is collected here, so no frame is to blame on that.
        Line(">100 ms karelerden çöp toplama (GC) olanlar: 0 / {}", above(100, 1));
    }

    void Counters() {
        auto memory = [&](auto field) {
            const Spread spread = SpreadOf(capture_, field, Mebibyte);
            return Number(spread.average) + " / " + Number(spread.peak);
        };
        // SpreadOf keeps no minimum, so the lowest scale is looked up separately.
        float lowest = 1;
        for (const Sample& sample : samples_) lowest = std::min(lowest, sample.renderScale);
        // The first two fields are in nanoseconds and need the unit; the GPU time is already in
        // milliseconds.
        Line("Ana thread / render thread / GPU ort ms: {} / {} / {}", Average(&Sample::cpu, Millisecond),
             Average(&Sample::render, Millisecond), Average(&Sample::gpu));
        Line("Draw / SetPass ort: {} / {} | GC KB/kare: {} | GC toplama: 0", Average(&Sample::draws),
             Average(&Sample::batches), Average(&Sample::gc, 1024));
        Line("En çok görünür / kayıtlı görsel: {} / {} (efektler dahil)", Most(&Sample::visible),
             Most(&Sample::registered));
        Line("Bellek ort / tepe MiB: Vantor {}; grafik {}; yönetilen {}", memory(&Sample::usedMemory),
             memory(&Sample::graphicsMemory), memory(&Sample::managedMemory));
        Line("Bellek sayaçları motor tahsisleridir; birbirine eklenmez, Android süreç PSS ölçümü değildir.");
        Line("En çok görünür oyuncu / bot: {} / {}", Most(&Sample::players), Most(&Sample::bots));
        Line(
            "Görünür karakterlerde toplam animasyon iskeleti ort: {} (yerel karakter ve kaynak soket "
            "iskeletleri dahil; çizim sayısı değildir)",
            Average(&Sample::characterSkeletons));
        Line("Ağ ort: {} paket/sn, {} KB/sn | En uzun kuyruk: {} | En eski bekleyen: {} ms",
             Average(&Sample::packetsPerSecond), Average(&Sample::receiveKB), Most(&Sample::queued),
             Number(Most(&Sample::queueAgeMs)));
        Line("Log / uyarı / hata: {} / {} / {}", capture_.logs.infos, capture_.logs.warnings,
             capture_.logs.errors);
        Line("3D ölçeği ort / en düşük / en yüksek: {}% / {}% / {}% (UI ekran çözünürlüğünde)",
             Number(summary_.scale * 100), Number(lowest * 100), Number(Most(&Sample::renderScale) * 100));
    }

    void Markers() {
        Line("NPC/mob görünür ort: {} | Aktif / askıdaki mob animasyonları ort: {} / {}",
             Average(&Sample::npcs), Average(&Sample::activeNpcGraphs), Average(&Sample::suspendedNpcGraphs));
        Line("\nVANTOR İŞ / BEKLEME AYRIMI ({}, yeni gelen örnekler)", FrameTimer);
        Line("Ana thread işi / render thread işi / sunum beklemesi ort ms: {} / {} / {}",
             Average(&Sample::mainWork), Average(&Sample::renderWork), Average(&Sample::presentWait));
        Line(
            "{} sonuçları gecikmeli gelebilir; aynı yavaş kareye atanmaz. Sunum beklemesi CPU iş yükü "
            "değildir.",
            FrameTimer);
        Line("\nVANTOR / EDITOR MARKERLARI — ort ms | en yüksek ms | örnek sayısı");
        // Metrics without a marker hold -1 in each recorded sample, so their count is 0 and they
        // get the line without figures instead of a false zero.
        for (std::size_t m = 0; m < EngineMetrics.size(); ++m) {
            const Spread spread = SpreadOf(
                capture_, [m](const Sample& sample) { return sample.markers[m]; }, Millisecond);
            if (spread.count)
                Line("{}: {} | {} | {} [{}]", EngineMetrics[m].label, Number(spread.average),
                     Number(spread.peak), spread.count, EngineMetrics[m].name);
            else
                Line("{}: desteklenmiyor / örnek yok", EngineMetrics[m].label);
        }
        Line(
            "Markerlar iç içe olabilir; toplanmaz. Eksik marker ölçülmüş sıfır değildir. Ayrıntı için "
            "Profiler açılmadı / Deep Profile zorlanmadı.");
        // Visible bots are counted from 0, not -1, so the average is 0 only when no sample saw
        // one; a single bot in a single sample is enough to drop this warning.
        if (summary_.bots <= 0)
            Line("KAPSAM: Görünür bot yakalanmadı; bot kalabalığı hakkında bu kayıttan sonuç çıkarılamaz.");
        if (Timing::Of(WorkKind::SkillSpawn).calls == 0)
            Line(
                "KAPSAM: FX oluşturma çağrısı yakalanmadı; skill/efekt yükleme donması bu kayıtta "
                "ölçülmedi.");
        Line("Not: İlk kayıt karesi ölçüm kutusunun sayaç/bellek hazırlığını da içerebilir.");
    }

    void Work() {
        Line("\nKOD SÜRELERİ: ort ms/kare | en ağır çağrı ms | çağrı sayısı");
        Line("Alt çağrılar dahil; satırlar toplanmaz. Kayıt kapalıyken bu ölçüm çalışmaz.");
        // Asking for as many places as there are kinds makes this a plain sort of all of them, the
        // largest total first.
        for (std::size_t w : Largest(Timing::Size, Timing::Size,
                                     [](std::size_t w) { return Timing::Of(WorkKind(w)).ticks; })) {
            // The total is spread over all samples, whether or not the timer ran in them: 120 ms
            // over 60 samples is printed as 2 ms a frame. The peak is that of one call.
            const Timing::Total total = Timing::Of(WorkKind(w));
            Line("{}: {} | {} | {}", Timing::Label(WorkKind(w)),
                 Number(Timing::Milliseconds(total.ticks) / double(samples_.size())),
                 Number(Timing::Milliseconds(total.peak)), total.calls);
        }
        // Passes the index of the last sample. The subtraction is unsigned and would wrap around
        // for an empty capture.
        TraceReport::AppendReport(*this, samples_.size() - 1);
    }

    void SlowestFrames() {
        Line("\nEN YAVAŞ KARELER (aynı karede ölçülen en ağır üç bölüm)");
        // Works with the index because the trace is looked up by it: the recorder hands the same
        // sample index to CaptureSkillTrace.
        for (std::size_t i : Largest(samples_.size(), 6, [&](std::size_t i) { return samples_[i].frame; })) {
            const Sample& s = samples_[i];
            // The cast makes the opcode unsigned for Hex; a -1, meaning none was known, becomes
            // the largest 32-bit value.
            Line("t={} sn: {} ms; görsel={}; oyuncu={}; bot={}; NPC/mob={}; ağ={} ms; kuyruk={}; opcode=0x{}",
                 Number(s.time), Number(s.frame), s.visible, s.players, s.bots, s.npcs, Number(s.dispatchMs),
                 s.queued, Hex(std::uint32_t(s.slowOpcode)));
            Line("  3D render ölçeği: %{}", Number(s.renderScale * 100));
            // The three largest may still include 0 or -1, which the check inside drops, so a
            // frame can show fewer than three markers.
            for (std::size_t m : Largest(s.markers.size(), 3, [&](std::size_t m) { return s.markers[m]; }))
                if (s.markers[m] >= 1)
                    Line("  Vantor: {} = {} ms", EngineMetrics[m].label,
                         Number(double(s.markers[m]) / Millisecond));
            TraceReport::AppendFrame(*this, s.frameNumber, i);
            for (std::size_t w : Largest(s.work.size(), 3, [&](std::size_t w) { return s.work[w]; }))
                Line("  {}: {} ms", Timing::Label(WorkKind(w)), Number(Timing::Milliseconds(s.work[w])));
        }
        Line(
            "\nGPU/engine sayaçları cihaz destekliyorsa görünür; eksik veri sıfır sayılmaz. Kod süreleri CPU "
            "profilinin tamamı değildir.");
        Line(
            "Ana thread beklemeleri FPS/VSync sınırını da içerir. Ağdaki ms sunucu ping'i değil istemcinin "
            "paket işleme süresidir. Bu rapor tek başına kesin neden ilan etmez.");
    }

    void Comparison(const std::optional<CaptureSummary>& baseline) {
        Line("\nREFERANS / BU KAYIT");
        if (!baseline) return Line("Referans yok. Tamamlanan ölçümü test kutusundaki Referans al ile sakla.");
        const CaptureSummary &was = *baseline, &now = summary_;
        // The texts must match exactly. The device text also holds the system, the driver, the
        // engine version and the kind of build, so a change in one of these is enough to refuse
        // the comparison.
        if (was.device != now.device || was.scene != now.scene)
            return Line("Referans farklı cihaz, sürücü veya sahneye ait; karşılaştırılmadı.");
        Line("Referans zamanı: {}. Aynı rota, kalabalık ve sıcaklık kullanıcı tarafından eşleştirilmelidir.",
             was.capturedAt);
        // This only warns, and the figures still follow. Average scales of 0.80 and 0.81 bring the
        // warning, 0.800 and 0.804 do not.
        if (was.settings != now.settings || std::abs(was.scale - now.scale) > 0.005)
            Line("UYARI: Ayar/çözünürlük farklı; FPS farkı optimizasyon kazancı olarak yorumlanamaz.");
        // In the lines from here on the reference comes first and this capture second.
        Line("FPS: {} / {}", Number(1000 / std::max(0.001, was.frame)),
             Number(1000 / std::max(0.001, now.frame)));
        Line("Kare ort/P95/P99 ms: {}/{}/{} → {}/{}/{}", Number(was.frame), Number(was.p95), Number(was.p99),
             Number(now.frame), Number(now.p95), Number(now.p99));
        Line("CPU/GPU ms: {}/{} → {}/{}", Number(was.cpu), Number(was.gpu), Number(now.cpu), Number(now.gpu));
        Line("Vantor tepe bellek MiB: {} / {} | Draw: {} / {}", Number(was.memory), Number(now.memory),
             Number(was.draws), Number(now.draws));
        Line("Görünür oyuncu/bot ort: {}/{} → {}/{}", Number(was.players), Number(was.bots),
             Number(now.players), Number(now.bots));
    }

private:
    // Gives the text of Number for the average, which is handed on as -1 if no sample has the
    // figure.
    template <class Field>
    std::string Average(Field field, double unit = 1) const {
        return Number(SpreadOf(capture_, field, unit).average);
    }
    // Takes a member pointer, not any callable, so that T is deduced and whole numbers print
    // without decimals. The peak of -1 that stands for no data is raised to 0, so unlike Average
    // this does not tell missing from zero.
    template <class T>
    T Most(T Sample::*field) const {
        return T(std::max(SpreadOf(capture_, field).peak, 0.0));
    }

    const Capture& capture_;
    const std::vector<Sample>& samples_;
    const CaptureSummary summary_;
};

}  // namespace

// Sorts a copy of the frame times, as the samples themselves must stay in the order of recording.
CaptureSummary Summarize(const Capture& capture) {
    std::vector<float> frames;
    for (const Sample& sample : capture.samples) frames.push_back(sample.frame);
    std::ranges::sort(frames);
    // Nearest rank, rounded up: with 200 frames, (200 * 95 + 99) / 100 = 190, so the value at
    // index 189 is taken. One frame gives index 0 for each percentile; no frames would give an
    // index below zero.
    auto percentile = [&](std::size_t percent) { return frames[(frames.size() * percent + 99) / 100 - 1]; };
    auto average = [&](auto field) { return SpreadOf(capture, field).average; };
    // The CPU figure is the main thread's work without waiting, not Sample::cpu, which includes
    // presenting and pacing. Memory is a peak, while the other averages are means over the samples
    // that have the value.
    return {.device = capture.device,
            .scene = capture.scene,
            .settings = capture.settings,
            .capturedAt = Clock::LocalTime("%Y-%m-%dT%H:%M:%S"),
            .frame = average(&Sample::frame),
            .p95 = percentile(95),
            .p99 = percentile(99),
            .cpu = average(&Sample::mainWork),
            .gpu = average(&Sample::gpu),
            .memory = SpreadOf(capture, &Sample::usedMemory, Mebibyte).peak,
            .draws = average(&Sample::draws),
            .scale = average(&Sample::renderScale),
            .players = average(&Sample::players),
            .bots = average(&Sample::bots)};
}

std::string CaptureReport(const Capture& capture, const std::optional<CaptureSummary>& baseline) {
    Report report(capture);
    report.Frames();
    report.Counters();
    report.Markers();
    report.Work();
    report.SlowestFrames();
    report.Comparison(baseline);
    // A member of a local object is not moved by a plain return, so without std::move the whole
    // text would be copied.
    return std::move(report.text);
}

// Missing values are written as the raw -1, not as words, so a reader of the table has to filter
// them. Three lines starting with # come before the column names.
std::string FrameCsv(const Capture& capture) {
    ReportText out;
    out.Line(
        "# Unavailable counters = -1; CPU/render/animation = nanoseconds; frame/GPU = milliseconds; GC = "
        "bytes.");
    out.Line("# {} | {} | {}", Machine::This().system, GraphicsCard::This().name, GraphicsCard::Api);
    out.Line("# Scene: {} | {}", capture.scene, capture.settings);
    out.Line(
        "seconds,frame_ms,main_thread_ns,render_thread_ns,gpu_ms,gc_bytes,draw_calls,setpass,clean_pose_ns,"
        "registered,visible,dispatch_ms,queued,queue_age_ms,packets_per_sec,receive_kb_sec,packet_peak_ms,"
        "slow_opcode,players,bots,npcs,active_npc_graphs,suspended_npc_graphs,render_scale,"
        "vantor_used_bytes,graphics_used_bytes,managed_used_bytes");
    // The arguments must follow the column names above one for one, 27 of each; nothing checks
    // this, so a new column has to be added in three places. The setpass column holds batches and
    // clean_pose_ns holds animation.
    for (const Sample& s : capture.samples)
        out.Line(
            "{:.4f},{:.4f},{},{},{:.4f},{},{},{},{},{},{},{:.4f},{},{:.2f},{:.2f},{:.2f},{:.4f},{},{},{},{},{"
            "},{},{:.4f},{},{},{}",
            s.time, s.frame, s.cpu, s.render, s.gpu, s.gc, s.draws, s.batches, s.animation, s.registered,
            s.visible, s.dispatchMs, s.queued, s.queueAgeMs, s.packetsPerSecond, s.receiveKB, s.packetPeakMs,
            s.slowOpcode, s.players, s.bots, s.npcs, s.activeNpcGraphs, s.suspendedNpcGraphs, s.renderScale,
            s.usedMemory, s.graphicsMemory, s.managedMemory);
    return std::move(out.text);
}

std::string EngineCsv(const Capture& capture) {
    ReportText out{"seconds,frame_ms,main_work_ms,render_work_ms,present_wait_ms"};
    // The names are written in the order of EngineMetrics, and each row joins its markers in that
    // same order, so a metric added to that array gets its column without a change here.
    for (const EngineMetric& metric : EngineMetrics) out.text += fmt::format(",{}_ns", metric.name);
    out.text += '\n';
    for (const Sample& s : capture.samples)
        out.Line("{},{},{:.4f},{:.4f},{:.4f},{}", Number(s.time), Number(s.frame), s.mainWork, s.renderWork,
                 s.presentWait, fmt::join(s.markers, ","));
    return std::move(out.text);
}

}  // namespace ZoMobile
