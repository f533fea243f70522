#pragma once

#include "base/json.h"
#include "realm/servers/frame_guest.h"
#include "realm/servers/patch_server.h"
#include "realm/world/game_world.h"

namespace ZoMobile::Realm {

/// Login, game and patch server of a small world of its own, on this machine alone. Its invented deployment
/// values become those of the process; DeploymentValues, as a file, serve another one.
class PracticeRealm {
public:
    struct Ports {
        int login = 0, game = 0, patches = 0;  ///< 0 takes a free one
    };
    explicit PracticeRealm(Ports ports);
    PracticeRealm() : PracticeRealm(Ports{}) {}

    int LoginPort() const { return loginPort_; }
    const JsonValue& DeploymentValues() const { return deployment_; }

    /// What clients have said to the game server since the last call: the payloads of one opcode.
    std::vector<Bytes> TakeHeard(std::uint8_t opcode);

    // What goes wrong in real networks.
    void SetLine(Line line);
    void Befall(Mishap mishap);
    void SayGarbage();
    void DropEverybody();
    /// The game server lets nobody in any more.
    void SetFull(bool full);

    /// All players go to another zone.
    void SendEverybody(std::uint8_t zone, const Vec3& place);

    /// Looks at or changes the world, on its own thread.
    void Do(const std::function<void(GameWorld&)>& work);
    /// The same for a character of an account, also while nobody plays it.
    void Change(std::string_view character, const std::function<void(Hero&)>& work);
    PatchServer& Patches() { return patches_; }

private:
    void ForEachPlayer(const std::function<void(Hero&)>& work);

    Common common_;
    GameWorld world_;
    JsonValue deployment_;
    int loginPort_ = 0;
    PatchServer patches_;
    ServerLoop loop_;  // last, so that its guests leave a world that still stands
};

}  // namespace ZoMobile::Realm
