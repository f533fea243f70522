#pragma once

#include <cstdint>
#include <map>

#include "engine/scene/world.h"

namespace ZoMobile {

/// The other players of a world who mine or fish, each with the time of its next motion.
struct Labourers {
    std::map<std::uint16_t, float> mining, fishing;

    static Labourers& Here() { return World::Current().Part<Labourers>(); }

    /// Of a player who was just built: some were at work before they came into view.
    void NoteRestState(std::uint16_t userId, std::uint8_t restState) {
        constexpr std::uint8_t Mining = 7, Fishing = 8;
        mining.erase(userId);
        fishing.erase(userId);
        if (restState == Mining) mining[userId] = 0;
        if (restState == Fishing) fishing[userId] = 0;
    }
};

}  // namespace ZoMobile
