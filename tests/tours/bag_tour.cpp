/*
 * Plays through the bag's windows with scripted taps and drags, and after the steps that change
 * items waits until the session's inventory shows the result. Tour opens the bag and hands the
 * same inventory to Wear and then to Lock. That order is needed, because Lock takes off the ring
 * that Wear has put on. What Lock leaves in slot 27 is then used to recognise the sorted bag.
 */
#include "realm/realm.h"
#include "session/items/items.h"
#include "session/session.h"
#include "session/social/chat.h"
#include "tests/driver/visit.h"
#include "tests/tours/bag_steps.h"
#include "windows/items/bag/seal_password_window.h"

// The bag: wearing, moving, destroying, sorting and locking, and the server's questions about it.

namespace ZoMobile::Driver {

namespace {

constexpr std::uint32_t Ring = 330110000, Costume = 508011000, MagicBag = 700011000, Mana = 389030000,
                        Life = 389010000;

// BagSlotOf looks up each item just before its step, since earlier steps may have moved things,
// and throws if the item is not in the bag. Window slots and inventory slots are numbered
// differently: Slot_Cos_4 is slot 46, Slot_Cos_5 is slot 49 and Slot_Mbag_2 is slot 53.
Routine Wear(Visit& visit, ZoInventory& bag) {
    co_await visit.Do("tap Slot_Equip_4\nwait \"Set Bonus (5 pcs)\"\npicture bag-tooltip\ntap \"Kapat\"");
    co_await visit.Do("tap " + BagSlotOf(bag, Ring) + "\ntap btn_equip");
    co_await Await("the ring on a finger", [&] { return bag.Slot(9).Id == Ring; });
    co_await visit.Do("tap btn_open_cos\ndrag " + BagSlotOf(bag, Costume) + " Slot_Cos_4");
    co_await Await("the costume", [&] { return bag.Slot(46).Id == Costume; });
    co_await visit.Do("picture bag-costume\ndrag " + BagSlotOf(bag, MagicBag) + " Slot_Cos_5");
    // The magic bag has to be in place before the potions are dragged into one of its slots.
    co_await Await("the magic bag", [&] { return bag.Slot(49).Id == MagicBag; });
    co_await visit.Do("drag " + BagSlotOf(bag, Mana) + " Slot_Mbag_2");
    co_await Await("potions in the magic bag", [&] { return bag.Slot(53).Id == Mana; });
    co_await visit.Do(
        "tap btn_helmetview\ntap btn_TaviskView\npause 0.6\npicture bag-magic\ntap btn_close_cos");
}

Routine Lock(Visit& visit, ZoInventory& bag) {
    ZoSealPasswordWindow::Open();
    // The new password is asked for twice in the same input field, so the prompt's text is what
    // tells the two rounds apart.
    for (const char* step : {"İlk kurulum", "tekrar gir"})
        co_await visit.Do("wait \"" + std::string(step) +
                          "\"\ntap ClientTradeCount/Count\ntype \"24681357\"\ntap \"Tamam\"");
    co_await visit.Do(
        "wait \"telefon numarası\"\npicture bag-phone-offer\ntap btn_yes\nwait \"Telefon numaran\"\n"
        "tap ClientTradeCount/Count\ntype \"5550001122\"\ntap \"Tamam\"");
    co_await AwaitNotice("Telefon numaran kaydedildi");
    // Set on the realm's own hero, so that the lock does not depend on the gold left from earlier
    // steps.
    visit.realm.Do([](Realm::GameWorld& world) { world.FindHero("Selvora")->gold = 2'000'000; });
    // A fixed target slot lets the following script name Slot_Bag_27 directly.
    co_await visit.Do("drag Slot_Equip_9 Slot_Bag_27");
    co_await Await("the ring in the bag", [&] { return bag.BagSlot(27).Id == Ring; });
    co_await visit.Do(
        "tap Slot_Bag_27\ntap btn_lock\ntap ClientTradeCount/Count\ntype \"24681357\"\npicture bag-lock\n"
        "tap \"Tamam\"\nwait \"Eşya kilitlendi.\"");
}

Routine Tour(Visit& visit) {
    co_await visit.Enter();
    ZoInventory& bag = visit.session->Items().Inventory();
    co_await visit.Do("key I\nwait ZoInventory\npause 0.3\npicture bag-open");
    co_await Wear(visit, bag);
    co_await Lock(visit, bag);
    co_await visit.Do("drag " + BagSlotOf(bag, Life) +
                      " btn_trashlock\nwait \" x20\"\npicture bag-destroy\ntap btn_Destroy_ok\n"
                      "wait \"Eşya silindi.\"\ntap btn_item_arrangement");
    // The ring has filled slot 27 since Lock, so this cannot hold before the sorting has moved it
    // forward.
    co_await Await("a sorted bag", [&] { return bag.BagSlot(27).IsEmpty() && !bag.BagSlot(0).IsEmpty(); });
    visit.session->Chat().SendChat(ChatType::Normal, "+envanter");
    // The first question is answered with no and the last warning with yes, and the bag is emptied
    // after that.
    co_await visit.Do(
        "wait \"Envanter İşlemi\"\npicture bag-maintenance\ntap btn_no\nwait \"SON UYARI\"\ntap btn_yes");
    co_await Await("an empty bag", [&] { return bag.BagSlot(0).IsEmpty(); });
}

}  // namespace

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "bag_tour", ZoMobile::Driver::Tour);
}
