#pragma once

#include "effects/skills/skill_fx.h"
#include "session/nearby/npc_records.h"

namespace ZoMobile {

// Things of a map that the server announces as NPCs. They know their state; the map does not follow it yet.

/// A gate of the castle, or its lever.
struct ZoCswGate final : Component {
    static constexpr std::uint8_t Broken = 2;
    void Apply(std::uint8_t state, bool lever) { State = state, Lever = lever; }
    std::uint8_t State = 0;
    bool Lever = false;
};

struct ZoTolvennBridge final : Component {
    static bool IsBridge(const NpcSpawnInfo& info, std::uint8_t zone) {
        return info.PictureId == 6700 && zone == 87;
    }
    void Apply(std::uint8_t state) { State = state; }
    std::uint8_t State = 0;
};

}  // namespace ZoMobile
