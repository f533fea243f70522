/*
 * Keeps what the server tells about other players in records and turns waiting records into
 * actors, one build at a time. The Handle methods store what they hear and pass it to the actor if
 * there is one. Admit picks the next record and starts its build, Build carries it on step by
 * step, and FinishBuild replays through the same Handle methods what came meanwhile. Bots share a
 * limit of MostBots actors, with far ones exchanged for near ones. Audit brings back players whom
 * the session lists but nobody shows.
 */
#include "world/entities/remote_players.h"

#include <glm/geometric.hpp>
#include <tuple>

#include "actors/local_player.h"
#include "actors/network_target.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "base/text.h"
#include "character/armor_mount.h"
#include "character/character_prefabs.h"
#include "character/character_rig.h"
#include "character/motion_source.h"
#include "character/weapon_mount.h"
#include "effects/skill_animation_player.h"
#include "quality/hidden_by.h"
#include "quality/performance_manager.h"
#include "quality/performance_settings.h"
#include "quality/player_focus.h"
#include "session/nearby.h"
#include "session/party.h"
#include "session/session.h"
#include "world/entities/nameplate.h"
#include "world/entities/remote_entity_mover.h"
#include "world/entities/remote_rest_pose.h"

namespace ZoMobile {

namespace {

/// A player who is announced again farther away than this is put there instead of walking.
constexpr float RespawnSnapDistance = 8;

constexpr std::uint8_t Sitting = 2;

float PlanarDistance(Vec3 a, Vec3 b) { return glm::length(Vec2(a.x - b.x, a.z - b.z)); }

/// Whether the actor can stay as it is. Places and passing states are not part of the look.
bool SameAppearance(const PlayerSpawnInfo& a, const PlayerSpawnInfo& b) {
    // std::tie compares by reference, without copying. RestState 0 against 1 is still the same
    // look, 0 against 2 is not. CoverTitleId is left out because HandleSpawned sets it on the
    // plate directly.
    auto look = [](const PlayerSpawnInfo& p) {
        return std::tie(p.Name, p.Nation, p.Race, p.ClassId, p.Level, p.RebirthLevel, p.TotalNpRank,
                        p.MonthlyNpRank, p.ClanId, p.ClanName, p.ClanGrade, p.ClanMarkVersion, p.CapeId,
                        p.CapeRed, p.CapeGreen, p.CapeBlue, p.CapeFlag, p.LeftPathosItemId,
                        p.RightPathosItemId, p.WingItemId, p.FairyItemId, p.TattooItemId,
                        p.TaviskHelmetItemId, p.TaviskTopItemId, p.GenieActive, p.HideHelmet, p.HideTavisk,
                        p.EquippedItemIds);
    };
    return look(a) == look(b) && (a.RestState == Sitting) == (b.RestState == Sitting);
}

/// Starts loading what its figure needs; true once all of it is there.
bool Prepare(const PlayerSpawnInfo& p) {
    // The chain below stops at the first part that is not ready, so later parts are first asked
    // for on a later call. Admit repeats it until it gives true.
    const AppearanceItems worn = p.EquippedItemIds.value_or(AppearanceItems{});
    return ZoCleanCharacterPrefabs::TryPrepare(p.Race, p.ClassId) &&
           ZoCleanMotionSource::TryPrepare(p.Race, p.ClassId) &&
           ZoCleanArmorMount::TryPrepareTavisk(worn, p.TaviskHelmetItemId, p.TaviskTopItemId, p.Race,
                                               p.ClassId) &&
           ZoCleanArmorMount::TryPrepare(
               p.Race, p.ClassId,
               ZoCleanArmorMount::WithTavisk(worn, p.TaviskHelmetItemId, p.TaviskTopItemId, p.Race,
                                             p.ClassId)) &&
           ZoCleanWeaponMount::TryPrepare(worn);
}

}  // namespace

RemotePlayer* RemotePlayers::Known(std::uint16_t userId) {
    auto found = players_.find(userId);
    return found == players_.end() ? nullptr : &found->second;
}

SceneObject* RemotePlayers::Find(std::uint16_t userId) const {
    auto found = players_.find(userId);
    return found == players_.end() ? nullptr : found->second.actor.Get();
}

void RemotePlayers::Clear() {
    CancelBuild();
    players_.clear();
}

void RemotePlayers::Await(RemotePlayer& player) {
    // Being queued again must not restart the clock that NextToBuild reads for its long wait
    // report.
    if (!player.waiting) player.waitingSince = Clock::UnscaledTime();
    player.waiting = true;
    nextScan_ = 0;
}

void RemotePlayers::HandleSpawned(const PlayerSpawnInfo& info) {
    RemotePlayer& player = players_[info.UserId];
    SceneObject* actor = player.actor.Get();
    if (actor) actor->Get<NetworkTarget>()->ClanId = info.ClanId;
    // Compared before the record is overwritten. During a first build there is no actor yet, so a
    // new announcement queues the player once more and an update follows the build.
    const bool same = actor && !player.dead && !player.waiting && SameAppearance(player.info, info);
    player.info = info;
    if (same) {
        if (auto* plate = actor->Get<ZoNameplate>()) plate->SetCoverTitle(info.CoverTitleId);
        if (PlanarDistance(actor->Position(), info.Position) <= RespawnSnapDistance) return;
        actor->Get<RemoteEntityMover>()->Snap(info.Position);
        // A stored move is older than this announcement and would otherwise be replayed by
        // CatchUp.
        player.move.reset();
        return;
    }
    if (player.dead) player.maxHp = 0;
    player.dead = false;
    player.move.reset();
    player.yaw = info.Yaw;
    Await(player);
}

void RemotePlayers::HandleRemoved(std::uint16_t userId) {
    if (SceneObject* actor = Find(userId)) actor->Destroy();
    players_.erase(userId);
    // A bot may have left its place free, so the next Admit looks again. If this player was being
    // built, Build finds no record and cancels.
    nextScan_ = 0;
}

void RemotePlayers::HandleMoved(const PlayerMoveInfo& move) {
    RemotePlayer* player = Known(move.UserId);
    if (!player) return;
    const bool moving = move.Flag != 0 && move.Speed > 0;
    player->move = move;
    player->info.Position = move.Position;
    // Walking ends sitting and a remembered facing in the record too, so a later build does not
    // bring them back.
    if (moving) {
        player->info.RestState = 0;
        player->yaw.reset();
    }
    SceneObject* actor = player->actor.Get();
    if (!actor) return;
    if (moving) actor->Get<ZoRemoteRestPose>()->SetRestState(false);
    // Speed comes in tenths: 45 is passed on as 4.5.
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
    if (player->actor) player->actor->Get<ZoRemoteRestPose>()->SetRestState(state == Sitting);
}

void RemotePlayers::HandleHP(std::uint16_t userId, int hp, int maxHp) {
    RemotePlayer* player = Known(userId);
    if (!player) return;
    // Late living health cannot refill a dead record. Zero health alone does not set dead here;
    // HandleDied does.
    if (maxHp > 0 && (hp < 1 || !player->dead)) {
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
    player->dead = true;
    SceneObject* actor = player->actor.Get();
    // Without an actor the flag is enough: CatchUp calls this again when the build is done.
    if (!actor) return;
    actor->Get<NetworkTarget>()->Dead = true;
    actor->Get<RemoteEntityMover>()->Kill();
    if (auto* skills = actor->Get<ZoSkillAnimationPlayer>()) skills->CancelForDeath();
    if (auto* rig = actor->Get<ZoCleanCharacterRig>()) {
        rig->SetIdleAction("dead2");
        rig->TryPlayAction("dead2", false, true);
    }
}

void RemotePlayers::RefreshParty() {
    for (const auto& [id, player] : players_) {
        if (!player.actor) continue;
        bool leader = false;
        const bool member = session_->Party().TryGetPartyRole(id, leader);
        player.actor->Get<ZoNameplate>()->SetPartyRole(member, leader);
    }
}

// ---- Who comes next

int RemotePlayers::BotCount() const {
    int count = 0;
    for (const auto& [id, player] : players_) count += id >= FirstBotId && player.actor;
    return count;
}

RemotePlayers::Exchange RemotePlayers::BotToExchange(Vec3 origin) {
    constexpr float LeastDistance = 35;
    // Starts at 35, so a bot must be farther than that to be given up. One that is targeted or in
    // the middle of a one-shot action is kept. Without a match the bot stays null.
    Exchange farthest{nullptr, LeastDistance};
    for (auto& [id, player] : players_) {
        SceneObject* actor = id >= FirstBotId ? player.actor.Get() : nullptr;
        if (!actor || PlayerFocus::Of(actor->InWorld()).target == actor) continue;
        const auto* rig = actor->Get<ZoCleanCharacterRig>();
        if (rig && rig->IsOneShotPlaying()) continue;
        const float distance = glm::distance(actor->Position(), origin);
        if (distance > farthest.distance) farthest = {&player, distance};
    }
    return farthest;
}

// Finds the nearest waiting record that may be built now. Those with an actor just need an update,
// so neither view distance nor the bot limit holds them back.
RemotePlayer* RemotePlayers::NextToBuild(Vec3 origin, int bots, const Exchange& exchange) {
    constexpr float NearerBy = 20, LongWait = 6;
    const ZoPerformanceOptions& options = ZoPerformanceSettings::Current();
    const bool limited = options.enabled && LocalPlayer::Find();
    RemotePlayer* nearest = nullptr;
    float best = 0;
    for (auto& [id, player] : players_) {
        if (!player.waiting) continue;
        const float distance = PlanarDistance(player.info.Position, origin);
        if (!player.reported && Clock::UnscaledTime() - player.waitingSince > LongWait) {
            player.reported = true;
            Log::Warn(
                "ZOMOBILE_VIS_PENDING: id={} ad={} mesafe={} gorus={} bot={} gorunenBot={}/{} irk={} "
                "sinif={}",
                id, player.info.Name, Fixed(distance, 1),
                options.enabled ? Fixed(options.viewDistance, 0) : "kapali", TrueOrFalse(player.info.IsBot()),
                bots, MostBots, player.info.Race, player.info.ClassId);
        }
        if (!player.actor) {
            if (limited && distance > options.viewDistance) continue;
            const bool full = player.info.IsBot() && bots >= MostBots;
            // A new bot must be more than 20 nearer than the one it displaces, which keeps two at
            // like distances from trading places. Against one at 65, a bot at 40 passes (60 < 65)
            // and one at 50 does not (70).
            if (full && !(exchange.bot && distance + NearerBy < exchange.distance)) continue;
        }
        if (!nearest || distance < best) nearest = &player, best = distance;
    }
    return nearest;
}

// BeginBuild overwrites build_, so call this when Build has returned false.
void RemotePlayers::Admit() {
    const float now = Clock::UnscaledTime();
    if (now < nextScan_) return;
    const LocalPlayer* self = LocalPlayer::Find();
    const Vec3 origin = self ? self->Owner().Position() : world_.Position();
    const int bots = BotCount();
    Exchange exchange;
    if (bots >= MostBots && self && now >= nextExchange_) exchange = BotToExchange(origin);

    RemotePlayer* next = NextToBuild(origin, bots, exchange);
    if (!next) {
        nextScan_ = now + 0.1f;
        return;
    }
    if (!Prepare(next->info)) return;
    if (next->info.IsBot() && !next->actor && bots >= MostBots) {
        // exchange.bot is set here: at the limit, NextToBuild lets a bot without an actor through
        // only if there is one to exchange.
        SendAway(*exchange.bot);
        nextExchange_ = now + 0.5f;
    }
    BeginBuild(*next);
}

// The record is kept and waits, so the bot can return when there is room.
void RemotePlayers::SendAway(RemotePlayer& bot) {
    bot.actor->Destroy();
    Await(bot);
}

void RemotePlayers::Audit() {
    const float now = Clock::UnscaledTime();
    if (now < nextAudit_ || !session_) return;
    nextAudit_ = now + 3;
    const bool full = BotCount() >= MostBots;
    for (const auto& [id, info] : session_->Nearby().NearbyPlayers()) {
        RemotePlayer* player = Known(id);
        if (player && (player->actor || player->waiting || id == building_)) continue;
        if (info.IsBot() && full) continue;
        if (!player || !player->reported) {
            Log::Warn("ZOMOBILE_VIS_ORPHAN: id={} ad={} durum={}", id, info.Name,
                      !player        ? "yok"
                      : player->dead ? "olu"
                                     : "var");
            if (player) player->reported = true;
        }
        // HandleSpawned clears dead, so a dead player is reported but not brought back to life
        // here.
        if (!player || !player->dead) HandleSpawned(info);
    }
}

// ---- Building, a step a frame

void RemotePlayers::BeginBuild(RemotePlayer& player) {
    player.waiting = player.reported = false;
    building_ = player.info.UserId;
    // A copy of what is being built; CatchUp compares it with the record, which may change during
    // the build.
    built_ = player.info;
    std::string error;
    const auto model = ZoCleanCharacterPrefabs::TryLoad(built_.Race, built_.ClassId, error);
    // Another model is not changed in place: the old actor goes and a new one is made.
    if (player.actor && player.model != model) player.actor->Destroy();
    player.model = model;
    build_ = player.actor ? UpdateActor(player.actor, built_) : MakeActor(built_);
    Build();
}

// Returns false if no build was running at the call, and true even when this call finished or
// cancelled one.
bool RemotePlayers::Build() {
    if (build_.Done()) return false;
    if (auto* manager = ZoPerformanceManager::Instance()) manager->MarkVisualLoading();
    // Hiding is repeated after a step because it may have added renderers. An exception ends this
    // build alone; a new player is then left with no actor and not waiting, which is what Audit
    // looks for.
    try {
        if (!Known(building_))
            CancelBuild();
        else if (build_.Step())
            HideWhileBuilding(true);
        else
            FinishBuild();
    } catch (const std::exception& error) {
        Log::Exception("ZOMOBILE_VIS_BUILD: " + built_.Name + ": " + step_, error);
        CancelBuild();
    }
    return true;
}

void RemotePlayers::HideWhileBuilding(bool hidden) const {
    if (!newActor_) return;
    for (Renderer* renderer : newActor_->AllBelow<Renderer>(Among::All))
        renderer->Hide(HiddenByBuilding, hidden);
}

void RemotePlayers::CancelBuild() {
    build_ = {};
    building_ = 0;
    // Destroys a half built actor; one being updated belongs to its record and stays.
    if (newActor_) newActor_->Destroy();
}

void RemotePlayers::FinishBuild() {
    // Must come before newActor_ is emptied, as it reaches the renderers through it. Build has
    // just checked that the record exists.
    HideWhileBuilding(false);
    RemotePlayer& player = *Known(building_);
    if (newActor_) player.actor = std::exchange(newActor_, nullptr);
    build_ = {};
    building_ = 0;
    CatchUp(player);
}

void RemotePlayers::CatchUp(RemotePlayer& player) {
    const std::uint16_t id = player.info.UserId;
    // The look changed during the build, so an update is queued, while the actor still gets its
    // present state below.
    if (!SameAppearance(player.info, built_)) Await(player);
    auto& mover = *player.actor->Get<RemoteEntityMover>();
    // Sitting and dead players are snapped, so they do not walk to their place.
    const bool stands = player.info.RestState != Sitting && !player.dead;
    // Passed as a copy because HandleMoved assigns player.move from its argument. A moving replay
    // also clears player.yaw, so no old facing is put over the walk.
    if (stands && player.move)
        HandleMoved(PlayerMoveInfo(*player.move));
    else if (stands && PlanarDistance(player.actor->Position(), player.info.Position) <= RespawnSnapDistance)
        mover.MoveTo(player.info.Position, 0, false);
    else
        mover.Snap(player.info.Position);
    if (player.yaw) HandleRotated(id, *player.yaw);
    if (player.prototype) HandlePrototype(id, *player.prototype);
    if (player.maxHp) HandleHP(id, player.hp, player.maxHp);
    HandleRest(id, player.info.RestState);
    // Last, so that the lying pose is not replaced by the rest pose set above.
    if (player.dead) HandleDied(id);
}

}  // namespace ZoMobile
