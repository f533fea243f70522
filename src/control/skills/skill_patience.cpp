/*
 * Holds on to a skill press that cannot be carried out yet and hands it to Use later. A press out
 * of reach becomes approach_: the walker follows the target, and TickApproach uses the skill once
 * the range fits. A press that comes a moment early goes into buffered_, a single slot that
 * TickBuffer empties when its time has come. Both ticks clear their slot before they call Use, so
 * a press that must wait again can be stored anew.
 */
#include <algorithm>

#include "actors/network_target.h"
#include "base/clock.h"
#include "control/skills/skill_casting.h"
#include "control/skills/skill_range.h"
#include "control/targets/target_selector.h"
#include "control/walking/player_controller.h"
#include "control/walking/sit_controller.h"
#include "session/session.h"

// Skills that were pressed too far away or a little too early.

namespace ZoMobile {

namespace Rules = ZoCombatSkillRules;

static constexpr float ArrowCastGap = 0.58f;  // seconds from the start of one shot to the next action

// ---- Too far away

bool SkillCasting::StartApproach(const Wish& wish, NetworkTarget& target) {
    constexpr float patience = 8, inside = 0.6f, nearest = 0.5f;
    const auto most = ZoSkillRange::Maximum(wish.skill, &target);
    // Nobody walks backwards to get away from one that stands too near.
    const bool tooNear = PlanarDistance(target.Owner().Position(), At()) < Rules::MinimumRange(wish.skill);
    // Who only rests gets up for it.
    if (Walker().MovementLocked.Besides(Hold::Rest) || Hunts() || !target.IsAlive() || !most || tooNear)
        return false;
    PlayerSitController::CancelIfSitting(Owner());
    // Aims a little inside the limit, so that a small step of the target does not put it out of
    // range again. A maximum of 3 m asks for 2.4 m; one of 1 m would give 0.4 and is raised to
    // 0.5.
    Walker().FollowAttackTarget(&target.Owner(), std::max(*most - inside, nearest));
    approach_ = {wish, &target, Clock::Time() + patience};
    return true;
}

void SkillCasting::CancelApproach(bool stopMoving) {
    if (!approach_) return;
    approach_.reset();
    if (stopMoving) Walker().StopAttackMovement();
}

void SkillCasting::TickApproach() {
    if (!approach_) return;
    // A copy, because CancelApproach empties approach_ while Block and Use still need the wish.
    const Approach approach = *approach_;
    if (!approach.target || !approach.target->IsAlive() ||
        Selector().CurrentNetworkTarget() != approach.target.Get() || Clock::Time() > approach.until ||
        !Session() || Session()->Stage() != SessionStage::InWorld)
        return CancelApproach(true);
    if (Walker().GenieMovementBlocked()) {
        CancelApproach(true);
        Block(approach.wish.skill, "Hedefe ulaşılamıyor");
    } else if (!Walker().AttackFollowActive()) {
        // The following has ended already, so the walker is not told to stop what it may be doing
        // now.
        CancelApproach(false);
    } else if (ZoSkillRange::Contains(approach.wish.skill, approach.target.Get(), At(),
                                      approach.target->Owner().Position())) {
        CancelApproach(true);
        Use({.skill = approach.wish.skill, .item = approach.wish.item});
    }
}

// ---- Too early

bool SkillCasting::Buffer(const Wish& wish, float readyAt, float window, bool forArrow) {
    // A time that has passed gives a negative difference and fits too. With a window of 0.2 s, a
    // press 0.15 s early is kept and one 0.3 s early is refused.
    if (readyAt - Clock::Time() > window) return false;
    if (!MustChoosePoint(wish)) buffered_ = {wish, readyAt, forArrow};  // else it comes again with its place
    return true;
}

bool SkillCasting::BufferForAction(const Wish& wish) {
    constexpr float window = 0.2f, arrowWindow = 0.7f;
    const Skill* running = ZoSkillCatalog::TryGet(CastRunning() ? cast_.skill : lastAction_);
    // Outside bow skills a press during a cast is not kept, only one shortly before nextAction_.
    if (!running || !Rules::IsBowSkill(*running))
        return !CastRunning() && Buffer(wish, nextAction_, window, false);
    // A shot started at 10 s with 0.3 s of cast and 0.2 s of delay would be over at 10.5, but the
    // arrow gap moves that to 10.58. The window of 0.7 s then takes presses from the very start of
    // the cast.
    const float readyAt =
        CastRunning()
            ? cast_.startedAt + std::max(CastSeconds(*running) + ActionDelay(*running), ArrowCastGap)
            : nextAction_;
    return Buffer(wish, readyAt, arrowWindow, false);
}

void SkillCasting::TickBuffer() {
    constexpr float stale = 0.5f;
    if (!buffered_) return;
    Buffered& waiting = *buffered_;
    const float now = Clock::Time();
    if (waiting.forArrow) {
        const Skill& skill = waiting.wish.skill;
        const float gate = arrows_.FlyingReadyAt(skill, Hunts()) - CastSeconds(skill);
        // Can move the waiting time forward but not back. The cast begins early enough to end when
        // the arrow may fly; the lower bound of now keeps the press from ageing at one stroke and
        // being dropped as stale.
        waiting.at = std::min(waiting.at, std::max(now, gate));
    }
    const float age = now - waiting.at;
    // A cast that still runs holds the press back for up to half a second past its time. After
    // that it is thrown away unused, so that no old press goes off as a surprise.
    if (age < 0 || (CastRunning() && age < stale)) return;
    const Wish wish = waiting.wish;
    buffered_.reset();
    if (age < stale) Use(wish);
}

}  // namespace ZoMobile
