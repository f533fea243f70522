/*
 * Keeps a record for each announced NPC and builds its actor later, one per Build call, nearest
 * first. The Handle methods write what they hear into the record and, where an actor exists, pass
 * it on at once; messages for unknown ids are dropped. Build replays from the record what came
 * before the actor did. A killed actor may outlive its record, since it lies on for a while by
 * itself.
 */
#include "world/entities/remote_npcs.h"

#include <glm/geometric.hpp>

#include "actors/local_player.h"
#include "actors/network_target.h"
#include "base/clock.h"
#include "quality/performance_manager.h"
#include "quality/performance_settings.h"
#include "world/entities/npc_death_visual.h"
#include "world/entities/remote_entity_mover.h"

namespace ZoMobile {

namespace {

/// One who is announced again farther away than this is put there instead of walking.
constexpr float RespawnSnapDistance = 8;
/// How long a dead one is seen.
constexpr float LyingSeconds = 4;

float PlanarDistance(Vec3 a, Vec3 b) { return glm::length(Vec2(a.x - b.x, a.z - b.z)); }

}  // namespace

RemoteNpc* RemoteNpcs::Known(std::uint16_t npcId) {
    auto found = npcs_.find(npcId);
    return found == npcs_.end() ? nullptr : &found->second;
}

SceneObject* RemoteNpcs::Find(std::uint16_t npcId) const {
    auto found = npcs_.find(npcId);
    return found == npcs_.end() ? nullptr : found->second.actor.Get();
}

void RemoteNpcs::HandleSpawned(const NpcSpawnInfo& info) {
    // try_emplace leaves a known record as it is, so a prototype told earlier outlives a new
    // announcement.
    auto [place, isNew] = npcs_.try_emplace(info.NpcId);
    RemoteNpc& npc = place->second;
    const bool changed = isNew || npc.info.ProtoId != info.ProtoId || npc.info.PictureId != info.PictureId ||
                         npc.info.ScalePercent != info.ScalePercent;
    // Health of an earlier life or another look must not be replayed by Build; maxHp 0 stands for
    // none known.
    if (npc.dead || changed) npc.maxHp = 0;
    npc.info = info;
    // -1 means no move has come since this announcement; 0 would be a real stop.
    npc.speed = -1;
    npc.dead = false;

    if (SceneObject* actor = npc.actor.Get()) {
        // npc.dead was cleared just above, so the actor's own flag tells whether this is a corpse
        // still lying there, which is replaced instead of moved.
        if (!changed && !actor->Get<NetworkTarget>()->Dead) {
            auto& mover = *actor->Get<RemoteEntityMover>();
            if (PlanarDistance(actor->Position(), info.Position) > RespawnSnapDistance)
                mover.Snap(info.Position);
            else
                mover.MoveTo(info.Position, 0, false);
            return Describe(*actor, info);
        }
        actor->Destroy();
    }
    npc.waiting = true;
    nextScan_ = 0;
}

void RemoteNpcs::HandleRemoved(std::uint16_t npcId) {
    if (SceneObject* actor = Find(npcId); actor && !actor->Get<NetworkTarget>()->Dead) actor->Destroy();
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
    // Living health that comes late does not bring a dead record back: with dead set, 50 of 100 is
    // not stored, 0 of 100 is.
    if (maxHp > 0 && (hp < 1 || !npc->dead)) {
        npc->hp = hp;
        npc->maxHp = maxHp;
        npc->dead = hp < 1;
    }
    SceneObject* actor = npc->actor.Get();
    if (!actor) return;
    auto& target = *actor->Get<NetworkTarget>();
    target.SetHP(hp, maxHp);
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

void RemoteNpcs::Kill(SceneObject& actor) {
    auto& target = *actor.Get<NetworkTarget>();
    // Zero health and the death message can both arrive for one death; the second stops here and
    // does not restart the visual or the time until removal.
    if (target.Dead) return;
    target.Dead = true;
    actor.Get<RemoteEntityMover>()->Kill();
    actor.GetOrAdd<ZoNpcDeathVisual>().Play();
    actor.DestroyAfter(LyingSeconds);
}

// ---- Building

RemoteNpc* RemoteNpcs::NextToBuild() const {
    const auto* manager = ZoPerformanceManager::Instance();
    const Vec3 origin = manager ? manager->ViewOrigin() : world_.Position();
    const ZoPerformanceOptions& options = ZoPerformanceSettings::Current();
    // The view distance is the start value of the search, so one farther off cannot win. With 50,
    // NPCs at 60, 30 and 20 in turn give none, then 30, then 20.
    float nearest = options.enabled && LocalPlayer::Find() ? options.viewDistance : 1e9f;
    const RemoteNpc* next = nullptr;
    for (const auto& [id, npc] : npcs_) {
        if (!npc.waiting || npc.dead) continue;
        const float distance = PlanarDistance(npc.info.Position, origin);
        if (distance <= nearest) next = &npc, nearest = distance;
    }
    return const_cast<RemoteNpc*>(next);
}

bool RemoteNpcs::Build() {
    const float now = Clock::UnscaledTime();
    if (now < nextScan_) return false;
    RemoteNpc* npc = NextToBuild();
    if (!npc) {
        // Nothing to build, so rest a tenth of a second. HandleSpawned sets nextScan_ to 0, so a
        // new one need not wait.
        nextScan_ = now + 0.1f;
        return false;
    }
    Ref<ObjectTemplate> model;
    // The record stays waiting while its model loads, and the next call asks again.
    if (!TryPrepare(npc->info, model)) return false;
    if (auto* manager = ZoPerformanceManager::Instance()) manager->MarkVisualLoading();
    npc->waiting = false;
    npc->actor = &MakeActor(npc->info, model);
    if (npc->speed >= 0)
        npc->actor->Get<RemoteEntityMover>()->MoveTo(npc->info.Position, npc->speed, npc->speed > 0);
    auto& target = *npc->actor->Get<NetworkTarget>();
    if (npc->maxHp) target.SetHP(npc->hp, npc->maxHp);
    target.SetServerPrototype(npc->prototype);
    return true;
}

}  // namespace ZoMobile
