#pragma once

#include <array>
#include <unordered_set>

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

/// Bag items that the server exchanges on the spot: boxes for a chosen content, vouchers for an amount.
class ExchangeFamily {
public:
    explicit ExchangeFamily(SessionLink& link) : link_(link) {}

    /// Item ids; 0 where there is no choice.
    using Choices = std::array<std::uint32_t, 25>;

    bool CanRightClickExchange(std::uint32_t item) const { return items_.contains(item); }
    bool RequestRightClickExchangeOptions(std::uint32_t item);
    /// `chosen` is 0 for none.
    bool RequestRightClickExchange(std::uint32_t item, std::uint32_t chosen);
    bool RespondVoucherExchange(std::uint32_t voucher, bool accept);
    void ResetRightClickExchange();

    void HandleRightClickExchangePacket(ByteSpan payload);

    Event<> OnRightClickExchangeItemsChanged;
    /// The item, what it can become, and whether the player must pick one.
    Event<std::uint32_t, const Choices&, bool> OnRightClickExchangeOptions;
    Event<bool> OnRightClickExchangeResult;
    /// The voucher, how many of them, the amount, and its currency.
    Event<std::uint32_t, std::uint32_t, std::int32_t, std::uint8_t> OnVoucherExchangeConfirmation;

private:
    void ReadChoices(ByteSpan payload);
    void ReadItems(ByteSpan payload);

    SessionLink& link_;
    std::unordered_set<std::uint32_t> items_;
};

}  // namespace ZoMobile
