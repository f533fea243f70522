/*
 * Checks what a performance capture records and how it is reported. Work is measured in scopes and
 * booked to kinds, frames and skills; the recorder gathers this from Begin until it is stopped,
 * full, paused or without its owner, then writes a text report and tables. Time comes from the
 * test's own clock, so the expected figures are exact. Timing, trace and recorder are static and
 * have to be off again when a capture ends.
 */
#include "base/measuring/skill_trace.h"
#include "base/text.h"
#include "content/traced_load.h"
#include "core/game_session.h"
#include "diagnostics/capture/capture_report.h"
#include "diagnostics/capture/trace_report.h"
#include "quality/performance_manager.h"
#include "session/self/magic.h"
#include "tests/diagnostics/diagnostics_rig.h"

namespace ZoMobile {

using Recorder = ZoPerformanceRecorder;
using Trace = ZoSkillPerformanceTrace;
using CaptureTest = DiagnosticsTest;

// The outer scope lasts 2 + 3 = 5 ms and the inner one 3 ms. Nested time counts twice, so the
// total is 8 ms in two calls with a peak of 5. All 8 ms go to the second frame, where both scopes
// end, although the outer one began in the first.
TEST_F(CaptureTest, NestedScopesCountInFullAndInTheFrameOfTheirEnd) {
    constexpr WorkKind kind = WorkKind::Ground;
    auto ms = [](std::int64_t ticks) { return RoundToInt(ZoRuntimeTiming::Milliseconds(ticks)); };
    {
        // Opened before the start, so it leaves no trace even though it ends while timing is on.
        const auto early = ZoRuntimeTiming::Measure(kind);
        ZoRuntimeTiming::Start();
        const auto outer = ZoRuntimeTiming::Measure(kind);
        rig.clock.Frame(0.002);
        const auto inner = ZoRuntimeTiming::Measure(kind);
        rig.clock.Pass(0.003);
    }
    ZoRuntimeTiming::Stop();
    const auto total = ZoRuntimeTiming::Of(kind);
    EXPECT_EQ(std::tuple(ms(total.ticks), total.calls, ms(total.peak)), std::tuple(8, 2, 5));
    EXPECT_EQ(ms(ZoRuntimeTiming::ReadFrame(Clock::FrameNumber(), kind)), 8);
    EXPECT_EQ(ZoRuntimeTiming::ReadFrame(Clock::FrameNumber() + 2, kind), 0);
}

TEST_F(CaptureTest, TheReportNamesSlowWorkAndItsFrames) {
    int frame = 0;
    // Frames 50 to 52 take 10 + 110 = 120 ms, the others 10 + 1 = 11 ms.
    Burden(Make("Cape"), [&] { return ++frame >= 50 && frame <= 52 ? 0.11 : 0.001; });
    Recorder::Begin(*host);
    // No baseline can be saved while the recording runs.
    EXPECT_FALSE(Recorder::SaveBaseline());
    // These frames last about 33 s, by which time the recording has ended by itself.
    Frames(3000);
    ASSERT_FALSE(Recorder::IsRecording());

    const std::string& report = Recorder::LastReport();
    EXPECT_THAT(report, HasSubstr(">33 ms: 3 | >50 ms: 3 | >100 ms: 3\n"));
    EXPECT_THAT(
        report,
        HasSubstr("Kayıt kapalıyken bu ölçüm çalışmaz.\nPelerin simülasyonu / mesh: 1.12 | 110.00 |"));
    const std::string slowest = report.substr(report.find("EN YAVAŞ KARELER"));
    // A frame is closed when the next one begins: 49 frames of 11 ms, then 10 + 110 ms, then 10 ms
    // up to the next step make 0.669 s, shown as 0.67. The other two follow 0.12 s apart.
    for (const char* time : {"0.67", "0.79", "0.91"})
        EXPECT_THAT(slowest, HasSubstr(std::string("t=") + time + " sn: 120.00 ms"));
    EXPECT_THAT(slowest, HasSubstr("İzlenen açık FX yok.\n  Pelerin simülasyonu / mesh: 110.00 ms"));
    EXPECT_THAT(slowest, HasSubstr("Vantor: Script Update toplam = 110.00 ms"));
    EXPECT_THAT(report, HasSubstr("Editor döngüsü: desteklenmiyor / örnek yok"));

    auto file = [](const char* ending) {
        return Files::ReadText(std::filesystem::path(Recorder::LastCsvPath()).replace_extension(ending))
            .value();
    };
    EXPECT_EQ(file("txt"), report);
    // The number is the line of the column names: three lines stand before them in the first
    // table, none in the second. Names and first row must have equally many columns.
    for (const auto& [ending, header] : {std::pair("csv", 3), {"engine.csv", 0}}) {
        const std::string text = file(ending);
        const auto lines = Split(text, '\n');
        EXPECT_EQ(Split(lines[header], ',').size(), Split(lines[header + 1], ',').size()) << ending;
    }
    EXPECT_TRUE(file("skills.csv").starts_with("frame,seconds,operation"));
}

TEST_F(CaptureTest, EndsWhenItIsFullPausedOrWithoutItsObject) {
    Recorder::Begin(*host);
    // Stopped before a frame was complete, so there is nothing to report or to save.
    Recorder::StopCapture();
    EXPECT_EQ(Recorder::LastReport(), "Ölçülecek tamamlanmış kare yok; tekrar kayıt başlat.");
    EXPECT_FALSE(Recorder::SaveBaseline());

    Recorder::Begin(*host);
    // Short frames fill the 8192 places in about 25 s, sooner than the recording would end by
    // time.
    Frames(8192, 0.003);
    EXPECT_THAT(Recorder::LastReport(), HasSubstr("/ 8192 kare"));

    Recorder::Begin(*host);
    Frames(2);
    FrameLoop::Pause(true);
    EXPECT_THAT(Recorder::LastReport(), HasSubstr("/ 2 kare"));

    // Saving fails from here on. The report must still be made and the failure told in the status.
    SpoilDataFolder();
    Recorder::Begin(*host);
    Frames(3);
    host->Destroy();
    EXPECT_FALSE(Recorder::IsRecording() || ZoRuntimeTiming::Active() || Trace::Active());
    EXPECT_TRUE(Recorder::Status().starts_with("Ölçüm kaydedilemedi: "));
    EXPECT_THAT(Recorder::LastReport(), HasSubstr("/ 3 kare"));
}

TEST_F(CaptureTest, IsComparedWithABaselineOfTheSameScene) {
    auto record = [&](SceneObject& owner, double seconds) {
        Recorder::Begin(owner);
        Frames(10, seconds);
        Recorder::StopCapture();
        return Recorder::LastReport();
    };
    // An unreadable baseline counts as none.
    Settings::SetText(Recorder::BaselineKey, "{broken");
    EXPECT_THAT(record(*host, 0.02), HasSubstr("Referans yok."));
    EXPECT_TRUE(Recorder::SaveBaseline());
    // Frames of 20 ms give 50 FPS and those of 10 ms give 100. Getting faster brings no warning.
    EXPECT_THAT(record(*host, 0.01), AllOf(HasSubstr("\nFPS: 50.00 / 100.00\n"), Not(HasSubstr("UYARI"))));
    // Made outside the test's scene, so the baseline of that scene does not apply.
    EXPECT_THAT(record(SceneObject::Make("Elsewhere"), 0.01), HasSubstr("karşılaştırılmadı."));

    Capture hundred;
    // Filled from slow to fast, so the percentiles come out right just if the samples are put in
    // order first. Of 1 to 100 ms the 95th is 95.
    for (int ms = 100; ms > 0; --ms) hundred.samples.push_back({.frame = float(ms)});
    EXPECT_EQ(std::pair(Summarize(hundred).p95, Summarize(hundred).p99), std::pair(95.0, 99.0));
}

TEST_F(CaptureTest, WorkInsideASkillsPacketIsChargedToThatSkill) {
    const World::Scope scope(scene->InWorld());
    ZoPerformanceManager::Ensure(*host);
    // Runs while the packet is handled. The failed load and the two sparks name no skill, so they
    // can get it only from the trace around them.
    rig->Magic().OnMagicProcess.Subscribe([&](const MagicProcessInfo&) {
        const auto effect = Trace::Fx(7);
        TracedLoad<DataAsset>("no/\"such\"");
        for (int part = 0; part < 2; ++part) ZoPerformanceVisual::Attach(Make("Spark"), ZoVisualKind::Effect);
    });
    Recorder::Begin(*host);
    rig.Receive(WizMagicProcess, u8(3), u32(5), u16(65535), u16(65535), Bytes(14));
    // The skill is cleared once the packet is done, or later work would be charged to it.
    EXPECT_EQ(Trace::Current.Skill, 0u);
    // Quotes inside a field are doubled, as CSV asks. Of the two 65535 in the packet, one is
    // printed as it is and the other as target -1.
    EXPECT_THAT(
        TraceReport::Csv(),
        HasSubstr(R"(,7,65535,"65535 / kayıt sırasında aktör çözülemedi",-1,3,Network,"no/""such""",0)"));
    // Twelve effects outside a packet have no known user. With the one of the skill that makes
    // thirteen, and the report must say that one layer no longer fits its list.
    for (int fx = 100; fx < 112; ++fx) {
        const auto effect = Trace::Fx(fx);
        ZoPerformanceVisual::Attach(Make("Glow"), ZoVisualKind::Effect);
    }
    Frames(1);
    Recorder::StopCapture();
    EXPECT_THAT(Recorder::LastReport(),
                HasSubstr("hedef=-1; aşama=EFFECTING; kaynak=Network; katman=2; görünürlük izni olan=2"));
    EXPECT_THAT(Recorder::LastReport(), HasSubstr("FX=100; kullanan=bilinmiyor"));
    EXPECT_THAT(Recorder::LastReport(), HasSubstr("Liste sınırını aşan katman: 1"));
    EXPECT_THAT(Recorder::LastReport(), HasSubstr("; EKSİK"));
}

TEST_F(CaptureTest, TheTraceIsBoundedAndKeepsNothingOfAnEarlierCapture) {
    Trace::Start(1);
    {
        const auto earlier = Trace::Warmup(1);
        // Restarted while a scope of the earlier capture is open; when that scope ends it must not
        // write into the new one.
        Trace::Start(1);
    }
    EXPECT_THAT(Trace::Entries(), IsEmpty());
    // One more than fits: the last entry is dropped and counted.
    for (std::size_t i = 0; i <= Trace::Capacity; ++i) Trace::Sent(1, 1, 1, 1);
    EXPECT_EQ(std::pair(Trace::Entries().size(), Trace::Dropped()),
              std::pair(Trace::Capacity, std::size_t(1)));
    Trace::Reset();
}

}  // namespace ZoMobile
