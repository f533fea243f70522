#pragma once

#include <string>

#include "base/vectors.h"
#include "catalogs/skill_catalog.h"

/// What follows from a row of the skill tables. The game's fixed skill ids and codes stand here.
namespace ZoMobile::ZoCombatSkillRules {

using Skill = ZoSkillCatalog::Skill;

/// Whom a skill can be used on: its Moral.
enum SkillMoral : int {
    OnSelf = 1,
    OnFriend = 2,
    OnOtherFriend = 3,  ///< never falls back to oneself
    OnPartyMember = 4,
    OnNpc = 5,
    AroundParty = 6,
    OnFoe = 7,
    FirstAreaOnGround = 10,  ///< a stomp when the skill strikes
    LastAreaOnGround = 12,
    AroundFriends = 13,
    OnFallenFriend = 25,
    ExtendsBuff = 240
};

// What the server calls buffs that have expired; every other code is the skill's own buff type.
constexpr int StealthExpiry = 91;
constexpr int StealthDetectExpiry = 92;
constexpr int RestoreOverTimeExpiry = 100;
constexpr int DamageOverTimeExpiry = 200;

/// What bows use up.
constexpr std::uint32_t ArrowItem = 391'010'000;
/// How long drawing a bow takes, in seconds.
constexpr float BowCastSeconds = 0.34f;

bool HasType(const Skill& skill, int type);
int Type3Duration(const Skill& skill);
int Type4Duration(const Skill& skill);
/// Seconds of the longer effect.
int Duration(const Skill& skill);
bool IsTransform(const Skill& skill);
/// It makes somebody better for a while.
bool IsSupport(const Skill& skill);
bool IsAttack(const Skill& skill);

// Where a skill works.
bool TargetsSelf(const Skill& skill);
bool IsArea(const Skill& skill);
/// Also stomps.
bool IsAreaOnGround(const Skill& skill);
/// All around the caster.
bool IsStomp(const Skill& skill);
Vec3 AreaCenter(const Skill& skill, const Vec3& caster, const Vec3& aimedAt);
bool IsFlyingMagic(const Skill& skill);

// Bows.
bool IsBowSkill(const Skill& skill);
/// Several arrows at once.
bool IsMultiArrow(std::uint32_t skillId);
/// Arrows one after another.
bool IsSequenceArrow(std::uint32_t skillId);

bool IsStealth(const Skill& skill);
bool IsStealthDetect(const Skill& skill);
bool IsType3Expiry(int code);
/// Whether an expiry that the server reports belongs to the skill.
bool ExpiryMatches(int code, const Skill& skill);

/// Staff blows, whose action delay has a lower limit of its own.
bool IsServerStaffSkill(std::uint32_t skillId);
/// The buff that must be running before this skill may be used; 0 for none.
std::uint32_t RequiredBuff(std::uint32_t skillId);
/// Its range is as the table says; others reach a metre farther.
bool HasExactRange(std::uint32_t skillId);
/// Metres that the target must be away.
float MinimumRange(const Skill& skill);

/// Skills that can be left repeating.
enum class Repeated : std::uint8_t { None, Minor, Sorvel, CryEcho };
Repeated RepeatedAs(std::uint32_t skillId);

/// What the classes of a line have in common; their ids end in 1, 5 and 6 for warriors, and so on.
/// A line's number is that of its first class.
enum class ClassLine : std::uint8_t { None, Warrior, Rogue, Mage, Priest };
ClassLine LineOf(int classId);
/// The same skill of that class, if both are of one line: the number behind the class stays. Else itself.
std::uint32_t InClass(std::uint32_t skillId, int classId);

/// How long casting takes. Bows have one time for all, unless the table's own is asked for.
float CastSeconds(const Skill& skill, bool tableTimeOfBows);
/// The same while the client hunts by itself: quicker for most skills of the own class.
float GenieCastSeconds(const Skill& skill, float normalSeconds, int ownClass);
/// "12 sn".
std::string SecondsLabel(int seconds);

}  // namespace ZoMobile::ZoCombatSkillRules
