#pragma once

#include <cstdint>
#include <map>

#include "engine/scene/world.h"
#include "session/nearby/player_records.h"

namespace ZoMobile {

/// The other players of a world who mine or fish, each with the time of its next motion.
struct Labourers {
    std::map<std::uint16_t, float> mining, fishing;

    static Labourers& Here() { return World::Current().Part<Labourers>(); }

    /// Of a player who came into view or looks different now: some are at work already.
    void NoteRestState(std::uint16_t userId, std::uint8_t restState) {
        using namespace RestStates;
        restState == Mining ? void(mining.try_emplace(userId, 0.0f)) : void(mining.erase(userId));
        restState == Fishing ? void(fishing.try_emplace(userId, 0.0f)) : void(fishing.erase(userId));
    }
};

}  // namespace ZoMobile
