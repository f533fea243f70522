/*
 * Covers the screen while the connection is being restored or has failed, or while the own
 * character is dead. Each frame Now works out the mode, ForReconnect or ForDeath finds the words
 * for it, and Show puts them into the panel. The panel is built on first need, from the message
 * layout or, if a part of that is lacking, from plain elements. Both action buttons lead to
 * Confirm, which looks at the state again, because it may have changed since the button was drawn.
 * fallen_ and askedAt_ link the two sides: who is dead, and when revival was last requested.
 */
#include "hud/recovery_window.h"

#include <algorithm>

#include "actors/character_stats.h"
#include "actors/local_player.h"
#include "base/clock.h"
#include "core/game_session.h"
#include "core/multi_client.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/cover.h"
#include "session/entry/recovery.h"
#include "session/self/points.h"
#include "session/session.h"
#include "ui/layout/layout_view.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/message_layout.h"

namespace ZoMobile {

namespace {

TarrowOnlineSession* Session() { return GameSession::Current().ActiveSession().Get(); }

}  // namespace

// Defined here because the header merely declares LayoutView, and a unique_ptr needs the whole
// type to delete it.
ZoRecoveryWindow::ZoRecoveryWindow() = default;
ZoRecoveryWindow::~ZoRecoveryWindow() = default;

// ---- What is the matter

ZoRecoveryWindow::Mode ZoRecoveryWindow::Now() {
    const LocalPlayer* player = LocalPlayer::Find();
    auto* stats = player ? player->Owner().Get<CharacterStats>() : nullptr;
    // A character that the server does not own is not counted as dead here.
    if (stats && (stats->IsAlive() || !stats->ServerOwned())) stats = nullptr;
    // Reviving, or another character in its place, ends the wait that belonged to the earlier
    // death.
    if (fallen_ != stats) askedAt_.reset();
    fallen_ = stats;
    // The connection goes before death, since a request to be revived needs the connection.
    if (Session() && (Session()->Recovery().IsReconnecting() || Session()->Stage() == SessionStage::Failed))
        return Mode::Reconnect;
    return fallen_ ? Mode::Death : Mode::Hidden;
}

// Needs a session; OnFrame calls it in Reconnect mode, which Now gives just when there is one.
ZoRecoveryWindow::Words ZoRecoveryWindow::ForReconnect() const {
    const RecoveryFamily& recovery = Session()->Recovery();
    // Not reconnecting means that the stage is Failed: the message is shown, but the button cannot
    // be used.
    if (!recovery.IsReconnecting())
        return {"Bağlantı kurulamadı", Session()->StatusMessage(), "Şimdi tekrar dene", false};
    std::string message = recovery.ReconnectMessage();
    if (recovery.CanRetryReconnect())
        message += "\n" + std::to_string(recovery.ReconnectWaitSeconds()) + " saniye sonra tekrar denenecek.";
    return {"Yeniden bağlanılıyor", message, "Şimdi tekrar dene", recovery.CanRetryReconnect()};
}

bool ZoRecoveryWindow::MayAskAgain() const {
    constexpr double patience = 15;
    // Asked at second 100, the player may ask again from second 115, in case no answer came.
    return !askedAt_ || Clock::RealSeconds() - *askedAt_ >= patience;
}

ZoRecoveryWindow::Words ZoRecoveryWindow::ForDeath() const {
    const bool playing =
        Session() && Session()->GameConnectionActive() && Session()->Stage() == SessionStage::InWorld;
    return {"Öldünüz",
            askedAt_ ? "Dirilme isteği gönderildi. Sunucunun yanıtı bekleniyor."
                     : "Kasabada yeniden doğmak için onaylayın.",
            askedAt_ ? "Tekrar iste" : "Kasabada doğ", playing && MayAskAgain()};
}

void ZoRecoveryWindow::OnFrame() {
    const Mode mode = Now();
    // Set in every frame and before the returns below, so that the HUD is uncovered again when the
    // window hides.
    if (ClientSlot* client = ZoMultiClient::For(*this)) client->HudCovered = mode != Mode::Hidden;
    if (mode == Mode::Hidden) {
        if (overlay_ && overlay_->Owner().Active()) overlay_->Owner().SetActive(false);
        return;
    }
    if (!overlay_ && !Build()) return;
    Show(mode, mode == Mode::Death ? ForDeath() : ForReconnect());
}

void ZoRecoveryWindow::Confirm() {
    if (!Session()) return;
    if (Session()->Recovery().IsReconnecting()) return Session()->Recovery().RetryReconnectNow();
    // The time is noted just when the request went out; after a failure the player can try again
    // at once.
    if (fallen_ && MayAskAgain() && Session()->Points().RequestRegene()) askedAt_ = Clock::RealSeconds();
}

// ---- How it looks

void ZoRecoveryWindow::Show(Mode mode, const Words& words) {
    overlay_->Owner().SetActive(true);
    title_->SetText(words.title);
    message_->SetText(words.message);
    const bool dead = mode == Mode::Death;
    revive_->Owner().SetActive(dead);
    retry_->Owner().SetActive(!dead);
    leave_->Owner().SetActive(!dead);
    // Retry and leave belong together, while revive stands alone.
    const Ref<Button>& action = dead ? revive_ : retry_;
    MessageLayout::Caption(action, words.action);
    action->SetUsable(words.usable);
    Fit();
}

void ZoRecoveryWindow::Fit() {
    constexpr Vec2 margins(24);
    const float largest = view_ ? 1.4f : 1;
    // Fitted anew in each shown frame, so it follows a change of the screen. For the plain panel
    // of 400 by 220 on a screen of 320 by 200 the factors are 296 / 400 = 0.74 and 176 / 220 =
    // 0.8, and the smaller one counts. The floor of 0.1 keeps the scale positive on a tiny screen.
    const Vec2 room = glm::max((overlay_->Size() - margins) / panel_->Size(), Vec2(0.1f));
    panel_->SetScale(std::min({largest, room.x, room.y}));
}

bool ZoRecoveryWindow::Build() {
    Canvas* canvas = ZoUiCanvas::Find();
    if (!canvas) return false;
    overlay_ =
        &AddImage(*canvas, "RecoveryOverlay", Place::Fill(), {.color = {0, 0, 0, 0.35f}, .touch = true})
             .Rectangle();
    RaiseAbove(*overlay_, ZoUiCanvas::Recovery);
    view_ = MessageLayout::Make(*overlay_, "ZOMOBILE_RECOVERY_UIF");
    if (view_) {
        const MessageLayout parts(*view_);
        title_ = parts.title;
        message_ = parts.message;
        retry_ = parts.yes;
        revive_ = parts.ok;
        leave_ = parts.no;
        panel_ = &view_->Root();
        view_->Active("btn_close", false);
    }
    // One missing part is enough to give up the whole layout, because Show uses all five without
    // checking.
    if (!title_ || !message_ || !retry_ || !revive_ || !leave_) BuildPlain();

    MessageLayout::FitMessage(*message_);
    MessageLayout::Caption(leave_, "Giriş ekranı");
    for (const auto& action : {retry_, revive_}) action->SetClick([this] { Confirm(); });
    leave_->SetClick(ZoMultiClient::CloseForeground);
    return true;
}

/// Whoever has no layouts must still get up again.
void ZoRecoveryWindow::BuildPlain() {
    // Fit also reads view_ to tell which kind of panel it scales.
    view_ = nullptr;
    Image& panel = AddImage(*overlay_, "RecoveryPanel", Place::At(Corner::Center, {0, 0}, {400, 220}),
                            {.color = {0.06f, 0.07f, 0.055f, 0.98f}});
    panel.Owner().Add<Outline>().Set({0.6f, 0.48f, 0.22f, 1}, {1, -1});
    panel_ = &panel.Rectangle();
    auto label = [&](const char* name, float y, Vec2 size, float font, const Color& color) {
        return &AddLabel(panel, name, Place::At(Corner::Center, {0, y}, size), "",
                         {.size = font, .color = color, .align = Corner::Center});
    };
    title_ = label("Title", 78, {370, 36}, 19, {0.95f, 0.83f, 0.5f, 1});
    message_ = label("Message", 15, {368, 92}, 15, Color(1));
    auto button = [&](const char* name, float x) {
        // The empty caption and handler are placeholders: Build sets the click, and captions
        // follow later.
        return &AddButton(panel, name, Place::At(Corner::Center, {x, -75}, {166, 42}),
                          {.color = {0.22f, 0.21f, 0.12f, 1}}, " ", {.size = 15}, [] {});
    };
    retry_ = button("Confirm", -88);
    // May overlap the other two, as Show never has it active together with them.
    revive_ = button("Revive", 0);
    leave_ = button("Login", 92);
}

void ZoRecoveryWindow::OnDestroyed() {
    view_ = nullptr;
    if (overlay_) overlay_->Owner().Destroy();
}

}  // namespace ZoMobile
