#pragma once

#include "catalogs/skill_catalog.h"

/// What follows from a row of the skill tables. The game's fixed skill ids and codes stand here.
namespace ZoMobile::ZoCombatSkillRules {

using Skill = ZoSkillCatalog::Skill;

// What the server calls buffs that have expired; every other code is the skill's own buff type.
constexpr int StealthExpiry = 91;
constexpr int StealthDetectExpiry = 92;
constexpr int RestoreOverTimeExpiry = 100;
constexpr int DamageOverTimeExpiry = 200;

bool HasType(const Skill& skill, int type);
int Type3Duration(const Skill& skill);
int Type4Duration(const Skill& skill);
/// Seconds of the longer effect.
int Duration(const Skill& skill);
bool IsTransform(const Skill& skill);
bool IsStealth(const Skill& skill);
bool IsStealthDetect(const Skill& skill);
/// Whether an expiry that the server reports belongs to the skill.
bool ExpiryMatches(int code, const Skill& skill);

}  // namespace ZoMobile::ZoCombatSkillRules
