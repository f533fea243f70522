#pragma once

#include <optional>

#include "actors/tappable.h"
#include "engine/scene/component.h"
#include "session/nearby/npc_records.h"

namespace ZoMobile {

/// The anvil of a town. The server announces it as an NPC, but what the player sees is part of the map.
class ZoAnvilWorldObject final : public Component, public Tappable {
public:
    static constexpr float Height = 4.2f;
    static bool IsAnvil(const NpcSpawnInfo& info) {
        return info.NpcType == 24 || info.ProtoId == 5001 || info.ProtoId == 5002;
    }

    void Init(std::uint16_t npcId, std::uint16_t eventId);
    /// Asks the server for the upgrade window.
    void Open();
    void PlayResult(std::uint8_t result);

    bool OnWorldTap() override { return Open(), true; }

private:
    void FixMapOrb();

    std::uint16_t npcId_ = 0, eventId_ = 0;
    float nextOpen_ = 0;
    std::optional<Vec3> fxAnchor_;
};

}  // namespace ZoMobile
