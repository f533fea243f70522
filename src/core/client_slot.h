#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/game_session.h"
#include "core/live_preview.h"
#include "core/world_bridge.h"

namespace ZoMobile {

/// A client that has reached the world.
class ClientSlot final : public Object {
public:
    int Number = 0;  ///< 1 to 3, as the player sees it
    Ref<TarrowOnlineSession> Session;
    std::shared_ptr<GameSession> Identity;
    Ref<WorldBridge> Bridge;
    LivePreview Preview;
    bool Closing = false;
    /// A zone load is queued, runs or has failed.
    bool Suspended = false;
    /// The player waits there for the connection, or to be revived, and gets at nothing else.
    bool HudCovered = false;

    /// The character's name.
    std::string Name() const;
    /// The scene that it is in, or null.
    Scene* InScene() const { return worlds_.empty() ? nullptr : worlds_.back().Get(); }
    const std::string& WorldName() const { return worldName_; }

private:
    friend class ZoMultiClient;
    friend class ZoneChanges;
    bool Owns(const World& world) const;
    void EnterWorld(WorldBridge& bridge);
    /// From now on nothing in its worlds follows the session.
    void RetireWorlds();
    /// Those before the current one.
    void UnloadOldWorlds() { UnloadWorlds(1); }
    void UnloadWorlds(std::size_t butTheLast = 0);
    void Present(bool shown, bool takesInput) const;

    /// The current one last. Others are there during a zone change, and after one that failed.
    std::vector<Ref<Scene>> worlds_;
    std::string worldName_;
};

}  // namespace ZoMobile
