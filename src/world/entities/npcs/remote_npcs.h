#pragma once

#include <deque>
#include <map>

#include "engine/scene/scene_object.h"
#include "session/nearby/npc_records.h"

namespace ZoMobile {

class TarrowOnlineSession;
struct NpcModel;

inline bool IsMonster(const NpcSpawnInfo& info) { return info.Kind == 1; }

/// What the server last said about an NPC or monster in view, and the actor that shows it.
struct RemoteNpc {
    NpcSpawnInfo info;
    float speed = -1;       ///< of its last move; below 0 before there was one
    int hp = 0, maxHp = 0;  ///< 0 of 0 while unknown
    std::uint8_t prototype = 0;
    bool dead = false;

    Ref<SceneObject> actor;
    bool waiting = false;  ///< to be built

    Vec3 Position() const { return actor ? actor->Position() : info.Position; }
};

/// The NPCs and monsters around the user. The nearest is built first, one a frame.
class RemoteNpcs {
public:
    explicit RemoteNpcs(const SceneObject& world) : world_(world) {}
    void Bind(Ref<TarrowOnlineSession> session) { session_ = std::move(session); }
    /// Forgets those who are not built.
    void Clear();

    SceneObject* Find(std::uint16_t npcId) const;
    /// Where it stands, or was last; also shortly after it has left.
    std::optional<Vec3> LastPosition(std::uint16_t npcId) const;

    // What the session tells.
    void HandleSpawned(const NpcSpawnInfo& info);
    void HandleRemoved(std::uint16_t npcId);
    void HandleMoved(std::uint16_t npcId, Vec3 position, float speed);
    void HandleDied(std::uint16_t npcId);
    void HandleHP(std::uint16_t npcId, int hp, int maxHp);
    void HandlePrototype(std::uint16_t npcId, std::uint8_t kind);
    void HandleGateState(std::uint16_t npcId, std::uint8_t state);

    /// Whom it has built, if anybody; then that is enough for this frame.
    SceneObject* Build();

    /// By its own name, the tables', or its model's.
    static std::string LabelOf(const NpcSpawnInfo& info);

private:
    RemoteNpc* Known(std::uint16_t npcId);
    RemoteNpc* NextToBuild();
    /// False while something that its figure needs still loads.
    static bool TryPrepare(const NpcSpawnInfo& info, NpcModel& model);
    SceneObject& MakeActor(const NpcSpawnInfo& info, const NpcModel& model) const;
    void Describe(SceneObject& actor, const NpcSpawnInfo& info) const;
    static void ShowGateState(SceneObject& actor, std::uint8_t state);
    static void Kill(SceneObject& actor);

    const SceneObject& world_;
    Ref<TarrowOnlineSession> session_;
    std::map<std::uint16_t, RemoteNpc> npcs_;
    std::deque<std::pair<std::uint16_t, Vec3>> departed_;  ///< the latest first
    float nextScan_ = 0;
};

}  // namespace ZoMobile
