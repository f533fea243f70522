#pragma once

#include "core/session_follower.h"
#include "session/merchants/offline_merchant.h"
#include "session/one_request.h"
#include "ui/window_frame.h"

namespace ZoMobile {

/// The panel of the offline merchant, with its box for withdrawals and the question whether a stall shall be
/// one.
class ZoSlaveMerchantWindow final : public SessionFollower {
public:
    /// Asks for the current client's panel; it opens when that has come.
    static void Open();

    ZoSlaveMerchantWindow();
    void OnFrame() override;

private:
    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override;
    OfflineMerchantFamily& Merchant() const;
    void BuildPanel(LayoutView& view);
    void BuildPrice(LayoutView& view);
    void BuildAccept(LayoutView& view);
    void ShowPanel(const SlaveMerchantData& data);
    void ShowPrice(std::uint32_t total, std::uint8_t currency);
    void ShowStatus(std::uint8_t status);
    void Withdraw();

    WindowFrame panel_, price_, accept_;
    SlaveMerchantData data_;
    std::uint32_t priceTotal_ = 0;
    std::uint8_t currency_ = 0;
    bool priceChecked_ = false, acceptChecked_ = false;
    int remaining_ = 0;  ///< seconds of the scroll
    float nextTick_ = 0;
    OneRequest scroll_;
    float scrollAskedAt_ = -1;
};

}  // namespace ZoMobile
