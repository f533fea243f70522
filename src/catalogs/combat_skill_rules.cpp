#include "catalogs/combat_skill_rules.h"

#include <algorithm>

namespace ZoMobile::ZoCombatSkillRules {

namespace {

constexpr int HiddenEffect = 9;  // both hiding and seeing the hidden
constexpr int TransformEffect = 6;

/// The same skill exists for the classes of both nations, with the same last three digits.
bool IsClassSkill(const Skill& skill, std::uint32_t first, std::uint32_t second) {
    std::uint32_t number = skill.Id % 1000;
    return skill.Id <= 299999 && (number == first || number == second);
}

}  // namespace

bool HasType(const Skill& skill, int type) {
    return skill.PrimaryType == type || skill.SecondaryType == type;
}
int Type3Duration(const Skill& skill) { return HasType(skill, 3) ? skill.Type3Duration : 0; }
int Type4Duration(const Skill& skill) { return HasType(skill, 4) ? skill.Type4Duration : 0; }
int Duration(const Skill& skill) { return std::max(Type3Duration(skill), Type4Duration(skill)); }
bool IsTransform(const Skill& skill) { return HasType(skill, TransformEffect); }

bool IsStealth(const Skill& skill) {
    return HasType(skill, HiddenEffect) &&
           (IsClassSkill(skill, 645, 700) || skill.Id == 490120 || skill.Id == 490225);
}
bool IsStealthDetect(const Skill& skill) {
    return HasType(skill, HiddenEffect) && (IsClassSkill(skill, 715, 735) || skill.Id == 490211);
}

bool ExpiryMatches(int code, const Skill& skill) {
    switch (code) {
        case StealthExpiry:
            return IsStealth(skill);
        case StealthDetectExpiry:
            return IsStealthDetect(skill);
        case RestoreOverTimeExpiry:
            return Type3Duration(skill) >= 1 && skill.Type3TimeDamage > 0;
        case DamageOverTimeExpiry:
            return Type3Duration(skill) >= 1 && skill.Type3TimeDamage < 0;
        default:
            return Type4Duration(skill) >= 1 && skill.Type4BuffType == code;
    }
}

}  // namespace ZoMobile::ZoCombatSkillRules
