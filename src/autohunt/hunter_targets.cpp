/*
 * Decides which monster the hunter fights. ChooseTarget prefers what the party leader attacks,
 * then keeps the current target while it is still valid, and only then searches for the nearest
 * valid one. News of the leader's blows and spells leaves just an id and a time, which the next
 * choice reads. The target selector holds the choice from one call to the next.
 */
#include "autohunt/hunter.h"
#include "autohunt/settings.h"
#include "base/clock.h"
#include "control/targets/combat_controller.h"
#include "control/targets/target_selector.h"
#include "control/walking/player_controller.h"
#include "session/party/party.h"
#include "session/self/genie.h"
#include "session/self/magic_process.h"
#include "session/self/self.h"
#include "session/session.h"

// Whom the hunter attacks.

namespace ZoMobile {

namespace {

// Spans on the clock of turn.now: after a search at 10.0 the next waits until 10.25, and a
// leader's target noted at 10.0 counts until 16.0.
constexpr float SearchEvery = 0.25f, FollowLeaderFor = 6;

bool Leads(TarrowOnlineSession& session, std::uint16_t id) {
    bool leader = false;
    return id > 0 && session.Party().TryGetPartyRole(id, leader) && leader;
}

}  // namespace

NetworkTarget* GenieHunter::ChooseTarget(const GenieTurn& turn) {
    NetworkTarget* target = turn.selector.CurrentNetworkTarget();
    if (NetworkTarget* leaders = LeaderTarget(turn); leaders && leaders != target)
        turn.selector.SetTarget(target = leaders);

    // Has to come before the validity test, which asks LeavesAlone. On the way home an obstacle
    // says nothing about the target, so it is not blamed then.
    if (target && !returningHome_ && turn.movement.GenieMovementBlocked()) turn.LeaveAlone(target->Id);
    if (target && ValidGenieTarget(turn, *target)) return target;

    // Deselected before the wait below, so an invalid target does not stay selected until the next
    // search.
    if (target) turn.selector.SetTarget(nullptr);
    approachSkill_ = 0;
    // Only the search is held back; a valid current target or the leader's returns above without
    // waiting.
    if (turn.now < nextTargetSearch_) return nullptr;
    nextTargetSearch_ = turn.now + SearchEvery;
    target = NearestTarget(turn.at, [&](const NetworkTarget& each) { return ValidGenieTarget(turn, each); });
    if (target) turn.selector.SetTarget(target);
    return target;
}

NetworkTarget* GenieHunter::TargetInTheOpen(const GenieTurn& turn, float reach) const {
    return NearestTarget(turn.at, [&](const NetworkTarget& each) {
        return PlanarDistance(turn.at, each.Owner().Position()) <= reach && ValidGenieTarget(turn, each) &&
               !turn.combat.IsShielded(each);
    });
}

// The hunter's own place must lie in the area too: once outside, no target is valid and
// ChooseTarget ends with null.
bool GenieHunter::ValidGenieTarget(const GenieTurn& turn, const NetworkTarget& target) const {
    return target.Running() && target.IsAlive() && turn.InArea(target.Owner().Position()) &&
           turn.InArea(turn.at) && !turn.LeavesAlone(target.Id) &&
           settings_.monsters.Admits(target.DropProtoId) && target.IsHostile() && !target.IsComrade() &&
           !(target.IsNpc && turn.session.Genie().IsGenieBlockedNpc(target.DropProtoId));
}

// ---- The leader's

NetworkTarget* GenieHunter::LeaderTarget(const GenieTurn& turn) const {
    if (!leaderTargetId_ || turn.now - leaderTargetAt_ > FollowLeaderFor ||
        !settings_.Flag(GenieSwitch::PartyLeader) || turn.session.Party().PartyMembers().size() < 2 ||
        Leads(turn.session, turn.session.Self().OwnUserId()))
        return nullptr;
    // Looked up by id at each call, since no pointer is kept to a target that may have gone
    // meanwhile.
    return FirstTarget([&](const NetworkTarget& each) {
        return each.Id == leaderTargetId_ && ValidGenieTarget(turn, each);
    });
}

void GenieHunter::LeaderAttack(TarrowOnlineSession& session, std::uint16_t attacker, std::uint16_t target) {
    if (!target || attacker == session.Self().OwnUserId() || !Leads(session, attacker)) return;
    leaderTargetId_ = target;
    // Each further blow by the leader renews the time, so a long fight does not run out.
    leaderTargetAt_ = Clock::Time();
}

void GenieHunter::LeaderMagic(TarrowOnlineSession& session, const MagicProcessInfo& magic) {
    constexpr std::int16_t area = -1;
    // Area spells name no single target, and -1 cast to 16 bits would pass for id 65535, so this
    // is tested before the casts.
    if (magic.TargetId != area && magic.TargetId != magic.CasterId)
        LeaderAttack(session, std::uint16_t(magic.CasterId), std::uint16_t(magic.TargetId));
}

}  // namespace ZoMobile
