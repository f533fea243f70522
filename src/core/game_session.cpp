/*
 * Ties each world to its client through a part stored in the world, and keeps one client as the
 * one in front. Current() reads the world's part and falls back to the front. A change of session,
 * front or world's client raises the same event, after the new value is in place.
 */
#include "core/game_session.h"

namespace ZoMobile {

Event<> GameSession::OnActiveSessionChanged;

namespace {
struct ClientOfWorld {
    std::shared_ptr<GameSession> client;
};
// Never null: PutInFront replaces null by a new session, so callers dereference it unchecked.
std::shared_ptr<GameSession> inFront = std::make_shared<GameSession>();
}  // namespace

GameSession& GameSession::Current() {
    auto& client = World::Current().Part<ClientOfWorld>().client;
    return client ? *client : *inFront;
}

void GameSession::SetActiveSession(Ref<TarrowOnlineSession> session) {
    if (session == activeSession_) return;
    activeSession_ = std::move(session);
    OnActiveSessionChanged();
}

const std::shared_ptr<GameSession>& GameSession::InFront() { return inFront; }

void GameSession::PutInFront(std::shared_ptr<GameSession> client) {
    if (!client) client = std::make_shared<GameSession>();
    if (client == inFront) return;
    inFront = std::move(client);
    OnActiveSessionChanged();
}

void GameSession::Enter(Scene& scene, std::shared_ptr<GameSession> client) {
    // Set before the comparison, so that it is right even if the world already has this client.
    client->scene_ = &scene;
    auto& known = scene.InWorld().Part<ClientOfWorld>().client;
    if (client == known) return;
    known = std::move(client);
    OnActiveSessionChanged();
}

std::shared_ptr<GameSession> GameSession::Of(World& world) { return world.Part<ClientOfWorld>().client; }

}  // namespace ZoMobile
