/*
 * Builds the support report panel, sends what is typed in it and keeps a block of live figures
 * below the form. Build wires the layout's buttons and fields and adds the labels that Send and
 * OnFrame write to later. Send hands the chosen category and both trimmed texts to the session,
 * then starts a waiting time. OnFrame rewrites the figures twice a second from the performance
 * manager and, when there is one, the game connection. Detailed metrics are switched on while the
 * window is open and off again when it closes.
 */
#include "diagnostics/support_window.h"

#include "base/clock.h"
#include "base/text.h"
#include "diagnostics/diagnostics_window.h"
#include "diagnostics/wording.h"
#include "engine/platform/device.h"
#include "engine/platform/frame_pace.h"
#include "engine/platform/window.h"
#include "net/connection.h"
#include "quality/performance_manager.h"
#include "quality/performance_settings.h"
#include "session/entry/security.h"

namespace ZoMobile {

namespace {

constexpr Vec2 PanelSize(364, 536);
constexpr int LongestSubject = 25, LongestMessage = 40;
/// A little more than the server's, which the status names.
constexpr float Cooldown = 31;

// The tighter direction decides the scale, after 20 units of room are kept free. A room of 1280 by
// 720 gives 1260/364 = 3.46 and 700/536 = 1.31, so the panel grows by 1.31. The limits win over
// the fit: below 0.45 the panel may be larger than its room.
void Fit(UiRect& panel, Vec2 room) {
    const Vec2 most = (room - 20.0f) / PanelSize;
    panel.SetScale(Clamp(std::min(most.x, most.y), 0.45f, 1.6f));
}

TextStyle Plain(float size, Vec2 align = Corner::Left) { return {.size = size, .align = align, .cut = true}; }

/// Of the layout's texts only the words and places count.
void Restyle(const ZoUif::Node& node, SceneObject& element) {
    // Goes through the labels below the element and chooses by the type of the layout node. A
    // string without a font height gets 12, other heights are held between 10 and 15; an edit
    // field changes in size and colour alone.
    for (Label* label : element.AllBelow<Label>(Among::All)) {
        if (node.type == ZoUif::NodeType::String)
            label->SetStyle(Plain(node.fontHeight < 1 ? 12 : Clamp(float(node.fontHeight), 10.0f, 15.0f)));
        if (node.type == ZoUif::NodeType::Button) label->SetStyle(Plain(12, Corner::Center));
        if (node.type == ZoUif::NodeType::Edit) label->SetFontSize(13), label->SetColor(Color(1));
    }
}

// Does nothing while there is no manager, so callers need not check.
void ShowDetails(bool wanted) {
    if (auto* manager = ZoPerformanceManager::Instance()) manager->SetDetailedMetrics(wanted);
}

std::string FrameFigures() {
    const auto* manager = ZoPerformanceManager::Instance();
    // Until a frame rate has been measured there is one short line instead of the whole block.
    if (!manager || manager->FramesPerSecond() <= 0) return "FPS: --";
    const ZoPerformanceManager::DetailedMetrics& details = manager->Detailed();
    const Vec2 screen = Device::Current().screenSize;
    // Both helpers rely on Figure, which writes the dashes for a value below zero. The allocated
    // bytes may be divided by 1024 before the test, since an unknown -1 stays negative.
    auto metric = [](double value) { return Figure(value, 1, "--"); };
    auto count = [](std::int64_t value) { return Figure(double(value), 0, "--"); };
    return fmt::format(
        "{:.0f} FPS  ·  {:.1f} ms  ·  En uzun kare: {:.0f} ms\nGörünen oyuncu: {}  ·  Bot: {}\n"
        "Ana iş parçacığı: {} ms · GPU: {} ms\nDraw: {} · SetPass: {} · GC: {} KB\n"
        "Oyun · {}×{} · Sınır: {} · VSync: {}",
        manager->FramesPerSecond(), manager->FrameMilliseconds(), manager->WorstFrameMilliseconds(),
        manager->Visible().players, manager->Visible().bots, metric(details.MainThreadMilliseconds),
        metric(details.GpuMilliseconds), count(details.DrawCalls), count(details.SetPassCalls),
        metric(double(details.AllocatedBytes) / 1024), screen.x, screen.y,
        ZoPerformanceSettings::FpsLabel(FramePace::Cap()), Window::VerticalSync());
}

// Starts with a line break because OnFrame appends it directly to the frame figures.
std::string NetworkFigures(const ZoConnection& game) {
    const ZoConnection::Statistics& traffic = game.Metrics();
    return fmt::format(
        "\nAğ: {:.0f} paket/sn · {:.1f} KB/sn · Kuyruk: {}\nİşleme: {:.1f} ms · Bekleyen: {:.0f} ms\n"
        "Yoğun: 0x{:02X} ({:.0f}/sn) · Ağır: 0x{:02X} ({:.1f} ms)",
        traffic.PacketsPerSecond, traffic.ReceiveKilobytesPerSecond, game.PendingDispatches(),
        traffic.PeakDispatchMilliseconds, traffic.OldestDispatchMilliseconds, traffic.BusiestOpcode,
        traffic.BusiestOpcodePerSecond, traffic.SlowestOpcode, traffic.PeakHandlerMilliseconds);
}

}  // namespace

// The typed limit given here is that of the message; Build sets the shorter one of the subject on
// its own field.
ZoSupportReportWindow::ZoSupportReportWindow()
    : ZoWindow({.resource = "UI/ZO/re_supportreport",
                .touchScale = 1.5f,
                .tag = "ZOMOBILE_SUPPORT_UIF",
                .style = LayoutStyle{.cut = SpriteCut::Inset,
                                     .mayLackPictures = true,
                                     .bare = LayoutStyle::Bare{{0.1f, 0.1f, 0.1f, 0.01f}, Color(0)},
                                     .staysPressed = false,
                                     .typedLimit = LongestMessage,
                                     .typedMargins = Vec2(8, 3),
                                     .finish = Restyle},
                .inSafeArea = false,
                .fit = Fit}) {}

void ZoSupportReportWindow::Build(LayoutView& view) {
    UiRect& panel = view.Root();
    panel.Owner().SetName("ZO_SupportReport");
    panel.SetSize(PanelSize);
    view.Click("btn_bug", [this] { SelectCategory(View(), Bug); });
    view.Click("btn_bot", [this] { SelectCategory(View(), Bot); });
    view.Click("btn_report", [this] { Send(); });
    view.Edit("edit_subject", {.limit = LongestSubject, .letters = LetterSet::Latin});
    view.Edit("edit_message", {.limit = LongestMessage, .letters = LetterSet::Latin, .lines = true});

    // The added pieces are placed by hand down the panel: the status ends at 345, the dark
    // background runs from 349 to 487 and the button from 490 to 528, inside the height of 536.
    // Moving one means checking its neighbours.
    status_ = &AddLabel(panel, "ReportStatus", Place::TopLeft(34, 329, 298, 16), "", Plain(11));
    status_->SetColor({1, 0.84f, 0.52f, 1});
    AddImage(panel, "PerformanceBackground", Place::TopLeft(25, 349, 314, 138),
             {.color = Color(16, 20, 27, 235) / 255.0f});
    performance_ =
        &AddLabel(panel, "LivePerformance", Place::TopLeft(33, 352, 298, 130), "FPS ölçülüyor…", Plain(12));
    AddButton(panel, "OpenFpsDiagnostics", Place::TopLeft(25, 490, 314, 38),
              {.color = {0.16f, 0.22f, 0.3f, 1}}, [this] {
                  Close();
                  ZoFpsDiagnosticsWindow::Open(Owner());
              });
    // A child of the panel and not of the button, with the same top and height, so the two have to
    // be moved together.
    AddLabel(panel, "DiagnosticsLabel", Place::TopLeft(30, 490, 304, 38), "FPS test kutusu / raporu kopyala",
             Plain(14, Corner::Center));
    // Gives the two category buttons their first tint, to match the category that a report would
    // carry.
    SelectCategory(view, Bug);
}

void ZoSupportReportWindow::OnOpened() { ShowDetails(true); }
// Also reached through OnDisabled, so it may run twice in a row; it must stay harmless when
// repeated.
void ZoSupportReportWindow::OnClosed() { ShowDetails(false); }

// Takes the view as an argument because Build passes the one it is working on, while the clicks
// pass View(). Both pictures are tinted on every call, which greys the one chosen before.
void ZoSupportReportWindow::SelectCategory(const LayoutView& view, Category category) {
    constexpr Color Grey(0.5f, 0.5f, 0.5f, 1);
    category_ = category;
    for (const auto& [id, own] : {std::pair("btn_bug", Bug), {"btn_bot", Bot}})
        if (auto* image = view.Get<Image>(id)) image->SetColor(own == category ? Color(1) : Grey);
}

void ZoSupportReportWindow::Send() {
    auto *subject = View().Get<InputField>("edit_subject"), *message = View().Get<InputField>("edit_message");
    if (!subject || !message) return;
    // The next time starts at zero, so the first report need not wait.
    if (Clock::UnscaledTime() < nextReportAt_) return status_->SetText("Rapor için 30 saniye bekle.");
    // The session is tested before it is used. A refusal returns here, before the waiting time
    // starts and before the fields are emptied, so the player can correct the text and send again
    // at once.
    if (!Session() || !Session()->Security().SendSupportReport(category_, Trimmed(subject->Text()),
                                                               Trimmed(message->Text())))
        return status_->SetText("Konu ve açıklamayı doldur (25/40 karakter).");
    // A report sent at second 100 blocks the next one until second 131.
    nextReportAt_ = Clock::UnscaledTime() + Cooldown;
    status_->SetText("Rapor sunucuya gönderildi.");
    subject->SetText("");
    message->SetText("");
}

void ZoSupportReportWindow::OnFrame() {
    if (!Visible() || Clock::UnscaledTime() < nextPerformanceRefresh_) return;
    nextPerformanceRefresh_ = Clock::UnscaledTime() + 0.5f;
    // Asked for again at each refresh, so the metrics also come on when the manager appeared after
    // the window opened, or when something else has switched them off meanwhile.
    ShowDetails(true);
    // Without a session or a game connection the network lines are left out and the frame figures
    // stand alone.
    const ZoConnection* game = Session() ? Session()->GameConnection() : nullptr;
    performance_->SetText(FrameFigures() + (game ? NetworkFigures(*game) : ""));
}

}  // namespace ZoMobile
