/*
 * Takes the character through the sides of stall trading in one session: customer, vendor and
 * master of an offline merchant. AsCustomer measures two deals against a single gold reading,
 * AsVendor follows the stall's mode and the lock on movement, and AsMaster waits for a sum on the
 * screen. Where a tap must hit an item, the script is put together at run time, with the slot that
 * BagSlotOf finds in the bag at that moment.
 */
#include "actors/local_player.h"
#include "session/items/items.h"
#include "session/merchants/stalls.h"
#include "session/session.h"
#include "tests/tours/bag_steps.h"
#include "windows/merchants/stalls/offline_merchant_window.h"

// Buys from one neighbour's stall, finds the other through the market list and sells to it, opens a stall of
// each kind, and collects from the offline merchant.

namespace ZoMobile::Driver {

namespace {

constexpr std::uint32_t Potion = 389010000;

Routine AsCustomer(Visit& visit) {
    ZoInventory& bag = visit.session->Items().Inventory();
    // Both deals are reckoned from this one reading: 200 potions at 45 cost 9,000, and the later
    // sale brings back 1,500, so the bag ends 7,500 below it. The number is unsigned, so the
    // character must start with at least 9,000.
    const std::uint32_t gold = bag.Gold();
    co_await visit.Do(R"(wait "WHISPER"
        pause 1
        picture stalls-1-signs
        tap "OPEN"
        wait at0
        tap at0
        picture stalls-2-visit
        tap "Satın Al"
        picture stalls-3-count
        tap btn_ok
        wait "Purchase 200 of"
        picture stalls-4-confirm
        tap Confirm)");
    co_await Await("the purchase", [&] { return bag.Gold() == gold - 200 * 45; });
    // The market list is opened through an item in the bag, and btn_move00 then sends the
    // character to the stall that was found.
    const std::string search =
        "tap \"Kapat\"\ntap inventory\ntap " + BagSlotOf(bag, ZoPlayerMerchantProtocol::LaretheItem) + R"(
        wait "(Pervane"
        picture stalls-5-market
        tap btn_serch_select
        tap btn_move00
        tap btn_close
        tap inventory)";
    co_await visit.Do(search);
    // The visit starts at z 499, so a z above 506 shows that the character has left the first
    // stall for the other one.
    co_await Await("the way to the buyer", [] { return Visit::At().z > 506; });
    // The potions' slot is looked up after the purchase that may have changed it. The prefix
    // follows the window: this one names its slots "area", the vendor's own "a".
    const std::string sale = "pause 1\ntap \"OPEN\"\nwait u0\ntap " + BagSlotOf(bag, Potion, "area") + R"(
        tap btn_msg_count_ok
        wait "[Price: 1,500 ]"
        picture stalls-6-sell
        tap btn_msg_ok)";
    co_await visit.Do(sale);
    co_await Await("the sale", [&] { return bag.Gold() == gold - 200 * 45 + 1500; });
    co_await visit.Do("tap btn_close");
}

Routine AsVendor(Visit& visit) {
    StallsFamily& stalls = visit.session->Stalls();
    // The price in brackets has to go before 1,250 is awaited again; otherwise the confirmation
    // itself would meet the wait, and the stall's list would not be tested.
    const std::string selling = "tap vendor\npicture stalls-7-menu\ntap btn_sell\nwait at0\ntap " +
                                BagSlotOf(visit.session->Items().Inventory(), Potion, "a") + R"(
        tap "Tamam"
        tap edit_money
        type "1250"
        picture stalls-8-price
        tap "Tamam"
        wait "[Price: 1,250 ]"
        tap btn_ok
        gone "[Price: 1,250 ]"
        wait "1,250"
        tap edit_message
        type "Ucuz iksir"
        picture stalls-9-setup
        tap btn_ok
        wait btn_ok1
        tap btn_ok1
        pause 1
        picture stalls-10-own)";
    co_await visit.Do(selling);
    // An open stall also holds its owner in place, so the mode and the lock are checked together.
    Check(stalls.MerchantMode() == PlayerMerchantState::Selling && Visit::Player().MovementLocked,
          "the stall is not open");
    // Pushing the joystick during a sale brings up the question whether to quit. The thumb is
    // lifted before the answer is tapped.
    co_await visit.Do("thumb Joystick 0,80\nwait \"quit vendor mode\"\nlift\ntap btn_ok");
    // The first stall must have let go of the character before the vendor menu is opened for the
    // other kind.
    co_await Await("the end of the stall", [] { return !Visit::Player().MovementLocked; });

    co_await visit.Do(R"(tap vendor
        tap btn_buy
        wait area0
        tap area0
        tap edit_name
        type "ruh ta"
        tap btn_name
        tap edit_gildra
        type "600"
        picture stalls-11-finder
        tap "Tamam"
        picture stalls-12-wishes
        tap btn_ok
        wait "x1 : 600"
        picture stalls-13-list
        tap btn_msg_ok)");
    // The last tap of the script opens the stall with no pause after it, so the mode is awaited
    // here, whereas the selling stall was checked after a pause.
    co_await Await("the buying stall", [&] { return stalls.MerchantMode() == PlayerMerchantState::Buying; });
}

Routine AsMaster(Visit& visit) {
    ZoSlaveMerchantWindow::Open();
    // The scroll comes first, as btn_slave is awaited only after its use, and the earnings are
    // reached through the apprentice's window.
    co_await visit.Do(R"(wait btn_useslavescroll
        tap btn_useslavescroll
        wait btn_slave
        tap btn_slave
        picture stalls-14-apprentice
        tap btn_ok
        tap btn_gold
        wait edit_price
        tap edit_price
        key Backspace
        type "400"
        tap btn_coin2
        tap btn_ok
        wait "18,000"
        picture stalls-15-earnings)");
}

Routine Tour(Visit& visit) {
    visit.StandAt("Selvora", {824, 4.8f, 499});
    co_await visit.Enter();
    co_await AsCustomer(visit);
    co_await AsVendor(visit);
    co_await AsMaster(visit);
}

}  // namespace

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "stalls_tour", ZoMobile::Driver::Tour);
}
