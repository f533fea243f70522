/*
 * Builds one panel with three pages, of which Show leaves one active. Texts that can change are
 * stored in values_ together with a function that reads the current value, and RefreshLabels runs
 * them all. Buttons made by MakeButton do their work and then call RefreshLabels, so a handler
 * need not update any text itself. Hide just removes the panel from view, while Close also saves.
 */
#include "settings/visual_size_window.h"

#include "base/log.h"
#include "base/numbers.h"
#include "base/settings.h"
#include "base/text.h"
#include "control/walking/gyro_look.h"
#include "control/walking/joystick_layout.h"
#include "hud/kills/kill_feed_window.h"
#include "quality/visual_sizes.h"
#include "ui/hud_parts.h"
#include "ui/touch_ui.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/plain_parts.h"
#include "world/objects/loot_reward.h"

namespace ZoMobile {

namespace {

using Sizes = ZoVisualSizeSettings;
using Tilt = ZoCameraMotionSettings;

constexpr Vec2 PanelSize{420, 744};
constexpr Color Brown{0.38f, 0.28f, 0.14f, 1}, Yellow{1, 0.92f, 0.45f, 1}, Green{0.45f, 1, 0.55f, 1};

constexpr Place Wide(float y, float height = 48) { return Place::TopLeft(20, y, 380, height); }
constexpr Place Left(float y) { return Place::TopLeft(20, y, 186, 48); }
constexpr Place Right(float y) { return Place::TopLeft(214, y, 186, 48); }

void AddTitle(UiRect& page, const char* title) {
    AddLabel(page, "Label", Place::TopLeft(20, 10, 320, 44), title, {.size = 22, .align = Corner::Left});
}

// The member pointer picks the switch. The whole set is copied and handed back, so the other
// values stay as they are.
void Flip(bool Tilt::Values::*flag) {
    Tilt::Values values = Tilt::Current();
    values.*flag = !(values.*flag);
    Tilt::Set(values);
}

}  // namespace

// EnsurePanel leaves a new panel hidden, so the first call finds it inactive and goes on to show
// it. A call while it is open closes and saves.
void ZoVisualSizeWindow::Toggle() {
    auto* window = HudParts::Current<ZoVisualSizeWindow>();
    if (!window) return Log::Warn("ZOMOBILE_SETTINGS: HUD bulunamadi");
    window->EnsurePanel();
    if (!window->panel_) return Log::Warn("ZOMOBILE_SETTINGS: panel olusturulamadi");
    if (window->panel_->Owner().Active()) return window->Close();
    ShowInFront(window->panel_->Owner());
    window->RefreshLabels();
}

void ZoVisualSizeWindow::EnsureShortcutButton(Component& hud) {
    auto* canvas = hud.Owner().GetAbove<Canvas>(Among::All);
    // The child's name marks that the button is there, so repeated calls add no second one.
    if (!canvas || canvas->Root().Owner().Child("SettingsShortcut")) return;
    AddButton(canvas->Root(), "SettingsShortcut", Place::At(Corner::TopRight, {-16, -16}, {110, 44}),
              {.color = {Vec3(Brown), 0.95f}}, "Ayar ±", {.size = 18, .bold = true}, Toggle);
}

// ---- Building

void ZoVisualSizeWindow::EnsurePanel() {
    if (panel_) return;
    auto* canvas = Owner().GetAbove<Canvas>(Among::All);
    // The component may not lie below a canvas; then any canvas of the client serves. If there is
    // none, panel_ stays null, Toggle logs it and a later call tries again.
    if (!canvas) canvas = ZoClientContext::Find<Canvas>();
    if (!canvas) return;
    panel_ = &AddImage(canvas->Root(), "ZoVisualSizeWindow", {.size = PanelSize},
                       {.color = {0.04f, 0.05f, 0.08f, 0.97f}, .touch = true});
    ZoUiCanvas::PlaceWindowAboveHotbar(panel_->Rectangle());
    // In the order of the enum Page, whose last entry, Pages, is the count.
    constexpr const char* names[] = {"General", "Motion", "Joystick"};
    for (std::size_t page = 0; page < Pages; ++page)
        pages_[page] = &AddElement(*panel_, names[page], Place::Fill());
    BuildGeneral(*pages_[General]);
    BuildMotion(*pages_[Motion]);
    BuildJoystick(*pages_[Joystick]);
    Show(General);
    // Sets the first scale. It has to come before Hide, because it does nothing on an inactive
    // panel.
    OnAfterAnimation();
    Hide();
    // For sizes that change by other means than this panel's buttons. Listening starts after the
    // pages are built, when the elements that RefreshLabels uses exist.
    Listen(Sizes::Changed, [this] { RefreshLabels(); });
}

void ZoVisualSizeWindow::BuildGeneral(UiRect& page) {
    AddTitle(page, "AYARLAR");
    MakeButton(page, Place::TopLeft(352, 8, 48, 48), "X", [this] { Close(); });
    // The inner functions copy `what`, as they run long after this helper has returned. Rows are
    // 82 high and start 84 apart: 48, 132, 216, 300.
    auto size = [&](const char* title, float y, VisualSize what) {
        StepRow(
            page, title, y, [what] { return Sizes::Format(what, Sizes::Of(what)); },
            [what](int steps) { Sizes::Nudge(what, steps); });
    };
    size("Karakter boyutu", 48, VisualSize::Character);
    size("Ekran zoom", 132, VisualSize::Camera);
    size("Nick / kafa mesafesi", 216, VisualSize::Nameplate);
    StepRow(
        page, "Klan kolluk yeri", 300, [] { return Sizes::FormatClanArmbandPart(Sizes::ClanArmbandPart()); },
        Sizes::NudgeClanArmbandPart);
    AddLabel(page, "Label", Wide(384, 22), "Üst kol  /  Ön kol  /  El  (sağ kol)",
             {.size = 13, .color = {0.78f, 0.82f, 0.9f, 1}});

    AddLabel(page, "Label", Place::TopLeft(20, 412, 96, 48), "Auto loot",
             {.size = 17, .align = Corner::Left});
    autoLoot_ = &Value(page, Place::TopLeft(112, 412, 96, 48), {.size = 18, .bold = true},
                       [] { return ZoLootRewardComet::AutoLootEnabled() ? "AÇIK" : "KAPALI"; });
    MakeButton(page, Right(412), "Aç / Kapat",
               [] { ZoLootRewardComet::SetAutoLootEnabled(!ZoLootRewardComet::AutoLootEnabled()); });
    MakeButton(page, Left(466), "Varsayılan", Sizes::Reset);
    MakeButton(page, Right(466), "Kaydet", [this] { Close(); });
    MakeButton(page, Wide(520), "Performans / FPS", [this] {
        // Hides without saving; a later Close or OnDestroyed does that. The panel goes first, so
        // that it does not stay open beside what the action shows.
        Hide();
        HudActions::Run(HudAction::Performance);
    });
    MakeButton(page, Left(574), "Skill bar aç / kapat", [] { HudActions::Run(HudAction::Hotbar); });
    MakeButton(page, Right(574), "Ölüm bildirimi", [this] {
        Hide();
        ZoKillFeedSettingsWindow::Open();
    });
    MakeButton(page, Left(628), "Parti aç / kapat", [] { HudActions::Run(HudAction::PartyPanel); });
    MakeButton(page, Right(628), "PM listesi aç / kapat", [] { HudActions::Run(HudAction::Inbox); });
    MakeButton(page, Left(682), "Kamera / Jiroskop", [this] { Show(Motion); });
    MakeButton(page, Right(682), "Joystick konumu", [this] { Show(Joystick); });
}

void ZoVisualSizeWindow::BuildMotion(UiRect& page) {
    AddTitle(page, "KAMERA / JİROSKOP");
    // Support is asked first, so a device without the sensor never reads as on or off.
    Value(page, Wide(62, 32), {.size = 17}, [] {
        return !Tilt::Supported()        ? "Bu cihazda sensör desteklenmiyor"
               : Tilt::Current().enabled ? "Jiroskop: AÇIK"
                                         : "Jiroskop: KAPALI";
    });
    // Kept in a member because RefreshLabels makes it unusable where the sensor is not supported.
    motionToggle_ = &MakeButton(page, Wide(100), "Aç / Kapat", [] { Flip(&Tilt::Values::enabled); });
    // One tap changes the factor by 0.1: from 1.0 a plus gives 1.1, shown as "1.1×". The single
    // decimal matches the step.
    auto sensitivity = [&](const char* title, float y, float Tilt::Values::*axis) {
        StepRow(
            page, title, y, [axis] { return Fixed(Tilt::Current().*axis, 1) + "×"; },
            [axis](int steps) {
                Tilt::Values values = Tilt::Current();
                values.*axis += 0.1f * float(steps);
                Tilt::Set(values);
            });
    };
    sensitivity("Yatay hassasiyet", 156, &Tilt::Values::horizontal);
    sensitivity("Dikey hassasiyet", 240, &Tilt::Values::vertical);
    Value(page, Wide(338, 32), {.size = 15}, [] {
        // Returns a std::string because two character pointers could not be joined with +.
        auto state = [](bool on) { return std::string(on ? "Açık" : "Kapalı"); };
        return "Ters eksen: Yatay " + state(Tilt::Current().invertX) + " / Dikey " +
               state(Tilt::Current().invertY);
    });
    MakeButton(page, Left(374), "Yatay ekseni ters çevir", [] { Flip(&Tilt::Values::invertX); });
    MakeButton(page, Right(374), "Dikey ekseni ters çevir", [] { Flip(&Tilt::Values::invertY); });
    Value(page, Wide(438, 32), {.size = 17},
          [] { return Tilt::Current().onlyFreeLook ? "Mod: Göz kontrolü basılıyken" : "Mod: Sürekli"; });
    MakeButton(page, Wide(474), "Kullanım modunu değiştir", [] { Flip(&Tilt::Values::onlyFreeLook); });
    MakeButton(page, Wide(538), "Bu konumu nötr kabul et", Tilt::Calibrate);
    AddLabel(page, "Label", Wide(598, 64),
             "Cihazı rahat tuttuğun konumda kalibre et.\nDokunmatik kamera kontrolü açık kalır.",
             {.size = 15});
    MakeButton(page, Wide(682), "Geri", [this] { Show(General); });
}

void ZoVisualSizeWindow::BuildJoystick(UiRect& page) {
    constexpr float Step = 24;
    AddTitle(page, "JOYSTICK KONUMU");
    AddLabel(page, "Label", Wide(66, 64),
             "Joystick chat'ten bağımsızdır; chat'i\nsürüklemek joystick'i oynatmaz.",
             {.size = 16, .align = Corner::Left});
    // Axis 0 gives the direction (1, 0) and axis 1 gives (0, 1). A minus on the second row thus
    // moves the stick by (0, -24), and that row lies at 146 + 84 = 230.
    for (int axis : {0, 1})
        StepRow(
            page, axis == 0 ? "Yatay konum" : "Dikey konum", 146 + 84 * float(axis),
            [axis] { return std::to_string(RoundToInt(ZoJoystickLayout::Offset()[axis])); },
            [axis](int steps) { ZoJoystickLayout::Nudge(Vec2(1 - axis, axis) * Step * float(steps)); });
    MakeButton(page, Wide(342), "Varsayılan konuma sıfırla", ZoJoystickLayout::ResetPosition);
    MakeButton(page, Wide(402), "Kaydet ve geri dön", [this] {
        // Going back to the first page does not pass through Close, so this button saves by
        // itself.
        Settings::Save();
        Show(General);
    });
}

// The label stays empty until RefreshLabels runs, which Toggle does on showing the panel.
Label& ZoVisualSizeWindow::Value(Parent parent, const Place& place, const TextStyle& style, Source source) {
    Label& label = AddLabel(parent, "Value", place, "", style);
    values_.emplace_back(&label, std::move(source));
    return label;
}

Button& ZoVisualSizeWindow::MakeButton(Parent page, const Place& place, const std::string& label,
                                       std::function<void()> click) {
    // Counts characters, not bytes: "−" takes three bytes in UTF-8 but is one character. It gets
    // the large bold letters, as do "+" and "X".
    const bool sign = TextLength(label) == 1;
    // The handler holds `this`, so the buttons must not outlive the window; OnDestroyed removes
    // the panel with them. RefreshLabels also works after a click that hid the panel, as it asks
    // only whether the panel exists.
    return AddButton(page, "Button_" + label, place, {.color = Brown}, label,
                     {.size = sign ? 32.0f : 16.0f, .bold = sign}, [this, click = std::move(click)] {
                         click();
                         RefreshLabels();
                     });
}

// Both buttons hold a copy of nudge and pass it -1 or 1; how far a step goes is up to the caller.
// The new value shows because MakeButton refreshes after the click.
void ZoVisualSizeWindow::StepRow(UiRect& page, const char* title, float y, Source value,
                                 std::function<void(int)> nudge) {
    UiRect& row = AddElement(page, title, Wide(y, 82));
    AddLabel(row, "Label", Place::TopLeft(0, 4, 380, 30), title, {.size = 17, .align = Corner::Left});
    MakeButton(row, Place::TopLeft(0, 34, 72, 48), "−", [nudge] { nudge(-1); });
    Image& field =
        AddImage(row, "Field", Place::TopLeft(88, 34, 204, 48), {.color = {0.12f, 0.14f, 0.18f, 1}});
    Value(field, Place::Fill(), {.size = 26, .color = Yellow, .bold = true}, std::move(value));
    MakeButton(row, Place::TopLeft(308, 34, 72, 48), "+", [nudge] { nudge(1); });
}

// ---- Showing

void ZoVisualSizeWindow::Show(Page shown) {
    for (std::size_t page = 0; page < Pages; ++page) pages_[page]->Owner().SetActive(page == shown);
}

void ZoVisualSizeWindow::Hide() { panel_->Owner().SetActive(false); }

void ZoVisualSizeWindow::Close() {
    Hide();
    Settings::Save();
}

void ZoVisualSizeWindow::RefreshLabels() {
    if (!panel_) return;
    for (const auto& [label, source] : values_) label->SetText(source());
    autoLoot_->SetColor(ZoLootRewardComet::AutoLootEnabled() ? Green : Yellow);
    motionToggle_->SetUsable(Tilt::Supported());
}

void ZoVisualSizeWindow::OnAfterAnimation() {
    if (!panel_ || !panel_->Owner().Active()) return;
    const Vec2 size = UiRect::Of(*panel_->Owner().Parent())->Size(), most = (size - 20.0f) / PanelSize;
    // Scales only when the parent's size differs from the last one seen; that starts at zero, so
    // the first real size counts. A parent of 1280 by 720 allows 1260 / 420 = 3 across and 700 /
    // 744, about 0.94, down, so a boost of 1.5 ends at 0.94.
    if (std::exchange(lastCanvasSize_, size) != size)
        panel_->Rectangle().SetScale(std::max(0.1f, std::min({ZoTouchUi::ScaleBoost(), most.x, most.y})));
}

void ZoVisualSizeWindow::OnDestroyed() {
    Settings::Save();
    DestroyElements(panel_);
}

}  // namespace ZoMobile
