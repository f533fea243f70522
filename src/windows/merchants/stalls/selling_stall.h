#pragma once

#include "ui/widgets/changing_spot.h"
#include "windows/merchants/stalls/stall_desk.h"

namespace ZoMobile {

/// The own selling stall: where it is filled, and what is still on sale.
class SellingStall {
public:
    explicit SellingStall(StallDesk& desk);

    bool Visible() const { return frame_.Visible(); }
    void Show();
    void Hide();
    void Render();

private:
    void Build(LayoutView& view);
    bool IsOpen() const { return desk_.Stalls().MerchantMode() == PlayerMerchantState::Selling; }
    void ListFromBag(int position);
    void Confirm(MerchantOwnSlot offer, std::uint8_t stallSlot);
    void Leave();

    StallDesk& desk_;
    WindowFrame frame_;
    StallDesk::Slots bag_, stall_;
    ChangingSpot openOrHide_;
};

}  // namespace ZoMobile
