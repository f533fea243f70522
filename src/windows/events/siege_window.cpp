#include "windows/events/siege_window.h"

#include "base/clock.h"
#include "base/log.h"
#include "session/events/event_basics.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "ui/hud_place.h"
#include "ui/touch_ui.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/drag_handle.h"
#include "world/entities/plates/clan_marks.h"

namespace ZoMobile {

namespace {

std::string Ms(int seconds) { return fmt::format("{:2} : {}", seconds / 60, seconds % 60); }

void Stand(LayoutView& view, Vec2 corner, Vec2 position, HudPlace place, const std::string& key) {
    UiRect& root = view.Root();
    root.SetScale(ZoTouchUi::Active() ? 1.5f : 1);
    root.SetPlace(Place::At(corner, position, root.Size()));
    MakeMovable(root, root, key);
    StandOnHud(root, place, key + ".X");
}

}  // namespace

ZoCswWindow::ZoCswWindow()
    : button_(FreePanel("UI/ZO/fh_co_siegewarfare_situation_open", "ZOMOBILE_CSW_UIF"),
              [this](LayoutView& view) {
                  Stand(view, Corner::TopRight, {-58, -150}, HudPlace::SiegeButton, "ZoCswBtn");
                  view.Click("btn_siegewarfare_situation", [this] { ShowWindow(!situation_.Visible()); });
              }),
      situation_(FreePanel("UI/ZO/fh_co_siegewarfare", "ZOMOBILE_CSW_UIF"),
                 [this](LayoutView& view) {
                     Stand(view, Corner::Top, {0, -96}, HudPlace::SiegeState, "ZoCswWin");
                     view.Click("btn_close", [this] { ShowWindow(false); });
                     AddButton(view.Root(), "RankButton", Place::At(Corner::Bottom, {0, -22}, {96, 20}),
                               {.color = Rgb(0x3A2812, 235 / 255.0f)}, "Sıralama",
                               {.size = 12, .color = Rgb(0xECC460), .bold = true}, [this] { ToggleRank(); })
                         .Target()
                         ->SetTouchMargin(12);
                 }),
      ranking_(FreePanel("", "ZOMOBILE_CSW_UIF"), [this](LayoutView& view) { BuildRank(view); }) {}

void ZoCswWindow::Bind(TarrowOnlineSession& session) {
    Listen(session.Siege().OnCswChanged, [this] { rowsDirty_ = true, Refresh(); });
    Listen(session.Siege().OnOwnerNamed, [this](std::uint16_t clan, std::uint16_t mark) {
        ZoClanMarkStore::RequestIfNeeded(*Session(), clan, mark);
    });
    // The owner may have been named while this world was still loading.
    if (const SiegeFamily& siege = session.Siege(); siege.CswOwnerClanId != 0)
        ZoClanMarkStore::RequestIfNeeded(session, siege.CswOwnerClanId, siege.CswOwnerMark);
    Listen(ZoClanMarkStore::OnMarkReady, [this](std::uint16_t) { rowsDirty_ = true; });
    Refresh();
}

bool ZoCswWindow::Active() const {
    if (!Session() || Session()->Zones().SelectedZone() != CswProtocol::CastleZone) return false;
    return Session()->Siege().Phase != CswPhase::Closed || SecondsLeft(Session()->Siege().CswDeadline) > 0;
}

void ZoCswWindow::OnFrame() {
    if (Clock::UnscaledTime() < nextTick_) return;
    nextTick_ = Clock::UnscaledTime() + 0.25f;
    Refresh();
    if (rankOpen_ && Clock::UnscaledTime() >= nextRank_) RequestRank();
}

bool ZoCswWindow::BuildUi() {
    if (!built_ && !buildFailed_ && ZoUiCanvas::Find()) {
        built_ = button_.View() && situation_.View();
        buildFailed_ = !built_;
    }
    return built_;
}

void ZoCswWindow::Refresh() {
    if (!Active()) {
        for (WindowFrame* part : {&button_, &situation_, &ranking_}) part->Hide();
        rankOpen_ = false;
        shownPhase_ = CswPhase::Closed;
        return;
    }
    if (!BuildUi()) return;
    SetShown(button_.View(), true);
    const CswPhase phase = Session()->Siege().Phase;
    if (std::exchange(shownPhase_, phase) != CswPhase::War && phase == CswPhase::War) ShowWindow(true);
    if (situation_.Visible()) Fill();
    if (!rankOpen_) return ranking_.Hide();
    SetShown(ranking_.View(), true);
    if (rowsDirty_) FillRows();
}

void ZoCswWindow::ShowWindow(bool on) {
    SetShown(situation_.View(), on);
    if (!on || !Session()) return;
    situation_.View()->Object()->SetSiblingIndex(-1);
    Fill();
}

void ZoCswWindow::Fill() {
    const SiegeFamily& siege = Session()->Siege();
    const LayoutView& view = *situation_.View();
    const int left = SecondsLeft(siege.CswDeadline);
    const bool war = siege.Phase == CswPhase::War;
    view.Text("str_info_1", "Castle Siege Time : [" + Ms(war ? left : 0) + "]");
    view.Text("str_info_2",
              "Preparation Time : [" + Ms(siege.Phase == CswPhase::Preparation ? left : 0) + "]");
    view.Text("str_info_3", "Siege Owner Clan : [" + siege.CswOwnerName + "]");
    view.Active("img_bystand", !war);
    view.Active("img_starting", war);
}

}  // namespace ZoMobile
