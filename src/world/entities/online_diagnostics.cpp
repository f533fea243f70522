/*
 * Shows the state of the connection and the real players nearby in two labels, written afresh from
 * the session at a fixed interval. Create has to find a canvas first; until then Tick returns at
 * once.
 */
#include "world/entities/online_diagnostics.h"

#include <fmt/format.h>

#include "base/clock.h"
#include "base/numbers.h"
#include "engine/canvas/elements.h"
#include "engine/scene/world.h"
#include "session/entry/entry.h"
#include "session/nearby/nearby.h"
#include "session/session.h"
#include "ui/hud_parts.h"

namespace ZoMobile {

namespace {

std::string ConnectionText(TarrowOnlineSession& session) {
    const EntryFamily& entry = session.Entry();
    const NearbyFamily& nearby = session.Nearby();
    std::string text = fmt::format(
        "GameServer: {}  {}\nStart 1: {}  onay: {}  Start 2: {}\nGercek oyuncu: {}  Bot: {}  NPC: {}",
        session.GameConnectionActive() ? "bagli" : "KOPUK", NameOf(session.Stage()),
        entry.GameStartOneSent() ? "gonderildi" : "yok",
        entry.GameStartAcknowledged() ? "geldi" : "BEKLENIYOR",
        entry.GameStartTwoSent() ? "gonderildi" : "yok", nearby.NearbyRealPlayerCount(),
        nearby.NearbyBotCount(), nearby.NearbyNpcCount());
    // The reason is added only after a failure, as a line of its own.
    if (session.Stage() == SessionStage::Failed) text += "\n" + session.StatusMessage();
    return text;
}

/// Kuzey, güney, doğu, batı.
char Compass(Vec3 way) {
    // The longer axis decides, and a tie goes to north or south: (3, 0, -5) gives 'G', because 5
    // is more than 3 and z is negative.
    if (std::abs(way.x) > std::abs(way.z)) return way.x >= 0 ? 'D' : 'B';
    return way.z >= 0 ? 'K' : 'G';
}

std::string PlayersText(const NearbyFamily& nearby, Vec3 from) {
    constexpr int MostLines = 5;
    std::string lines;
    int count = 0;
    for (const auto& [id, player] : nearby.NearbyPlayers()) {
        // Bots are passed over before counting, so they take none of the five lines. The players
        // come in the order of the container, not by distance.
        if (player.IsBot()) continue;
        lines += fmt::format("\n{}  {}m {}", player.Name, Fixed(PlanarDistance(player.Position, from), 0),
                             Compass(player.Position - from));
        if (++count == MostLines) break;
    }
    return count ? "Yakindaki oyuncular (K/G/D/B)" + lines : "Yakindaki oyuncu yok";
}

}  // namespace

void OnlineDiagnostics::Create(World& world) {
    const HudHost* hud = world.Find<HudHost>();
    const Canvas* canvas = hud ? hud->Owner().GetAbove<Canvas>(Among::All) : nullptr;
    // Without a canvas nothing is kept, so a later call can try again.
    if (connection_ || !canvas) return;
    connection_ = &AddLabel(*canvas, "OnlineDiagnostics", Place::At(Corner::TopRight, {-20, -20}, {500, 105}),
                            "", {.size = 17, .color = {1, 0.89f, 0.55f, 1}, .align = Corner::TopRight});
    // Starts 135 below the corner: the first label begins at 20 and is 105 high, which leaves a
    // gap of 10.
    players_ = &AddLabel(*canvas, "NearbyPlayers", Place::At(Corner::TopRight, {-20, -135}, {500, 170}), "",
                         {.size = 17, .align = Corner::TopRight});
}

void OnlineDiagnostics::Tick(TarrowOnlineSession& session, const SceneObject* self) {
    constexpr float Interval = 0.5f;
    if (!connection_ || Clock::UnscaledTime() < nextUpdate_) return;
    nextUpdate_ = Clock::UnscaledTime() + Interval;
    connection_->SetText(ConnectionText(session));
    // Without an own character there is nothing to measure from, and the old text stays.
    if (players_ && self) players_->SetText(PlayersText(session.Nearby(), self->Position()));
}

}  // namespace ZoMobile
