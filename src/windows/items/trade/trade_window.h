#pragma once

#include <array>

#include "ui/items/item_tooltip.h"
#include "ui/window.h"
#include "windows/items/trade/trade_offers.h"

namespace ZoMobile {

class LocalPlayer;

/// A trade with another player: both offers, and what would be left of the bag. It opens when both have
/// agreed, and closes at the server's word.
class ZoTradeUI final : public ZoWindow {
public:
    ZoTradeUI();
    void OnFrame() override;
    void OnDestroyed() override { UnlockMovement(); }

private:
    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override { Close(); }
    void Build(LayoutView& view) override;
    void OnClosed() override;
    void Opened(std::uint16_t peer);
    void Packet(ByteSpan payload);
    void Finish(ByteSpan result);
    void Render();
    void Tip(const ZoItemSlot& item, MerchantSlot& cell);
    void UnlockMovement();

    bool MayAdd() const { return Visible() && Session() && !offers_.mine.decided; }
    ZoItemSlot ShownBag(int position) const;
    void AddFromBag(int position);
    void AskGildra();
    void Offer(int position, const TradeOffers::Offer& offer);
    void AskToDecide();
    void Decide();

    void AskNumber(const char* message, std::uint32_t most, std::uint32_t itemId, bool preset,
                   std::function<void(std::uint32_t)> then);
    void EditDone(bool ok);

    TradeOffers offers_;
    std::string otherName_;
    std::vector<Ref<MerchantSlot>> mySlots_, hisSlots_, bagSlots_;  ///< none where the layout has no area
    WindowFrame edit_, message_;
    std::function<void(std::uint32_t)> edited_;
    std::uint32_t editMost_ = 0;
    ZoItemTooltipWindow tooltip_;
    Ref<LocalPlayer> heldStill_;
};

}  // namespace ZoMobile
