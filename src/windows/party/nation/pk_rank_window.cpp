/*
 * Decides when the ranking is offered, asked for and shown. OnFrame keeps the tab in view in the
 * listed zones while the session is in the world, and hides the panel elsewhere. With the panel
 * open it asks the server again once the data is too old; the answer sets gotAt_ and leads through
 * Show to Fill. The player's choice lives in open_ and is stored in the settings, so it outlasts
 * the window.
 */
#include "windows/party/nation/pk_rank_window.h"

#include "base/clock.h"
#include "base/log.h"
#include "base/settings.h"
#include "engine/canvas/safe_area.h"
#include "session/party/pk_ranking.h"
#include "session/self/zones.h"
#include "ui/farholt_theme.h"
#include "ui/ui_canvas.h"
#include "windows/items/bag/inventory_window.h"

namespace ZoMobile {

namespace {

constexpr std::uint8_t PkZones[] = {31, 71, 72, 73};
// An answer at 100 is asked for anew after 120; without a reply the next request follows after
// 123.
constexpr float FreshSeconds = 20, AskingPause = 3;
constexpr const char* OpenKey = "ZO.PkRank.Open";

}  // namespace

ZoPkRankWindow::ZoPkRankWindow()
    : win_({.resource = "UI/FarholtZO/Menu/ak_re_radder",
            .order = 3,
            .touchScale = 1.4f,
            .tag = "ZOMOBILE_PKRANK_UIF"},
           [this](LayoutView& view) { BuildWindow(view); }),
      open_(Settings::GetInt(OpenKey) != 0) {}

void ZoPkRankWindow::Bind(TarrowOnlineSession& session) {
    // So far in the past that the data counts as old at once; a teleport does the same.
    gotAt_ = Never;
    Listen(session.Zones().OnZoneTeleport, [this](std::uint16_t) { gotAt_ = Never; });
    Listen(session.PkRanking().OnPkRank, [this] {
        gotAt_ = Clock::UnscaledTime();
        if (open_) Show();
    });
}

// The tab hangs on the shared canvas, so it has to be removed by hand.
void ZoPkRankWindow::OnDestroyed() {
    if (tab_) tab_->Owner().Destroy();
}

void ZoPkRankWindow::OnFrame() {
    const bool offered = Session() && Session()->Stage() == SessionStage::InWorld &&
                         std::ranges::count(PkZones, Session()->Zones().SelectedZone());
    if (offered && !tab_) BuildTab();
    if (tab_) tab_->Owner().SetActive(offered);
    if (offered && tab_) PutTabAtEdge();
    // The picture may not be there yet, so it is looked for on each frame until the tab has one.
    // The gold colour and the letters stand in until then.
    if (auto art = offered && tab_ && !tab_->GetSprite() ? ZoInventoryWindow::SideButtonSprite() : nullptr) {
        tab_->SetSprite(art);
        tab_->SetColor(Color(1));
        tabLabel_->SetText("");
    }
    // open_ stays as it is, so an answer arriving later in such a zone shows the panel again.
    if (!offered || !open_ || !tab_) return win_.Hide();
    if (win_.Visible()) AnimateBars();
    const float now = Clock::UnscaledTime();
    if (now - gotAt_ > FreshSeconds && now - askedAt_ > AskingPause) Request();
}

void ZoPkRankWindow::BuildTab() {
    Canvas* canvas = ZoUiCanvas::Find();
    // Leaves tab_ null, and OnFrame tries again on the next frame.
    if (!canvas) return;
    Button& tab = AddButton(*canvas, "ZoPkRankTab", Place::At(Corner::Right, {0, 0}, {30, 74}),
                            {.color = {0.79f, 0.63f, 0.15f, 0.85f}}, [this] { Toggle(); });
    tab_ = tab.Owner().Get<Image>();
    tabLabel_ = &AddLabel(tab, "Text", Place::Fill(), "R\nA\nN\nK",
                          {.size = 11, .color = {0, 0, 0, 1}, .font = FarholtTheme::Inter()});
    // It is mirrored about its middle, so that it stays on the screen.
    tab.Rectangle().SetPivot(Corner::Center);
    // Half of the width of 30, now that the position counts from the middle: the right side
    // touches the edge.
    tab.Rectangle().SetPosition({-15, 0});
    ZoUiCanvas::PlaceWindowAboveHotbar(tab.Rectangle());
    Redraw();
}

void ZoPkRankWindow::PutTabAtEdge() {
    const float edge = SafeAreaPlace().anchorMax.x;
    Place place = tab_->Rectangle().GetPlace();
    // Leaves the place alone unless the edge has moved.
    if (place.anchorMin.x == edge) return;
    place.anchorMin.x = place.anchorMax.x = edge;
    tab_->Rectangle().SetPlace(place);
}

void ZoPkRankWindow::Redraw() {
    if (!tab_) return;
    const Vec2 scale{open_ ? -1 : 1, 1};
    tab_->Rectangle().SetScale(scale);
    // The label sits on the tab and is mirrored with it; mirroring it once more keeps its letters
    // readable.
    tabLabel_->Rectangle().SetScale(scale);
}

void ZoPkRankWindow::Request() {
    askedAt_ = Clock::UnscaledTime();
    if (Session()) Session()->PkRanking().RequestPkRank();
}

void ZoPkRankWindow::Toggle() {
    open_ = !open_;
    Settings::SetInt(OpenKey, open_);
    Redraw();
    if (!open_) return win_.Hide();
    UserOpenedAt = Clock::UnscaledTime();
    // Data of at most 20 seconds is shown at once. Otherwise the panel waits for the answer, whose
    // listener calls Show.
    UserOpenedAt - gotAt_ <= FreshSeconds ? Show() : Request();
}

void ZoPkRankWindow::Show() {
    if (!Session() || !win_.View()) return;
    try {
        Fill();
        // Filled first, so that the panel does not appear with its former contents. If filling
        // throws, the view is destroyed rather than left half filled.
        if (!win_.Visible()) win_.Show();
    } catch (const std::exception& error) {
        Log::Error("ZOMOBILE_PKRANK_SHOW: {}", error.what());
        win_.View()->Object()->Destroy();
    }
}

}  // namespace ZoMobile
