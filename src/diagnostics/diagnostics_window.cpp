/*
 * Gives the player a panel to start a capture or the section test, to follow its status and to
 * copy the report. Build creates the labels that the other methods write to, and while the panel
 * is visible OnFrame has Refresh update them twice a second. The recorder and the probe hold the
 * progress and the results; showProbe_ only decides whose report is on view. Starting a
 * measurement hides the panel, and the end of a section test brings it back through the probe's
 * Finished event.
 */
#include "diagnostics/diagnostics_window.h"

#include <cmath>

#include "base/clock.h"
#include "base/numbers.h"
#include "diagnostics/capture/recorder.h"
#include "diagnostics/section_test/fps_probe.h"
#include "engine/platform/device.h"
#include "quality/performance_manager.h"
#include "ui/taskbar.h"
#include "ui/touch_ui.h"

namespace ZoMobile {

namespace {

using Recorder = ZoPerformanceRecorder;
using Probe = ZoDeviceFpsProbe;

constexpr Vec2 PanelSize(620, 572);
constexpr float ReportHeight = 278, RefreshSeconds = 0.5f;

// Takes the tighter of both directions after 20 units are left free. In a room of 1300 by 800 that
// is 780 / 572, about 1.36, which touch devices get in full, while others stop at 1.
void Fit(UiRect& panel, Vec2 room) {
    constexpr float ForFingers = 1.6f;
    const Vec2 most = (room - 20.0f) / PanelSize;
    panel.SetScale(Clamp(std::min(most.x, most.y), 0.1f, ZoTouchUi::Active() ? ForFingers : 1));
}

}  // namespace

// Build is handed over as a callback, so the labels stay null until the frame has run it.
ZoFpsDiagnosticsWindow::ZoFpsDiagnosticsWindow()
    : frame_({.size = PanelSize, .fit = Fit}, [this](LayoutView& view) { Build(view); }) {}

void ZoFpsDiagnosticsWindow::Open(SceneObject& owner) { owner.GetOrAdd<ZoFpsDiagnosticsWindow>().Show(); }

void ZoFpsDiagnosticsWindow::Build(LayoutView& view) {
    UiRect& panel = view.Root();
    panel.Owner().SetName("FPSDiagnostics");
    panel.Owner().Get<Image>()->SetColor({0.035f, 0.045f, 0.065f, 0.98f});
    auto button = [&](const char* caption, Place place, std::function<void()> click) {
        AddButton(panel, caption, place, {.color = {0.18f, 0.23f, 0.3f, 1}}, caption, {.size = 15},
                  std::move(click));
    };
    AddLabel(panel, "Text", Place::TopLeft(16, 10, 520, 30), "MOBİL FPS TEST KUTUSU",
             {.size = 21, .align = Corner::TopLeft});
    button("X", Place::TopLeft(560, 8, 44, 38), [this] { frame_.Hide(); });
    status_ = &AddLabel(panel, "Text", Place::TopLeft(16, 49, 588, 58), "",
                        {.size = 15, .align = Corner::TopLeft, .cut = true});

    scroll_ = &AddScrollView(panel, "ReportScroll", Place::TopLeft(16, 114, 588, ReportHeight));
    scroll_->Owner().GetOrAdd<Image>().SetColor({0, 0, 0, 0.35f});
    // The label lies in the scrolled content and starts as tall as the view; Refresh lets it grow
    // with its text.
    report_ = &AddLabel(*scroll_->Content(), "Report", Place::TopLeft(8, 0, 566, ReportHeight), "",
                        {.size = 14, .color = {0.9f, 0.93f, 1, 1}, .align = Corner::TopLeft});

    button("30 sn kaydet", Place::TopLeft(16, 406, 184, 48), [this] { StartCapture(); });
    // Refreshes at once, or the result would wait for the next turn of OnFrame.
    button("Bitir / sonucu göster", Place::TopLeft(210, 406, 194, 48), [this] {
        Recorder::StopCapture();
        Refresh();
    });
    button("Raporu kopyala", Place::TopLeft(414, 406, 190, 48), [this] { CopyReport(); });
    button("Son ölçümü referans al", Place::TopLeft(16, 464, 588, 44), [this] { KeepReference(); });
    button("Otomatik bölüm testi (~7 dk, telefona dokunma)", Place::TopLeft(16, 516, 588, 44),
           [this] { StartSectionTest(); });
}

// ---- What it shows

void ZoFpsDiagnosticsWindow::Show() {
    if (frame_.Show()) Refresh();
}

void ZoFpsDiagnosticsWindow::OnFrame() {
    // Unscaled time keeps the panel going whatever the time scale of the game. Say moves
    // refreshAt_ further ahead to hold a message.
    if (!frame_.Visible() || Clock::UnscaledTime() < refreshAt_) return;
    refreshAt_ = Clock::UnscaledTime() + RefreshSeconds;
    Refresh();
}

// The probe's report needs both the flag and an existing text; otherwise the recorder's is shown.
const std::string& ZoFpsDiagnosticsWindow::CurrentReport() const {
    return showProbe_ && Probe::LastReport ? *Probe::LastReport : Recorder::LastReport();
}

void ZoFpsDiagnosticsWindow::Refresh() {
    // A running test goes before a running capture. The seconds left are rounded up, so 12.2 reads
    // 13 and the countdown does not show 0 while time remains.
    if (Probe::Running())
        Say(Probe::Status);
    else if (Recorder::IsRecording())
        Say(fmt::format("Kayıt sürüyor: {} sn kaldı. Paneli kapatıp oynamaya devam edebilirsin.",
                        std::ceil(Recorder::SecondsLeft())));
    else
        Say("Gerçek cihaz ölçümü. 30 sn kaydet → kalabalıkta oyna → raporu kopyala.\n" + Recorder::Status());
    // An unchanged report is left alone. Setting it again would reset the scroll position on each
    // refresh, and nobody could read further down.
    if (report_->Text() == CurrentReport()) return;
    report_->SetText(CurrentReport());
    // Never lower than the view: a text of 300 gives 312 with its margin, one of 100 gives 278.
    // Label and content must get the same height.
    const float height = std::max(ReportHeight, report_->PreferredHeight() + 12);
    UiRect::Of(report_->Owner())->SetHeight(height);
    scroll_->SetContentHeight(height);
    scroll_->SetOffset(0);
}

// With seconds given, the next refresh is put off, as Refresh writes its own status over the
// message. Without them refreshAt_ is untouched.
void ZoFpsDiagnosticsWindow::Say(std::string status, float seconds) {
    status_->SetText(std::move(status));
    if (seconds > 0) refreshAt_ = Clock::UnscaledTime() + seconds;
}

// ---- Its buttons

SceneObject& ZoFpsDiagnosticsWindow::Host() const {
    // The probe looks for the performance manager on its own object, so the manager's object is
    // preferred and the window's is the fallback.
    const auto* manager = ZoPerformanceManager::Instance();
    return manager ? manager->Owner() : Owner();
}

void ZoFpsDiagnosticsWindow::StartCapture() {
    if (Probe::Running()) return Say("Bölüm testi sürüyor.");
    // From now on the report on view is the recorder's, even if a section test has left one.
    showProbe_ = false;
    Recorder::Begin(Host());
    frame_.Hide();
    ZoTaskbar::Notify(
        "FPS kaydı başladı: 30 sn kalabalığa gir, hareket et ve skill kullan. Sonra FPS test kutusundan "
        "raporu kopyala.");
}

void ZoFpsDiagnosticsWindow::CopyReport() {
    // While something is measured, the report on view would be an earlier one, so copying is
    // refused.
    if (Recorder::IsRecording()) return Say("Kayıt sürüyor. Bitmesini bekle veya Bitir düğmesine bas.");
    if (Probe::Running()) return Say("Bölüm testi sürüyor; bitince rapor otomatik kopyalanır.");
    Device::Current().SetClipboard(CurrentReport());
    Say("Rapor panoya kopyalandı. Sohbete yapıştırabilirsin.", 4);
}

void ZoFpsDiagnosticsWindow::KeepReference() {
    Say(Recorder::SaveBaseline()
            ? "Referans kaydedildi. Sonraki ölçümde FPS, CPU/GPU ve bellek karşılaştırması rapora eklenecek."
            : "Önce bir ölçümü tamamla; devam eden kayıt referans alınmaz.",
        5);
}

void ZoFpsDiagnosticsWindow::StartSectionTest() {
    if (Recorder::IsRecording()) return Say("Önce 30 sn kaydı bitmeli.");
    // Ends a subscription that an earlier attempt may have left, so that one test has one handler.
    probeFinished_.End();
    // Subscribed before Begin, so that a test that ends early is noticed too.
    probeFinished_ = Listen(Probe::Finished, [this] { OnProbeFinished(); });
    Probe::Begin(Host());
    // Begin can decline, for example with an inactive owner. The panel then stays open.
    if (!Probe::Running()) return;
    frame_.Hide();
    ZoTaskbar::Notify(
        "Bölüm testi başladı (~7 dk). Kalabalık bir yerde dur, telefona dokunma. Bitince bu pencere açılır, "
        "rapor panoya kopyalanır.");
}

void ZoFpsDiagnosticsWindow::OnProbeFinished() {
    probeFinished_.End();
    // A test that broke off leaves the recorder's report on view.
    showProbe_ = Probe::Completed;
    // Without its panel the world is going, and nothing is to be built in it.
    if (!status_) return;
    // Show comes first, because it refreshes and would write over the message below.
    Show();
    Say(Probe::Completed ? "Bölüm testi bitti. Rapor panoya kopyalandı; sohbete yapıştırabilirsin."
                         : Probe::Status,
        6);
}

}  // namespace ZoMobile
