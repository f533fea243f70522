/*
 * Keeps a record of each NPC and monster that the session reports, and builds their actors later,
 * at most one per call of Build. The handlers write to the record first and then to the actor, if
 * it stands already. So news that comes before the figure is not lost: Build passes the last move,
 * health and prototype on to the new actor. A dead actor can outlast its record, because Kill sets
 * its own time for it to vanish.
 */
#include "world/entities/npcs/remote_npcs.h"

#include "actors/local_player.h"
#include "actors/network_target.h"
#include "base/clock.h"
#include "core/client_context.h"
#include "quality/performance_manager.h"
#include "quality/performance_settings.h"
#include "world/entities/mountain_bridge.h"
#include "world/entities/npcs/npc_death_visual.h"
#include "world/entities/npcs/npc_model.h"
#include "world/entities/remote_entity_mover.h"
#include "world/entities/world_sync.h"
#include "world/objects/castle_gates.h"

namespace ZoMobile {

namespace {

/// How long a dead one is seen.
constexpr float LyingSeconds = 4;
/// So many who have left are remembered, for the loot that they leave.
constexpr std::size_t MostDeparted = 256;

}  // namespace

RemoteNpc* RemoteNpcs::Known(std::uint16_t npcId) {
    auto found = npcs_.find(npcId);
    return found == npcs_.end() ? nullptr : &found->second;
}

SceneObject* RemoteNpcs::Find(std::uint16_t npcId) const {
    auto found = npcs_.find(npcId);
    return found == npcs_.end() ? nullptr : found->second.actor.Get();
}

std::optional<Vec3> RemoteNpcs::LastPosition(std::uint16_t npcId) const {
    if (const auto found = npcs_.find(npcId); found != npcs_.end()) return found->second.Position();
    // The latest are in front, so an id that was used more than once gives its newest place.
    for (const auto& [id, position] : departed_)
        if (id == npcId) return position;
    return {};
}

void RemoteNpcs::Clear() {
    // Records with an actor stay, so that later news still reaches it.
    std::erase_if(npcs_, [](const auto& entry) { return !entry.second.actor; });
}

void RemoteNpcs::HandleSpawned(const NpcSpawnInfo& info) {
    // Leaves an existing record untouched, so that its old info can still be compared below before
    // it is overwritten.
    auto [place, isNew] = npcs_.try_emplace(info.NpcId);
    RemoteNpc& npc = place->second;
    const bool changed = isNew || npc.info.ProtoId != info.ProtoId || npc.info.PictureId != info.PictureId ||
                         npc.info.ScalePercent != info.ScalePercent;
    // Health from a former life or another figure must not carry over; with 0 here, Build sets
    // none.
    if (npc.dead || changed) npc.maxHp = 0;
    npc.info = info;
    // The position in info is now newer than the last move, so Build must not replay that move.
    npc.speed = -1;
    npc.dead = false;

    if (SceneObject* actor = npc.actor.Get()) {
        // The same figure, still alive, is kept and only moved: far away it jumps, nearby it goes
        // there. A changed or dead one is destroyed and waits to be built anew.
        if (!changed && !actor->Get<NetworkTarget>()->Dead) {
            auto& mover = *actor->Get<RemoteEntityMover>();
            if (PlanarDistance(actor->Position(), info.Position) > RemoteEntityMover::RespawnSnapDistance)
                mover.Snap(info.Position);
            else
                mover.MoveTo(info.Position, 0, false);
            return Describe(*actor, info);
        }
        actor->Destroy();
    }
    npc.waiting = true;
    // Ends the pause between scans, so that the next Build looks at once.
    nextScan_ = 0;
}

void RemoteNpcs::HandleRemoved(std::uint16_t npcId) {
    const RemoteNpc* npc = Known(npcId);
    if (!npc) return;
    // Must come before the actor and the record go, as the position is read from them.
    departed_.emplace_front(npcId, npc->Position());
    if (departed_.size() > MostDeparted) departed_.pop_back();
    if (npc->actor && !npc->actor->Get<NetworkTarget>()->Dead) npc->actor->Destroy();
    npcs_.erase(npcId);  // the dead go by themselves
}

void RemoteNpcs::HandleMoved(std::uint16_t npcId, Vec3 position, float speed) {
    RemoteNpc* npc = Known(npcId);
    if (!npc) return;
    npc->info.Position = position;
    npc->speed = speed;
    if (npc->actor) npc->actor->Get<RemoteEntityMover>()->MoveTo(position, speed, speed > 0);
}

void RemoteNpcs::HandleHP(std::uint16_t npcId, int hp, int maxHp) {
    RemoteNpc* npc = Known(npcId);
    if (!npc) return;
    // A record that is dead takes no positive health any more; only a new spawn revives it.
    // Without a maximum, the record stays as it is.
    if (maxHp > 0 && (hp < 1 || !npc->dead)) {
        npc->hp = hp;
        npc->maxHp = maxHp;
        npc->dead = hp < 1;
    }
    SceneObject* actor = npc->actor.Get();
    if (!actor) return;
    auto& target = *actor->Get<NetworkTarget>();
    target.SetHP(hp, maxHp);
    // For others than monsters, zero health alone does not show a death; that takes HandleDied.
    if (hp < 1 && target.IsMonster) Kill(*actor);
}

void RemoteNpcs::HandleDied(std::uint16_t npcId) {
    RemoteNpc* npc = Known(npcId);
    if (!npc) return;
    npc->dead = true;
    if (npc->actor) Kill(*npc->actor);
}

void RemoteNpcs::HandlePrototype(std::uint16_t npcId, std::uint8_t kind) {
    RemoteNpc* npc = Known(npcId);
    if (!npc) return;
    npc->prototype = kind;
    if (npc->actor) npc->actor->Get<NetworkTarget>()->SetServerPrototype(kind);
}

void RemoteNpcs::HandleGateState(std::uint16_t npcId, std::uint8_t state) {
    RemoteNpc* npc = Known(npcId);
    if (!npc) return;
    npc->info.GateState = state;
    if (npc->actor) ShowGateState(*npc->actor, state);
}

void RemoteNpcs::Kill(SceneObject& actor) {
    auto& target = *actor.Get<NetworkTarget>();
    // A death can be told twice, by health and by HandleDied, but its effects must run once.
    if (target.Dead) return;
    target.Dead = true;
    if (auto* gate = actor.Get<ZoCswGate>(); gate && target.NpcType == NetworkTarget::Gate)
        gate->Apply(ZoCswGate::Broken, false);
    if (auto* sync = ZoClientContext::Find<NetworkWorldSync>()) sync->OnNpcKilled(actor.Position());
    actor.Get<RemoteEntityMover>()->Kill();
    actor.GetOrAdd<ZoNpcDeathVisual>().Play();
    actor.DestroyAfter(LyingSeconds);
}

// ---- Building

RemoteNpc* RemoteNpcs::NextToBuild() {
    const auto* manager = ZoPerformanceManager::Instance();
    const Vec3 origin = manager ? manager->ViewOrigin() : world_.Position();
    const ZoPerformanceOptions& options = ZoPerformanceSettings::Current();
    // The view distance is a limit only with the options on and a local player there; otherwise
    // practically everyone is near enough.
    float nearest = options.enabled && LocalPlayer::Find() ? options.viewDistance : 1e9f;
    RemoteNpc* next = nullptr;
    for (auto& [id, npc] : npcs_) {
        if (!npc.waiting || npc.dead) continue;
        const float distance = PlanarDistance(npc.info.Position, origin);
        // The limit shrinks with each find, so the last one kept is the nearest. At equal distance
        // the higher id wins, as the map is in order of ids.
        if (distance <= nearest) next = &npc, nearest = distance;
    }
    return next;
}

SceneObject* RemoteNpcs::Build() {
    const float now = Clock::UnscaledTime();
    if (now < nextScan_) return nullptr;
    RemoteNpc* npc = NextToBuild();
    if (!npc) {
        // The pause of 0.1 seconds follows only a scan that found nobody.
        nextScan_ = now + 0.1f;
        return nullptr;
    }
    NpcModel model;
    // Still waiting, so the next call asks again without a pause.
    if (!TryPrepare(npc->info, model)) return nullptr;
    if (auto* manager = ZoPerformanceManager::Instance()) manager->MarkVisualLoading();
    npc->waiting = false;
    npc->actor = &MakeActor(npc->info, model);
    // Below 0 there was no move since the spawn, and the actor stays where it was made.
    if (npc->speed >= 0)
        npc->actor->Get<RemoteEntityMover>()->MoveTo(npc->info.Position, npc->speed, npc->speed > 0);
    auto& target = *npc->actor->Get<NetworkTarget>();
    if (npc->maxHp) target.SetHP(npc->hp, npc->maxHp);
    target.SetServerPrototype(npc->prototype);
    return npc->actor.Get();
}

}  // namespace ZoMobile
