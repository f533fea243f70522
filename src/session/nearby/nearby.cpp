/*
 * Keeps the tables of players and NPCs in view and raises events as they appear, move, change or
 * leave. Single messages and batches fill the tables, while region lists name who should be there:
 * whoever is missing from a list is removed, and whoever is unknown is requested by id. A move of
 * somebody unknown leads to such a request too. The requests end in SendIdRequest(), which puts
 * ids aside while the link is suspended, and AskForMissed() sends those later. The own character
 * is kept out of the player table, and its records go to the self, state and zone families
 * instead.
 */
#include "session/nearby/nearby.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <unordered_set>

#include "base/clock.h"
#include "base/log.h"
#include "session/nearby/states.h"
#include "session/self/self.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "session/wire_position.h"

namespace ZoMobile {

namespace {

constexpr std::uint8_t Left = 2;  // how somebody comes into view or leaves it
// Seconds, counted for each id on its own.
constexpr double AskAgainAfter = 3;

// A copy of the ids, so that a caller can erase from the table while it walks through them.
template <class Table>
std::vector<std::uint16_t> Keys(const Table& table) {
    std::vector<std::uint16_t> keys;
    keys.reserve(table.size());
    for (const auto& [id, record] : table) keys.push_back(id);
    return keys;
}

/// Ids of the table that a region's list does not name any more.
template <class Table>
std::vector<std::uint16_t> Missing(const Table& table, const std::vector<std::uint16_t>& listed) {
    std::unordered_set<std::uint16_t> present(listed.begin(), listed.end());
    std::vector<std::uint16_t> missing = Keys(table);
    std::erase_if(missing, [&](std::uint16_t id) { return present.contains(id); });
    return missing;
}

}  // namespace

bool NearbyFamily::IsSelf(std::uint16_t userId) const { return userId == link_.Session().Self().OwnUserId(); }

// Counts every id from FirstBotId up, which works because the table is sorted by id. It steps
// through those entries, so the cost grows with their number.
int NearbyFamily::NearbyBotCount() const {
    return static_cast<int>(std::distance(players_.lower_bound(FirstBotId), players_.end()));
}

// The pointer leads into the table and must not be kept beyond the removal of that player.
PlayerSpawnInfo* NearbyFamily::FindPlayer(std::uint16_t userId) {
    auto found = players_.find(userId);
    return found == players_.end() ? nullptr : &found->second;
}

NpcSpawnInfo* NearbyFamily::FindNpc(std::uint16_t npcId) {
    auto found = npcs_.find(npcId);
    return found == npcs_.end() ? nullptr : &found->second;
}

// The own name comes from the self info, since the own character is not in the table. Without any
// match the result is an empty string.
std::string NearbyFamily::EntityName(std::uint16_t id) const {
    const SelfPlayerInfo& self = link_.Session().Self().SelfInfo();
    if (IsSelf(id) && !self.Name.empty()) return self.Name;
    if (auto player = players_.find(id); player != players_.end()) return player->second.Name;
    const auto npc = npcs_.find(id);
    return npc != npcs_.end() ? npc->second.Name : "";
}

// Both tables are empty before the first event, so a listener that looks somebody up finds none of
// the old zone. The request times go too, or an id used again in the new zone might have to wait.
void NearbyFamily::ClearPreviousZoneActors() {
    auto players = Keys(players_), npcs = Keys(npcs_);
    players_.clear();
    npcs_.clear();
    userRequestTimes_.clear();
    npcRequestTimes_.clear();
    missedPlayers_.clear();
    missedNpcs_.clear();
    for (std::uint16_t id : players) OnPlayerRemoved(id);
    for (std::uint16_t id : npcs) OnNpcRemoved(id);
}

void NearbyFamily::SendIdRequest(std::uint8_t opcode, const std::vector<std::uint16_t>& ids) {
    constexpr std::size_t mostIds = 500;
    // If even a suspended link would not do, the ids are dropped. If only the suspension is in the
    // way, they are remembered below, in sets, so that an id missed twice is asked for once.
    if (!link_.MayPlay(Allow::AnyStage | Allow::Suspended)) return;
    if (!link_.MayPlay(Allow::AnyStage)) {
        auto& missed = opcode == WizReqUserin ? missedPlayers_ : missedNpcs_;
        return missed.insert(ids.begin(), ids.end());
    }
    // 1200 ids go out as 500, 500 and 200, each message with its own count in front. An empty list
    // sends nothing.
    for (std::size_t first = 0; first < ids.size(); first += mostIds) {
        std::size_t count = std::min(mostIds, ids.size() - first);
        auto payload = ZoByteBuffer::Of(static_cast<std::uint16_t>(count));
        for (std::size_t i = 0; i < count; ++i) payload.Write(ids[first + i]);
        link_.SendPayload(opcode, payload);
    }
}

// Call this only when MayPlay(Allow::AnyStage) holds again. During a suspension SendIdRequest()
// would put the ids back into the same set, and the clear() after it would lose them.
void NearbyFamily::AskForMissed() {
    auto ask = [this](std::uint8_t opcode, std::set<std::uint16_t>& missed, const auto& known) {
        std::erase_if(missed, [&](std::uint16_t id) { return IsSelf(id) || known.contains(id); });
        SendIdRequest(opcode, {missed.begin(), missed.end()});
        missed.clear();
    };
    ask(WizReqUserin, missedPlayers_, players_);
    ask(WizReqNpcin, missedNpcs_, npcs_);
}

void NearbyFamily::AskFor(std::uint8_t opcode, std::uint16_t id, RequestTimes& times) {
    double now = Clock::RealSeconds();
    auto [asked, isNew] = times.try_emplace(id, now);
    // A new id passes at once. One asked for at 10.0 is skipped at 12.5 and asked for again at
    // 13.0; skipped calls do not move the stored time.
    if (!isNew && now - asked->second < AskAgainAfter) return;
    asked->second = now;
    SendIdRequest(opcode, {id});
}

// --- Players ---

void NearbyFamily::AddPlayer(const PlayerSpawnInfo& player) {
    // Replaces the whole record of a known player, and the event follows either way, so listeners
    // must expect a spawn for somebody already there.
    players_[player.UserId] = player;
    OnPlayerSpawned(player);
}

void NearbyFamily::TakeOwnRecord(const PlayerSpawnInfo& record) {
    SelfFamily& self = link_.Session().Self();
    // A level of 0 is not taken over, and an unchanged one raises no event.
    if (!self.HasSelfInfo() || record.RebirthLevel == 0 ||
        record.RebirthLevel == self.SelfInfo().RebirthLevel)
        return;
    self.SelfInfo().RebirthLevel = record.RebirthLevel;
    self.OnSelfInfoReceived(self.SelfInfo());
}

void NearbyFamily::HandleUserInOut(ByteSpan payload) {
    auto message = PlayerPacketParser::TryParseInOut(payload);
    if (!message) return Log::Warn("ZOMOBILE_SESSION_USER_INOUT_PARSE_ERROR: len={}", payload.size());
    const PlayerSpawnInfo& player = message->Player;
    if (IsSelf(player.UserId)) {
        if (message->Type == Left) return;
        // The exchange clears the flag as it reads it, so only the first own record after it was
        // set moves the character.
        if (std::exchange(awaitingOwnPosition_, false)) link_.Session().Zones().Relocate(player.Position);
        link_.Session().States().TakeOwnRecord(player);
        TakeOwnRecord(player);
    } else if (message->Type == Left) {
        players_.erase(player.UserId);
        OnPlayerRemoved(player.UserId);
    } else {
        AddPlayer(player);
    }
}

void NearbyFamily::HandleUserBatch(ByteSpan payload) {
    // With -1 for a payload too short to hold a count, the comparison below can't be true and no
    // warning is written.
    int announced = payload.size() < 2 ? -1 : ReadAt<std::uint16_t>(payload, 0);
    auto players = PlayerPacketParser::ParseNearby(payload);
    // Fewer records were read than announced. This is only logged, with at most 1500 bytes of the
    // payload; the players that were read are still taken.
    if (static_cast<int>(players.size()) < announced) {
        std::string ids;
        for (const PlayerSpawnInfo& player : players) ids += std::to_string(player.UserId) + ",";
        Log::Warn("ZOMOBILE_VIS_BATCH: sunucu={} okunan={} ids={} hex={:02X}", announced, players.size(), ids,
                  fmt::join(payload.first(std::min<std::size_t>(payload.size(), 1500)), ""));
    }
    for (const PlayerSpawnInfo& player : players) {
        if (IsSelf(player.UserId))
            TakeOwnRecord(player);
        else
            AddPlayer(player);
    }
}

void NearbyFamily::HandleMove(ByteSpan payload) {
    auto move = PlayerPacketParser::TryParseMove(payload);
    if (!move || IsSelf(move->UserId)) return;
    if (PlayerSpawnInfo* player = FindPlayer(move->UserId)) {
        player->Position = move->Position;
        // Nobody walks who sits or works, and the record may be announced again.
        if (move->Moving()) player->RestState = RestStates::Standing;
    } else {
        // Moves can follow each other quickly, so the request goes through AskFor() and its
        // waiting time. The event below is raised even while the player is unknown.
        AskFor(WizReqUserin, move->UserId, userRequestTimes_);
    }
    OnPlayerMoved(*move);
}

void NearbyFamily::HandleRotate(ByteSpan payload) {
    if (payload.size() < 4) return;
    ByteReader in(payload);
    std::uint16_t userId = in.U16();
    OnPlayerRotated(userId, DegreesFromWire(in.I16()));
}

void NearbyFamily::HandleRegionChange(ByteSpan payload) {
    if (payload.size() <= 2 || payload[0] != 1) return;
    auto listed = PlayerPacketParser::ParseIdList(payload, 1);
    // All who are gone are erased before the first event, so listeners see the table in its final
    // state.
    auto gone = Missing(players_, listed);
    for (std::uint16_t id : gone) players_.erase(id);
    for (std::uint16_t id : gone) OnPlayerRemoved(id);

    auto unknown = listed;
    std::erase_if(unknown, [this](std::uint16_t id) { return IsSelf(id) || players_.contains(id); });
    if (unknown.empty()) return;
    Log::Warn("ZOMOBILE_VIS_REGION: bolge={} bilinen={} istenen={}", listed.size(), players_.size(),
              fmt::join(unknown, ","));
    SendIdRequest(WizReqUserin, unknown);
}

void NearbyFamily::HandleUserLookChange(ByteSpan payload) {
    if (payload.size() < 7) return;
    ByteReader in(payload);
    std::uint16_t userId = in.U16();
    // The place found in AppearanceSlots is also the index into EquippedItemIds: a byte equal to
    // the third entry changes the third item. A byte that is not in the list is ignored.
    auto place = std::find(AppearanceSlots.begin(), AppearanceSlots.end(), in.U8());
    std::uint32_t item = in.U32();
    PlayerSpawnInfo* player = IsSelf(userId) ? nullptr : FindPlayer(userId);
    if (place == AppearanceSlots.end() || !player || !player->EquippedItemIds) return;
    std::uint32_t& worn =
        (*player->EquippedItemIds)[static_cast<std::size_t>(place - AppearanceSlots.begin())];
    if (worn == item) return;
    worn = item;
    // A copy is passed, so the event's record stays intact even if a listener changes the table.
    OnPlayerSpawned(PlayerSpawnInfo(*player));
}

// --- NPCs ---

void NearbyFamily::AddOrUpdateNpc(const NpcSpawnInfo& npc) {
    npcs_[npc.NpcId] = npc;
    OnNpcSpawned(npc);
}

void NearbyFamily::RemoveNpc(std::uint16_t npcId) {
    // The event is raised only if the NPC was in the table, so removing one twice is harmless.
    if (npcs_.erase(npcId)) OnNpcRemoved(npcId);
}

void NearbyFamily::HandleNpcInOut(ByteSpan payload) {
    if (payload.size() < 3) return;
    ByteReader in(payload);
    std::uint8_t type = in.U8();
    std::uint16_t npcId = in.U16();
    // A leaving NPC needs only type and id, so this comes before the parser, which expects a full
    // record.
    if (type == Left) return RemoveNpc(npcId);
    if (auto npc = PlayerPacketParser::TryParseNpcInfo(in, npcId))
        AddOrUpdateNpc(*npc);
    else
        Log::Warn("ZOMOBILE_SESSION_NPC_INOUT_PARSE_ERROR: id={} len={}", npcId, payload.size());
}

void NearbyFamily::HandleNpcBatch(ByteSpan payload) {
    if (payload.size() < 2) return;
    ByteReader in(payload);
    in.Skip(2);
    while (in.Remaining() >= 2) {
        std::uint16_t npcId = in.U16();
        auto npc = PlayerPacketParser::TryParseNpcInfo(in, npcId);
        // Records follow each other without a length, so after one that can't be read the start of
        // the next is unknown. Those before it are kept.
        if (!npc) return;
        AddOrUpdateNpc(*npc);
    }
}

void NearbyFamily::HandleNpcRegion(ByteSpan payload) {
    auto listed = PlayerPacketParser::ParseIdList(payload, 0);
    // Missing() returns a list of its own, which lets RemoveNpc() erase from the table during the
    // loop. A list that names nobody removes every NPC.
    for (std::uint16_t id : Missing(npcs_, listed)) RemoveNpc(id);
    std::erase_if(listed, [this](std::uint16_t id) { return npcs_.contains(id); });
    SendIdRequest(WizReqNpcin, listed);
}

void NearbyFamily::HandleNpcMove(ByteSpan payload) {
    if (payload.size() < 11 || payload[0] != 1) return;
    ByteReader in(payload);
    in.Skip(1);
    std::uint16_t npcId = in.U16();
    auto found = npcs_.find(npcId);
    // Unlike a player's move, that of an unknown NPC raises no event; it only leads to a request.
    if (found == npcs_.end()) return AskFor(WizReqNpcin, npcId, npcRequestTimes_);
    // The position is read in its own statement because the speed follows it on the wire, and the
    // order in which function arguments are evaluated is not fixed. The last number comes in
    // tenths: 45 becomes 4.5.
    Vec3 position = found->second.Position = ReadWirePosition(in);
    OnNpcMoved(npcId, position, in.U16() / 10.0f);
}

}  // namespace ZoMobile
