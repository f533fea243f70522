#pragma once

#include <map>
#include <optional>
#include <vector>

#include "base/vectors.h"

namespace ZoMobile {

struct LootPickupResult;

/// Gathers what a client's character has won and where, for bursts of comets that fly from there to it.
class LootRewards {
public:
    static constexpr bool DisableComets = true;

    void RememberBundle(std::uint32_t bundleId, Vec3 origin);
    void RememberKill(Vec3 origin) { last_ = origin; }
    /// Its place is known a little longer, for answers that are on their way.
    void RetireBundle(std::uint32_t bundleId);
    void HandleExp(std::int64_t exp);
    void HandleLootPickup(const LootPickupResult& result);
    void Tick();

    static void SpawnBurst(Vec3 origin, int count, Color color, bool gold);
    static void SpawnOne(bool gold, Vec3 origin, Color color, float speed, float delay, float sideBias);

private:
    struct Origin {
        Vec3 position;
        float until;
    };
    struct PendingExp {
        std::int64_t amount;
        Vec3 origin;
    };
    Vec3 OriginForBundle(std::uint32_t bundleId) const;

    std::map<std::uint32_t, Origin> origins_;
    std::optional<Vec3> last_;
    std::optional<std::int64_t> exp_;
    std::vector<PendingExp> pendingExps_;
    float nextFlush_ = 0;
    /// Until when a pickup of coins from that bundle and place is one already seen.
    std::map<std::uint64_t, float> recentCoins_;
};

}  // namespace ZoMobile
