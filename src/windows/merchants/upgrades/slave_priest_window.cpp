/*
 * Runs a small bar that calls and dismisses the priest, and a settings panel for the healing
 * percentage and three switches. The choices are loaded from the stored settings, and a change
 * goes through Save, which writes them all and redraws. Each request to the server carries the
 * current choices. running_ records what was last sent, not what the server confirmed, so it is
 * reset wherever the priest can no longer be assumed to be there. OnFrame keeps the bar in step
 * with the session.
 */
#include "windows/merchants/upgrades/slave_priest_window.h"

#include "base/clock.h"
#include "base/numbers.h"
#include "base/settings.h"
#include "session/merchants/offline_merchant.h"
#include "session/self/zones.h"
#include "ui/hud_place.h"
#include "ui/information/information_box.h"
#include "ui/widgets/art_parts.h"
#include "ui/widgets/drag_handle.h"

namespace ZoMobile {

namespace {

constexpr const char *RateKey = "ZO.SlavePriest.Rate", *HpKey = "ZO.SlavePriest.Hp",
                     *AcKey = "ZO.SlavePriest.Ac", *HealKey = "ZO.SlavePriest.Heal";
const std::string BarKey = "ZO.SlavePriest.Bar";
// The bounds hold for the stored value, the slider and the arrows alike. An arrow at 85 asks for
// 95 and gets 90.
constexpr int LeastPercent = 10, MostPercent = 90, ArrowStep = 10;

WindowLayout FrameOf(const char* layout, float scale, float touchScale) {
    return {.resource = std::string("UI/ZO/Quorlen/") + layout,
            .order = 3,
            .maxScale = scale,
            .touchScale = touchScale,
            .mayLackPictures = true,
            .tag = "ZOMOBILE_SLAVEPRIEST_UIF",
            .inSafeArea = false};
}

// Raises small text to size 11 and leaves larger text as it is. A label that already has an
// outline keeps its own.
void Legible(LayoutView& view) {
    for (Label* label : view.Object()->AllBelow<Label>(Among::All)) {
        Restyle(label, [](TextStyle& style) {
            style.size = std::max(style.size, 11.0f);
            style.wrap = false;
        });
        if (!label->Owner().Get<Outline>())
            label->Owner().Add<Outline>().Set({0, 0, 0, 0.85f}, {0.6f, -0.6f});
    }
}

}  // namespace

// The stored percentage is clamped, so a saved 95 is read as 90. With nothing stored, the rate is
// 50 and the three switches are on.
ZoSlavePriestWindow::ZoSlavePriestWindow()
    : bar_(FrameOf("dat_7", 1.2f, 1.6f), [this](LayoutView& view) { BuildBar(view); }),
      settings_(FrameOf("dat_32", 1.1f, 1.4f), [this](LayoutView& view) { BuildSettings(view); }),
      percent_(Clamp(Settings::GetInt(RateKey, 50), LeastPercent, MostPercent)),
      hpBuff_(Settings::GetInt(HpKey, 1) != 0),
      acBuff_(Settings::GetInt(AcKey, 1) != 0),
      heal_(Settings::GetInt(HealKey, 1) != 0) {}

void ZoSlavePriestWindow::Bind(TarrowOnlineSession& session) {
    running_ = false;
    Listen(session.OfflineMerchant().OnSlavePriestBar, [this](bool open) { Bar(open); });
    // A teleport resets the start button without sending a dismissal.
    Listen(session.Zones().OnZoneTeleport, [this](std::uint16_t) {
        running_ = false;
        Refresh();
    });
}

void ZoSlavePriestWindow::BuildBar(LayoutView& view) {
    // The drag handle, the HUD placement and Bar share BarKey as the root of the stored position.
    // Changing it in one of them would part them.
    auto& handle = view.Object()->Add<SocialDragHandle>();
    handle.Panel = &view.Root();
    handle.PreferenceKey = BarKey;
    handle.LeastFactor = 0.01f;
    StandOnHud(view.Root(), HudPlace::Priest, BarKey + ".X");
    view.Click("btn_priest_start", [this] { Command(true); });
    view.Click("btn_priest_stop", [this] { Command(false); });
    view.Click("btn_priest_open", [this] {
        settings_.Visible() ? settings_.Hide() : ShowSettings();
        Refresh();
    });
    Legible(view);
}

void ZoSlavePriestWindow::BuildSettings(LayoutView& view) {
    view.Click("btn_close", [this] { settings_.Hide(); });
    // The list takes its type from the first pair, so the others can be plain braces. Each pass
    // binds an on and an off button, such as btn_ac_recovery_on, to the address of a member flag.
    for (auto [name, flag] : {std::pair("hp", &hpBuff_), {"ac", &acBuff_}, {"healing", &heal_}})
        for (bool on : {true, false})
            view.Click(std::string("btn_") + name + (on ? "_recovery_on" : "_recovery_off"),
                       [this, flag = flag, on] { Switch(*flag, on); });
    if (SceneObject* control = view.Element("scr_healing_recovery_rate")) BindRate(*control);
    view.Text("str_priest_name", "Slave Priest");
    Legible(view);
}

/// Beside the bar, whose buttons go on with them.
void ZoSlavePriestWindow::ShowSettings() {
    if (!settings_.Show()) return;
    UiRect& panel = settings_.View()->Root();
    const Canvas& canvas = panel.InCanvas()->Root();
    const Rect bar[] = {canvas.Rectangle().AreaOf(bar_.View()->Root())};
    // The panel is shown first, since its view and size are needed to work out how far it must
    // move to clear the bar.
    panel.SetPosition(panel.Position() +
                      WayToFreePlace(canvas.Rectangle().AreaOf(panel), canvas.SafeArea(), bar));
}

void ZoSlavePriestWindow::BindRate(SceneObject& control) {
    // The track is the last child that isn't a button, or the control itself if there is none.
    SceneObject* track = &control;
    for (SceneObject* child : control.Children())
        if (!child->Get<Button>()) track = child;
    // The first image takes the touches and the last, if there are several, becomes the handle.
    // Without an image one is added, so the slider has a target.
    const auto images = track->AllBelow<Image>(Among::All);
    Image& surface = images.empty() ? track->Add<Image>() : *images.front();
    surface.SetTakesTouches(true);
    rate_ = &track->Add<Slider>();
    rate_->SetTarget(&surface);
    rate_->SetLook(PlainLook{});
    rate_->SetRange(LeastPercent, MostPercent, true);
    if (images.size() > 1) {
        // The height is given relative to the stretched anchors. A handle 20 high in a parent 12
        // high gets 20 - 12 = 8, which keeps it 20 high.
        UiRect& handle = images.back()->Rectangle();
        // The slider stretches its handle over the track's height.
        handle.SetPlace({.anchorMin = Corner::BottomLeft,
                         .anchorMax = Corner::TopLeft,
                         .size = handle.Size() - Vec2(0, UiRect::Of(*handle.Owner().Parent())->Height())});
        rate_->SetHandle(&handle);
    }
    Listen(rate_->OnChanged, [this](float value) { SetPercent(RoundToInt(value)); });
    for (SceneObject* child : control.Children())
        if (auto* arrow = child->Get<Button>()) {
            // An arrow's direction comes from where it stands: left of the track it lowers the
            // rate, otherwise it raises it.
            const bool left = arrow->Rectangle().Position().x < UiRect::Of(*track)->Position().x;
            arrow->SetClick([this, left] { SetPercent(percent_ + (left ? -ArrowStep : ArrowStep)); });
        }
}

void ZoSlavePriestWindow::Bar(bool open) {
    if (!open) {
        bar_.Hide();
        settings_.Hide();
        running_ = false;
        return;
    }
    const LayoutView* view = bar_.View();
    // Without a view the bar stays hidden, and OnFrame tries again while the session says that it
    // is open.
    if (!view) return;
    const float height = view->Root().InCanvas()->Root().Size().y;
    // With no stored height the bar starts at 0.24 of the canvas, which is 240 on one 1000 high.
    bar_.Show({Settings::GetFloat(BarKey + ".X"), Settings::GetFloat(BarKey + ".Y", 0.24f * height)});
    Refresh();
}

// Hides the bar outside the world, and reopens it there if the session has it open but it isn't
// visible. The retry runs at most once a second.
void ZoSlavePriestWindow::OnFrame() {
    if (!Session() || Session()->Stage() != SessionStage::InWorld) {
        if (bar_.Visible()) Bar(false);
    } else if (Session()->OfflineMerchant().SlavePriestBarOpen() && !bar_.Visible() &&
               Clock::UnscaledTime() >= nextBarRetry_) {
        nextBarRetry_ = Clock::UnscaledTime() + 1;
        Bar(true);
    }
}

// The percentage fits one byte because it is held between 10 and 90. Without a session nothing is
// sent and the result is false.
bool ZoSlavePriestWindow::Request(bool start) {
    return Session() && Session()->OfflineMerchant().RequestSlavePriest(start, std::uint8_t(percent_),
                                                                        hpBuff_, acBuff_, heal_, true);
}

// running_ follows the command only if the request went out. Refresh runs either way, so the
// button shows the state that still holds.
void ZoSlavePriestWindow::Command(bool start) {
    if (Request(start)) {
        running_ = start;
        ZoInformationBox::Write(start ? "Çırak rahip çağrılıyor..." : "Çırak rahip gönderildi.", 0x9BE7FF);
    }
    Refresh();
}

void ZoSlavePriestWindow::Switch(bool& flag, bool on) {
    // The flag is set before the request, so the dismissal already carries the new choice. A
    // running priest is dismissed by a switch and has to be started again.
    flag = on;
    if (std::exchange(running_, false)) Request(false);
    Save();
}

void ZoSlavePriestWindow::SetPercent(int percent) {
    percent_ = Clamp(percent, LeastPercent, MostPercent);
    Save();
}

void ZoSlavePriestWindow::Save() {
    Settings::SetInt(RateKey, percent_);
    Settings::SetInt(HpKey, hpBuff_);
    Settings::SetInt(AcKey, acBuff_);
    Settings::SetInt(HealKey, heal_);
    Refresh();
}

void ZoSlavePriestWindow::Refresh() {
    bar_.Check("btn_priest_start", running_);
    if (!settings_.Visible()) return;
    settings_.View()->Text("RecoveryHealing_str", std::to_string(percent_) + "%");
    // Set quietly, since OnChanged would lead back through SetPercent and Save to this method.
    if (rate_) rate_->SetQuietly(float(percent_));
    for (auto [name, on] : {std::pair("hp", hpBuff_), {"ac", acBuff_}, {"healing", heal_}}) {
        settings_.Check(std::string("btn_") + name + "_recovery_on", on);
        settings_.Check(std::string("btn_") + name + "_recovery_off", !on);
    }
}

}  // namespace ZoMobile
