#include "session/events/siege.h"

#include "session/merchants/anvil.h"
#include "session/nearby/nearby.h"
#include "session/session.h"

namespace ZoMobile {

void SiegeFamily::HandleObjectEvent(ByteSpan payload) {
    constexpr std::uint8_t Anvil = 8, Done = 1, Broken = 2;
    if (payload.size() < 4) return;
    const auto npcId = ReadAt<std::uint16_t>(payload, 2);
    if (payload[0] == Anvil) {
        if (payload[1] <= Done) link_.Session().Anvil().OnAnvilEffect(npcId, payload[1]);
    } else if (payload[1] == Done && payload.size() >= 5 && payload[4] <= Broken) {
        if (NpcSpawnInfo* npc = link_.Session().Nearby().FindNpc(npcId)) npc->GateState = payload[4];
        OnGateState(npcId, payload[4]);
    }
}

}  // namespace ZoMobile
