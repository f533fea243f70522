/*
 * Decides which waiting players get a figure and carries the building through, one player at a
 * time. Admit picks the nearest one allowed by view distance and bot limit, waits until its
 * resources are loaded and starts the routine; Build then advances it a step per call, and
 * FinishBuild hands the actor over and replays what arrived meanwhile. BeginBuild replaces the
 * shared build state, so the former build must be done before Admit is called. Audit looks now and
 * then for nearby players that fell out of this path and spawns them again.
 */
#include <fmt/format.h>

#include "actors/local_player.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/measuring/skill_trace.h"
#include "base/measuring/timing.h"
#include "base/numbers.h"
#include "base/text.h"
#include "character/character_prefabs.h"
#include "character/rig/character_rig.h"
#include "character/worn/armor_mount.h"
#include "character/worn/weapon_mount.h"
#include "character/worn/wings/cosmetic_appearance.h"
#include "quality/hidden_by.h"
#include "quality/performance_manager.h"
#include "quality/performance_settings.h"
#include "quality/player_focus.h"
#include "session/nearby/nearby.h"
#include "session/session.h"
#include "world/entities/players/foot_settle.h"
#include "world/entities/players/remote_players.h"
#include "world/entities/remote_entity_mover.h"
#include "world/entities/states/state_visual.h"

// Which players are built, and when.

