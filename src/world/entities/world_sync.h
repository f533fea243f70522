#pragma once

#include <memory>
#include <set>
#include <vector>

#include "base/event.h"
#include "base/vectors.h"
#include "engine/scene/component.h"

namespace ZoMobile {

inline namespace Engine {
class ObjectTemplate;
}
class NetworkTarget;
class RemoteNpcs;
class RemotePlayers;
class TarrowOnlineSession;
struct MagicProcessInfo;
struct PlayerSpawnInfo;
struct WorldEffectInfo;

/// Shows in a world whom and what the session tells of. Building somebody takes several frames, with one step
/// a frame for everybody together; what the server says meanwhile is kept and made up for.
class NetworkWorldSync final : public Component {
public:
    NetworkWorldSync();
    ~NetworkWorldSync() override;

    /// Follows the session from now on, beginning with all that it knows already.
    void Bind(TarrowOnlineSession& session);
    /// Those who are built stay, and go with the scene.
    void Unbind();
    /// Unbinds and rests, while another world takes over.
    void SuspendForZone();

    /// That of the current client, or null.
    static NetworkWorldSync* Active();

    // Null for who is not built.
    SceneObject* FindPlayer(std::uint16_t userId) const;
    SceneObject* FindNpc(std::uint16_t npcId) const;
    /// A player, an NPC or the own character.
    SceneObject* FindActor(std::uint16_t id) const;
    /// The same for casters and targets of skills; null in another session's world.
    static SceneObject* ResolveSkillActor(const TarrowOnlineSession& session, int id);

    /// 0 before the own character is known.
    std::uint8_t LocalNation() const;
    /// The figure for that race and class, or none.
    static Ref<ObjectTemplate> ChooseModel(const PlayerSpawnInfo& info);

    // For those who show loot; raised in the world where it happens.
    Event<Vec3> OnNpcKilled;
    /// The bundle, and where it lies.
    Event<std::uint32_t, Vec3> OnLootDropped;

    void OnFrame() override;
    void OnDestroyed() override;

private:
    template <class... Args, class Handler>
    void Follow(Event<Args...>& event, Handler handler) {
        following_.push_back(Listen(event, std::move(handler)));
    }
    void FollowPlayers();
    void FollowNpcs();
    void FollowFights();

    /// The own character may have come into this world transformed, as a giant, hidden or under an effect.
    void SyncLocalTransform();
    /// When a crowd has left, its memory goes back to the system.
    void WatchTheCrowd();

    // What actors do to each other; remote_fights.cpp.
    void HandlePlayerAttacked(std::uint16_t attacker, std::uint16_t target);
    void HandlePlayerAttackResolved(std::uint16_t attacker, std::uint16_t target, std::uint8_t result);
    void HandleMagicProcess(const MagicProcessInfo& step);
    void HandleWorldEffect(const WorldEffectInfo& effect);
    /// Those that nobody could see when they came.
    void ReplayWorldEffectsFor(std::uint16_t id);

    Ref<TarrowOnlineSession> session_;
    std::vector<Subscription> following_;
    std::unique_ptr<RemotePlayers> players_;
    std::unique_ptr<RemoteNpcs> npcs_;
    std::size_t mostPeople_ = 0;
    float crowdedAt_ = 0;
    std::set<std::uint32_t> playedWorldEffects_;  ///< by serial
    float nextTransformSync_ = 0;
};

}  // namespace ZoMobile
