/*
 * Makes purchases, a sale and a premium change through the windows, and compares the bag's gold
 * and the premium in use with what the deals should leave. AtTheGrocers buys before it sells and
 * takes a new gold reading in between, so the sale is measured on its own; afterwards it wears
 * down an item to have something to repair. InTheStore goes on in the same session with the TC
 * balance shown on the screen.
 */
#include "catalogs/items/item_prices.h"
#include "session/items/items.h"
#include "session/merchants/premium.h"
#include "session/session.h"
#include "tests/tours/bag_steps.h"
#include "tests/tours/townsfolk.h"

// Buys and sells at the grocer's, asks for repairs, spends premium cash and changes the premium in use.

namespace ZoMobile::Driver {

namespace {

constexpr std::uint32_t GreatPotion = 389020000, UpgradedRing = 330120001;
constexpr std::int16_t Grocer = 1121;

Routine AtTheGrocers(Visit& visit) {
    // The reference follows the bag through the taps, while the gold below is a snapshot to
    // compare with.
    ZoInventory& bag = visit.session->Items().Inventory();
    const std::uint32_t gold = bag.Gold();
    co_await TapNpc(visit, Grocer);
    co_await visit.Do(R"(wait "Ticaret yapmak"
        picture shop-1-menu
        tap "Ticaret yapmak"
        tap Product_7
        tap Product_1
        type "2"
        picture shop-2-count
        tap ClientTradeCount/btn_ok
        press Product_1
        wait "Alış fiyatı: 220"
        picture shop-3-basket
        tap "Kapat"
        tap BuyTabButtons/Action
        wait "Islem sunucuda tamamlandi")");
    Check(bag.Gold() < gold && !BagSlotOf(bag, GreatPotion).empty(), "nothing was paid");
    const std::uint32_t poorer = bag.Gold();
    // The ring's slot is looked up after the purchase, because new items may have changed the bag.
    const std::string sale = "drag " + BagSlotOf(bag, UpgradedRing, "Bag_") +
                             " Basket_0\npicture shop-4-sale\ntap SellTabButtons/Action";
    co_await visit.Do(sale);
    // A rise of any size ends the wait; the exact sum is checked next. With 9,000 gold before and
    // a price of 250, exactly 9,250 has to be there.
    co_await Await("the sale", [&] { return bag.Gold() > poorer; });
    Check(bag.Gold() - poorer == ZoItemPriceCatalog::TrySellPrice(UpgradedRing, true),
          "the price that was told");
    co_await visit.Do("tap Close\ngone Product_0");

    // The wear is written straight into the client's slot, so that one item is due for repair, as
    // the notice awaited below counts.
    bag.Slot(ZoInventory::RightHand).Duration = 1;
    co_await TapNpc(visit, Grocer);
    co_await visit.Do("wait \"Tamir ettirmek\"\ntap \"Tamir ettirmek\"");
    co_await AwaitNotice("1 eşya tamire");
}

Routine InTheStore(Visit& visit) {
    PremiumFamily& premium = visit.session->Premium();
    // Buying PusCard3 directly leaves the filled basket alone: a total of 30 takes the balance
    // from 2,500 to 2,470. The basket with cards 0 and 1 is paid for after that and costs another
    // 85, which leaves 2,385.
    co_await visit.Do(R"(tap store
        wait PusCard0
        tap PusCard0/ToBasket
        tap PusCard1/ToBasket
        picture shop-5-store
        tap PusCard3/Buy
        tap shopping_confirm_btn_up
        wait "Toplam: 30 TC"
        picture shop-6-confirm
        tap btn_confirm
        wait "TC: 2,470"
        tap PusBuyBasket
        tap btn_confirm
        wait "TC: 2,385"
        tap PusSearch
        type "kor y"
        key Return
        wait "4,800 TC"
        tap PusClose
        tap btn_premium
        tap EventSwitch/row1
        wait "9 saat kaldı"
        picture shop-7-premium
        tap EventSwitch/row1)");
    // The notice marks that the change has gone through, so the premium in use is read only after
    // it.
    co_await AwaitNotice("WAR PREMIUM servisi");
    Check(premium.PremiumInUse() == 12, "the premium is the old one");
}

Routine Tour(Visit& visit) {
    visit.StandAt("Selvora", {825, 4.8f, 490});
    co_await visit.Enter();
    co_await AtTheGrocers(visit);
    co_await InTheStore(visit);
}

}  // namespace

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "shop_tour", ZoMobile::Driver::Tour);
}
