#include "world/entities/world_sync.h"

#include <cmath>

#include "actors/character_stats.h"
#include "actors/local_player.h"
#include "actors/network_target.h"
#include "actors/siege_war.h"
#include "character/combat_motion.h"
#include "core/client_instance.h"
#include "effects/skill_animation_player.h"
#include "effects/skill_fx.h"
#include "quality/performance_manager.h"
#include "session/magic.h"
#include "session/nearby.h"
#include "session/party.h"
#include "session/self.h"
#include "session/session.h"
#include "session/states.h"
#include "session/zones.h"
#include "world/entities/npc_animator_binder.h"
#include "world/entities/remote_npcs.h"
#include "world/entities/remote_players.h"

namespace ZoMobile {

namespace {

/// Turns an actor towards another one at once.
void Face(SceneObject& actor, Vec3 place) {
    const Vec3 way = place - actor.Position();
    auto* walker = actor.Get<IWalker>();
    if (walker && way.x * way.x + way.z * way.z > 0.01f)
        walker->FaceImmediately(glm::degrees(std::atan2(way.x, way.z)));
}

bool IsAlive(const SceneObject& actor) {
    const auto* life = actor.Get<IDamageable>();
    return !life || life->IsAlive();
}

void PlayAttack(SceneObject& actor, bool skill) {
    if (auto* binder = actor.GetBelow<ZoNpcAnimatorBinder>(Among::All))
        binder->PlayAttack();
    else
        ZoCleanCombatMotion::TryPlayAttack(&actor, skill);
}

}  // namespace

NetworkWorldSync::NetworkWorldSync() = default;
NetworkWorldSync::~NetworkWorldSync() = default;

NetworkWorldSync* NetworkWorldSync::Active() { return ZoClientInstance<NetworkWorldSync>::Current(); }

void NetworkWorldSync::Bind(TarrowOnlineSession& session) {
    ZoPerformanceManager::Ensure(Owner());
    Unbind();
    session_ = &session;
    ZoClientInstance<NetworkWorldSync>::Set(this);
    if (!players_) {
        players_ = std::make_unique<RemotePlayers>(Owner());
        npcs_ = std::make_unique<RemoteNpcs>(Owner());
    }
    players_->Bind(session_);
    npcs_->Bind(session_);
    FollowPlayers();
    FollowNpcs();
    FollowFights();
    for (const auto& [id, info] : session.Nearby().NearbyPlayers()) players_->HandleSpawned(info);
    for (const auto& [id, info] : session.Nearby().NearbyNpcs()) npcs_->HandleSpawned(info);
}

void NetworkWorldSync::Unbind() {
    for (Subscription& subscription : following_) subscription.End();
    following_.clear();
    session_ = nullptr;
    if (players_) players_->Clear();
    if (npcs_) npcs_->Clear();
}

void NetworkWorldSync::OnDestroyed() { Unbind(); }

void NetworkWorldSync::FollowPlayers() {
    NearbyFamily& nearby = session_->Nearby();
    Follow(nearby.OnPlayerSpawned, [this](const PlayerSpawnInfo& info) { players_->HandleSpawned(info); });
    Follow(nearby.OnPlayerRemoved, [this](std::uint16_t id) { players_->HandleRemoved(id); });
    Follow(nearby.OnPlayerMoved, [this](const PlayerMoveInfo& move) { players_->HandleMoved(move); });
    Follow(nearby.OnPlayerRotated, [this](std::uint16_t id, float yaw) { players_->HandleRotated(id, yaw); });
    Follow(session_->States().OnPlayerRestChanged,
           [this](std::uint16_t id, std::uint8_t state) { players_->HandleRest(id, state); });
    Follow(session_->Party().OnPartyMembersChanged, [this] { players_->RefreshParty(); });
}

void NetworkWorldSync::FollowNpcs() {
    NearbyFamily& nearby = session_->Nearby();
    Follow(nearby.OnNpcSpawned, [this](const NpcSpawnInfo& info) { npcs_->HandleSpawned(info); });
    Follow(nearby.OnNpcRemoved, [this](std::uint16_t id) { npcs_->HandleRemoved(id); });
    Follow(nearby.OnNpcMoved,
           [this](std::uint16_t id, Vec3 to, float speed) { npcs_->HandleMoved(id, to, speed); });
}

void NetworkWorldSync::FollowFights() {
    Follow(session_->Nearby().OnPlayerDied, [this](std::uint16_t id) {
        if (npcs_->Find(id) || !players_->Find(id)) npcs_->HandleDied(id);
        players_->HandleDied(id);
    });
    MagicFamily& magic = session_->Magic();
    Follow(magic.OnTargetHP, [this](std::uint16_t id, int hp, int maxHp, bool) {
        npcs_->HandleHP(id, hp, maxHp);
        players_->HandleHP(id, hp, maxHp);
    });
    Follow(magic.OnTargetPrototype, [this](std::uint16_t id, std::uint8_t kind) {
        npcs_->HandlePrototype(id, kind);
        players_->HandlePrototype(id, kind);
    });
    Follow(session_->States().OnPlayerAttacked,
           [this](std::uint16_t attacker, std::uint16_t target) { Fight(attacker, target); });
    Follow(magic.OnMagicProcess, [this](const MagicProcessInfo& step) { Cast(step); });
}

void NetworkWorldSync::OnFrame() {
    if (!session_) return;
    players_->Audit();
    if (players_->Build() || npcs_->Build()) return;
    players_->Admit();
}

// ---- Who is who

SceneObject* NetworkWorldSync::FindPlayer(std::uint16_t userId) const {
    return players_ ? players_->Find(userId) : nullptr;
}

SceneObject* NetworkWorldSync::FindNpc(std::uint16_t npcId) const {
    return npcs_ ? npcs_->Find(npcId) : nullptr;
}

SceneObject* NetworkWorldSync::FindActor(std::uint16_t id) const {
    if (session_ && id == session_->Self().OwnUserId()) {
        LocalPlayer* self = LocalPlayer::Find();
        return self ? &self->Owner() : nullptr;
    }
    SceneObject* player = FindPlayer(id);
    return player ? player : FindNpc(id);
}

SceneObject* NetworkWorldSync::ResolveSkillActor(const TarrowOnlineSession& session, int id) {
    const NetworkWorldSync* world = Active();
    if (!world || world->session_ != &session || id < 0 || id > 0xFFFF) return nullptr;
    SceneObject* actor = world->FindActor(std::uint16_t(id));
    return actor && actor->ActiveInHierarchy() ? actor : nullptr;
}

// ---- Fights

void NetworkWorldSync::Fight(std::uint16_t attackerId, std::uint16_t targetId) {
    SceneObject* attacker = FindActor(attackerId);
    if (!attacker || !IsAlive(*attacker)) return;
    if (const SceneObject* target = FindActor(targetId)) Face(*attacker, target->Position());
    PlayAttack(*attacker, false);
}

void NetworkWorldSync::Cast(const MagicProcessInfo& magic) {
    // The own character's skills are shown where they are cast.
    const auto casterId = std::uint16_t(magic.CasterId);
    SceneObject* caster = casterId == session_->Self().OwnUserId() ? nullptr : FindActor(casterId);
    if (!caster || magic.Stage > SkillStep::Failure) return;
    SceneObject* target = magic.TargetId < 0 ? nullptr : FindActor(std::uint16_t(magic.TargetId));
    if (target && magic.Stage != SkillStep::Failure) Face(*caster, target->Position());
    if (auto player = players_->All().find(casterId); player != players_->All().end())
        ZoSkillAnimationPlayer::Play(caster, magic.SkillId, magic.Stage, player->second.info.Race, false);
    else if (magic.Stage == SkillStep::Cast || magic.Stage == SkillStep::Flight)
        PlayAttack(*caster, true);
    std::optional<Vec3> area;
    if (!target && (magic.X || magic.Z)) area = Vec3(magic.X, magic.Y, magic.Z);
    ZoSkillFxRenderer::Play(magic.SkillId, caster, target, magic.Stage, area);
}

}  // namespace ZoMobile
