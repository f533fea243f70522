/*
 * Carries out HUD actions that need no window of their own, and tells the player how each request
 * went. EnterPlayerActions ties the functions to their HudAction, and whoever runs that action,
 * such as the map button of the minimap, gets here without knowing them. The session and the
 * selected target are looked up at the moment of the call, so both may be absent.
 */
#include "hud/player_actions.h"

#include "actors/network_target.h"
#include "control/walking/sit_controller.h"
#include "core/game_session.h"
#include "quality/player_focus.h"
#include "session/items/trade.h"
#include "session/party/party.h"
#include "session/self/points.h"
#include "session/session.h"
#include "ui/hud_actions.h"
#include "ui/information/information_box.h"
#include "ui/taskbar.h"
#include "ui/widgets/questions.h"

namespace ZoMobile {

namespace {

Ref<TarrowOnlineSession> Session() { return GameSession::Current().ActiveSession(); }

// Null when nothing is selected, when the target has no NetworkTarget, and for an NPC.
const NetworkTarget* SelectedPlayer() {
    const auto& selected = PlayerFocus::Of(World::Current()).target;
    const auto* target = selected ? selected->Get<NetworkTarget>() : nullptr;
    return target && !target->IsNpc ? target : nullptr;
}

/// Invites the selected player, or leaves the party.
void Party() {
    auto session = Session();
    if (session && session->Party().InParty()) {
        // The answer comes later, so the session and the role at the time of asking are kept for
        // comparison. If the role has changed by then, a yes does nothing.
        ZoRebirthWindow::Ask("Parti", "Partiden ayrılmak istiyor musun?", "Evet", "Hayır",
                             [session, leads = session->Party().LeadsParty()] {
                                 // Whoever has become the leader meanwhile would end the party.
                                 if (session->Party().LeadsParty() == leads) session->Party().LeaveParty();
                             });
        return;
    }
    // An invitation goes by name, so a player whose name is still empty counts as not selected.
    const std::string player = SelectedPlayer() ? SelectedPlayer()->DisplayName() : "";
    if (player.empty()) return ZoTaskbar::Notify("Önce bir oyuncu seç");
    const bool sent = session && session->Party().SendPartyInvite(player);
    ZoTaskbar::Notify(sent ? "Parti daveti gönderildi: " + player : "Parti daveti gönderilemedi");
}

void TradeWithTarget() {
    const NetworkTarget* player = SelectedPlayer();
    if (!player) return ZoTaskbar::Notify("Önce bir oyuncu seç");
    // Unlike the invitation, a trade request goes by Id.
    const bool sent = Session() && Session()->Trade().SendTradeRequest(player->Id);
    ZoTaskbar::Notify(sent ? "Ticaret isteği gönderildi: " + player->DisplayName()
                           : "Ticaret isteği gönderilemedi");
}

void Town() {
    auto session = Session();
    if (!session) return ZoTaskbar::Notify("Şehir: oturum yok");
    if (!session->Points().RequestHome()) return ZoTaskbar::Notify("Şehir: gönderilemedi");
    // Tells just that the request went out; the server still decides.
    ZoTaskbar::Report("Şehre dönüş… (HP ≥ yarı olmalı)");  // of no use once the town is there
}

void WorldMap() { ZoInformationBox::Write("Dünya haritası yok.", 0xFFF2AB); }

}  // namespace

void EnterPlayerActions() {
    HudActions::Set(HudAction::Party, Party);
    HudActions::Set(HudAction::Trade, TradeWithTarget);
    HudActions::Set(HudAction::Town, Town);
    HudActions::Set(HudAction::Sit, PlayerSitController::Toggle);
    HudActions::Set(HudAction::WorldMap, WorldMap);
}

}  // namespace ZoMobile
