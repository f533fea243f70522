/*
 * Keeps the end times of skills that work on the own character and passes changes of speed to the
 * walker. A skill with both kinds of duration stands in both maps, and speedSkill_ names the buff
 * behind the current speed. Entries past their end are not removed by the clock; they merely count
 * as 0 seconds.
 */
#include "control/skills/running_effects.h"

#include <algorithm>
#include <cmath>

#include "base/clock.h"
#include "catalogs/combat_skill_rules.h"
#include "control/walking/player_controller.h"
#include "session/self/magic_process.h"

namespace ZoMobile {

namespace Rules = ZoCombatSkillRules;

static constexpr int SpeedBuff = 6, PlainSpeed = 100;

void RunningEffects::Begin(const Skill& skill, const MagicProcessInfo& magic, int seconds,
                           PlayerController& player) {
    const float end = Clock::Time() + float(seconds);
    if (Rules::Type3Duration(skill) > 0) overTime_[skill.Id] = end;
    if (Rules::Type4Duration(skill) < 1) return;
    // Must precede the insertion, or the new buff would be ended along with its kind.
    Expire(skill.Type4BuffType, player);
    buffs_[skill.Id] = end;
    if (magic.SpeedPercent < 1 || magic.SpeedPercent == PlainSpeed) return;
    player.ApplyMovementSpeedBuff(skill.Id, magic.SpeedPercent, float(seconds));
    speedSkill_ = skill.Id;
}

void RunningEffects::Expire(int code, PlayerController& player) {
    bool speed = code == SpeedBuff;
    // The speed skill is noticed while erasing, since its entry is gone afterwards. Skills unknown
    // to the catalog stay.
    std::erase_if(Rules::IsType3Expiry(code) ? overTime_ : buffs_, [&](const auto& running) {
        const Skill* skill = ZoSkillCatalog::TryGet(running.first);
        const bool expired = skill && Rules::ExpiryMatches(code, *skill);
        speed = speed || (expired && running.first == speedSkill_);
        return expired;
    });
    if (speed) ExpireSpeed(player);
}

void RunningEffects::ExpireSpeed(PlayerController& player) {
    player.ClearMovementSpeedBuff(0);
    buffs_.erase(std::exchange(speedSkill_, 0));
}

void RunningEffects::Extend(std::uint32_t skillId, int seconds, PlayerController& player) {
    // Added to the end, not to now: 60 seconds left and 30 more make 90.
    if (auto buff = buffs_.find(skillId); buff != buffs_.end()) buff->second += float(seconds);
    if (skillId == speedSkill_) player.ExtendMovementSpeedBuff(skillId, float(seconds));
}

void RunningEffects::Clear(PlayerController& player) {
    overTime_.clear();
    buffs_.clear();
    ExpireSpeed(player);
}

bool RunningEffects::Running(std::uint32_t skillId) const {
    if (Left(overTime_, skillId) || Left(buffs_, skillId)) return true;
    const Skill* skill = ZoSkillCatalog::TryGet(skillId);
    if (!skill || skill->Type4BuffType <= 0) return false;
    return std::any_of(buffs_.begin(), buffs_.end(), [&](const auto& running) {
        const Skill* other = ZoSkillCatalog::TryGet(running.first);
        return other && other->Type4BuffType == skill->Type4BuffType && Left(buffs_, running.first);
    });
}

// With 9.005 seconds left it gives 9, with 9.5 it gives 10, and past the end 0.
int RunningEffects::Left(const Ends& ends, std::uint32_t skillId) {
    auto end = ends.find(skillId);
    // Rounded up, but not for a rest that the clock cannot tell.
    return end == ends.end() ? 0 : std::max(0, int(std::ceil(end->second - Clock::Time() - 0.01f)));
}

}  // namespace ZoMobile
