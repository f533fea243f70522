#pragma once

#include "windows/merchants/stalls/stall_desk.h"

namespace ZoMobile {

/// Where the wishes of the own buying stall are put together, and the finder that looks their items up.
class BuyingStall {
public:
    explicit BuyingStall(StallDesk& desk);

    /// Without wishes.
    void Begin();
    void Hide();
    void RenderFindInfo();

private:
    using Wish = ZoPlayerMerchantProtocol::Wish;

    void Build(LayoutView& view);
    void Render();
    std::vector<Wish> Wishes() const;
    void ShowWishList();

    void BuildFinder(LayoutView& view);
    void OpenFinder(int slot);
    void CloseFinder();
    void Search();
    void PickFamily(std::uint32_t itemId);
    void NextVariant();
    void RenderFinder();
    std::pair<std::uint64_t, std::uint64_t> CountAndPrice();
    void Register();

    StallDesk& desk_;
    WindowFrame frame_, finder_;
    std::array<Wish, ZoPlayerMerchantProtocol::Slots> wishes_{};  ///< a free one has no item
    StallDesk::Slots wishSlots_, hitSlots_;
    std::size_t findSlot_ = 0;
    std::vector<std::uint32_t> hits_, variants_;
    std::uint32_t family_ = 0, variant_ = 0;
};

}  // namespace ZoMobile
