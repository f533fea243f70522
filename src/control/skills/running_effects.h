#pragma once

#include <cstdint>
#include <map>

#include "catalogs/skill_catalog.h"

namespace ZoMobile {

class PlayerController;
struct MagicProcessInfo;

/// What skills still do to the own character, and until when.
class RunningEffects {
public:
    using Skill = ZoSkillCatalog::Skill;

    /// It works for so many seconds from now on. A buff ends others of its kind, and may make it faster.
    void Begin(const Skill& skill, const MagicProcessInfo& magic, int seconds, PlayerController& player);
    /// The server's code for what has expired.
    void Expire(int code, PlayerController& player);
    void ExpireSpeed(PlayerController& player);
    void Extend(std::uint32_t skillId, int seconds, PlayerController& player);
    void Clear(PlayerController& player);

    /// The skill itself, or another buff of its kind.
    bool Running(std::uint32_t skillId) const;
    /// Whole seconds, 0 when it does not run.
    int SecondsOverTime(std::uint32_t skillId) const { return Left(overTime_, skillId); }
    int SecondsOfBuff(std::uint32_t skillId) const { return Left(buffs_, skillId); }

private:
    using Ends = std::map<std::uint32_t, float>;  ///< by skill, on the game clock
    static int Left(const Ends& ends, std::uint32_t skillId);

    Ends overTime_, buffs_;
    std::uint32_t speedSkill_ = 0;
};

}  // namespace ZoMobile
