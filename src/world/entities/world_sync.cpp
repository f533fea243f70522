/*
 * Ties one session's events to the figures that a world shows. Bind drops what an earlier session
 * left, subscribes handlers for players, NPCs and fights, then feeds in whoever and whatever the
 * session already knows. Handlers pass news on to RemotePlayers and RemoteNpcs, which queue work
 * that OnFrame advances by one build step a frame. World effects are replayed once their actor is
 * built, and the own character is compared with the session's state once a second. Handlers use
 * session_ unchecked, so it must stay set for as long as they are subscribed.
 */
#include "world/entities/world_sync.h"

#include "actors/local_player.h"
#include "actors/network_target.h"
#include "actors/targets.h"
#include "base/clock.h"
#include "base/memory.h"
#include "character/character_prefabs.h"
#include "core/client_instance.h"
#include "effects/skills/fx_preloader.h"
#include "quality/performance_manager.h"
#include "session/events/siege.h"
#include "session/items/loot.h"
#include "session/merchants/anvil.h"
#include "session/nearby/helmet.h"
#include "session/nearby/nearby.h"
#include "session/nearby/states.h"
#include "session/party/party.h"
#include "session/self/genie.h"
#include "session/self/magic.h"
#include "session/self/self.h"
#include "session/session.h"
#include "world/entities/npcs/remote_npcs.h"
#include "world/entities/plates/clan_marks.h"
#include "world/entities/players/remote_players.h"
#include "world/entities/states/state_visual.h"
#include "world/entities/states/transform_visual.h"
#include "world/objects/anvil_object.h"

