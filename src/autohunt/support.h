#pragma once

#include <map>
#include <optional>
#include <span>

#include "autohunt/turn.h"
#include "catalogs/skill_catalog.h"

namespace ZoMobile {

struct PartyMemberInfo;

/// How the hunter looks after itself and its party before it fights: potions, buffs, its guard, heals.
class GenieSupport {
public:
    void TryRecovery(const GenieTurn& turn);
    void TryAssist(const GenieTurn& turn);
    /// True while a heal is due: nobody attacks then.
    bool TryPartySkills(const GenieTurn& turn);

    /// A new hunt waits for nothing.
    void Begin() { nextPotionAt_ = nextAssistAt_ = nextPartySkillAt_ = 0; }
    /// The server has said its last word on an own skill.
    void Answered(std::uint32_t skill) { supportPending_.erase(skill); }
    void ForgetPending() { supportPending_.clear(); }

private:
    using Skill = ZoSkillCatalog::Skill;
    using Members = std::span<const PartyMemberInfo>;

    /// It neither works on the own character nor is on its way.
    bool Lacks(const GenieTurn& turn, std::uint32_t skill) const;
    bool CastOnSelf(const GenieTurn& turn, std::uint32_t skill, std::uint32_t item);
    bool GuardSummonAlive(float now);

    void PartySkills(const GenieTurn& turn);
    // Each is true when it ends the step.
    bool BuffMembers(const GenieTurn& turn, const Skill& skill, Members members);
    bool HealWeakest(const GenieTurn& turn, const Skill& skill, Members members);

    float nextPotionAt_ = 0, nextAssistAt_ = 0, nextPartySkillAt_ = 0;
    std::map<std::uint32_t, float> supportPending_;                         ///< until when, by skill
    std::map<std::pair<std::uint16_t, std::uint32_t>, float> partyCastAt_;  ///< by member and skill
    bool partyHealNeeded_ = false;
    std::uint16_t healApproach_ = 0;  ///< the member to whom it walks; 0 for none

    std::uint16_t guardId_ = 0;
    std::optional<float> guardCastAt_;
    float guardRetryAt_ = 0;
    Vec3 guardCastPos_{0};
};

}  // namespace ZoMobile
