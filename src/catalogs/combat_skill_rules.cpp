/*
 * Answers questions about skills from their table rows, and from fixed lists where the rows do not
 * tell enough. Most functions test only the row's Moral, which says whom or where it affects, or
 * its two types, and the larger ones are built from these small tests. Lists of ids are mostly
 * kept for the first nation alone, with ids of the second brought down to them by OfFirstNation.
 * The functions keep no state, and only InClass looks into the skill catalog.
 */
#include "catalogs/combat_skill_rules.h"

#include <algorithm>

namespace ZoMobile::ZoCombatSkillRules {

namespace {

constexpr int HiddenEffect = 9;  // both hiding and seeing the hidden
constexpr int TransformEffect = 6;

// Taking an array by reference lets callers pass a named table or a braced list written in place.
template <std::size_t N>
bool Has(const std::uint32_t (&ids)[N], std::uint32_t id) {
    return std::find(std::begin(ids), std::end(ids), id) != std::end(ids);
}
/// The second nation's classes have the same skills, that much further on.
std::uint32_t OfFirstNation(std::uint32_t id) { return id >= 200'000 && id < 300'000 ? id - 100'000 : id; }

// First-nation ids only: 209742 is found because it is turned into 109742 before the search.
constexpr std::uint32_t StaffSkills[] = {109542, 109543, 109556, 109642, 109643, 109656, 109742,
                                         109743, 109756, 110542, 110543, 110556, 110572, 110642,
                                         110643, 110656, 110672, 110742, 110743, 110756, 110772};

// Skills that are never cast quicker; those of priests have the same numbers in both of their classes.
constexpr std::uint32_t FullCastMageSkills[] = {109533, 109633, 109733, 110533, 110633, 110733};
constexpr std::uint32_t FullCastPriestNumbers[] = {1,   5,   500, 509, 518, 527, 536, 545, 554, 557, 560,
                                                   603, 606, 609, 612, 615, 621, 624, 627, 629, 630, 633,
                                                   636, 639, 642, 645, 651, 654, 655, 656, 657, 660};
bool KeepsFullCast(std::uint32_t skillId) {
    const std::uint32_t id = OfFirstNation(skillId), line = id / 1000;
    return Has(FullCastMageSkills, id) ||
           ((line == 111 || line == 112) && Has(FullCastPriestNumbers, id % 1000)) ||
           (id >= 112670 && id <= 112676);
}

/// The same skill exists for the classes of both nations, with the same last three digits.
bool IsClassSkill(const Skill& skill, std::uint32_t first, std::uint32_t second) {
    // The upper bound keeps out ids such as 490645, whose last three digits would match by chance.
    std::uint32_t number = skill.Id % 1000;
    return skill.Id <= 299999 && (number == first || number == second);
}

}  // namespace

bool HasType(const Skill& skill, int type) {
    return skill.PrimaryType == type || skill.SecondaryType == type;
}
// The duration counts only when one of the two types is 3, so a value left in the column of
// another kind of skill is ignored. Type4Duration does the same for type 4.
int Type3Duration(const Skill& skill) { return HasType(skill, 3) ? skill.Type3Duration : 0; }
int Type4Duration(const Skill& skill) { return HasType(skill, 4) ? skill.Type4Duration : 0; }
int Duration(const Skill& skill) { return std::max(Type3Duration(skill), Type4Duration(skill)); }
bool IsTransform(const Skill& skill) { return HasType(skill, TransformEffect); }

bool IsSupport(const Skill& skill) {
    // A skill without a lasting effect of type 3 or 4 is no support, even when it is used on
    // friends.
    if (Duration(skill) <= 0) return false;
    const int moral = skill.Moral;
    return moral == OnSelf || moral == OnFriend || moral == OnPartyMember || moral == AroundParty ||
           moral == AroundFriends;
}
bool IsAttack(const Skill& skill) { return skill.Moral == OnFoe || IsAreaOnGround(skill); }

bool IsAreaOnGround(const Skill& skill) {
    return skill.Moral >= FirstAreaOnGround && skill.Moral <= LastAreaOnGround;
}
bool TargetsSelf(const Skill& skill) { return skill.Moral == OnSelf || skill.Moral == AroundParty; }
bool IsArea(const Skill& skill) {
    return skill.Moral == AroundParty || skill.Moral == AroundFriends || IsAreaOnGround(skill);
}
bool IsStomp(const Skill& skill) {
    // The same Moral without type 1 or 2 is an ordinary area, centred where the player aims.
    return skill.Moral == FirstAreaOnGround && (HasType(skill, 1) || HasType(skill, 2));
}
Vec3 AreaCenter(const Skill& skill, const Vec3& caster, const Vec3& aimedAt) {
    // Areas bound to the caster ignore the aim; everything else, single targets included, gets
    // aimedAt back.
    return IsStomp(skill) || skill.Moral == AroundParty || skill.Moral == AroundFriends ? caster : aimedAt;
}
bool IsFlyingMagic(const Skill& skill) {
    // Type 2 in either place rules a skill out, even if the other type is 3 and it has a
    // projectile.
    return skill.ProjectileFx != 0 && !HasType(skill, 2) && HasType(skill, 3);
}

bool IsBowSkill(const Skill& skill) { return skill.PrimaryType == 2 && skill.UseItem == ArrowItem; }
// The remainder drops the nation's digit, so 107515 and 207515 both become 7515 without
// OfFirstNation.
bool IsMultiArrow(std::uint32_t skillId) { return Has({7515, 7555, 8515, 8555}, skillId % 100'000); }
bool IsSequenceArrow(std::uint32_t skillId) { return Has({108560, 108570}, OfFirstNation(skillId)); }

bool IsStealth(const Skill& skill) {
    return HasType(skill, HiddenEffect) &&
           (IsClassSkill(skill, 645, 700) || skill.Id == 490120 || skill.Id == 490225);
}
bool IsStealthDetect(const Skill& skill) {
    return HasType(skill, HiddenEffect) && (IsClassSkill(skill, 715, 735) || skill.Id == 490211);
}

bool IsType3Expiry(int code) { return code == RestoreOverTimeExpiry || code == DamageOverTimeExpiry; }

bool ExpiryMatches(int code, const Skill& skill) {
    // The four fixed codes are taken before buff types. Codes 100 and 200 are told apart by the
    // sign of Type3TimeDamage, so a skill with 0 there matches neither.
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

bool IsServerStaffSkill(std::uint32_t skillId) { return Has(StaffSkills, OfFirstNation(skillId)); }

std::uint32_t RequiredBuff(std::uint32_t skillId) {
    // Subtracting from the id as given keeps the nation: 106782 needs 106781, and 206782 needs
    // 206781.
    return OfFirstNation(skillId) == 106782 ? skillId - 1 : 0;
}

bool HasExactRange(std::uint32_t skillId) {
    // Each class has two of them, one after the other.
    constexpr std::uint32_t first[] = {101015, 102014, 103016, 104015, 105015, 106015, 107036, 108036,
                                       109041, 110041, 111015, 112015, 113015, 114015, 115015, 201015,
                                       202011, 203016, 204015, 205015, 206015, 207036, 208036, 209041,
                                       210041, 211015, 212015, 213015, 214015, 215015};
    // Searching for skillId - 1 as well covers the second of each pair: 101016 is found through
    // 101015. Both nations are listed, so the id is not converted.
    return Has(first, skillId) || Has(first, skillId - 1) || skillId == 205255;
}

float MinimumRange(const Skill& skill) {
    return skill.Range > 0 && Has({114509, 115509}, OfFirstNation(skill.Id)) ? 5 : 0;
}

Repeated RepeatedAs(std::uint32_t skillId) {
    const std::uint32_t id = OfFirstNation(skillId);
    if (id == 107705 || id == 108705) return Repeated::Minor;
    if (id == 112815) return Repeated::Sorvel;
    return id == 106782 ? Repeated::CryEcho : Repeated::None;
}

ClassLine LineOf(int classId) {
    // Only the last two digits count, so both nations share a line. Jobs from 13 on have none,
    // which makes InClass leave their skills alone.
    switch (classId % 100) {
        case 1:
        case 5:
        case 6:
            return ClassLine::Warrior;
        case 2:
        case 7:
        case 8:
            return ClassLine::Rogue;
        case 3:
        case 9:
        case 10:
            return ClassLine::Mage;
        case 4:
        case 11:
        case 12:
            return ClassLine::Priest;
        default:
            return ClassLine::None;
    }
}

std::uint32_t InClass(std::uint32_t skillId, int classId) {
    // For skill 101015 and class 206 this is 206015. Both 101 and 206 are warriors, so it is
    // returned if the catalog has it, and otherwise 101015 stays.
    const std::uint32_t own = std::uint32_t(classId) * 1000 + skillId % 1000;
    const std::uint32_t stored = OfFirstNation(skillId) / 1000;
    // The bounds let only class skills through: 490120 gives 490 and stays as it is. Two classes
    // without a line must not count as sharing one, hence the test for None.
    const bool oneLine = stored > 100 && stored < 200 && LineOf(classId) != ClassLine::None &&
                         LineOf(classId) == LineOf(int(stored));
    return oneLine && ZoSkillCatalog::TryGet(own) ? own : skillId;
}

float CastSeconds(const Skill& skill, bool tableTimeOfBows) {
    if (skill.CastTime < 1) return 0;
    // Skills with several arrows keep the fixed time even when the table's is asked for; the
    // choice matters only for other bow skills.
    if (IsBowSkill(skill) && (!tableTimeOfBows || IsMultiArrow(skill.Id) || IsSequenceArrow(skill.Id)))
        return BowCastSeconds;
    // The table counts in tenths of a second: 15 gives 1.5.
    return float(skill.CastTime) / 10;
}

float GenieCastSeconds(const Skill& skill, float normalSeconds, int ownClass) {
    constexpr int shortest = 10, longestHalf = 6;
    // The class must be exactly the skill's own: a skill 101xxx is not quickened for class 105,
    // though both are warriors.
    if (skill.CastTime < shortest || IsBowSkill(skill) || int(skill.Id / 1000) != ownClass ||
        KeepsFullCast(skill.Id))
        return normalSeconds;
    // Half the table's time, at most 0.6 seconds: 10 gives 0.5, 11 also 0.5 by whole division, and
    // 20 gives 0.6.
    return float(std::min(skill.CastTime / 2, longestHalf)) / 10;
}

std::string SecondsLabel(int seconds) { return std::to_string(std::max(seconds, 0)) + " sn"; }

}  // namespace ZoMobile::ZoCombatSkillRules
