/*
 * Owns the social overlay and passes game events and requests to its parts. OnCreated makes the
 * overlay if there is a canvas, Bind connects the session's chat, party, trade and clan events to
 * it, and OnFrame ticks its menu and conversations. The other entry points look the overlay up
 * through Current each time and do nothing without one, so callers need not know whether it
 * exists.
 */
#include "windows/social/social_window.h"

#include "actors/network_target.h"
#include "core/client_context.h"
#include "engine/canvas/input_field.h"
#include "engine/canvas/pointer.h"
#include "hud/state/state_bar.h"
#include "session/items/trade.h"
#include "session/party/clan.h"
#include "session/party/party.h"
#include "session/social/chat.h"
#include "session/social/social_hub.h"
#include "ui/taskbar.h"
#include "ui/ui_canvas.h"
#include "windows/social/hub/store.h"
#include "windows/social/hub/view.h"
#include "windows/social/overlay/conversations.h"
#include "windows/social/overlay/invitations.h"
#include "windows/social/overlay/player_menu.h"

namespace ZoMobile {

SocialOverlay::SocialOverlay(SessionFollower& owner, Canvas& canvas)
    : Owner(owner),
      Surface(&canvas),
      Dialogs(canvas),
      Declined(std::make_shared<DeclinedInvitations>()),
      Menu(std::make_unique<PlayerMenu>(*this)),
      Private(std::make_unique<Conversations>(*this)) {}

// Defined here, where PlayerMenu and Conversations are complete types, as the deletion of what the
// overlay owns requires.
SocialOverlay::~SocialOverlay() = default;

ZoSocialWindow::ZoSocialWindow() = default;
ZoSocialWindow::~ZoSocialWindow() = default;

SocialOverlay* ZoSocialWindow::Current() {
    // Looks in the current client's context, so the answer may change between calls and is best
    // not kept.
    auto* window = ZoClientContext::Find<ZoSocialWindow>();
    return window ? window->overlay_.get() : nullptr;
}

void ZoSocialWindow::OnCreated() {
    // Without a canvas overlay_ stays null, and Bind and OnFrame return at once.
    if (Canvas* canvas = ZoUiCanvas::Find()) overlay_ = std::make_unique<SocialOverlay>(*this, *canvas);
}

void ZoSocialWindow::OnDestroyed() { overlay_ = nullptr; }

void ZoSocialWindow::Bind(TarrowOnlineSession& session) {
    if (!overlay_) return;
    // The partner chosen in an earlier session must be forgotten before events of the new one
    // arrive.
    Unbind();
    // Connects an event to either a member function or a free one: std::invoke takes part as the
    // object for the first and as the first argument for the second. The listener holds part by
    // reference, so the overlay has to outlive it.
    auto route = [this](auto& event, auto handler, auto& part) {
        Listen(event, [handler, &part](const auto&... args) { std::invoke(handler, part, args...); });
    };
    Conversations& conversations = *overlay_->Private;
    route(session.Chat().OnPrivateMessageReceived, &Conversations::Received, conversations);
    route(session.Chat().OnPrivateMessageSent, &Conversations::Sent, conversations);
    route(session.SocialHub().OnPrivateThreadRead, &Conversations::Read, conversations);
    route(session.Chat().OnPrivateTargetSelected, &Conversations::PartnerAnswered, conversations);
    route(session.Chat().OnPrivatePartnerLost, &Conversations::PartnerLost, conversations);
    route(session.Party().OnPartyPacket, Invitations::Party, *overlay_);
    route(session.Trade().OnTradePacket, Invitations::Trade, *overlay_);
    route(session.Party().OnViewInfoPreview, Invitations::Preview, *overlay_);
    route(session.Party().OnVsEventPacket, Invitations::Duel, *overlay_);
    route(session.Clan().OnClanInvite, Invitations::Clan, *overlay_);
}

void ZoSocialWindow::Unbind() {
    if (overlay_) overlay_->Private->ForgetPartner();
}

void ZoSocialWindow::OnFrame() {
    if (!overlay_) return;
    overlay_->Menu->Tick();
    overlay_->Private->Tick();
    if (!InWorld().Shown()) return;
    // Tells the state bar only when the total differs from the last one shown. While InWorld() is
    // not shown, shownUnread_ stays untouched, so a change in that time is reported afterwards.
    if (const int unread = UnreadTotal(); std::exchange(shownUnread_, unread) != unread)
        ZoStateBar::ShowUnread(unread);
}

// ---- Telling and asking

void ZoSocialWindow::Confirm(std::string heading, std::string message, std::function<void()> confirm,
                             std::function<void()> cancel) {
    // Without an overlay the question is not asked, and neither confirm nor cancel is called.
    if (SocialOverlay* overlay = Current())
        overlay->Dialogs.Ask({std::move(heading), std::move(message), std::move(confirm), std::move(cancel)});
}

void ZoSocialWindow::ConfirmLeaveParty() {
    Confirm("Partiden ayrıl", "Partiden ayrılmak istiyor musun?", [] {
        // Runs when the player confirms, perhaps long after the question, so overlay and session
        // are looked up afresh. If either has gone, the player is told that leaving failed.
        SocialOverlay* overlay = Current();
        const auto session = overlay ? overlay->Session() : nullptr;
        // Whoever has become the leader meanwhile would end the party.
        const bool sent = session && !session->Party().LeadsParty() && session->Party().LeaveParty();
        ZoTaskbar::Notify(sent ? "Ayrılma isteği gönderildi." : "Partiden ayrılamadı.");
    });
}

// ---- Private conversations

void ZoSocialWindow::Whisper(const std::string& name) {
    // What is typed next must not be said aloud. The line stays selected, or the Return that has sent it
    // would open it again.
    if (InputField* line = CanvasInput::Selected()) line->StopEditing();
    if (SocialOverlay* overlay = Current()) overlay->Private->OpenWithPartner(name);
}

void ZoSocialWindow::OpenWhisper(const std::string& name) {
    if (SocialOverlay* overlay = Current()) overlay->Private->OpenWhisper(name);
}

void ZoSocialWindow::OpenFromHud() {
    if (SocialOverlay* overlay = Current()) overlay->Private->OpenFromHud();
}

int ZoSocialWindow::UnreadTotal() {
    // The hub's store has the say while there is one; otherwise the overlay's conversations give
    // their own count.
    if (const SocialHubStore* store = SocialHubView::HubStore()) return store->PmUnread();
    SocialOverlay* overlay = Current();
    return overlay ? overlay->Private->Unread() : 0;
}

void ZoSocialWindow::ToggleInbox() {
    if (SocialOverlay* overlay = Current()) overlay->Private->ToggleInbox();
}

// ---- Other players

void ZoSocialWindow::ShowPlayerMenu(const NetworkTarget* player) {
    if (SocialOverlay* overlay = Current()) overlay->Menu->ShowOver(player);
}

void ZoSocialWindow::ShowPlayerMenuAt(std::uint16_t id, std::string name, Vec2 pixel) {
    if (SocialOverlay* overlay = Current()) overlay->Menu->ShowAt({id, std::move(name)}, pixel);
}

void ZoSocialWindow::PartyWith(const NetworkTarget* player) {
    SocialOverlay* overlay = Current();
    // Hands over the id and name rather than the pointer, so the menu does not depend on the
    // player staying in the world. NPCs and null are ignored.
    if (overlay && player && !player->IsNpc) overlay->Menu->Invite({player->Id, player->DisplayName()});
}

void ZoSocialWindow::TradeWith(const NetworkTarget* player) {
    SocialOverlay* overlay = Current();
    if (overlay && player && !player->IsNpc) overlay->Menu->Trade({player->Id, player->DisplayName()});
}

}  // namespace ZoMobile
