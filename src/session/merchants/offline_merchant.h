#pragma once

#include <array>

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

/// What the offline merchant has earned, has sold, and still holds.
struct SlaveMerchantData {
    std::uint32_t Tc = 0, Coins = 0;
    std::array<std::uint32_t, 12> SoldId{};
    std::array<std::uint16_t, 12> SoldCount{};
    std::array<std::uint32_t, 28> BagId{};
    std::array<std::uint16_t, 28> BagCount{};
};

/// The apprentices that the server keeps working for a player: a merchant and a priest.
class OfflineMerchantFamily {
public:
    explicit OfflineMerchantFamily(SessionLink& link) : link_(link) {}

    enum Status : std::uint8_t { HourAdded = 1, Inactive = 2, Active = 3 };
    enum Currency : std::uint8_t { Cash = 1, Gold = 2 };

    bool RequestSlaveMerchantPanel() { return Ask(1); }
    /// The amounts that stay with the merchant, not those that are taken.
    bool RequestSlaveWithdraw(std::uint32_t cashLeft, std::uint32_t goldLeft) {
        return Ask(2, cashLeft, goldLeft);
    }
    bool RequestSlaveScroll(bool reset) { return Ask(3, reset); }
    bool RequestSlaveItemsToBag() { return Ask(4); }
    bool RequestSlavePriceBox(std::uint32_t total, bool cash) { return Ask(5, total, cash ? Cash : Gold); }
    bool RequestSlaveMerchantOpen(bool offline) { return Ask(6, offline); }

    bool RequestSlavePriest(bool start, std::uint8_t healPercent, bool buff, bool ac, bool heal,
                            bool torment);
    bool SlavePriestBarOpen() const { return priestBar_; }
    void ForgetPriestBar() { priestBar_ = false; }

    bool HandleSlaveVarlock(ZoByteBuffer& in);

    Event<const SlaveMerchantData&> OnSlaveMerchantPanel;
    Event<> OnSlaveMerchantAccept;
    /// The total, and its currency.
    Event<std::uint32_t, std::uint8_t> OnSlaveMerchantPrice;
    Event<std::uint8_t> OnSlaveMerchantStatus;
    Event<bool> OnSlavePriestBar;

private:
    static constexpr std::uint8_t VarlockSlaveMerc = 0xE9, VarlockSlavePriest = 0xEB, VarlockUserTools = 0xF9;

    template <class... Fields>
    bool Ask(std::uint8_t operation, const Fields&... fields) {
        return link_.MayPlay() && link_.Send(Varlock, VarlockSlaveMerc, operation, fields...);
    }

    SessionLink& link_;
    bool priestBar_ = false;
};

}  // namespace ZoMobile
