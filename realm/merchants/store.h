#pragma once

#include "realm/world/feature.h"

namespace ZoMobile::Realm {

/// The premium store, its balances, and the premium services.
class Store final : public Feature {
public:
    explicit Store(GameWorld& world);

    u32 CashOf(const Hero& hero) { return customers_[hero.id].cash; }
    /// More premium cash or, below 0, less; the client hears of it.
    void ChangeCash(Hero& hero, i64 by);
    void OnEntered(Hero& hero) override;

private:
    struct Customer {
        u32 cash = 2500, lira = 150;
        u8 premium = 11;
    };

    void Serve(Hero& hero, ZoByteBuffer& in);
    void Sell(Hero& hero, u32 offer, u8 quantity);
    void Switch(Hero& hero, ZoByteBuffer& in);
    void TellBurning(Hero& hero, ZoByteBuffer& in);
    void TellPremiums(const Hero& hero);

    std::map<u16, Customer> customers_;
};

}  // namespace ZoMobile::Realm
