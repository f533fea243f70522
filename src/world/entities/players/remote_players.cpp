/*
 * Keeps one record per user id of what the session has told about other players, and shows it on
 * the player's actor once there is one. Most handlers write the record first and then touch the
 * actor, so news that arrives before the actor is complete is kept for it. Only an announcement
 * creates an entry; the other handlers ignore ids they do not know. An announcement that alters
 * the look, or finds no actor, marks the player as waiting and makes the next scan due. The static
 * functions for visual states work on an actor alone, without a record.
 */
#include "world/entities/players/remote_players.h"

#include <algorithm>
#include <tuple>

#include "actors/labourers.h"
#include "actors/network_target.h"
#include "base/clock.h"
#include "character/rig/character_rig.h"
#include "effects/skills/skill_animation_player.h"
#include "engine/draw/animator/animator.h"
#include "session/events/siege.h"
#include "session/party/party.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "world/entities/plates/clan_marks.h"
#include "world/entities/plates/nameplate.h"
#include "world/entities/players/remote_genie_effect.h"
#include "world/entities/players/remote_rest_pose.h"
#include "world/entities/remote_entity_mover.h"
#include "world/entities/states/state_visual.h"
#include "world/entities/states/transform_visual.h"

namespace ZoMobile {

// Compares two records as tuples of references, so nothing is copied. Of the rest state only
// sitting or not sitting counts; two records that differ in any other rest value still look the
// same.
bool RemotePlayers::SameAppearance(const PlayerSpawnInfo& a, const PlayerSpawnInfo& b) {
    auto look = [](const PlayerSpawnInfo& p) {
        return std::tie(p.Name, p.Nation, p.Race, p.ClassId, p.Level, p.RebirthLevel, p.TotalNpRank,
                        p.MonthlyNpRank, static_cast<const ClanLook&>(p), p.LeftPathosItemId,
                        p.RightPathosItemId, p.WingItemId, p.FairyItemId, p.TattooItemId,
                        p.TaviskHelmetItemId, p.TaviskTopItemId, p.GenieActive, p.HideHelmet, p.HideTavisk,
                        p.EquippedItemIds);
    };
    return look(a) == look(b) && (a.RestState == RestStates::Sitting) == (b.RestState == RestStates::Sitting);
}

// The pointer stays valid while other players come and go, since a std::map does not move its
// entries. It ends with the erasure of this one.
RemotePlayer* RemotePlayers::Known(std::uint16_t userId) {
    auto found = players_.find(userId);
    return found == players_.end() ? nullptr : &found->second;
}

// Null means either that the id is unknown or that its actor is not there yet.
SceneObject* RemotePlayers::Find(std::uint16_t userId) const {
    auto found = players_.find(userId);
    return found == players_.end() ? nullptr : found->second.actor.Get();
}

// The build stops first, because the player being built may be among the entries erased here.
// Entries with an actor stay, along with their records.
void RemotePlayers::Clear() {
    CancelBuild();
    std::erase_if(players_, [](const auto& entry) { return !entry.second.actor; });
}

void RemotePlayers::Await(RemotePlayer& player) {
    // Only the first of several requests sets the time, so a player announced again while it waits
    // keeps its earlier start.
    if (!player.waiting) player.waitingSince = Clock::UnscaledTime();
    player.waiting = true;
    nextScan_ = 0;
}

void RemotePlayers::HandleSpawned(const PlayerSpawnInfo& info) {
    Labourers::Here().NoteRestState(info.UserId, info.RestState);
    // Creates an empty entry for an id that is new. It has no actor, so it cannot count as the
    // same below and goes on to wait.
    RemotePlayer& player = players_[info.UserId];
    SceneObject* actor = player.actor.Get();
    if (actor) actor->Get<NetworkTarget>()->ClanId = info.ClanId;
    const bool wasDead = player.info.Dead;
    // All comparisons with the old record have to be made before it is overwritten below. Somebody
    // who was dead, or is waiting already, is built again even if the look is equal.
    const bool same = actor && !wasDead && !player.waiting && SameAppearance(player.info, info);
    const bool turned = info.Yaw != player.info.Yaw, elsewhere = info.Position != player.info.Position;
    const bool changed =
        info.Abnormal != player.info.Abnormal || info.Invisibility != player.info.Invisibility;
    player.info = info;
    if (same) {
        actor->Get<ZoNameplate>()->SetCoverTitle(info.CoverTitleId);
        if (changed) ShowVisualStates(*actor, info.Abnormal, info.Invisibility);
        const bool runs = player.move && player.move->Moving();
        const float away = PlanarDistance(actor->Position(), info.Position);
        // An actor within 8 units that still runs, or whose reported position is unchanged, is
        // left to go its way. At 3 units a runner just runs on; at 10 units ComeTo puts it at the
        // announced place.
        if (away <= RemoteEntityMover::RespawnSnapDistance && (runs || !elsewhere)) return;
        actor->Get<RemoteEntityMover>()->ComeTo(info.Position);
        player.move.reset();
        return;
    }
    // The health known from before the death no longer holds, so it returns to unknown until the
    // next report.
    if (wasDead && !info.Dead) player.maxHp = 0;
    // Whoever changes clothes is announced with the record of old, may have turned since, and runs on.
    if (wasDead || elsewhere) player.move.reset();
    // The yaw is compared with the one last announced, not with later turns, which HandleRotated
    // keeps apart from the record. An announcement that repeats the old yaw therefore leaves a
    // newer turn in place.
    if (turned) player.yaw = info.Yaw;
    Await(player);
}

void RemotePlayers::HandleRemoved(std::uint16_t userId) {
    // It may be back before the build goes on.
    if (userId == building_ && !build_.Done()) CancelBuild();
    // The actor is destroyed before the entry is erased, because Find reaches it through that
    // entry.
    if (SceneObject* actor = Find(userId)) actor->Destroy();
    players_.erase(userId);
    nextScan_ = 0;
}

// Keeps the move and its position even without an actor. The position also goes into the record,
// so that the next announcement is compared with where the player was last reported, not where it
// first appeared.
void RemotePlayers::HandleMoved(const PlayerMoveInfo& move) {
    RemotePlayer* player = Known(move.UserId);
    if (!player) return;
    const bool moving = move.Moving();
    player->move = move;
    player->info.Position = move.Position;
    if (moving) {
        // Whoever moves no longer sits, and faces along its way, so an earlier told yaw is
        // dropped. A stop leaves both as they are.
        player->info.RestState = 0;
        player->yaw.reset();
    }
    SceneObject* actor = player->actor.Get();
    if (!actor) return;
    if (moving) actor->Get<ZoRemoteRestPose>()->SetRestState(false);
    // The report gives speed in tenths of a unit per second, so 45 becomes 4.5.
    actor->Get<RemoteEntityMover>()->MoveTo(
        move.Position, float(move.Speed) / 10, moving,
        player->info.IsBot() ? RemoteEntityMover::Kind::Bot : RemoteEntityMover::Kind::Player);
}

void RemotePlayers::HandleRotated(std::uint16_t userId, float yaw) {
    RemotePlayer* player = Known(userId);
    if (!player) return;
    player->yaw = yaw;
    if (player->actor) player->actor->Get<RemoteEntityMover>()->FaceYaw(yaw);
}

void RemotePlayers::HandleRest(std::uint16_t userId, std::uint8_t state) {
    RemotePlayer* player = Known(userId);
    if (!player) return;
    player->info.RestState = state;
    if (player->actor) player->actor->Get<ZoRemoteRestPose>()->SetRestState(state == RestStates::Sitting);
}

// The actor is given each report, but the record is stricter: it needs a maximum above zero, and
// for a dead player it takes only hp below 1. For a dead player 500 of 1000 is not kept, while 0
// of 1000 is.
void RemotePlayers::HandleHP(std::uint16_t userId, int hp, int maxHp) {
    RemotePlayer* player = Known(userId);
    if (!player) return;
    if (maxHp > 0 && (hp < 1 || !player->info.Dead)) {
        player->hp = hp;
        player->maxHp = maxHp;
    }
    if (player->actor) player->actor->Get<NetworkTarget>()->SetHP(hp, maxHp);
}

void RemotePlayers::HandlePrototype(std::uint16_t userId, std::uint8_t kind) {
    RemotePlayer* player = Known(userId);
    if (!player) return;
    player->prototype = kind;
    if (player->actor) player->actor->Get<NetworkTarget>()->SetServerPrototype(kind);
}

void RemotePlayers::HandleDied(std::uint16_t userId) {
    RemotePlayer* player = Known(userId);
    if (!player) return;
    // The record is marked even without an actor, so that the next announcement can tell a revival
    // from a repeated record.
    player->info.Dead = true;
    SceneObject* actor = player->actor.Get();
    if (!actor) return;
    actor->Get<NetworkTarget>()->Dead = true;
    auto& mover = *actor->Get<RemoteEntityMover>();
    if (mover.Dead()) return;  // and lies there; the dead are announced like the living, and die again
    actor->Get<ZoRemoteRestPose>()->SetRestState(false);  // nobody falls back into the seat when revived
    // Kill has to follow the standing up above, because the rest pose changes nothing while the
    // mover is dead.
    mover.Kill();
    if (auto* skills = actor->Get<ZoSkillAnimationPlayer>()) skills->CancelForDeath();
    if (auto* rig = actor->Get<ZoCleanCharacterRig>(); rig && rig->IsReady()) {
        // The idle action is set as well, so that the rig rests in the same pose once the action
        // has ended. The animator's trigger is used only where no rig is ready.
        rig->SetIdleAction("dead2");
        rig->TryPlayAction("dead2", false, true);
    } else if (auto* animator = actor->GetBelow<Animator>()) {
        animator->SetTrigger("Death");
    }
}

void RemotePlayers::HandleGenie(std::uint16_t userId, bool active) {
    RemotePlayer* player = Known(userId);
    if (!player) return;
    player->info.GenieActive = active;
    if (player->actor) player->actor->Get<ZoRemoteGenieEffect>()->SetActive(active);
}

void RemotePlayers::HandleHelmet(std::uint16_t userId, bool hideHelmet, bool hideCostume) {
    RemotePlayer* player = Known(userId);
    // An unchanged setting ends here, which saves dressing the actor again.
    if (!player || (player->info.HideHelmet == hideHelmet && player->info.HideTavisk == hideCostume)) return;
    player->info.HideHelmet = hideHelmet;
    player->info.HideTavisk = hideCostume;
    if (player->actor) PutOnArmor(*player->actor, player->info);
}

// Each kind other than Abnormal is taken as invisibility and cut to its low eight bits, so callers
// should pass only these two kinds.
void RemotePlayers::HandleVisualState(std::uint16_t userId, std::uint8_t kind, std::uint32_t value) {
    RemotePlayer* player = Known(userId);
    if (!player) return;
    if (kind == Abnormal)
        player->info.Abnormal = value;
    else
        player->info.Invisibility = std::uint8_t(value);
    if (player->actor) ShowVisualState(*player->actor, kind, value);
}

void RemotePlayers::ShowVisualState(SceneObject& actor, std::uint8_t kind, std::uint32_t value) {
    if (kind == Abnormal) ZoTransformVisual::Apply(actor, value);
    ZoStateVisual& visual = ZoStateVisual::For(actor);
    const auto* target = actor.Get<NetworkTarget>();
    // Hostility is set before the state is applied, so that the state is shown with the current
    // relation. An actor without a NetworkTarget counts as not hostile.
    visual.SetHostile(target && target->IsHostile());
    kind == Abnormal ? visual.ApplyAbnormal(value) : visual.ApplyInvisibility(std::uint8_t(value));
}

void RemotePlayers::ShowVisualStates(SceneObject& actor, std::uint32_t abnormal, std::uint8_t invisibility) {
    constexpr std::uint32_t plain = 1;  // or 0, in records
    // Both 0 and 1 mean the plain state in a record, and 0 is raised to 1 here. Plain states are
    // applied too, so that they replace what the actor showed before.
    ShowVisualState(actor, Abnormal, std::max(abnormal, plain));
    ShowVisualState(actor, Invisibility, invisibility);
}

void RemotePlayers::RefreshClanMarks(std::uint16_t clanId) {
    for (const auto& [id, player] : players_)
        if (player.actor && player.info.ClanId == clanId) ShowClanMark(*player.actor, *session_, player.info);
}

void RemotePlayers::RefreshSiegeNames() {
    // Names are written anew only in the castle zone; elsewhere this does nothing.
    if (session_->Zones().SelectedZone() != CswProtocol::CastleZone) return;
    for (const auto& [id, player] : players_)
        if (player.actor) WriteName(*player.actor, player.info);
}

void RemotePlayers::RefreshParty() {
    for (const auto& [id, player] : players_) {
        if (!player.actor) continue;
        // Starts as false for each player, so that nobody takes over the answer given for the one
        // before.
        bool leader = false;
        const bool member = session_->Party().TryGetPartyRole(id, leader);
        player.actor->Get<ZoNameplate>()->SetPartyRole(member, leader);
    }
}

}  // namespace ZoMobile
