#pragma once

#include <deque>
#include <map>
#include <set>

#include "base/vectors.h"
#include "core/session_follower.h"
#include "world/objects/reward_comets.h"

namespace ZoMobile {

struct LootSlot;

/// Knows where a client's bundles lie, and takes those within reach while the player or the pet loots
/// automatically. One in each world, so it goes on in the background.
class ZoLootRewardComet final : public SessionFollower {
public:
    // Stored, for all clients.
    static bool AutoLootEnabled();
    static void SetAutoLootEnabled(bool on);

    // For the current client.
    static bool PetLooting();
    static bool LootActive() { return AutoLootEnabled() || PetLooting(); }
    static ZoLootRewardComet& Ensure();
    static void RememberBundle(std::uint32_t bundleId, Vec3 position);
    static void RememberKill(Vec3 position);
    static void ForgetBundle(std::uint32_t bundleId);

    void OnFrame() override;

private:
    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override;
    void QueueBundle(std::uint32_t bundleId);
    void RequeueKnownBundles();
    void OpenNext(Vec3 player);
    void HandleBundleOpened(std::uint32_t bundleId, const std::vector<LootSlot>& slots);

    std::map<std::uint32_t, Vec3> bundleOrigins_;
    // A bundle waits, is being opened, and then its items are asked for.
    std::deque<std::uint32_t> queue_;
    std::set<std::uint32_t> opening_, pendingTake_;
    LootRewards rewards_;
    float nextAttempt_ = 0;
    bool wasActive_ = false;
};

}  // namespace ZoMobile
