/*
 * Goes from the special case to the general one, and the first rule that fits decides: the siege,
 * kinds of NPC or places of open combat, the zone's ability, and last the nations. Zone, clan and
 * party come from the active session; without one, only the target's own data count.
 */
#include "actors/local_player.h"
#include "actors/network_target.h"
#include "core/game_session.h"
#include "session/events/siege.h"
#include "session/nearby/npc_records.h"
#include "session/party/party.h"
#include "session/self/self.h"
#include "session/self/zones.h"
#include "session/session.h"

// Whom the user may attack. Asked afresh each time, since places, parties and wars change.

namespace ZoMobile {

namespace {

bool IsTown(std::uint8_t zone) { return zone >= 21 && zone <= 25; }
bool IsPvpZone(std::uint8_t zone) { return zone == 48 || zone == 85; }

}  // namespace

bool NetworkTarget::IsHostile() const {
    const auto session = GameSession::Current().ActiveSession();
    // Other NPCs in the castle zone fall through to the ordinary rules.
    if (session && session->Zones().SelectedZone() == CswProtocol::CastleZone &&
        (!IsNpc || IsCswStructure() || NpcType == GateLever))
        return IsHostileInSiege(*session);

    if (IsNpc) {
        constexpr std::uint8_t OpenToAll = 155;
        if (NpcType == NpcSpawnInfo::NamedType) return false;
        if (NpcType == OpenToAll || (!IsMonster && IsAnybodysFoe())) return true;
    } else if (session && SameNationPvp(*session)) {
        return true;
    }
    if (session && session->Self().ZoneAbility() == 0) return IsMonster && Nation == 0;
    // Has to come before the last rule, which takes every monster for hostile, even one of the
    // user's nation.
    if (IsNpc && Nation && Nation == ownNation_) return false;
    return IsHostileByNation();
}

bool NetworkTarget::IsHostileByNation() const {
    return IsMonster || (ownNation_ && Nation && Nation != ownNation_);
}

bool NetworkTarget::IsHostileInSiege(TarrowOnlineSession& session) const {
    const auto& self = session.Self();
    // Clan 0 while the own character is unknown, which rules out storming.
    const std::uint16_t ownClan = self.HasSelfInfo() ? self.SelfInfo().ClanId : 0;
    const SiegeFamily& siege = session.Siege();
    if (!IsNpc) return CswProtocol::CanAttackClan(siege.Phase, ownClan, ClanId);
    const bool storms = siege.Phase == CswPhase::War && ownClan && ownClan != siege.CswOwnerClanId;
    if (NpcType == GateLever || !storms) return false;
    // Structures other than gates can be hit whenever the user storms; a gate only when it is
    // closed and a castle door.
    return NpcType != Gate || (GateState == 0 && CswProtocol::IsCastleDoor(DropProtoId));
}

int NetworkTarget::ArenaOf(Vec3 position) {
    // The borders themselves lie outside: x 700 with z 450 gives 2, x 684 gives 0.
    if (position.x <= 684 || position.x >= 735) return 0;
    if (position.z > 360 && position.z < 411) return 1;
    if (position.z > 440 && position.z < 491) return 2;
    return 0;
}

bool NetworkTarget::SameNationPvp(TarrowOnlineSession& session) const {
    const std::uint8_t zone = session.Zones().SelectedZone();
    if (IsPvpZone(zone)) return true;
    const LocalPlayer* player = IsTown(zone) ? LocalPlayer::Find() : nullptr;
    const int arena = player ? ArenaOf(player->Owner().Position()) : 0;
    if (!arena || arena != ArenaOf(Owner().Position())) return false;
    // Arena 1 spares the user's party, arena 2 does not.
    return arena == 2 || !IsComrade();
}

bool NetworkTarget::IsComrade() const {
    const auto session = GameSession::Current().ActiveSession();
    bool leads = false;
    return !IsNpc && session && session->Party().TryGetPartyRole(Id, leads);
}

}  // namespace ZoMobile
