#pragma once

#include <optional>
#include <unordered_set>

#include "core/session_follower.h"
#include "engine/canvas/elements.h"

namespace ZoMobile {

struct LootPickupResult;

/// What the running hunt has brought: time, kills, coins, experience and items. It begins at nought with each
/// run, but for one that a lost connection interrupted.
class ZoGenieStatsPanel final : public SessionFollower {
public:
    struct Drop {
        std::uint32_t Id = 0;
        std::int64_t Count = 0;
    };
    struct Figures {
        float seconds = 0;  ///< of earlier stretches
        std::int64_t kills = 0, coins = 0, experience = 0;
        std::vector<Drop> drops;  ///< the latest kinds, oldest first
    };
    const Figures& Run() const { return run_; }

    void OnFrame() override;
    void OnDestroyed() override;

private:
    struct Cell {
        Ref<Image> icon;
        Ref<Label> count;
    };

    // Counting.
    void Bind(TarrowOnlineSession& session) override;
    bool Hunting() const;
    void HandleExp(std::int64_t experience, std::uint8_t level);
    void HandleLoot(const LootPickupResult& loot);

    // Showing; views/stats_view.cpp.
    void Build();
    Label& Tile(const char* caption, float x, float y);
    void AddDropSlot();
    void Refresh();
    void ShowDrops();
    void KeepOnScreen();

    Figures run_;
    std::unordered_set<std::uint16_t> hitTargets_;
    std::optional<std::pair<std::int64_t, std::uint8_t>> lastExp_;  ///< with its level
    bool wasActive_ = false, keepOnResume_ = false, folded_ = false;
    float activeSince_ = 0, nextText_ = 0;  ///< unscaled

    Ref<UiRect> root_, body_, dropArea_;
    Ref<Label> time_, kills_, coins_, exp_, dropTitle_, foldLabel_;
    std::vector<Cell> cells_;
};

}  // namespace ZoMobile