namespace ZoMobile {

// Both are defined here because the header only declares RemotePlayers and RemoteNpcs, and a
// unique_ptr needs the complete type to delete its object.
NetworkWorldSync::NetworkWorldSync() = default;
NetworkWorldSync::~NetworkWorldSync() = default;

NetworkWorldSync* NetworkWorldSync::Active() { return ZoClientInstance<NetworkWorldSync>::Current(); }

void NetworkWorldSync::Bind(TarrowOnlineSession& session) {
    ZoPerformanceManager::Ensure(Owner());
    Owner().GetOrAdd<SkillFxUpkeep>();
    // Has to come before session_ is set, since it resets that to null. It also ends the old
    // subscriptions, without which a second Bind would handle each event twice.
    Unbind();
    session_ = &session;
    ZoClientInstance<NetworkWorldSync>::Set(this);
    // Made on the first Bind and kept for later ones; Unbind only clears them.
    if (!players_) {
        players_ = std::make_unique<RemotePlayers>(Owner());
        npcs_ = std::make_unique<RemoteNpcs>(Owner());
    }
    players_->Bind(session_);
    npcs_->Bind(session_);
    // The Follow methods read session_, and FollowPlayers also subscribes to players_->OnBuilt, so
    // both must exist by now.
    FollowPlayers();
    FollowNpcs();
    FollowFights();
    for (const auto& [id, info] : session.Nearby().NearbyPlayers()) players_->HandleSpawned(info);
    for (const auto& [id, info] : session.Nearby().NearbyNpcs()) npcs_->HandleSpawned(info);
    for (const WorldEffectInfo& effect : session.States().RecentWorldEffects()) HandleWorldEffect(effect);
}

std::uint8_t NetworkWorldSync::LocalNation() const { return session_ ? session_->Self().OwnNation() : 0; }

Ref<ObjectTemplate> NetworkWorldSync::ChooseModel(const PlayerSpawnInfo& info) {
    std::string error;
    return ZoCleanCharacterPrefabs::TryLoad(info.Race, info.ClassId, error);
}

void NetworkWorldSync::SuspendForZone() {
    Unbind();
    SetEnabled(false);
}

// Subscriptions end before session_ becomes null, because their handlers dereference it. The null
// checks let this run before the first Bind, as Bind itself does.
void NetworkWorldSync::Unbind() {
    for (Subscription& subscription : following_) subscription.End();
    following_.clear();
    session_ = nullptr;
    playedWorldEffects_.clear();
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
    Follow(session_->States().OnPlayerVisualStateChanged,
           [this](std::uint16_t id, std::uint8_t kind, std::uint32_t value) {
               // The own character is not looked up in players_ but through FindActor. If it does
               // not exist yet the change is dropped here, and SyncLocalTransform later picks up
               // transformation, abnormal state and invisibility from the session.
               if (id != session_->Self().OwnUserId()) return players_->HandleVisualState(id, kind, value);
               if (SceneObject* self = FindActor(id)) RemotePlayers::ShowVisualState(*self, kind, value);
           });
    Follow(session_->Genie().OnPlayerGenieChanged,
           [this](std::uint16_t id, bool on) { players_->HandleGenie(id, on); });
    Follow(session_->Helmet().OnHelmetChanged, [this](std::uint16_t id, bool helmet, bool costume) {
        players_->HandleHelmet(id, helmet, costume);
    });
    Follow(session_->Party().OnPartyMembersChanged, [this] { players_->RefreshParty(); });
    Follow(session_->Siege().OnCswChanged, [this] { players_->RefreshSiegeNames(); });
    Follow(ZoClanMarkStore::OnMarkReady, [this](std::uint16_t clan) { players_->RefreshClanMarks(clan); });
    Follow(players_->OnBuilt, [this](std::uint16_t id) { ReplayWorldEffectsFor(id); });
}

void NetworkWorldSync::FollowNpcs() {
    NearbyFamily& nearby = session_->Nearby();
    Follow(nearby.OnNpcSpawned, [this](const NpcSpawnInfo& info) { npcs_->HandleSpawned(info); });
    Follow(nearby.OnNpcRemoved, [this](std::uint16_t id) { npcs_->HandleRemoved(id); });
    Follow(nearby.OnNpcMoved,
           [this](std::uint16_t id, Vec3 to, float speed) { npcs_->HandleMoved(id, to, speed); });
    Follow(session_->Siege().OnGateState,
           [this](std::uint16_t id, std::uint8_t state) { npcs_->HandleGateState(id, state); });
    Follow(session_->Anvil().OnAnvilEffect, [this](std::uint16_t id, std::uint8_t result) {
        // An NPC that is not built, or that is no anvil, shows no result.
        const SceneObject* npc = npcs_->Find(id);
        if (auto* anvil = npc ? npc->Get<ZoAnvilWorldObject>() : nullptr) anvil->PlayResult(result);
    });
    Follow(session_->Loot().OnLootBundleDropped,
           [this](std::uint16_t id, std::uint32_t bundle, std::uint8_t) {
               // Asks for the last position and not for the figure, and raises nothing when no
               // position is known.
               if (const auto place = npcs_->LastPosition(id)) OnLootDropped(bundle, *place);
           });
}

void NetworkWorldSync::FollowFights() {
    Follow(session_->Nearby().OnPlayerDied, [this](std::uint16_t id) {
        // NPCs hear of a death if one of them has the id or if no player is found under it;
        // players hear of it in each case. An id that neither side finds therefore reaches both,
        // while that of a built player with no such NPC reaches only the players.
        if (npcs_->Find(id) || !players_->Find(id)) npcs_->HandleDied(id);
        players_->HandleDied(id);
    });
    MagicFamily& magic = session_->Magic();
    // The event carries only an id, not whether it is a player's or an NPC's, so both sides get
    // it.
    Follow(magic.OnTargetHP, [this](std::uint16_t id, int hp, int maxHp, bool) {
        npcs_->HandleHP(id, hp, maxHp);
        players_->HandleHP(id, hp, maxHp);
    });
    Follow(magic.OnTargetPrototype, [this](std::uint16_t id, std::uint8_t kind) {
        npcs_->HandlePrototype(id, kind);
        players_->HandlePrototype(id, kind);
    });
    StatesFamily& states = session_->States();
    Follow(states.OnPlayerAttacked,
           [this](std::uint16_t attacker, std::uint16_t target) { HandlePlayerAttacked(attacker, target); });
    Follow(states.OnPlayerAttackResolved,
           [this](std::uint16_t attacker, std::uint16_t target, std::uint8_t result) {
               HandlePlayerAttackResolved(attacker, target, result);
           });
    Follow(magic.OnMagicProcess, [this](const MagicProcessInfo& step) { HandleMagicProcess(step); });
    Follow(states.OnWorldEffect, [this](const WorldEffectInfo& effect) { HandleWorldEffect(effect); });
}

// A build step for a player ends the frame's work, NPCs get their turn only when players had none,
// and Admit runs only when neither side built. An NPC that Build returns must carry a
// NetworkTarget, whose id is used for the replay.
void NetworkWorldSync::OnFrame() {
    if (!session_) return;
    players_->Audit();
    SyncLocalTransform();
    WatchTheCrowd();
    if (players_->Build()) return;
    if (const SceneObject* npc = npcs_->Build()) return ReplayWorldEffectsFor(npc->Get<NetworkTarget>()->Id);
    players_->Admit();
}

// The timer restarts while the peak is below 100 or more than half of it is still there. With a
// peak of 300 it starts to run at 150 people, and memory is given back after 3 seconds at or below
// that.
void NetworkWorldSync::WatchTheCrowd() {
    constexpr std::size_t Many = 100;
    constexpr float Calm = 3;  // seconds in which the last ones go, and their memory with them
    const std::size_t people = Targetables::All().size();
    mostPeople_ = std::max(mostPeople_, people);
    if (mostPeople_ < Many || people > mostPeople_ / 2) crowdedAt_ = Clock::UnscaledTime();
    if (Clock::UnscaledTime() - crowdedAt_ < Calm) return;
    // The present count becomes the new peak. If the old one stayed, the condition would hold on
    // and memory would be given back each frame.
    mostPeople_ = people;
    GiveMemoryBack();
}

void NetworkWorldSync::SyncLocalTransform() {
    if (Clock::UnscaledTime() < nextTransformSync_) return;
    nextTransformSync_ = Clock::UnscaledTime() + 1;
    const LocalPlayer* self = LocalPlayer::Find();
    if (!self) return;
    ReplayWorldEffectsFor(session_->Self().OwnUserId());
    const std::uint32_t told = session_->States().OwnTransformSkillId();
    // An id that is no transform skill counts as 0, which also takes off a transformation still
    // shown. The comparison below avoids applying the same one again every second.
    const std::uint32_t wanted = ZoTransformVisual::IsTransformSkill(told) ? told : 0;
    const auto* shown = self->Owner().Get<ZoTransformVisual>();
    if (wanted != (shown ? shown->SkillId() : 0)) ZoTransformVisual::Apply(self->Owner(), wanted);

    const std::uint32_t abnormal = session_->States().OwnAbnormal();
    const std::uint8_t invisibility = session_->States().OwnInvisibility();
    // Only fills in what is absent: an existing ZoStateVisual is left alone. Abnormal 1 without
    // invisibility shows nothing, while abnormal 3, or 1 together with invisibility, does.
    if (self->Owner().Get<ZoStateVisual>() || (abnormal < 2 && !invisibility)) return;
    RemotePlayers::ShowVisualStates(self->Owner(), abnormal, invisibility);
}

// ---- Who is who

SceneObject* NetworkWorldSync::FindPlayer(std::uint16_t userId) const {
    return players_ ? players_->Find(userId) : nullptr;
}

SceneObject* NetworkWorldSync::FindNpc(std::uint16_t npcId) const {
    return npcs_ ? npcs_->Find(npcId) : nullptr;
}

// The own id is settled first and gives null while there is no LocalPlayer, without a search among
// the others. For other ids a player wins over an NPC.
SceneObject* NetworkWorldSync::FindActor(std::uint16_t id) const {
    if (session_ && id == session_->Self().OwnUserId()) {
        LocalPlayer* self = LocalPlayer::Find();
        return self ? &self->Owner() : nullptr;
    }
    SceneObject* player = FindPlayer(id);
    return player ? player : FindNpc(id);
}

// An unbound world has a null session_ and so matches no session. The range check comes before the
// cast, which would turn 65536 into 0 and find somebody else. Inactive actors count as absent.
SceneObject* NetworkWorldSync::ResolveSkillActor(const TarrowOnlineSession& session, int id) {
    const NetworkWorldSync* world = Active();
    if (!world || world->session_ != &session || id < 0 || id > 0xFFFF) return nullptr;
    SceneObject* actor = world->FindActor(std::uint16_t(id));
    return actor && actor->ActiveInHierarchy() ? actor : nullptr;
}

}  // namespace ZoMobile
