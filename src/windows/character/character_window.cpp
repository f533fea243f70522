/*
 * Lets several pages take turns in one shared frame. SharedPanel makes the frame and the character
 * sheet on first use, so it has to succeed before ShowPage, which reads the sheet. ShowPage then
 * switches the old page off and the new one on, tells PageShown and sizes the frame to the page.
 * Session events redraw the sheet only while it is seen.
 */
#include "windows/character/character_window.h"

#include "base/numbers.h"
#include "engine/platform/input.h"
#include "session/merchants/premium.h"
#include "session/self/perks.h"
#include "session/self/self.h"
#include "ui/hud_parts.h"
#include "windows/character/pages/friend_window.h"
#include "windows/character/pages/state_page.h"
#include "windows/character/pages/title_window.h"
#include "windows/party/clan/clan_window.h"

namespace ZoMobile {

static ZoCharacterStateWindow* Instance() { return HudParts::Current<ZoCharacterStateWindow>(); }

ZoCharacterStateWindow::ZoCharacterStateWindow()
    : frame_({.anchor = Corner::TopLeft,
              .tag = "ZOMOBILE_STATE_UIF",
              .fit = [this](UiRect& panel, Vec2 room) { FitWindowToCanvas(panel, room); }}) {}
ZoCharacterStateWindow::~ZoCharacterStateWindow() = default;

void ZoCharacterStateWindow::Bind(TarrowOnlineSession& session) {
    auto refresh = [this](const auto&...) {
        if (state_ && state_->Shown()) state_->Refresh();
    };
    Listen(session.Self().OnSelfInfoReceived, refresh);
    Listen(session.Self().OnSelfVitalsChanged, refresh);
    Listen(session.Self().OnSelfExpChanged, refresh);
    Listen(session.Premium().OnBalancesChanged, refresh);
    Listen(session.Perks().OnPerksChanged, refresh);
    // Stats go to StatsChanged instead of the plain refresh that the other events share.
    Listen(session.Self().OnSelfStatsChanged, [this](const SelfPlayerInfo&) {
        if (state_ && state_->Shown()) state_->StatsChanged();
    });
    // The listeners hear only later changes, so a new session first closes the popup left from the
    // one before and draws its present values.
    Unbind();
    refresh();
}

void ZoCharacterStateWindow::Unbind() {
    if (state_) state_->CloseStatPopup();
}

UiRect* ZoCharacterStateWindow::SharedPanel() {
    // Tried without a sheet means that making it failed once; that answer is kept and nothing is
    // built again. A missing frame leaves tried_ false, so a later call tries again.
    LayoutView* frame = tried_ && !state_ ? nullptr : frame_.View();
    if (!frame) return nullptr;
    if (!std::exchange(tried_, true)) {
        frame->Object()->SetName("ZoCharacterState");
        state_ = StatePage::Make(frame->Root(), Session());
    }
    return state_ ? &frame->Root() : nullptr;
}

void ZoCharacterStateWindow::WireTabs(const LayoutPart& page, std::string_view ownTab) {
    constexpr std::pair<std::string_view, void (*)()> tabs[] = {
        {"btn_state", Show},
        {"btn_clan", ZoClanWindow::Show},
        {"btn_friends", ZoCharacterTabPage::Show<ZoFriendWindow>},
        {"btn_title", ZoCharacterTabPage::Show<ZoTitleWindow>},
        {"btn_close", Hide}};
    for (const auto& [id, show] : tabs) {
        auto* button = page.Get<Button>(id);
        if (!button) continue;
        button->SetClick(show);
        button->Target()->SetTouchMargin(Vec4(1, 6, 1, 10));
        page.Check(id, id == ownTab);
        if (id == ownTab) button->SetLook(PlainLook{});
    }
}

void ZoCharacterStateWindow::ShowPage(UiRect& page) {
    // The stat popup belongs to the sheet and would otherwise stay open over another page.
    if (&page != &state_->Root()) state_->CloseStatPopup();
    if (activePage_ && activePage_ != &page) activePage_->Owner().SetActive(false);
    activePage_ = &page;
    page.Owner().SetActive(true);
    // Listeners hear this before the frame is shown, so on a first opening IsOpen() is still false
    // for them.
    PageShown(&page);
    frame_.View()->Root().SetSize(page.Size());
    frame_.Show();
}

// The tighter side decides the scale. In a room of 800 by 600 a panel of 400 by 500 could grow
// 1.94 times in width but 1.1 in height, so it gets 1.1.
void ZoCharacterStateWindow::FitWindowToCanvas(UiRect& panel, Vec2 room) {
    constexpr float MaxScale = 1.7f, Above = 8, Below = 42;
    const Vec2 most =
        (room - Vec2(24, 50)) / Vec2(std::max(1.0f, panel.Width()), std::max(1.0f, panel.Height()));
    // A room smaller than the margins gives a negative scale, which the lower bound catches.
    const float scale = Clamp(std::min(most.x, most.y), 0.01f, MaxScale);
    panel.SetScale(scale);
    // Keeps 42 free below, but the 8 above win when both cannot be had. The result is stored, so a
    // window pushed up by a low canvas stays up when the room grows again.
    top_ = std::max(Above, std::min(top_, room.y - Below - panel.Height() * scale));
    panel.SetPosition({0, -top_});
}

void ZoCharacterStateWindow::Show() {
    auto* window = Instance();
    if (!window || !window->SharedPanel()) return;
    window->ShowPage(window->state_->Root());
    window->state_->Refresh();
}

void ZoCharacterStateWindow::Hide() {
    if (!IsOpen()) return;
    Instance()->state_->CloseStatPopup();
    Instance()->PageShown(nullptr);
    Instance()->frame_.Hide();
}

bool ZoCharacterStateWindow::IsOpen() { return Instance() && Instance()->frame_.Visible(); }
void ZoCharacterStateWindow::Toggle() { frame_.Visible() ? Hide() : Show(); }

void ZoCharacterStateWindow::OnFrame() {
    if (Input::KeyPressed(Key::U) && !CanvasInput::Typing() && InWorld().TakesInput()) Toggle();
    // Only ShowPage shows the frame, so a visible frame means the sheet exists, even if another
    // page is in front.
    if (frame_.Visible()) state_->Tick();
}

}  // namespace ZoMobile
