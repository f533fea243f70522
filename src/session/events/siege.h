#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

enum class CswPhase : std::uint8_t { Closed, Preparation, War };

struct CswTimerInfo {
    CswPhase Phase = CswPhase::Closed;
    std::uint32_t Seconds = 0;       ///< left of the phase
    std::uint32_t PhaseMinutes = 0;  ///< all of it
    std::string Owner;
};

struct CswRankEntry {
    std::uint16_t ClanId = 0, MarkVersion = 0, Kills = 0;
    std::string Name;
    std::uint8_t Rank = 0;
};

/// The rules of the fight for the castle.
namespace CswProtocol {

constexpr std::uint8_t CastleZone = 30;

constexpr bool CanAttackClan(CswPhase phase, std::uint16_t own, std::uint16_t other) {
    return phase == CswPhase::War && own && other && own != other;
}
constexpr bool IsCastleDoor(std::uint16_t prototype) { return prototype >= 561 && prototype <= 563; }

// Nothing for a payload that is none, or broken.
std::optional<CswTimerInfo> TryTimer(ByteSpan payload);
std::optional<std::vector<CswRankEntry>> TryRanks(ByteSpan payload);

}  // namespace CswProtocol

/// Only the server moves the phase on; the deadline is for countdowns.
struct SiegeState {
    CswPhase Phase = CswPhase::Closed;
    double CswDeadline = 0;
    std::uint64_t CswPhaseSeconds = 0;
    std::uint16_t CswOwnerClanId = 0;  ///< 0 when nobody has the castle
    std::string CswOwnerName;
    std::uint16_t CswOwnerMark = 0;
    std::uint8_t CswOwnerGrade = 0;
    std::vector<CswRankEntry> CswRanks;
    bool CswRankReceived = false;
};

/// How the fight for the castle stands, and what gates and anvils do.
class SiegeFamily : public SiegeState {
public:
    explicit SiegeFamily(SessionLink& link) : link_(link) {}

    /// In the castle's zone, once in two seconds at most.
    bool RequestCswRank();
    void ResetCsw();

    void HandleCswTimer(ByteSpan payload);
    void HandleSiege(ByteSpan payload);
    void HandleObjectEvent(ByteSpan payload);

    Event<> OnCswChanged;
    /// The clan that holds the castle and the version of its mark, for whoever fetches marks.
    Event<std::uint16_t, std::uint16_t> OnOwnerNamed;
    /// An NPC, and 0 for closed, 1 for open, 2 for broken.
    Event<std::uint16_t, std::uint8_t> OnGateState;

private:
    SessionLink& link_;
    double nextRankRequest_ = 0;
};

}  // namespace ZoMobile
