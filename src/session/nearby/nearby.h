#pragma once

#include <map>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "base/event.h"
#include "session/nearby/npc_records.h"
#include "session/nearby/player_records.h"
#include "session/session_link.h"

namespace ZoMobile {

/// The players and NPCs in view. The own character is none of them.
class NearbyFamily {
public:
    explicit NearbyFamily(SessionLink& link) : link_(link) {}

    const std::map<std::uint16_t, PlayerSpawnInfo>& NearbyPlayers() const { return players_; }
    const std::map<std::uint16_t, NpcSpawnInfo>& NearbyNpcs() const { return npcs_; }
    int NearbyPlayerCount() const { return static_cast<int>(players_.size()); }
    int NearbyRealPlayerCount() const { return NearbyPlayerCount() - NearbyBotCount(); }
    int NearbyBotCount() const;
    int NearbyNpcCount() const { return static_cast<int>(npcs_.size()); }
    /// Null when out of view; good until the next packet. Families may change what they keep right in it.
    PlayerSpawnInfo* FindPlayer(std::uint16_t userId);
    NpcSpawnInfo* FindNpc(std::uint16_t npcId);
    /// Of the own character, a player or an NPC; empty when nobody in view has that id.
    std::string EntityName(std::uint16_t id) const;

    /// Empties both tables, then says who is gone.
    void ClearPreviousZoneActors();
    /// After a reconnect the next record of the own character says where it stands.
    void AwaitOwnPosition(bool await) { awaitingOwnPosition_ = await; }
    /// Asks for those whom the server named while the connection could not ask.
    void AskForMissed();

    void HandleUserInOut(ByteSpan payload);
    void HandleUserBatch(ByteSpan payload);
    void HandleMove(ByteSpan payload);
    void HandleRotate(ByteSpan payload);
    void HandleRegionChange(ByteSpan payload);
    void HandleUserLookChange(ByteSpan payload);
    void HandleNpcInOut(ByteSpan payload);
    void HandleNpcBatch(ByteSpan payload);
    void HandleNpcRegion(ByteSpan payload);
    void HandleNpcMove(ByteSpan payload);

    /// Somebody came into view, or looks different now.
    Event<const PlayerSpawnInfo&> OnPlayerSpawned;
    Event<std::uint16_t> OnPlayerRemoved;
    /// Also of players whose record has not arrived yet.
    Event<const PlayerMoveInfo&> OnPlayerMoved;
    /// Facing in degrees.
    Event<std::uint16_t, float> OnPlayerRotated;
    /// Any id: a player, an NPC or the own character.
    Event<std::uint16_t> OnPlayerDied;
    Event<const NpcSpawnInfo&> OnNpcSpawned;
    Event<std::uint16_t> OnNpcRemoved;
    /// Where to, and units a second.
    Event<std::uint16_t, Vec3, float> OnNpcMoved;

private:
    using RequestTimes = std::unordered_map<std::uint16_t, double>;

    void AddPlayer(const PlayerSpawnInfo& player);
    void TakeOwnRecord(const PlayerSpawnInfo& self);
    void AddOrUpdateNpc(const NpcSpawnInfo& npc);
    void RemoveNpc(std::uint16_t npcId);
    void SendIdRequest(std::uint8_t opcode, const std::vector<std::uint16_t>& ids);
    void AskFor(std::uint8_t opcode, std::uint16_t id, RequestTimes& times);
    bool IsSelf(std::uint16_t userId) const;

    SessionLink& link_;
    std::map<std::uint16_t, PlayerSpawnInfo> players_;
    std::map<std::uint16_t, NpcSpawnInfo> npcs_;
    RequestTimes userRequestTimes_, npcRequestTimes_;
    std::set<std::uint16_t> missedPlayers_, missedNpcs_;
    bool awaitingOwnPosition_ = false;
};

}  // namespace ZoMobile
