/*
 * Answers whether the character can act now, and starts skills for the hunt, for self use and for
 * the basic bow shot. The readiness checks compare the clock with times kept in SkillCasting, and
 * the starters end in Use with a wish they have filled in. TryUseBasicBowAttack joins the two: it
 * passes the checks, calls Use and then sets the time that holds back its next shot.
 */
#include <algorithm>

#include "actors/network_target.h"
#include "base/clock.h"
#include "catalogs/items/consumable_catalog.h"
#include "control/skills/skill_casting.h"
#include "control/skills/skill_range.h"
#include "control/skills/skill_supplies.h"
#include "control/targets/target_selector.h"
#include "session/self/self.h"
#include "session/session.h"

// What basic attacks and the automatic hunt ask before they act.

namespace ZoMobile {

namespace Rules = ZoCombatSkillRules;

bool SkillCasting::ActionReady() const { return Session() && !CastRunning() && Clock::Time() >= nextAction_; }

bool SkillCasting::BasicAttackActionReady() const { return ActionReady() && Clock::Time() >= nextBasicShot_; }

// Potions have a time of their own, so a running cast does not hold them back.
bool SkillCasting::RecoveryReady() const { return Session() && Clock::Time() >= nextPotion_; }

bool SkillCasting::TryUseGenieSkill(std::uint32_t skillId, bool onSelf, std::uint32_t itemId) {
    if (!Hunts() || !Session()->Self().HasSelfInfo()) return false;
    const Skill* own = Find(skillId);
    Skill skill = own ? *own : Skill();
    const Skill* row = ZoSkillCatalog::TryGet(skillId);
    // An item in the bag can lend a skill the character has not learned. Either the item carries
    // this very skill, or the skill uses up the item and is cast on oneself. The catalogue row is
    // then copied and the copy unlocked, which lets it pass the check below.
    if (itemId && row && SkillSupplies::CountBagItem(Session().Get(), itemId)) {
        const Skill* ofItem = ZoConsumableCatalog::TryGetSkill(itemId);
        if ((ofItem && ofItem->Id == skillId) || (row->UseItem == itemId && row->Moral == Rules::OnSelf)) {
            skill = *row;
            skill.Unlocked = true;
        }
    }
    if (!skill.Unlocked || Session()->Self().SelfInfo().MP < skill.Mana || CoolingDown(skill)) return false;
    return Use({.skill = skill, .item = itemId, .onSelf = onSelf, .automated = true});
}

bool SkillCasting::CanUseGenieSkill(std::uint32_t skillId, float within) const {
    const Skill* skill = Find(skillId);
    const std::uint32_t required = Rules::RequiredBuff(skillId);
    // The order matters: ActionReady also tests that there is a session, and the calls after it
    // use that session without asking again.
    return skill && skill->Unlocked && ActionReady() && Session()->Self().HasSelfInfo() &&
           Session()->Self().SelfInfo().MP >= skill->Mana && !Pending(skillId, within) &&
           !CoolingDown(*skill, within) && SkillSupplies::HasSkillReagent(Session().Get(), *skill) &&
           SkillSupplies::HasRequiredWeapon(Session().Get(), *skill) &&
           (!required || effects_.Running(required));
}

std::optional<float> SkillCasting::RangeOf(std::uint32_t skillId, const NetworkTarget* target) {
    const Skill* skill = ZoSkillCatalog::TryGet(skillId);
    return skill ? ZoSkillRange::Maximum(*skill, target) : std::nullopt;
}

bool SkillCasting::TryUseSelfSkill(std::uint32_t skillId) {
    const Skill* row = ZoSkillCatalog::TryGet(skillId);
    if (!row) return false;
    Skill skill = *row;
    // Unlocks a copy, so the shared catalogue row stays as it is. Mana and cooldown are not looked
    // at here.
    skill.Unlocked = true;
    return Use({.skill = skill, .item = skill.UseItem, .onSelf = true});
}

// ---- Bows, whose basic attack is a skill

const SkillCasting::Skill* SkillCasting::BasicBowSkill() const {
    constexpr std::uint32_t number = 3;
    const Skill* basic = nullptr;
    // An id such as 102003 fits, since its last three digits are 003. Of several that fit, the
    // lowest id wins, whatever their order in the list. The result points into skills_ and should
    // not be kept once that list changes.
    for (const Skill& skill : skills_)
        if (skill.Unlocked && skill.PrimaryType == 2 && skill.Moral == Rules::OnFoe &&
            skill.Id % 1000 == number && (!basic || skill.Id < basic->Id))
            basic = &skill;
    return basic;
}

std::optional<float> SkillCasting::BasicBowRange() const {
    const Skill* skill = BasicBowSkill();
    // No target is given, so the range counts with the small body of 0.5 m instead of a monster's
    // own.
    return skill ? ZoSkillRange::Maximum(*skill, nullptr) : std::nullopt;
}

bool SkillCasting::TryUseBasicBowAttack() {
    const Skill* skill = BasicBowSkill();
    const NetworkTarget* target = Selector().CurrentNetworkTarget();
    if (!skill || !target || !target->IsAlive() || !target->IsHostile() ||
        Session()->Stage() != SessionStage::InWorld || !BasicAttackActionReady() ||
        !CanUseGenieSkill(skill->Id) ||
        Clock::Time() < arrows_.FlyingReadyAt(*skill, Hunts()) - CastSeconds(*skill))
        return false;
    if (!Use({.skill = *skill, .automated = Hunts()})) return false;
    // Set after Use has agreed, so a refused shot can be tried again at once. The cast time is in
    // tenths: 10 gives a wait of 1.15 s.
    nextBasicShot_ = Clock::Time() + float(skill->CastTime) / 10 + 0.15f;
    return true;
}

}  // namespace ZoMobile
