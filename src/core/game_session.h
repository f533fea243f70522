#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/event.h"
#include "base/object.h"
#include "engine/scene/scene.h"

namespace ZoMobile {

class TarrowOnlineSession;

/// Who a client plays as, and its conversation with the server.
class GameSession {
public:
    /// That of the current world's client. In a world without a client it is the one in front, or the one
    /// that the login page is preparing.
    static GameSession& Current();

    std::string CharacterName = "Kahraman", ClanName;
    std::uint8_t Race = 12;
    std::uint16_t ClassId = 201;
    /// What the character is seen wearing; none before that is known.
    std::optional<std::vector<std::uint32_t>> EquippedItemIds;
    /// The server has the character in the world.
    bool IsOnlineConfirmed = false;

    const Ref<TarrowOnlineSession>& ActiveSession() const { return activeSession_; }
    void SetActiveSession(Ref<TarrowOnlineSession> session);
    /// The active session of some client may be another one now. Whoever follows it compares it with the one
    /// that it knows.
    static Event<> OnActiveSessionChanged;

    /// Its world; null before it has entered one.
    World* InWorld() const { return scene_ ? &scene_->InWorld() : nullptr; }

    // For those who keep the clients.
    static const std::shared_ptr<GameSession>& InFront();
    /// None begins a new one.
    static void PutInFront(std::shared_ptr<GameSession> client);
    /// From now on this is the client of the scene's world.
    static void Enter(Scene& scene, std::shared_ptr<GameSession> client);
    /// The client of a world, or none.
    static std::shared_ptr<GameSession> Of(World& world);

private:
    Ref<TarrowOnlineSession> activeSession_;
    Ref<Scene> scene_;
};

}  // namespace ZoMobile
