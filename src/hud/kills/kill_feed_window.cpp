/*
 * Builds and runs the kill feed's settings panel and the small bar that replaces it during
 * placing. The keys write to the shared settings, whose Changed event leads back to Refresh, so
 * the captions follow the stored values and not the clicks. BeginEditing and FinishEditing switch
 * between panel and bar, and OnFrame keeps both fitted to the safe area.
 */
#include "hud/kills/kill_feed_window.h"

#include "base/numbers.h"
#include "hud/kills/kill_feed_settings.h"
#include "ui/hud_parts.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/plain_parts.h"

namespace ZoMobile {

namespace {

using Feed = ZoKillFeedSettings;
constexpr Vec2 PanelSize{420, 600}, BarSize{410, 76};

Label& Words(Parent parent, Vec2 at, Vec2 size, const char* text, float font) {
    return AddLabel(parent, "Label", Place::TopLeft(at, size), text,
                    {.size = font, .align = Corner::TopLeft});
}

/// Gives its caption.
Label& AddKey(Parent parent, Vec2 at, Vec2 size, const std::string& caption, std::function<void()> click) {
    Button& button = AddButton(parent, "Button_" + caption, Place::TopLeft(at, size),
                               {.color = {0.24f, 0.2f, 0.13f, 1}}, std::move(click));
    return AddLabel(button, "Label", Place::TopLeft(3, 0, size.x - 6, size.y), caption, {.size = 16});
}

}  // namespace

// Does nothing without a window or a canvas above it. The panel is built at the first opening and
// kept after that. Placing that this window still had running is ended first, or the bar would
// stay beside the panel.
void ZoKillFeedSettingsWindow::Open() {
    auto* window = HudParts::Current<ZoKillFeedSettingsWindow>();
    auto* canvas = window ? window->Owner().GetAbove<Canvas>(Among::All) : nullptr;
    if (!canvas) return;
    if (!window->panel_) window->Build(canvas->Root());
    window->FinishEditing(false);
    ShowInFront(window->panel_->Owner());
    window->Refresh();
    // Fits the panel at once, so that it is not seen at the wrong size or place before the next
    // frame.
    window->OnFrame();
}

// Creates both elements together, so OnFrame may use editBar_ once panel_ is set. Captions that
// depend on a setting start empty and are filled by Refresh.
void ZoKillFeedSettingsWindow::Build(Canvas& canvas) {
    auto add = [&](const char* name, Vec2 size, float alpha) {
        Image& panel =
            AddImage(canvas, name, {.size = size}, {.color = {0.035f, 0.045f, 0.065f, alpha}, .touch = true});
        ZoUiCanvas::PlaceWindowAboveHotbar(panel.Rectangle());
        return &panel;
    };
    panel_ = add("KillFeedSettings", PanelSize, 0.98f);
    Image& panel = *panel_;
    Words(panel, {18, 16}, {330, 34}, "ÖLÜM BİLDİRİMLERİ", 22);
    AddKey(panel, {366, 12}, {38, 38}, "×", [this] { Close(); });
    Words(panel, {18, 60}, {384, 52},
          "+8 ve üzeri silahlar · En fazla iki satır\nYalnız sunucunun kill duyurusu yaptığı haritalar", 15);
    enabled_ = &AddKey(panel, {18, 122}, {384, 42}, "", [] { Feed::SetEnabled(!Feed::Enabled()); });
    glow_ = &AddKey(panel, {18, 174}, {384, 42}, "", [] { Feed::SetGlowEnabled(!Feed::GlowEnabled()); });
    Words(panel, {18, 222}, {384, 36}, "Parlamayı kapatmak isimleri ve item ikonunu gizlemez.", 14);
    // The steps need no check at the ends, since the settings clamp them: from 1.5 a further 0.1
    // stays 1.5.
    scale_ = &AddStepper(264, "Boyut", [](float sign) { Feed::SetScale(Feed::Scale() + 0.1f * sign); });
    duration_ = &AddStepper(334, "Ekranda kalma süresi",
                            [](float sign) { Feed::SetDuration(Feed::Duration() + sign); });
    position_ = &Words(panel, {18, 405}, {384, 25}, "", 14);
    AddKey(panel, {18, 438}, {384, 42}, "Konumu sürükleyerek ayarla", [this] { BeginEditing(); });
    Words(panel, {18, 487}, {384, 42},
          "Yerleşim modunda örnek bildirimi taşı.\nBitir düğmesi konumu kaydeder.", 14);
    AddKey(panel, {18, 544}, {182, 40}, "Varsayılan", Feed::Reset);
    AddKey(panel, {210, 544}, {192, 40}, "Kaydet / Kapat", [this] { Close(); });

    editBar_ = add("KillFeedPositionToolbar", BarSize, 0.97f);
    Words(*editBar_, {14, 7}, {250, 28}, "Örnek bildirimi sürükle", 16);
    Words(*editBar_, {14, 37}, {250, 25}, "Gerçek öldürme bildirimi değildir.", 12);
    AddKey(*editBar_, {280, 16}, {116, 44}, "Bitir", [this] { FinishEditing(true); });
    editBar_->Owner().SetActive(false);
    // Dragging the feed raises Changed too, so the position text keeps up with it.
    Listen(Feed::Changed, [this] { Refresh(); });
}

// Gives the label between the two keys, which Refresh fills with the value. Both keys hold their
// own copy of step and call it with -1 or 1.
Label& ZoKillFeedSettingsWindow::AddStepper(float y, const char* title, std::function<void(float)> step) {
    Words(*panel_, {18, y}, {384, 24}, title, 16);
    AddKey(*panel_, {18, y + 27}, {64, 36}, "−", [step] { step(-1); });
    AddKey(*panel_, {338, y + 27}, {64, 36}, "+", [step] { step(1); });
    return AddLabel(*panel_, "Label", Place::TopLeft(92, y + 27, 220, 36), "",
                    {.size = 19, .color = {1, 0.87f, 0.46f, 1}});
}

void ZoKillFeedSettingsWindow::Refresh() {
    if (!panel_) return;
    auto state = [](bool on) { return std::string(on ? "AÇIK" : "KAPALI"); };
    auto whole = [](float value) { return std::to_string(RoundToInt(value)); };
    enabled_->SetText("Ölüm bildirimi: " + state(Feed::Enabled()));
    glow_->SetText("Silah parlaması: " + state(Feed::GlowEnabled()));
    // A scale of 1.1 reads "%110", with the sign in front as Turkish writes it.
    scale_->SetText("%" + whole(Feed::Scale() * 100));
    duration_->SetText(whole(Feed::Duration()) + " saniye");
    position_->SetText("FPS yanından konum: " + whole(Feed::Offset().x) + " / " + whole(Feed::Offset().y));
}

// Hides the panel so that it does not cover the feed. Editing makes the feed in the foreground
// show its samples.
void ZoKillFeedSettingsWindow::BeginEditing() {
    ownsEditing_ = true;
    Feed::SetEditing(true);
    panel_->Owner().SetActive(false);
    ShowInFront(editBar_->Owner());
}

void ZoKillFeedSettingsWindow::FinishEditing(bool reopen) {
    // Only the window that began editing may end it, because the flag is shared by all clients. It
    // also makes a second call harmless, so Open, Close and OnDisabled can call this without
    // asking first.
    if (!std::exchange(ownsEditing_, false)) return;
    Feed::SetEditing(false);
    Feed::Save();
    if (editBar_) editBar_->Owner().SetActive(false);
    if (reopen) ShowInFront(panel_->Owner());
}

void ZoKillFeedSettingsWindow::Close() {
    FinishEditing(false);
    // Needed besides the save in FinishEditing, which is skipped when nothing was being placed;
    // steps and switches reach the disk here.
    Feed::Save();
    panel_->Owner().SetActive(false);
}

void ZoKillFeedSettingsWindow::OnFrame() {
    if (!panel_ || !(ownsEditing_ || panel_->Owner().Active())) return;
    const Canvas& canvas = *panel_->Owner().Parent()->Get<Canvas>();
    const Rect safe = canvas.SafeArea();
    // The safe area can lie off centre, for instance beside a camera notch, so this is its middle
    // as seen from the middle of the canvas.
    const Vec2 middle = safe.Center() - canvas.Rectangle().Area().Center();
    auto fit = [&](Vec2 size) {
        // Shrinks to leave 10 on each side but does not enlarge. With a safe height of 520 and
        // enough width, the panel of 600 gets 500 / 600, about 0.83.
        return std::max(0.1f, std::min({1.0f, (safe.width - 20) / size.x, (safe.height - 20) / size.y}));
    };
    panel_->Rectangle().SetPosition(middle);
    panel_->Rectangle().SetScale(fit(PanelSize));
    editBar_->Rectangle().SetScale(fit(BarSize));
    // Bottom right corner of the safe area, 10 in from both edges. For 1280 by 720 at full scale
    // that is (425, -312) from the middle. The scaled size is used, or a shrunken bar would stand
    // too far in.
    editBar_->Rectangle().SetPosition(middle +
                                      ((safe.Size() - BarSize * fit(BarSize)) / 2.0f - 10.0f) * Vec2(1, -1));
}

void ZoKillFeedSettingsWindow::OnPause(bool paused) {
    // A phone may end a paused app without further notice, so changes are stored now.
    if (paused) Feed::Save();
}

// The panel and the bar hang on the canvas and not on this component's owner, so they have to be
// removed by hand.
void ZoKillFeedSettingsWindow::OnDestroyed() { DestroyElements(panel_, editBar_); }

}  // namespace ZoMobile
