/*
 * Keeps the times of past shots and hits and works out from them when the next arrow may leave.
 * MarkFlight notes a shot and returns its landing time, which the caller hands back to EndFlight.
 * FlyingReadyAt and RepeatsMultiArrowInterval only read what these have noted.
 */
#include "control/skills/arrow_gate.h"

#include <algorithm>
#include <cmath>

#include "base/clock.h"
#include "catalogs/combat_skill_rules.h"

namespace ZoMobile {

namespace Rules = ZoCombatSkillRules;

/// The same skill of any class.
static std::uint32_t KindOf(const ZoSkillCatalog::Skill& skill) { return skill.Id % 1000; }

float ArrowGate::FlyingReadyAt(const Skill& skill, bool hunts) const {
    constexpr float afterHit = 0.5f, afterHitInHunt = 0.25f;
    constexpr float afterSameMulti = 1.25f, afterOtherMulti = 0.55f, afterSameSequence = 0.7f;
    // The later of the last hit and the last expected landing counts: with 10.0 and 10.4 the next
    // arrow is ready at 10.9, or at 10.65 in the hunt. The rules below can only delay it further.
    float ready = std::max(lastHitAt_, hitsUntil_) + (hunts ? afterHitInHunt : afterHit);
    if (Rules::IsMultiArrow(skill.Id))
        ready = std::max(ready,
                         lastMultiAt_ + (KindOf(skill) == lastMultiKind_ ? afterSameMulti : afterOtherMulti));
    if (!hunts && Rules::IsSequenceArrow(skill.Id) && skill.Id == lastSequence_)
        ready = std::max(ready, lastSequenceAt_ + afterSameSequence);
    return ready;
}

float ArrowGate::MarkFlight(const Skill& skill, float flightSeconds) {
    const float now = Clock::Time(), landing = now + flightSeconds + Clock::SmoothFrameTime() + 0.02f;
    // A quick arrow shot after a slow one must not bring the end of the wait forward.
    hitsUntil_ = std::max(hitsUntil_, landing);
    if (Rules::IsMultiArrow(skill.Id)) {
        const float since = now - lastMultiAt_;
        // Zero means no interval to compare with: after the first such shot, or after a break of 5
        // seconds or more.
        lastMultiInterval_ = lastMultiAt_ > 0 && since < 5 ? since : 0;
        lastMultiAt_ = now;
        lastMultiKind_ = KindOf(skill);
    }
    if (Rules::IsSequenceArrow(skill.Id)) {
        lastSequenceAt_ = now;
        lastSequence_ = skill.Id;
    }
    return landing;
}

void ArrowGate::MarkHit() { lastHitAt_ = Clock::Time(); }

void ArrowGate::EndFlight(float landing) {
    // A later arrow may still be on its way, and then its landing time stays.
    if (hitsUntil_ <= landing) hitsUntil_ = 0;
}

bool ArrowGate::RepeatsMultiArrowInterval() const {
    // With 1.30 s between the last two shots, a new one after 1.31 s counts as a repeat, and one
    // after 1.32 s does not.
    return lastMultiInterval_ > 0 && std::abs(Clock::Time() - lastMultiAt_ - lastMultiInterval_) < 0.015f;
}

}  // namespace ZoMobile
