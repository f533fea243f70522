#pragma once

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

enum class CswPhase : std::uint8_t { Closed, Preparation, War };

/// The rules of the fight for the castle.
namespace CswProtocol {

constexpr std::uint8_t CastleZone = 30;

constexpr bool CanAttackClan(CswPhase phase, std::uint16_t own, std::uint16_t other) {
    return phase == CswPhase::War && own && other && own != other;
}
constexpr bool IsCastleDoor(std::uint16_t prototype) { return prototype >= 561 && prototype <= 563; }

}  // namespace CswProtocol

/// How the fight for the castle stands, and what gates and anvils do. The war's own messages are not read
/// yet.
class SiegeFamily {
public:
    explicit SiegeFamily(SessionLink& link) : link_(link) {}

    CswPhase Phase = CswPhase::Closed;
    std::uint16_t CswOwnerClanId = 0;  ///< 0 when nobody has the castle

    void HandleObjectEvent(ByteSpan payload);

    Event<> OnCswChanged;
    /// An NPC, and 0 for closed, 1 for open, 2 for broken.
    Event<std::uint16_t, std::uint8_t> OnGateState;

private:
    SessionLink& link_;
};

}  // namespace ZoMobile
