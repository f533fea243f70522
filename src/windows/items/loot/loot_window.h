#pragma once

#include <array>
#include <map>

#include "base/vectors.h"
#include "core/session_follower.h"
#include "session/items/loot.h"
#include "ui/items/item_tooltip.h"

namespace ZoMobile {

class LootCell;
class NetworkWorldSync;

/// Keeps a client's boxes of loot, and shows what lies in one of them in a column above it.
class ZoLootWindow final : public SessionFollower {
public:
    void SpawnAt(std::uint32_t bundleId, Vec3 position);
    /// Asks what lies in it; the answer shows the column.
    void OpenBundle(std::uint32_t bundleId);
    /// It cannot be tapped any more, and goes soon.
    void RemoveBundle(std::uint32_t bundleId);
    /// In seconds.
    float Remaining(std::uint32_t bundleId) const;

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    static constexpr std::size_t SlotCount = 8;
    struct Bundle {
        Ref<SceneObject> box;
        float droppedAt;
    };

    void Bind(TarrowOnlineSession& session) override;
    void ReceiveOpen(std::uint32_t bundleId, const std::vector<LootSlot>& entries);
    void ReceivePickup(const LootPickupResult& result);
    void Taken(std::uint32_t bundleId, std::uint16_t slot);
    void Forget(std::uint32_t bundleId);
    void Take(std::uint16_t slot);
    void ShowTip(std::size_t slot);

    void Build();
    bool Shown() const;
    void Hide();
    /// Or ends the bundle, when nothing is left in it.
    void Draw();
    void Tick();
    void Follow();

    Ref<NetworkWorldSync> sync_;
    std::map<std::uint32_t, Bundle> worldBundles_;
    /// The places that still hold something, of each bundle that anybody has looked into.
    std::map<std::uint32_t, std::set<std::uint16_t>> bundleItems_;
    /// When something was taken from one that nobody has.
    std::map<std::uint32_t, float> untrackedPickups_;

    std::uint32_t currentBundle_ = 0;
    std::array<LootSlot, SlotCount> slots_{};
    Ref<UiRect> panel_;
    std::array<Ref<LootCell>, SlotCount> cells_;
    ZoItemTooltipWindow tip_;
};

}  // namespace ZoMobile
