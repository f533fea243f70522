/*
 * Looks after the hunter and its party: potions, own buffs with the guard summon, party heals and
 * party buffs. Each public Try method gets the GenieTurn of the step, checks its timer or switch,
 * and makes at most one successful cast. Assist skills and party skills cast around the hunter go
 * through CastOnSelf, which notes them as pending, so that Lacks holds back a repeat until the
 * server has answered or the wait is over. TryPartySkills may also walk to a member over several
 * steps, with healApproach_ carrying his id from one step to the next.
 */
#include "autohunt/support.h"

#include "autohunt/settings.h"
#include "catalogs/combat_skill_rules.h"
#include "catalogs/items/consumable_catalog.h"
#include "control/skills/skill_casting.h"
#include "control/skills/skill_supplies.h"
#include "control/targets/combat_controller.h"
#include "control/targets/target_selector.h"
#include "control/walking/player_controller.h"
#include "session/items/items.h"
#include "session/party/party.h"
#include "session/self/self.h"

namespace ZoMobile {

namespace {

namespace Rules = ZoCombatSkillRules;

// A current value and its maximum, compared by cross-multiplying so that nothing is lost to
// integer division. 45 of 90 is at most 50 percent, as 4500 <= 4500. 300 of 1000 is less than 200
// of 500, as 150000 < 200000. A maximum of 0 is never AtMost anything, so missing figures trigger
// no potion or heal.
struct Share {
    std::int64_t now = 0, most = 0;

    bool AtMost(int percent) const { return most >= 1 && now * 100 <= most * percent; }
    bool Lives() const { return now > 0 && most > 0; }
    bool operator<(const Share& other) const { return now * other.most < other.now * most; }
};

// The cast undoes the sign of a stored id: 40000 held as -25536 in 16 bits comes back as 40000,
// and so compares equal to target ids.
std::uint16_t IdOf(const PartyMemberInfo& member) { return std::uint16_t(member.Id); }
bool IsSelf(const GenieTurn& turn, const PartyMemberInfo& member) {
    return IdOf(member) == turn.session.Self().OwnUserId();
}

Share MemberHp(const GenieTurn& turn, const PartyMemberInfo& member) {
    const SelfPlayerInfo& self = turn.session.Self().SelfInfo();
    // The own figures come from SelfInfo, because the entry that PartySkills makes up for a lone
    // hunter carries nothing but the id.
    return IsSelf(turn, member) ? Share{self.HP, self.MaxHP} : Share{member.Hp, member.MaxHp};
}

/// Another member that lives in sight, and how far a skill reaches towards it.
struct Sighting {
    NetworkTarget* who = nullptr;  ///< null also when the skill has no range
    float range = 0, distance = 0;

