#pragma once

#include <cstdint>

#include "catalogs/skill_catalog.h"

namespace ZoMobile {

/// Spaces arrows as the server wants them: the next one leaves after the last one has hit. Times are on the
/// game clock, in seconds.
class ArrowGate {
public:
    using Skill = ZoSkillCatalog::Skill;

    /// The automatic hunt shoots a little quicker.
    float FlyingReadyAt(const Skill& skill, bool hunts) const;
    /// An arrow leaves now. Gives when it hits.
    float MarkFlight(const Skill& skill, float flightSeconds);
    void MarkHit();
    /// All arrows of a flight have hit.
    void EndFlight(float landing);
    /// The server suspects shots of several arrows that come as regularly as a clock.
    bool RepeatsMultiArrowInterval() const;

private:
    float lastHitAt_ = 0, hitsUntil_ = 0;
    float lastMultiAt_ = 0, lastMultiInterval_ = 0;
    std::uint32_t lastMultiKind_ = 0;
    float lastSequenceAt_ = 0;
    std::uint32_t lastSequence_ = 0;
};

}  // namespace ZoMobile
