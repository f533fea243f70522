#pragma once

#include <array>
#include <vector>

#include "session/merchants/exchange.h"
#include "session/owed_answers.h"
#include "ui/items/item_tooltip.h"
#include "ui/window.h"

namespace ZoMobile {

/// Exchanges a bag item for one of the rewards that the server lists, or vouchers for an amount.
class ZoRightClickExchangeWindow final : public ZoWindow {
public:
    static void Info(std::string_view message);

    ZoRightClickExchangeWindow();
    void OnDestroyed() override { DeclineVoucher(); }

private:
    static constexpr int Columns = 5, PageSize = 15;
    struct Slot {
        Ref<Image> frame, icon;
    };

    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override { Close(); }
    void Build(LayoutView& view) override;
    void OnClosed() override;

    void OpenOptions(std::uint32_t source, const ExchangeFamily::Choices& choices, bool mustChoose);
    void OpenVoucher(std::uint32_t voucher, std::uint32_t count, std::int32_t reward, std::uint8_t unit);
    void ShowPage(int page);
    void SelectSlot(int slot);
    void Exchange();
    void Result(bool success);
    void DeclineVoucher();

    std::vector<std::uint32_t> options_;
    int page_ = 0;
    std::uint32_t sourceId_ = 0, selectedId_ = 0, voucherId_ = 0;
    bool requiresSelection_ = false;
    int offer_ = 0;                       ///< counts what was shown
    OwedAnswers<int> exchanges_;          ///< the offers that were taken
    float askedUntil_ = 0;                ///< another tap would exchange the next item of the stack too
    Ref<TarrowOnlineSession> offeredBy_;  ///< of the voucher

    std::array<Slot, PageSize> slots_;
    Ref<Sprite> slotSprite_, slotSelSprite_;
    Ref<Label> title_, pageLabel_;
    Ref<Image> sourceIcon_;
    Ref<Button> prevPage_, nextPage_;
    ZoItemTooltipWindow tip_;
};

}  // namespace ZoMobile