    Sighting(const GenieTurn& turn, std::uint32_t skill, const PartyMemberInfo& member) {
        NetworkTarget* seen = FirstTarget([&](const NetworkTarget& target) {
            return !target.IsNpc && target.Id == IdOf(member) && target.IsAlive();
        });
        const auto reach = seen ? SkillCasting::RangeOf(skill, seen) : std::nullopt;
        if (!reach) return;
        who = seen;
        range = *reach;
        distance = PlanarDistance(turn.at, who->Owner().Position());
    }
    bool InRange() const { return who && distance <= range; }
    /// Now, or after some steps.
    bool Reachable(const GenieTurn& turn) const {
        // Somebody in range counts even outside the area or while left alone; those two limits
        // apply to walking.
        return InRange() || (who && turn.InArea(who->Owner().Position()) && !turn.LeavesAlone(who->Id));
    }
};

bool CastOnMember(const GenieTurn& turn, std::uint32_t skill, const PartyMemberInfo& member) {
    if (IsSelf(turn, member))
        return !turn.casting.Effects().Running(skill) && turn.casting.TryUseGenieSkill(skill, true, 0);
    const Sighting sighting(turn, skill, member);
    if (!sighting.InRange()) return false;
    // The member is selected just for the cast. The earlier target is put back whether or not the
    // cast worked, so a fight goes on against the same enemy.
    IDamageable* selected = turn.selector.CurrentTarget();
    turn.selector.SetTarget(sighting.who);
    const bool used = turn.casting.TryUseGenieSkill(skill, false, 0);
    turn.selector.SetTarget(selected);
    return used;
}

/// Of the bag; 0 when nothing there casts the skill.
std::uint32_t ScrollFor(const GenieTurn& turn, std::uint32_t skill) {
    // The first filled bag slot whose item casts this skill wins. A result of 0 is passed on by
    // TryAssist as a cast without an item.
    for (int place = 0; place < ZoInventory::HaveMax; ++place) {
        const ZoItemSlot& slot = turn.session.Items().Inventory().BagSlot(place);
        const auto* cast = slot.Count > 0 ? ZoConsumableCatalog::TryGetSkill(slot.Id) : nullptr;
        if (cast && cast->Id == skill) return slot.Id;
    }
    return 0;
}

}  // namespace

// ---- For itself

void GenieSupport::TryRecovery(const GenieTurn& turn) {
    if (turn.now < nextPotionAt_ || !turn.casting.RecoveryReady()) return;
    const GenieSettings& settings = turn.settings;
    const SelfPlayerInfo& self = turn.session.Self().SelfInfo();
    const bool life =
        Share{self.HP, self.MaxHP}.AtMost(settings.hpRate) && settings.Flag(GenieSwitch::HpRecovery);
    // HP goes before MP: mana is looked at only when no HP potion is due. With the HP switch off,
    // low HP does not hold mana back.
    const bool mana =
        !life && Share{self.MP, self.MaxMP}.AtMost(settings.mpRate) && settings.Flag(GenieSwitch::MpRecovery);
    const std::uint32_t potion = life   ? settings.recoveryItems.front()
                                 : mana ? settings.recoveryItems.back()
                                        : 0;
    if (!potion || SkillSupplies::CountBagItem(&turn.session, potion) < 1) return;
    const Skill* skill = ZoSkillCatalog::TryGetConsumable(potion, mana);
    if (skill && turn.casting.TryUseGenieSkill(skill->Id, true, potion))
        nextPotionAt_ = turn.now + std::max(1.0f, float(skill->Cooldown) / 10);
}

bool GenieSupport::Lacks(const GenieTurn& turn, std::uint32_t skill) const {
    const auto pending = supportPending_.find(skill);
    return !turn.casting.Effects().Running(skill) &&
           (pending == supportPending_.end() || turn.now >= pending->second);
}

bool GenieSupport::CastOnSelf(const GenieTurn& turn, std::uint32_t skill, std::uint32_t item) {
    constexpr float answerWithin = 3;
    if (!turn.casting.TryUseGenieSkill(skill, true, item)) return false;
    // Without this entry the skill could be cast again before its effect shows as running.
    // Answered() removes it early; otherwise Lacks ignores it after 3 seconds.
    supportPending_[skill] = turn.now + answerWithin;
    return true;
}

void GenieSupport::TryAssist(const GenieTurn& turn) {
    if (turn.now < nextAssistAt_ || !turn.settings.Flag(GenieSwitch::Assist)) return;
    // Set before the search, so the slots are gone through once a second even when nothing can be
    // cast.
    nextAssistAt_ = turn.now + 1;
    for (const std::uint32_t id : std::span(turn.settings.assistSkills).first(GenieSlot::Used)) {
        const Skill* skill = id ? ZoSkillCatalog::TryGet(id) : nullptr;
        if (!skill || !GenieSlot::Fits(GenieSlot::Assist, *skill)) continue;
        const bool guard = GenieSlot::IsGuardSummon(*skill);
        // The cast stands last because it acts; the tests before it must have passed. The first
        // success ends the round, so earlier slots take precedence.
        if ((guard && GuardSummonAlive(turn.now)) || !Lacks(turn, id) ||
            !CastOnSelf(turn, id, ScrollFor(turn, id)))
            continue;
        if (guard) {
            guardCastAt_ = turn.now;
            guardCastPos_ = turn.at;
            // Forgetting the former guard lets GuardSummonAlive look for the new one near
            // guardCastPos_.
            guardId_ = 0;
        }
        return;
    }
}

// The server does not say whose a guard is: the one that shows up beside the summoner is taken for it.
bool GenieSupport::GuardSummonAlive(float now) {
    constexpr std::uint16_t guardPrototype = 8850;
    constexpr float near = 12, comesWithin = 8, pauseAfterNone = 20;
    // True here means no more than that no guard should be summoned now; it also covers the pause
    // after a summon that brought none.
    if (now < guardRetryAt_) return true;
    auto isGuard = [](const NetworkTarget& target) {
        return target.IsNpc && target.DropProtoId == guardPrototype && target.IsAlive();
    };
    if (guardId_ &&
        FirstTarget([&](const NetworkTarget& target) { return target.Id == guardId_ && isGuard(target); }))
        return true;
    // For 8 seconds after the cast the answer is true whether or not a guard has been found, which
    // gives it time to appear.
    if (guardCastAt_ && now - *guardCastAt_ < comesWithin) {
        const NetworkTarget* nearest = guardId_ ? nullptr : NearestTarget(guardCastPos_, isGuard);
        if (nearest && glm::distance(nearest->Owner().Position(), guardCastPos_) < near)
            guardId_ = nearest->Id;
        return true;
    }
    // The pause is for a summon whose guard was never found: cast at 100 and none by 108, the next
    // try waits until 128. A guard that was found and has since died leaves guardId_ set, so a new
    // one may be called at once.
    if (guardCastAt_ && !guardId_) guardRetryAt_ = now + pauseAfterNone;
    guardId_ = 0;
    guardCastAt_.reset();
    return now < guardRetryAt_;
}

// ---- For the party

bool GenieSupport::TryPartySkills(const GenieTurn& turn) {
    // The approach must be renewed by HealWeakest in each step. If it is not, the walk is stopped
    // below. A blocked walk is marked before PartySkills runs, so that Reachable already passes
    // over that member.
    const std::uint16_t approached = std::exchange(healApproach_, 0);
    if (approached && turn.movement.GenieMovementBlocked()) turn.LeaveAlone(approached);
    partyHealNeeded_ = false;
    if (turn.settings.Flag(GenieSwitch::PartySkill)) PartySkills(turn);
    if (approached && !healApproach_) turn.movement.StopGenieMovement();
    return partyHealNeeded_;
}

void GenieSupport::PartySkills(const GenieTurn& turn) {
    constexpr float roundEvery = 0.5f;
    PartyMemberInfo soloSelf;
    soloSelf.Id = std::int16_t(turn.session.Self().OwnUserId());
    const auto& party = turn.session.Party().PartyMembers();
    // The span does not own its entries; for a lone hunter it points at soloSelf, which therefore
    // has to outlive the loop.
    const Members members = party.size() < 2 ? Members(&soloSelf, 1) : Members(party);
    // Only buffs on single members wait for the half-second round and need a party. Heals and
    // skills around the hunter are tried in each step, in slot order, until one ends it.
    const bool buffRound = party.size() >= 2 && turn.now >= nextPartySkillAt_;
    if (buffRound) nextPartySkillAt_ = turn.now + roundEvery;

    for (const std::uint32_t id : turn.settings.partySkills) {
        const Skill* skill = id ? ZoSkillCatalog::TryGet(id) : nullptr;
        if (!skill) continue;
        if (Rules::Duration(*skill) <= 0) {
            if (HealWeakest(turn, *skill, members)) return;
        } else if (skill->Moral == Rules::AroundParty || skill->Moral == Rules::AroundFriends) {
            if (Lacks(turn, id) && turn.casting.CanUseGenieSkill(id) && CastOnSelf(turn, id, 0)) return;
        } else if (buffRound && BuffMembers(turn, *skill, members)) {
            return;
        }
    }
}

bool GenieSupport::BuffMembers(const GenieTurn& turn, const Skill& skill, Members members) {
    if (!turn.casting.CanUseGenieSkill(skill.Id)) return false;
    // Buffs on others are tracked by time of cast alone, so they are renewed 3 early: a duration
    // of 60 is recast after 57. One of 6 would give 3 and is raised to 5.
    const auto lasts = float(std::max(5, Rules::Duration(skill) - 3));
    for (const PartyMemberInfo& member : members) {
        const std::pair key(IdOf(member), skill.Id);
        const auto last = partyCastAt_.find(key);
        // A member out of range fails in CastOnMember and the next one is tried; nobody is walked
        // to for a buff.
        if (!MemberHp(turn, member).Lives() ||
            (last != partyCastAt_.end() && turn.now - last->second < lasts) ||
            !CastOnMember(turn, skill.Id, member))
            continue;
        partyCastAt_[key] = turn.now;
        return true;
    }
    return false;
}

bool GenieSupport::HealWeakest(const GenieTurn& turn, const Skill& skill, Members members) {
    if (!turn.casting.CanUseGenieSkill(skill.Id)) return false;
    const auto reaches = [&](const PartyMemberInfo& member) {
        return IsSelf(turn, member) ? skill.Moral != Rules::OnOtherFriend
                                    : Sighting(turn, skill.Id, member).Reachable(turn);
    };
    const PartyMemberInfo* weakest = nullptr;
    // The smallest share of HP wins, not the smallest number, and of equal shares the first
    // member. The reach test stands last because it searches the targets.
    for (const PartyMemberInfo& member : members)
        if (const Share life = MemberHp(turn, member);
            life.Lives() && life.AtMost(turn.settings.recoveryRate) &&
            (!weakest || life < MemberHp(turn, *weakest)) && reaches(member))
            weakest = &member;
    if (!weakest) return false;

    // Set before the cast, so that attacks stay held back even when it fails.
    partyHealNeeded_ = true;
    const Sighting sighting(turn, skill.Id, *weakest);
    if (IsSelf(turn, *weakest) || sighting.InRange()) return CastOnMember(turn, skill.Id, *weakest);
    turn.combat.StopOnlineAutoAttack();
    // The member passed Reachable but is not in range, so who is not null here. The walk ends a
    // little inside the range: 10 gives 9.25, while 1 would give 0.25 and is raised to 0.5.
    turn.Follow(sighting.who->Owner(), std::max(0.5f, sighting.range - 0.75f));
    healApproach_ = sighting.who->Id;
    return true;
}

}  // namespace ZoMobile
