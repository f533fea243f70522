#pragma once

#include <array>

#include "core/session_follower.h"
#include "ui/window_frame.h"

namespace ZoMobile {

struct PkRankEntry;

/// The best fighters of both nations. In the war zones a tab at the right edge opens it.
class ZoPkRankWindow final : public SessionFollower {
public:
    static constexpr float Never = -999;
    /// When the player last opened it by its tab.
    float UserOpenedAt = Never;

    /// 0 to 5 for the symbols of ranks, else -1.
    static int Tier(std::uint8_t symbol);
    static std::string Ladder(std::uint32_t points, std::uint16_t bonus);

    ZoPkRankWindow();
    void Toggle();
    void OnFrame() override;
    void OnDestroyed() override;

private:
    static constexpr int Rows = 11, OwnRow = 10, RewardSlots = 10;
    struct RowArt {
        Ref<Image> symbol, bar;
        int tier = -1;
    };
    struct RewardArt {
        Ref<Image> icon;
        Ref<Label> count;
    };

    void Bind(TarrowOnlineSession& session) override;
    void BuildTab();
    /// That of what no notch hides, which changes when the device is turned.
    void PutTabAtEdge();
    void Redraw();
    void Request();
    void Show();

    // The panel (pk_rank_panel.cpp).
    void BuildWindow(LayoutView& view);
    void BuildRowArt(LayoutView& view, int side, int row);
    void BuildBarSprites();
    void BuildRewardSlots(LayoutView& view);
    void Fill();
    void FillRow(int side, int row, const PkRankEntry* entry, int rank);
    void FillRewards();
    void ShowBar(RowArt& art);
    void AnimateBars();

    WindowFrame win_;
    Ref<Image> tab_;
    Ref<Label> tabLabel_;
    bool open_;
    float askedAt_ = Never, gotAt_ = Never;

    std::array<std::array<RowArt, Rows>, 2> rows_;
    std::array<std::vector<Ref<Sprite>>, 6> barSprites_;
    std::array<RewardArt, RewardSlots> rewards_;
    int barFrame_ = 0;
};

}  // namespace ZoMobile
