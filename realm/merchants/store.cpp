/*
 * Sells a fixed list of goods against three balances and lets a hero pick a premium service. The
 * constructor ties three incoming messages to handlers; a purchase runs from Serve to Sell, which
 * stows the goods, takes the price and lets ChangeCash report the balances. Cash, lira and the
 * chosen premium live in a map by hero id, whose entries spring up with their defaults on first
 * use. The points are no part of that map: they are the hero's own loyalty.
 */
#include "realm/merchants/store.h"

#include "realm/items/belongings.h"
#include "realm/world/rules.h"

namespace ZoMobile::Realm {

namespace {

constexpr u8 Items = 0xA8, Balances = 0xA9, Burning = 0xB1, Categories = 0xD6;
enum Currency : u8 { Cash, Lira, Points };
/// Its id is its place, from 1.
constexpr struct Offer {
    u32 item, price;
    u8 category;
    // Pieces in one sale, so the fourth offer gives 1000 pieces for a single payment of 15.
    u32 count = 1;
    Currency currency = Cash;
} Offers[] = {{389020000, 40, 1, 50},
              {389040000, 45, 1, 50},
              {379062000, 120, 1, 5},
              {391010000, 15, 1, 1000},
              {810166000, 60, 1},
              {800442000, 250, 1},
              {700011000, 400, 1},
              {389010000, 300, 1, 20, Points},
              {389030000, 300, 1, 20, Points},
              {508011000, 900, 2},
              {508013000, 45, 2, 1, Lira},
              {149901000, 4800, 3},
              {189901000, 2200, 3},
              {330910000, 5000, 3, 1, Points}};
constexpr u8 Experience = 11, War = 12;

}  // namespace

Store::Store(GameWorld& world) : Feature(world) {
    On(Varlock, Items, &Store::Serve);
    On(Varlock, Burning, &Store::TellBurning);
    On(WizPremium, 4, &Store::Switch);
}

void Store::OnEntered(Hero& hero) {
    // Adding 0 changes nothing and is done for the message with the balances.
    ChangeCash(hero, 0);
    TellPremiums(hero);
    hero.Say(WizPremium, u8(2), hero.clan.ClanId != 0, u32(5 * 24 * 60));
}

void Store::ChangeCash(Hero& hero, i64 by) {
    Customer& customer = customers_[hero.id];
    // The sum is made in i64 and then cut to u32, so callers may not take more than there is: 100
    // less 150 would become 4294967246.
    customer.cash = u32(customer.cash + by);
    hero.Say(Varlock, Balances, customer.cash, customer.lira, hero.loyalty);
}

/// Its message begins with the balances, too. Everybody here burns at the second level.
void Store::TellBurning(Hero& hero, ZoByteBuffer&) {
    const Customer& customer = customers_[hero.id];
    hero.Say(Varlock, Burning, customer.cash, customer.lira, ByteSpan(Bytes(18)), u16(2));
}

void Store::Serve(Hero& hero, ZoByteBuffer& in) {
    if (in.ReadUInt8() == 1) {
        // Read on its own line because C++ leaves the order of evaluating arguments open, and the
        // id must be read before the quantity.
        const u32 offer = in.ReadUInt32();
        return Sell(hero, offer, in.ReadUInt8());
    }
    hero.Say(Varlock, Categories, u32(3), u32(1), GameText{"Gereçler"}, true, u32(2), GameText{"Kostümler"},
             true, u32(3), GameText{"Nadir eşyalar"}, true);
    auto list = ZoByteBuffer::Of(Items, u32(std::size(Offers)));
    for (u32 id = 1; const Offer& offer : Offers)
        list.Append(ZoByteBuffer::Of(id++, offer.item, offer.price, offer.category, offer.count,
                                     offer.currency, u32(0))
                        .View());
    hero.SayPayload(Varlock, list);
}

void Store::Sell(Hero& hero, u32 id, u8 quantity) {
    // An id of 0 or above 14 would index outside the table; it gets no answer.
    if (id < 1 || id > std::size(Offers)) return;
    const Offer& offer = Offers[id - 1];
    Customer& customer = customers_[hero.id];
    // A reference, so that the subtraction below reaches the balance itself.
    u32& balance = offer.currency == Cash   ? customer.cash
                   : offer.currency == Lira ? customer.lira
                                            : hero.loyalty;
    // Sold one by one, so a partial sale stands. With 2500 cash, three of offer 10 at 900 end
    // after two, with 700 left.
    for (; quantity > 0 && balance >= offer.price; --quantity) {
        const int place = Stow(hero, NewItem(offer.item, u16(offer.count)));
        // A negative place means nothing was stowed, so the loop ends before the price is taken.
        if (place < 0) break;
        balance -= offer.price;
        TellBagPlace(hero, place);
    }
    ChangeCash(hero, 0);
}

void Store::Switch(Hero& hero, ZoByteBuffer& in) {
    const u8 type = in.ReadUInt8();
    // An unknown type is sent back and the earlier choice stays.
    if (type != Experience && type != War) return hero.Say(WizPremium, u8(4), type);
    customers_[hero.id].premium = type;
    TellPremiums(hero);
}

void Store::TellPremiums(const Hero& hero) {
    hero.Say(WizPremium, u8(1), u8(2), Experience, u16(12 * 24), War, u16(9), customers_[hero.id].premium,
             u32(0));
}

void AddStore(GameWorld& world) { world.Install<Store>(); }

}  // namespace ZoMobile::Realm
