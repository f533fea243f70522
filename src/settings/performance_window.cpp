/*
 * Builds the window on its first opening and afterwards only shows or hides it. Build walks
 * through PerformanceRows() once and stores, for rows with a value, the label beside a pointer to
 * the row; Refresh later asks those rows for their text. Taps run the row's own functions or
 * ChangeOptions, and the two Changed signals lead back to Refresh. While the window is open,
 * OnFrame keeps its scale right and renews the status text.
 */
#include "settings/performance_window.h"

#include <fmt/format.h>

#include "base/clock.h"
#include "base/numbers.h"
#include "base/settings.h"
#include "diagnostics/capture/recorder.h"
#include "diagnostics/diagnostics_window.h"
#include "quality/automatic/hd_auto.h"
#include "quality/performance_manager.h"
#include "settings/option_edits.h"
#include "settings/performance_rows.h"
#include "ui/farholt_theme.h"
#include "ui/hud_parts.h"
#include "ui/touch_ui.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/plain_parts.h"

namespace ZoMobile {

namespace {

constexpr Vec2 PanelSize{620, 660};
// A row with a value spans 308 to 552, with one button 244 wide or with minus, number and plus:
// 308 + 180 + 64 = 552.
constexpr float RowHeight = 44, RowStep = 52, Left = 12, Width = 540, ValueLeft = 308;
constexpr Color Brown{0.38f, 0.28f, 0.14f, 1}, Field{0.12f, 0.14f, 0.18f, 1}, Pale{0.78f, 0.82f, 0.9f, 1};

Button& MakeButton(Parent parent, const std::string& name, const Place& place, std::string text,
                   std::function<void()> click) {
    return AddButton(parent, name, place, {.color = Brown}, std::move(text), {.size = 18}, std::move(click));
}

// The label gets its width first, because the preferred height depends on where the text wraps.
// The result includes a gap of 14, so a text 20 high moves the next row down by 34.
float AddText(UiRect& list, float y, const char* text, float size, Color color = Pale) {
    Label& label = AddLabel(list, "Text", Place::TopLeft(Left, y, Width, 0), text,
                            {.size = size, .color = color, .align = Corner::Left});
    const float height = label.PreferredHeight();
    label.Rectangle().SetSize({Width, height});
    return height + 14;
}

std::string Status() {
    const auto* manager = ZoPerformanceManager::Instance();
    if (!manager) return "Performans yönetimi oyun haritasında etkinleşir.";
    return fmt::format("Görünür nesne: {} / {}  |  3D: {}  |  {}\n{}", manager->Visible().all,
                       manager->RegisteredCount(), manager->RenderResolutionLabel(), "OpenGL ES 3",
                       ZoPerformanceRecorder::Status());
}

}  // namespace

// Refresh skips a hidden panel, so showing comes first. Fit runs at once rather than waiting for
// the next OnFrame.
void ZoPerformanceWindow::Open() {
    auto* window = HudParts::Current<ZoPerformanceWindow>();
    if (!window) return;
    window->Build();
    if (!window->panel_) return;
    ShowInFront(window->panel_->Owner());
    window->Refresh();
    window->Fit();
}

void ZoPerformanceWindow::Close() {
    Settings::Save();
    if (panel_) panel_->Owner().SetActive(false);
}

void ZoPerformanceWindow::OnDestroyed() {
    Settings::Save();
    DestroyElements(panel_);
}

// ---- Building

void ZoPerformanceWindow::Build() {
    auto* canvas = Owner().GetAbove<Canvas>(Among::All);
    // A panel that exists is kept. Without a canvas panel_ stays null, which Open checks, and the
    // next Open tries again.
    if (panel_ || !canvas) return;
    panel_ = &AddImage(canvas->Root(), "ZoPerformanceWindow", {.size = PanelSize},
                       {.color = {0.04f, 0.05f, 0.08f, 0.98f}, .touch = true});
    ZoUiCanvas::PlaceWindowAboveHotbar(panel_->Rectangle());
    AddLabel(*panel_, "Title", Place::TopLeft(24, 12, 500, 40), "GÖRÜNTÜ / PERFORMANS",
             {.size = 22, .align = Corner::Left});
    MakeButton(*panel_, "Close", Place::TopLeft(564, 12, 44, 40), "X", [this] { Close(); });

    ScrollView& view = AddScrollView(*panel_, "List", Place::TopLeft(12, 64, 596, 450), {.wheelStep = 30});
    AddScrollBar(view, 16, {.color = Field}, {.color = Brown});
    float y = 0;
    // Each row starts where the heights before it end: two buttons lie at 0 and 52 and make the
    // content 104 high. Labels and buttons keep the address of their row, so the vector must stay
    // unchanged as long as the panel lives.
    for (const PerformanceRow& row : PerformanceRows()) y += AddRow(*view.Content(), y, row);
    view.SetContentHeight(y);

    status_ = &AddLabel(*panel_, "Status", Place::TopLeft(24, 522, 580, 64), "",
                        {.size = 14, .align = Corner::Left});
    auto foot = [&](float x, const char* text, std::function<void()> click) {
        MakeButton(*panel_, text, Place::TopLeft(x, 596, 178, 48), text, std::move(click));
    };
    foot(24, "Varsayılan", ZoPerformanceSettings::RestoreDefaults);
    foot(221, "FPS test kutusu", [this] {
        Close();
        ZoFpsDiagnosticsWindow::Open(Owner());
    });
    foot(418, "Kaydet / Kapat", [this] { Close(); });
    // Changes from outside the rows' buttons arrive here. Refresh ignores them while the window is
    // hidden, and Open catches up.
    Listen(ZoPerformanceSettings::Changed, [this] { Refresh(); });
    Listen(ZoHdAuto::Changed, [this] { Refresh(); });
}

float ZoPerformanceWindow::AddRow(UiRect& list, float y, const PerformanceRow& row) {
    using enum PerformanceRow::Kind;
    if (row.kind == Distance) return AddDistance(list, y);
    // The 8 above a heading counts towards its height. At y = 100 a text 20 high is drawn at 108
    // and the result is 42, so the next row starts at 142.
    if (row.kind == Heading) return 8 + AddText(list, y + 8, row.text, 16, FarholtTheme::Gold);
    if (row.kind == Help || row.kind == Note) return AddText(list, y, row.text, row.kind == Note ? 15 : 14);
    // Decided while the list is built: without a manager that supports it, the row becomes a plain
    // text and enters nothing in values_.
    if (const auto* manager = ZoPerformanceManager::Instance();
        row.kind == Adaptive && !(manager && manager->DynamicResolutionSupported()))
        return AddText(list, y, "Dinamik çözünürlük bu çalışma ortamında desteklenmiyor.", 15);

    // Whatever kind gets this far ends up in values_ and needs a value function, as Refresh calls
    // it unchecked.
    UiRect& line = AddElement(list, row.text, Place::TopLeft(0, y, 576, RowHeight));
    auto at = [](float x, float width) { return Place::TopLeft(x, 0, width, RowHeight); };
    AddLabel(line, "Title", at(Left, 280), row.text, {.size = 18, .align = Corner::Left});
    if (row.kind == FontSize) {
        MakeButton(line, "Less", at(ValueLeft, 64), "−", row.changeBack);
        values_.emplace_back(&AddLabel(line, "Value", at(ValueLeft + 87, 70), "", {.size = 18}), &row);
        MakeButton(line, "More", at(ValueLeft + 180, 64), "+", row.change);
    } else {
        // Not every row is an option, of which the settings would tell.
        Button& button = MakeButton(line, "Value", at(ValueLeft, 244), "", [this, &row] {
            row.change();
            Refresh();
        });
        // The button was made with an empty text; its own label is what Refresh fills.
        values_.emplace_back(button.Owner().GetBelow<Label>(), &row);
    }
    return RowStep;
}

// Text 30, gap 2, slider 40 and 12 below make the 84 returned.
float ZoPerformanceWindow::AddDistance(UiRect& list, float y) {
    distanceText_ = &AddLabel(list, "Distance text", Place::TopLeft(Left, y, Width, 30), "",
                              {.size = 18, .align = Corner::Left});
    distance_ = &AddSlider(
        list, "Distance", Place::TopLeft(Left, y + 32, Width, 40), {.color = Color(0)},
        {.color = FarholtTheme::Gold}, 28, [](float value) {
            ChangeOptions([value](ZoPerformanceOptions& options) { options.viewDistance = value; });
        });
    distance_->SetRange(50, 500, true);
    AddImage(*distance_, "Track", Place::Fill(0, 16, 0, 16), {.color = Brown}).Owner().SetSiblingIndex(0);
    return 84;
}

// ---- Showing

void ZoPerformanceWindow::Refresh() {
    if (!panel_ || !panel_->Owner().Active()) return;
    const ZoPerformanceOptions& options = ZoPerformanceSettings::Current();
    for (const auto& [label, row] : values_) label->SetText(row->value(options));
    // Set quietly, since the slider's own handler writes the option and would lead back here. Both
    // distance elements exist because the list has a Distance row; without one these references
    // would be null.
    distance_->SetQuietly(options.viewDistance);
    distanceText_->SetText(fmt::format("Görüş mesafesi: {} m", RoundToInt(options.viewDistance)));
}

// Takes the smallest of the wanted boost and the two scales that leave 20 units of the parent
// free, but at least 0.2. With a parent of 1280 by 720 and a boost of 1.5 the height decides: 700
// / 660 is about 1.06.
void ZoPerformanceWindow::Fit() {
    const Vec2 most = (UiRect::Of(*panel_->Owner().Parent())->Size() - 20.0f) / PanelSize;
    panel_->Rectangle().SetScale(std::max(0.2f, std::min({ZoTouchUi::ScaleBoost(), most.x, most.y})));
}

void ZoPerformanceWindow::OnFrame() {
    if (!panel_ || !panel_->Owner().Active()) return;
    Fit();
    // The text is renewed every half second by the unscaled clock. nextStatus_ starts at 0, so the
    // first visible frame fills it.
    if (Clock::UnscaledTime() < nextStatus_) return;
    nextStatus_ = Clock::UnscaledTime() + 0.5f;
    status_->SetText(Status());
}

}  // namespace ZoMobile
