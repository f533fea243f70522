/*
 * Plays the character one tick at a time. TickCombat checks that hunting is allowed, packs what a
 * decision needs into a GenieTurn, and lets recovery, assistance and party skills go before the
 * fight. Fight picks a target, and Engage chooses an action for it and then walks, strikes or
 * waits; without a target the way home is considered. Results from the server come in through
 * MagicResult, which delays the next decision after a refusal. What must last beyond a tick, such
 * as the origin, the targets left alone and the skill being approached with, is kept in the
 * hunter.
 */
#include "autohunt/hunter.h"

#include "autohunt/settings.h"
#include "base/clock.h"
#include "base/log.h"
#include "catalogs/combat_skill_rules.h"
#include "control/planar.h"
#include "control/skills/ground_skill_target.h"
#include "control/skills/skill_casting.h"
#include "control/skills/skill_supplies.h"
#include "control/targets/combat_controller.h"
#include "control/targets/target_selector.h"
#include "control/walking/player_controller.h"
#include "control/walking/sit_controller.h"
#include "session/self/genie.h"
#include "session/self/magic_process.h"
#include "session/self/self.h"
#include "ui/taskbar.h"

namespace ZoMobile {

namespace {

namespace Rules = ZoCombatSkillRules;

constexpr float DecideEvery = 0.1f, PauseAfterRefusal = 0.75f;
/// All arrows of a volley hit only from so near.
constexpr float ComboReach = 2.5f, ComboStop = 2;

// Answers for a null session too. A dead character, with less than 1 HP, does not hunt.
bool MayHunt(TarrowOnlineSession* session) {
    return session && session->Genie().GenieActive() && session->GameConnectionActive() &&
           session->Stage() == SessionStage::InWorld && session->Self().HasSelfInfo() &&
           session->Self().SelfInfo().HP >= 1;
}

}  // namespace

// Measured from the origin of the hunt, not from the player, with height included; the edge itself
// still counts as inside.
bool GenieTurn::InArea(Vec3 place) const {
    return glm::distance(place, origin) <= float(settings.actionRange);
}

void GenieTurn::Follow(SceneObject& target, float stopAt) const {
    // A stall keeps its owner seated.
    SceneObject& player = movement.Owner();
    if (const auto* seat = player.Get<PlayerSitController>(); seat && !seat->IsMerchantPose())
        PlayerSitController::CancelIfSitting(player);
    movement.FollowGenieTarget(&target, stopAt);
}

void GenieTurn::LeaveAlone(std::uint16_t id) const {
    constexpr float seconds = 5;
    // Entries that have run out are dropped here, so the list does not grow with each target of a
    // long hunt.
    std::erase_if(leftAlone, [this](const auto& each) { return each.second <= now; });
    leftAlone[id] = now + seconds;
    movement.StopGenieMovement();
}

bool GenieTurn::LeavesAlone(std::uint16_t id) const {
    const auto until = leftAlone.find(id);
    // Left alone at 100 seconds, a target is passed over until just before 105; at 105 it counts
    // again.
    return until != leftAlone.end() && now < until->second;
}

// ---- Beginning and end

SceneObject* GenieHunter::Player() {
    // The selector is looked up when none is held, and its companions along with it. If one of the
    // three is missing there is no player for the hunter, so code behind a successful call may use
    // all of them unchecked.
    if (!selector_) {
        selector_ = TargetSelector::Current();
        if (!selector_) return nullptr;
        movement_ = selector_->Owner().Get<PlayerController>();
        combat_ = selector_->Owner().Get<CombatController>();
        casting_ = selector_->Owner().Get<SkillCasting>();
    }
    return movement_ && combat_ && casting_ ? &selector_->Owner() : nullptr;
}

void GenieHunter::Begin(Vec3 at) {
    genieOrigin_ = at;
    // Following works on scene objects, so the bare place of the origin gets one that can be
    // walked to.
    if (!homeAnchor_) homeAnchor_ = &SceneObject::Make("ZoGenieHome");
    homeAnchor_->SetPosition(at);
    returningHome_ = threeNext_ = false;
    toldLack_ = toldOfMana_ = 0;
    // Zero lets the combo lookup, the target search and the first attack happen at once.
    comboLookupAt_ = nextTargetSearch_ = nextAttackAt_ = 0;
    leftAlone_.clear();
    support_.Begin();
    // Unchecked, as TickCombat gets here only after Player() has found the combat controller.
    combat_->StopOnlineAutoAttack();
    genieWasActive_ = true;
}

void GenieHunter::LetGo() {
    if (movement_) movement_->StopGenieMovement();
    // The next tick that may hunt therefore begins anew, with its origin where the player stands
    // by then.
    genieWasActive_ = false;
    approachSkill_ = 0;
    support_.ForgetPending();
}

void GenieHunter::End() {
    LetGo();
    if (homeAnchor_) homeAnchor_->Destroy();
}

// Without alsoWalking, a walk towards a target goes on and keeps the skill it was begun for.
void GenieHunter::StopAttack(bool alsoWalking) {
    if (combat_) combat_->StopOnlineAutoAttack();
    if (!alsoWalking) return;
    if (movement_) movement_->StopGenieMovement();
    approachSkill_ = 0;
}

// ---- A step

void GenieHunter::TickCombat(TarrowOnlineSession* session) {
    const SceneObject* player = Player();
    if (!player || !MayHunt(session)) {
        // The exchange stops the character once, at the end of the hunt. Stopping in each idle
        // tick would also break off what the player does by hand.
        if (std::exchange(genieWasActive_, false)) StopAttack(true);
        return;
    }
    if (!genieWasActive_) Begin(player->Position());
    // While the user steers, the turn is skipped but the hunt is not ended, so the origin stays
    // where it was.
    if (movement_->ManualMovementActive()) return;

    const GenieTurn turn{settings_, *session,   *movement_,         *selector_,   *combat_,
                         *casting_, leftAlone_, player->Position(), genieOrigin_, Clock::Time()};
    // Recovery comes first, before it is even asked whether an action is ready. After each step
    // that may have used up the action the question is put again, and the rest waits for a later
    // tick.
    support_.TryRecovery(turn);
    if (!turn.casting.ActionReady()) return;
    support_.TryAssist(turn);
    if (!turn.casting.ActionReady()) return;
    if (!support_.TryPartySkills(turn) && turn.casting.ActionReady()) Fight(turn);
}

void GenieHunter::Fight(const GenieTurn& turn) {
    Modes modes{.skills = settings_.Flag(GenieSwitch::AutoAttack),
                .basic = settings_.Flag(GenieSwitch::BasicAttack),
                .combo = ComboActive(&turn.session)};
    if (!modes.skills && !modes.basic && !modes.combo) {
        returningHome_ = false;
        return StopAttack(true);
    }
    // Holds back the fight alone: recovery and help above run in each tick, while targets and
    // skills are weighed at most ten times a second.
    if (turn.now < nextAttackAt_) return;
    nextAttackAt_ = turn.now + DecideEvery;

    // IsArmed has to run before Engage, since it takes out of modes the attacks whose supplies
    // have run out.
    NetworkTarget* target = IsArmed(turn, modes) ? ChooseTarget(turn) : nullptr;
    if (!target) return ReturnHome(turn);
    // The walk home is broken off for a new target, so that it does not carry on under the attack.
    if (std::exchange(returningHome_, false)) turn.movement.StopGenieMovement();
    Engage(turn, modes, *target);
}

void GenieHunter::Engage(const GenieTurn& turn, Modes modes, NetworkTarget& target) {
    const bool holds = settings_.Flag(GenieSwitch::HoldPosition);
    // Taken on the plane, so a target on a slope is not held to be further away than its place on
    // the map.
    const float distance = glm::length(Planar(target.Owner().Position() - turn.at));
    // Matters just for skills alone; blows and combo have no need of a place on the ground.
    if (!modes.basic && !modes.combo && LacksPlace(turn, target, distance)) {
        // From nearer it may be another matter, but for those on a bridge.
        const bool nearerHelps = ZoGroundSkillTarget::LiesOnGround(target.Owner().Position());
        // Going closer cannot help one who holds position, nor where the target is not on the
        // ground, so the target is put aside for a while.
        return holds || !nearerHelps ? turn.LeaveAlone(target.Id) : turn.Follow(target.Owner(), 0);
    }
    // With the combo not ready, the time is used to close in: from beyond 2.5 the player walks up
    // to 2.
    const auto action = ChooseAction(turn, modes, target, distance);
    if (!action && modes.combo && distance > ComboReach && !holds)
        return turn.Follow(target.Owner(), ComboStop);

    // The player's own limit counts as well: a skill that reaches 20 with an attack range of 15 is
    // used from 15. No action gives 0, and the character stands and waits.
    const float reach = action ? std::min(action->reach, float(settings_.attackRange)) : 0;
    if (reach <= 0) return turn.movement.StopGenieMovement();
    // A blow needs a way round the fence, though the target be near.
    const bool shielded = !action->skill && turn.combat.IsShielded(target);
    // With a reach of 10 the attack starts from 9.95, while the walk aims at 9.75. The gap keeps
    // small movements of the target from starting a new walk each time.
    const float inReach = reach - 0.05f;
    if (shielded || distance > inReach) {
        if (holds) {
            turn.movement.StopGenieMovement();
            // One who holds position cannot walk round a fence, so another target in the open is
            // sought. If the target is merely too far, open stays null, the selection is given up
            // and the turn ends.
            NetworkTarget* open = shielded ? TargetInTheOpen(turn, inReach) : nullptr;
            turn.selector.SetTarget(open);
            if (open) Engage(turn, modes, *open);
            return;
        }
        // Remembered so that SlotAction tries the same skill first on the way; otherwise another
        // one getting ready could change the distance to walk to. For a blow it is 0.
        approachSkill_ = action->skill;
        approachTarget_ = target.Id;
        return turn.Follow(target.Owner(), shielded ? 0 : std::max(0.1f, reach - 0.25f));
    }
    turn.movement.StopGenieMovement();
    approachSkill_ = 0;
    turn.selector.FaceSelectedTargetForAttack();
    // Skill 0 stands for the plain blow. The turn passes between three and five arrows only after
    // a volley was really cast, so a failed try is repeated with the same one.
    if (!action->skill)
        turn.combat.TryGenieBasicAttack(&target);
    else if (turn.casting.TryUseGenieSkill(action->skill, false, 0) && modes.combo)
        threeNext_ = !threeNext_;
}

void GenieHunter::ReturnHome(const GenieTurn& turn) {
    constexpr float away = 1.2f, stopAt = 0.6f, retryAfter = 3;
    if (homeAnchor_ && !settings_.Flag(GenieSwitch::HoldPosition) &&
        settings_.Flag(GenieSwitch::ReturnHome)) {
        // From 5 away the walk begins. It ends once the player is within 1.2, or when the way is
        // blocked.
        const bool due = glm::length(Planar(genieOrigin_ - turn.at)) > away && turn.now >= homeRetryAt_;
        if (!due && !returningHome_) return;
        const bool stuck = returningHome_ && turn.movement.GenieMovementBlocked();
        if (due && !stuck) {
            returningHome_ = true;
            return turn.Follow(*homeAnchor_, stopAt);
        }
        // After a blocked way the next try waits 3 seconds, instead of pushing against the
        // obstacle in each decision.
        if (due) homeRetryAt_ = turn.now + retryAfter;
    }
    turn.movement.StopGenieMovement();
    returningHome_ = false;
}

// ---- With what

/// Whether arrows and other supplies leave anything to fight with. What has run out is told once, and again
/// when nothing is left; that all is a matter of waiting for mana, once for each target.
bool GenieHunter::IsArmed(const GenieTurn& turn, Modes& modes) {
    // spent is a usable skill without its supplies, tiring one that has supplies but not the mana.
    // rested tells that some attack can be made right now, in which case lack of mana is not worth
    // a word.
    const ZoSkillCatalog::Skill *spent = nullptr, *tiring = nullptr;
    const auto* shot = modes.basic ? turn.combat.BasicShot() : nullptr;
    bool rested = modes.basic && !shot;
    const auto lasts = [&](const ZoSkillCatalog::Skill* skill) {
        // A locked skill, or one for another weapon, does not count at all: it arms nobody and is
        // not reported as run out.
        if (!skill || !skill->Unlocked || !SkillSupplies::HasRequiredWeapon(&turn.session, *skill))
            return false;
        const bool supplied = SkillSupplies::HasSkillReagent(&turn.session, *skill);
        const bool affordable = turn.session.Self().SelfInfo().MP >= skill->Mana;
        rested |= supplied && affordable;
        if (!supplied) spent = skill;
        if (supplied && !affordable) tiring = skill;
        return supplied;
    };
    // Without a shot the basic attack is a plain blow that uses nothing up, so it stays on.
    if (shot) modes.basic = lasts(shot);
    if (modes.combo) {
        LookUpCombo(turn);
        for (const std::uint32_t id : {combo3Id_, combo5Id_}) lasts(turn.casting.Find(id));
        // One volley without supplies ends the whole combo, as the two take turns; a spent basic
        // shot does so too.
        modes.combo = !spent;
    }
    // The slots are all gone through, even after one has been found to last, because lasts also
    // notes what is spent and who is rested.
    bool skills = false;
    if (modes.skills)
        for (const std::uint32_t id : std::span(settings_.attackSkills).first(GenieSlot::Used))
            skills |= lasts(turn.casting.Find(id));

    // With nothing spent it counts as armed even if no skill is usable, since supplies are not
    // what is lacking.
    const bool armed = modes.basic || modes.combo || skills || !spent;
    const int lack = !spent ? 0 : armed ? 1 : 2;
    // Told when the lack grows: from 0 to 1 or from 1 to 2, but not while it stays. New supplies
    // bring it back to 0, and the next shortage is told again.
    if (lack > std::exchange(toldLack_, lack)) turn.casting.Affords(*spent);
    const NetworkTarget* target = turn.selector.CurrentNetworkTarget();
    if (tiring && !rested && target && std::exchange(toldOfMana_, target->Id) != target->Id)
        turn.casting.Affords(*tiring);
    return armed;
}

std::optional<GenieHunter::Action> GenieHunter::ChooseAction(const GenieTurn& turn, Modes modes,
                                                             const NetworkTarget& target, float distance) {
    auto action = modes.combo    ? ComboAction(turn, target)
                  : modes.skills ? SlotAction(turn, target, distance)
                                 : std::nullopt;
    if (!modes.basic) return action;
    const float weapon = turn.combat.OnlineAttackRange();
    // With blows allowed there is an action even when no skill is ready, so the character keeps
    // hitting in between.
    if (!action) return Action{.reach = weapon};
    // Near enough for the blows between the skills.
    if (!modes.combo && weapon > 0) action->reach = std::min(action->reach, weapon);
    // A skill that reaches 15 is thus used from 2 with a weapon that reaches 2; the combo keeps
    // the reach it chose itself.
    return action;
}

std::optional<GenieHunter::Action> GenieHunter::SlotAction(const GenieTurn& turn, const NetworkTarget& target,
                                                           float distance) const {
    // The slots are searched twice, first for cooldowns of 20 or more and then for the rest; the
    // smallest int lets any cooldown pass.
    constexpr int any = std::numeric_limits<int>::min(), longCooldown = 20;
    auto with = [&](std::uint32_t id, int leastCooldown) -> std::optional<Action> {
        const auto* skill = id ? ZoSkillCatalog::TryGet(id) : nullptr;
        if (!skill || skill->Cooldown < leastCooldown || !turn.casting.CanUseGenieSkill(id))
            return std::nullopt;
        const auto reach = ReachOf(turn, *skill, target, distance);
        return reach ? std::optional(Action{id, *reach}) : std::nullopt;
    };
    // Holds for the same target only; if the skill has become unusable meanwhile, the normal
    // choice follows.
    if (approachTarget_ == target.Id)
        if (const auto action = with(approachSkill_, any)) return action;
    // Skills that are always ready would leave the others no turn.
    for (const int leastCooldown : {longCooldown, any})
        for (const std::uint32_t id : std::span(settings_.attackSkills).first(GenieSlot::Used))
            if (const auto action = with(id, leastCooldown)) return action;
    return std::nullopt;
}

std::optional<float> GenieHunter::ReachOf(const GenieTurn& turn, const ZoSkillCatalog::Skill& skill,
                                          const NetworkTarget& target, float distance) const {
    // Without a known range, or closer than the skill's least distance, it cannot be used on this
    // target.
    const auto range = SkillCasting::RangeOf(skill.Id, &target);
    if (!range || distance < Rules::MinimumRange(skill)) return std::nullopt;
    const float reach = std::min(*range, float(settings_.attackRange));
    // The ground is judged only once the target is in reach, because the player's place still
    // changes on the way there.
    if (distance <= reach && ZoSkillCatalog::UsesGroundPoint(skill) &&
        !ZoGroundSkillTarget::Valid(turn.movement.Owner(), skill, target.Owner().Position()))
        return std::nullopt;
    return reach;
}

bool GenieHunter::LacksPlace(const GenieTurn& turn, const NetworkTarget& target, float distance) const {
    constexpr float soon = 5;
    bool lacks = false;
    for (const std::uint32_t id : std::span(settings_.attackSkills).first(GenieSlot::Used)) {
        // Skills that will be usable within the next 5 seconds count too, so a short cooldown does
        // not make a target look hopeless.
        const auto* skill = turn.casting.CanUseGenieSkill(id, soon) ? ZoSkillCatalog::TryGet(id) : nullptr;
        if (!skill) continue;
        const auto reach = ReachOf(turn, *skill, target, distance);
        // One skill that can be used from here, or walked to, settles that there is a place.
        if (reach && (distance <= *reach || !settings_.Flag(GenieSwitch::HoldPosition))) return false;
        // True in the end only if at least one skill aimed at the ground was turned down by
        // ReachOf.
        lacks |= !reach && ZoSkillCatalog::UsesGroundPoint(*skill);
    }
    return lacks;
}

bool GenieHunter::ComboActive(TarrowOnlineSession* session) const {
    return session && session->Self().HasSelfInfo() &&
           Rules::LineOf(session->Self().SelfInfo().ClassId) == Rules::ClassLine::Rogue &&
           settings_.Flag(GenieSwitch::Combo);
}

void GenieHunter::LookUpCombo(const GenieTurn& turn) {
    constexpr std::uint32_t threeArrows = 515, fiveArrows = 555;
    constexpr float lookUpEvery = 10;
    // The skill list is searched every 10 seconds, so a newly unlocked volley is taken up during
    // the hunt.
    if (turn.now < comboLookupAt_) return;
    comboLookupAt_ = turn.now + lookUpEvery;
    combo5Id_ = combo3Id_ = 0;
    for (const auto& skill : turn.casting.Skills()) {
        if (!skill.Unlocked || !Rules::IsMultiArrow(skill.Id)) continue;
        // The last three digits tell the volley; among several unlocked ids with the same ending
        // the highest is taken.
        if (skill.Id % 1000 == threeArrows) combo3Id_ = std::max(combo3Id_, skill.Id);
        if (skill.Id % 1000 == fiveArrows) combo5Id_ = std::max(combo5Id_, skill.Id);
    }
}

std::optional<GenieHunter::Action> GenieHunter::ComboAction(const GenieTurn& turn,
                                                            const NetworkTarget& target) const {
    // Three arrows go when it is their turn or there is no skill for five; with neither known the
    // id is 0 and there is no action.
    const std::uint32_t id = combo3Id_ && (threeNext_ || !combo5Id_) ? combo3Id_ : combo5Id_;
    const auto* skill = id && turn.casting.CanUseGenieSkill(id) ? ZoSkillCatalog::TryGet(id) : nullptr;
    const auto range = skill ? SkillCasting::RangeOf(id, &target) : std::nullopt;
    if (!range) return std::nullopt;
    // A least distance of 1 gives a reach of 2.5, one of 5 gives 5.3: just outside the forbidden
    // zone, but not beyond the skill's range.
    return Action{id, std::min(*range, std::max(Rules::MinimumRange(*skill) + 0.3f, ComboReach))};
}

// ---- What the server makes of it

std::optional<std::string> GenieHunter::MagicResult(TarrowOnlineSession& session,
                                                    const MagicProcessInfo& magic) {
    if (std::uint16_t(magic.CasterId) != session.Self().OwnUserId()) return std::nullopt;
    // Comes before the filter below, because recovery and support skills wait for their answers
    // too, not just the attack skills.
    if (magic.Stage == SkillStep::Effect || magic.Stage == SkillStep::Failure)
        support_.Answered(magic.SkillId);
    if (magic.Stage != SkillStep::Failure || !session.Genie().GenieActive() || !magic.SkillId ||
        !std::ranges::count(settings_.attackSkills, magic.SkillId))
        return std::nullopt;

    // Replaces the usual 0.1 seconds, so that a refused attack is not sent again at once.
    nextAttackAt_ = Clock::Time() + PauseAfterRefusal;
    const int code = magic.DurationSeconds;  // of a refusal
    std::string told = fmt::format("Sunucu {} saldırısını reddetti (kod {})", magic.SkillId, code);
    ZoTaskbar::Report(told);
    // Looked up for the log alone. The target may be gone by now, and then the name is "?" and the
    // distance -1.
    const NetworkTarget* target =
        FirstTarget([&](const NetworkTarget& each) { return each.Id == std::uint16_t(magic.TargetId); });
    const SceneObject* player = Player();
    Log::Warn(
        "ZOMOBILE_GENIE_ATTACK_REJECTED: skill={} target={} name={} proto={} distance={:.2f} failCode={}",
        magic.SkillId, magic.TargetId, target ? target->DisplayName() : "?", target ? target->DropProtoId : 0,
        target && player ? glm::distance(player->Position(), target->Owner().Position()) : -1.0f, code);
    return told;
}

}  // namespace ZoMobile
