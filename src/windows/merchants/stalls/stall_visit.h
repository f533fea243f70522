#pragma once

#include "windows/merchants/stalls/buy_confirm.h"
#include "windows/merchants/stalls/stall_desk.h"

namespace ZoMobile {

/// Somebody else's stall: one window to buy from it, one to sell into it.
class StallVisit {
public:
    explicit StallVisit(StallDesk& desk);

    void LookChanged();
    void Render();
    void Hide();

private:
    using Offer = ZoPlayerMerchantProtocol::Slot;

    Offer LookSlot(int index) const;
    /// Whether the stall still has what the player said yes to; says so if not.
    bool StillOffered(std::uint16_t sid, int index, const Offer& shown) const;
    void CloseLook();

    void BuildBuy(LayoutView& view);
    void RenderBuy(LayoutView& view);
    void TapOffer(const MerchantSlot& slot, int index);
    void LookTip(const MerchantSlot& slot, int index);
    void DropOffer(int index, SceneObject* onto);
    void Buy(int index, int preferredPlace = -1);
    void Purchase(int index, std::uint16_t count, int preferredPlace);

    void BuildSell(LayoutView& view);
    void RenderSell(LayoutView& view);
    void SellFromBag(int position);
    void AskToSell(std::uint64_t total, std::function<void()> yes);
    void DropSale();

    StallDesk& desk_;
    WindowFrame buy_, sell_;
    ZoMerchantBuyConfirm confirm_;
    StallDesk::Slots offers_, buyBag_, wanted_, sellBag_;
    int selected_ = -1;  ///< whose tooltip is shown
    std::uint32_t selectedItem_ = 0;
    std::function<void(std::int64_t)> onSellCount_;
    std::function<void()> onSell_;
};

}  // namespace ZoMobile
