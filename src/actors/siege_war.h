#pragma once

#include <cstdint>

namespace ZoMobile {

/// How the fight for the castle stands, as the client's server last said: world.Part<SiegeWar>().
struct SiegeWar {
    enum class Phase : std::uint8_t { Closed, Preparation, War };
    static constexpr std::uint8_t CastleZone = 30;

    Phase phase = Phase::Closed;
    std::uint16_t ownerClan = 0;  ///< 0 when nobody has the castle

    bool MayAttackClan(std::uint16_t own, std::uint16_t other) const {
        return phase == Phase::War && own && other && own != other;
    }
    bool MayStorm(std::uint16_t own) const { return phase == Phase::War && own && own != ownerClan; }
    static constexpr bool IsCastleDoor(std::uint16_t prototype) {
        return prototype >= 561 && prototype <= 563;
    }
};

}  // namespace ZoMobile