namespace ZoMobile {

/// Starts loading what its figure needs; true once all of it is there.
static bool Prepare(const PlayerSpawnInfo& p) {
    const auto traced =
        ZoSkillPerformanceTrace::WorldActor(p.UserId, p.Name, "Oyuncu kaynak hazırlığı", false);
    // A player without a list of equipment is prepared as one who wears nothing.
    const AppearanceItems worn = p.EquippedItemIds.value_or(AppearanceItems{});
    // The chain stops at the first part that is not ready, so later parts are not asked for until
    // the earlier ones are there. It has to be called again until it gives true.
    return ZoCleanCharacterPrefabs::TryPrepare(p.Race, p.ClassId) &&
           ZoCleanMotionSource::TryPrepare(p.Race, p.ClassId) &&
           ZoCleanArmorMount::TryPrepareTavisk(worn, p.TaviskHelmetItemId, p.TaviskTopItemId, p.Race,
                                               p.ClassId) &&
           ZoCleanArmorMount::TryPrepare(
               p.Race, p.ClassId,
               ZoCleanArmorMount::WithTavisk(worn, p.TaviskHelmetItemId, p.TaviskTopItemId, p.Race,
                                             p.ClassId)) &&
           ZoCosmeticAppearance::TryPrepare(p.FairyItemId, p.TattooItemId) &&
           ZoCleanWeaponMount::TryPrepare(worn);
}

// Counts bots with a living actor. One that is still being built is not among them, since its
// actor is set in FinishBuild.
int RemotePlayers::BotCount() const {
    int count = 0;
    for (const auto& [id, player] : players_) count += id >= FirstBotId && player.actor;
    return count;
}

RemotePlayers::Exchange RemotePlayers::BotToExchange(Vec3 origin) {
    constexpr float LeastDistance = 35;
    // Starting at the least distance makes it the threshold as well: a bot at exactly 35 is not
    // taken, and bot stays null if none is farther.
    Exchange farthest{nullptr, LeastDistance};
    for (auto& [id, player] : players_) {
        SceneObject* actor = id >= FirstBotId ? player.actor.Get() : nullptr;
        // The selected target must not vanish before the player's eyes, nor a bot in the middle of
        // a single action, which is skipped below.
        if (!actor || PlayerFocus::Of(actor->InWorld()).target == actor) continue;
        const auto* rig = actor->Get<ZoCleanCharacterRig>();
        if (rig && rig->IsOneShotPlaying()) continue;
        const float distance = glm::distance(actor->Position(), origin);
        if (distance > farthest.distance) farthest = {&player, distance};
    }
    return farthest;
}

RemotePlayer* RemotePlayers::NextToBuild(Vec3 origin, int bots, const Exchange& exchange) {
    constexpr float NearerBy = 20, LongWait = 6;
    const ZoPerformanceOptions& options = ZoPerformanceSettings::Current();
    // Without an own player the distances are measured from the world's position, so the view
    // distance would mean nothing and is not applied.
    const bool limited = options.enabled && LocalPlayer::Find();
    RemotePlayer* nearest = nullptr;
    float best = 0;
    for (auto& [id, player] : players_) {
        if (!player.waiting) continue;
        const float distance = PlanarDistance(player.info.Position, origin);
        // Reported once per wait; BeginBuild clears the mark, so a later wait can be reported
        // again.
        if (!player.reported && Clock::UnscaledTime() - player.waitingSince > LongWait) {
            player.reported = true;
            Log::Warn(
                "ZOMOBILE_VIS_PENDING: id={} ad={} mesafe={} gorus={} bot={} gorunenBot={}/{} irk={} "
                "sinif={}",
                id, player.info.Name, Fixed(distance, 1),
                options.enabled ? Fixed(options.viewDistance, 0) : "kapali", TrueOrFalse(player.info.IsBot()),
                bots, MostBots, player.info.Race, player.info.ClassId);
        }
        // The limits hold for new actors. A player who has one already waits for a change of
        // looks, and takes no further place.
        if (!player.actor) {
            if (limited && distance > options.viewDistance) continue;
            const bool full = player.info.IsBot() && bots >= MostBots;
            // With all places taken, a bot must be nearer by more than 20 than the one it
            // replaces: against one at 60, a bot at 39 gets in and one at 40 does not. The margin
            // keeps two bots at like distances from replacing each other in turn.
            if (full && !(exchange.bot && distance + NearerBy < exchange.distance)) continue;
        }
        if (!nearest || distance < best) nearest = &player, best = distance;
    }
    return nearest;
}

void RemotePlayers::Admit() {
    const float now = Clock::UnscaledTime();
    if (now < nextScan_) return;
    const LocalPlayer* self = LocalPlayer::Find();
    const Vec3 origin = self ? self->Owner().Position() : world_.Position();
    const int bots = BotCount();
    Exchange exchange;
    // BotToExchange is asked only when the places are full and half a second has passed since the
    // last exchange. Otherwise exchange.bot stays null, and NextToBuild passes over new bots while
    // full.
    if (bots >= MostBots && self && now >= nextExchange_) exchange = BotToExchange(origin);

    RemotePlayer* next = NextToBuild(origin, bots, exchange);
    if (!next) {
        // The pause applies only when nobody was found. While someone is being prepared the choice
        // is made anew on each call, so a nearer player can still come first.
        nextScan_ = now + 0.1f;
        return;
    }
    if (!Prepare(next->info)) return;
    // This comes after Prepare, so a visible bot does not leave for one that is still loading.
    // NextToBuild returns a new bot at the limit only when exchange.bot is set, so it can be
    // followed here.
    if (next->info.IsBot() && !next->actor && bots >= MostBots) {
        SendAway(*exchange.bot);
        nextExchange_ = now + 0.5f;
    }
    BeginBuild(*next);
}

void RemotePlayers::SendAway(RemotePlayer& bot) {
    bot.actor->Destroy();
    Await(bot);
}

void RemotePlayers::ReportSummary() {
    constexpr int LongestList = 600;
    const auto& nearby = session_->Nearby().NearbyPlayers();
    int built = 0, waiting = 0;
    for (const auto& [id, player] : players_) built += bool(player.actor), waiting += player.waiting;
    std::string list;
    // The length is checked before a player is added, so the last entry may pass 600 but no
    // further one follows. A plus marks those whom Find knows, a minus the others.
    for (const auto& [id, info] : nearby)
        if (TextLength(list) < LongestList)
            list += fmt::format("{}#{}{} ", info.Name, id, Find(id) ? '+' : '-');
    Log::Warn("ZOMOBILE_VIS_AUDIT: oturum={} yakin={} aktor={} kuyruk={} kurulan={} | {}", session_.Id(),
              nearby.size(), built, waiting, build_.Done() ? "-" : built_.Name + "/" + step_, list);
}

void RemotePlayers::Audit() {
    const float now = Clock::UnscaledTime();
    if (now < nextAudit_ || !session_) return;
    nextAudit_ = now + 3;
    // Looked at only when an audit is due, so with audits 3 seconds apart the summary comes after
    // about 12 seconds and not 10.
    if (now >= nextSummary_) {
        nextSummary_ = now + 10;
        ReportSummary();
    }
    const bool full = BotCount() >= MostBots;
    for (const auto& [id, info] : session_->Nearby().NearbyPlayers()) {
        RemotePlayer* player = Known(id);
        // Someone with an actor, in the queue or under construction is where he should be.
        // BeginBuild clears waiting, so without the last check the one being built would count as
        // lost.
        if (player && (player->actor || player->waiting || id == building_)) continue;
        // At the limit it is normal for a bot to have no actor.
        if (info.IsBot() && full) continue;
        if (!player || !player->reported) {
            // An empty reference that still has an Id had an actor which was destroyed; without an
            // Id there was none.
            Log::Warn("ZOMOBILE_VIS_ORPHAN: id={} ad={} durum={} kayit={}", id, info.Name,
                      !player             ? "yok"
                      : player->info.Dead ? "olu"
                                          : "var",
                      player && player->actor.Id() ? "silinmis" : "yok");
            if (player) player->reported = true;
        }
        if (!player || !player->info.Dead) HandleSpawned(info);
    }
}

// ---- Building, a step a frame

void RemotePlayers::BeginBuild(RemotePlayer& player) {
    // Cleared at the start and not at the end, so that a request which arrives during the build is
    // not lost.
    player.waiting = player.reported = false;
    building_ = player.info.UserId;
    // A copy of the looks that are being built. CatchUp compares it with the player's record,
    // which may change meanwhile.
    built_ = player.info;
    step_ = "Oyuncu modelini seç / mevcut görünümü güncelle";
    std::string error;
    const auto model = ZoCleanCharacterPrefabs::TryLoad(built_.Race, built_.ClassId, error);
    // Another model needs a new actor: destroying the old one empties the reference, and the
    // choice below falls on MakeActor.
    if (player.actor && player.model != model) player.actor->Destroy();
    player.model = model;
    build_ = player.actor ? UpdateActor(player.actor, built_) : MakeActor(built_);
    Build();
}

bool RemotePlayers::Build() {
    // False means that nothing was under way. A step, a finish, a cancellation and a failure all
    // return true, as they used this call.
    if (build_.Done()) return false;
    const auto measured = ZoRuntimeTiming::Measure(WorkKind::PlayerSpawn);
    const auto traced = ZoSkillPerformanceTrace::WorldActor(building_, built_.Name, step_, false);
    if (auto* manager = ZoPerformanceManager::Instance()) manager->MarkVisualLoading();
    try {
        // The player may have left since the last step, and then there is no record to finish for.
        if (!Known(building_))
            CancelBuild();
        else if (build_.Step())
            HideWhileBuilding(true);
        else
            FinishBuild();
    } catch (const std::exception& error) {
        Log::Exception("ZOMOBILE_VIS_BUILD: " + built_.Name + ": " + step_, error);
        // The player is no longer waiting at this point, so after a failure it is Audit that can
        // bring him back.
        CancelBuild();
    }
    return true;
}

void RemotePlayers::HideWhileBuilding(bool hidden) const {
    // An actor that is merely updated stays visible. For a new one this runs after each step, as
    // steps add renderers that were not there to be hidden before.
    if (!newActor_) return;
    for (Renderer* renderer : newActor_->AllBelow<Renderer>(Among::All))
        renderer->Hide(HiddenByBuilding, hidden);
}

void RemotePlayers::CancelBuild() {
    // The routine is dropped before the actor it works on. An updated actor is not destroyed and
    // keeps what it has put on so far.
    build_ = {};
    building_ = 0;
    if (newActor_) newActor_->Destroy();
}

void RemotePlayers::FinishBuild() {
    // Must come before newActor_ is handed over, because HideWhileBuilding does nothing without it
    // and the figure would stay hidden.
    HideWhileBuilding(false);
    RemotePlayer& player = *Known(building_);
    const bool isNew = bool(newActor_);
    if (isNew) {
        player.actor = std::exchange(newActor_, nullptr);
        player.actor->Add<ZoFootSettle>();
    }
    build_ = {};
    building_ = 0;
    CatchUp(player, isNew);
    OnBuilt(player.info.UserId);
}

void RemotePlayers::CatchUp(RemotePlayer& player, bool isNew) {
    const std::uint16_t id = player.info.UserId;
    // The looks changed during the build, so the player queues once more and UpdateActor brings
    // the rest.
    if (!SameAppearance(player.info, built_)) Await(player);
    // One who lies dead already is not moved, since placing him again would disturb the body.
    const bool liesAlready = player.info.Dead && player.actor->Get<RemoteEntityMover>()->Dead();
    if (!liesAlready) PutInPlace(player, isNew);
    if (player.prototype) HandlePrototype(id, *player.prototype);
    // A maximum of 0 means that no health has been heard of yet, and zeros would show as an empty
    // bar.
    if (player.maxHp) HandleHP(id, player.hp, player.maxHp);
    HandleGenie(id, player.info.GenieActive);
    if (player.info.Abnormal > 1 || player.info.Invisibility || player.actor->Get<ZoStateVisual>())
        ShowVisualStates(*player.actor, player.info.Abnormal, player.info.Invisibility);
    // Comes last, after position, rest and states, so that the figure falls where it belongs.
    if (player.info.Dead) HandleDied(id);
}

void RemotePlayers::PutInPlace(RemotePlayer& player, bool isNew) {
    auto& mover = *player.actor->Get<RemoteEntityMover>();
    // Someone who sits or is dead is set down on the spot, as walking there in that pose would
    // look wrong.
    const bool stands = player.info.RestState != RestStates::Sitting && !player.info.Dead;
    if (stands && player.move) {
        // An actor that was there already has moved all the while.
        if (isNew) HandleMoved(PlayerMoveInfo(*player.move));
    } else if (stands) {
        mover.ComeTo(player.info.Position);
    } else {
        mover.Snap(player.info.Position);
    }
    if (player.yaw) HandleRotated(player.info.UserId, *player.yaw);
    HandleRest(player.info.UserId, player.info.RestState);
}

}  // namespace ZoMobile
