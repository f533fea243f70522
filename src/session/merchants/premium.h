#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/event.h"
#include "session/owed_answers.h"
#include "session/session_link.h"

namespace ZoMobile {

struct SelfPlayerInfo;

/// A premium service, and the hours that were left when the server told them.
struct PremiumEntry {
    std::uint8_t Type = 0;
    std::uint16_t Hours = 0;
};

/// An offer of the premium store.
struct PusItemEntry {
    std::uint32_t Id = 0, ItemId = 0, Price = 0;
    std::uint8_t Category = 0;
    std::uint32_t BuyCount = 0;
    std::uint8_t PriceType = 0;
    std::uint32_t ExpirationDays = 0;
};

struct PusCategoryEntry {
    std::uint32_t Id = 0;
    std::string Name;
    std::uint8_t Status = 0;
};

/// The premium services, the premium store and the balances that pay there.
class PremiumFamily {
public:
    explicit PremiumFamily(SessionLink& link) : link_(link) {}

    const std::vector<PusItemEntry>& PusItems() const { return items_; }
    const std::vector<PusCategoryEntry>& PusCategories() const { return categories_; }
    bool HasBalances() const { return balances_.has_value(); }
    std::uint32_t TarrowCash() const { return balances_ ? balances_->cash : 0; }
    std::uint32_t TlBalance() const { return balances_ ? balances_->tl : 0; }

    bool RequestPusCatalog();
    /// 1 to 28 of an offer of the catalog.
    bool PurchasePusItem(std::uint32_t catalogId, std::uint8_t quantity);
    void Forget();

    const std::vector<PremiumEntry>& Premiums() const { return premiums_; }
    /// Its type; 0 for none.
    std::uint8_t PremiumInUse() const { return inUse_; }
    std::uint32_t ClanPremiumMinutes() const { return clanMinutes_; }
    // In real seconds; readers count down from there.
    double PremiumReceivedAt() const { return receivedAt_; }
    double ClanPremiumReceivedAt() const { return clanReceivedAt_; }
    bool SwitchPremium(std::uint8_t type);
    void ForgetSwitch() { switches_.Clear(); }
    void SeedPremiumsFromMyInfo(const SelfPlayerInfo& self);

    void HandlePremiumPacket(ZoByteBuffer& in);
    void HandlePusItems(ZoByteBuffer& in);
    void HandlePusCategories(ZoByteBuffer& in);
    /// Several messages begin with the balances; what follows them is for others, so none is taken.
    bool HandleBalances(ByteSpan payload);

    Event<> OnPremiumChanged;
    Event<bool> OnPremiumSwitchResult;
    Event<> OnPusCatalogChanged;
    Event<std::uint32_t, std::uint32_t> OnBalancesChanged;

private:
    struct Balances {
        std::uint32_t cash, tl;
    };

    SessionLink& link_;
    std::vector<PusItemEntry> items_;
    std::vector<PusCategoryEntry> categories_;
    std::optional<Balances> balances_;

    std::vector<PremiumEntry> premiums_;
    std::uint8_t inUse_ = 0;
    OwedAnswers<std::uint8_t> switches_;
    std::uint32_t clanMinutes_ = 0;
    double receivedAt_ = 0, clanReceivedAt_ = 0;
    std::string owner_;
};

}  // namespace ZoMobile
