/*
 * Moves items and coins between the bag and three stores, and after most drags waits for the
 * session's own lists to show the move. The moves build on one another: the sword taken into bag
 * slot 27 is later dragged from there to another page, and the vault must be unlocked with its key
 * before it takes potions. The references to bag, warehouse and vault stay in use to the end and
 * show the state after each answer.
 */
#include "session/items/items.h"
#include "session/items/vip_storage.h"
#include "session/items/warehouse.h"
#include "session/nearby/nearby.h"
#include "session/nearby/states.h"
#include "session/session.h"
#include "tests/driver/visit.h"
#include "tests/tours/bag_steps.h"
#include "windows/items/storage/vip_window.h"

// At the innkeeper's: the own warehouse, the clan's, and the premium one.

namespace ZoMobile::Driver {

namespace {

constexpr std::uint32_t Life = 389010000, Mana = 389030000, Key = 800442000, Unique = 149901000;

// Starts and ends with a line break, so it can stand between two steps of a script. Typing("750")
// gives a line that taps the count field and a line that types 750; the vault's password goes
// through the same field.
std::string Typing(const std::string& text) {
    return "\ntap ClientTradeCount/Count\ntype \"" + text + "\"\n";
}

Routine Tour(Visit& visit) {
    visit.StandAt("Selvora", {811, 4.8f, 498});
    co_await visit.Enter();
    ZoInventory& bag = visit.session->Items().Inventory();
    WarehouseFamily& warehouse = visit.session->Warehouse();
    VipStorageFamily& vault = visit.session->VipStorage();
    std::uint16_t innkeeper = 0;
    // Zero means not found yet, and the nearby NPCs are gone through again until one with
    // prototype 1101 has appeared.
    co_await Await("the innkeeper", [&] {
        for (const auto& [id, npc] : visit.session->Nearby().NearbyNpcs())
            if (npc.ProtoId == 1101) innkeeper = id;
        return innkeeper != 0;
    });
    visit.session->States().RequestNpcEvent(innkeeper);
    co_await visit.Do("wait \"Depoyu kullan.\"\npicture storage-inn\ntap \"Klan kur.\"");
    co_await AwaitNotice("Zaten bir klandasın.");
    // The first talk went into founding a clan, which is refused to a member of one, so the
    // innkeeper has to be addressed again for the warehouse.
    visit.session->States().RequestNpcEvent(innkeeper);
    co_await visit.Do("wait \"Günün bizim\"\ntap \"Depoyu kullan.\"");

    // Here the item moves by taps, first on the item and then on the slot it should go to; the
    // later moves are drags.
    co_await visit.Do(
        "wait Slot_Bank_0\ntap Slot_Bank_0\nwait \"Hedef yuvaya\"\npicture storage-warehouse\ntap "
        "\"Kapat\"\ntap Slot_Bag_27");
    co_await Await("the sword in the bag", [&] { return bag.BagSlot(27).Id == Unique; });
    co_await visit.Do("drag " + BagSlotOf(bag, Life) + " Slot_Bank_23");
    // The potions are dropped on slot 23 but join the stack of their kind in slot 10, whose count
    // has to reach 170.
    co_await Await("one stack of potions", [&] { return warehouse.WarehouseItems()[10].Count == 170; });
    co_await visit.Do("tap btn_gold_warehouse" + Typing("500000") +
                      "picture storage-coins\ntap \"Tamam\"\nwait \"Depo Gildra: 2,000,000\"\n"
                      "tap btn_page_up\ndrag Slot_Bag_27 Slot_Bank_1");
    // One tap on btn_page_up leads from the first page round to the last. A page has 24 slots, so
    // slot 1 of the page with index 7 is entry 7 * 24 + 1 = 169 of the whole list.
    co_await Await("the sword on the last page",
                   [&] { return warehouse.WarehouseItems()[7 * 24 + 1].Id == Unique; });
    co_await visit.Do("tap btn_close\ngone Slot_Bank_0");

    warehouse.RequestClanWarehouse();
    co_await visit.Do("wait \"Klan Bankası\"\ntap btn_gold" + Typing("750") +
                      "tap \"Tamam\"\nwait \"Klan Gildra: 750\"\ntap btn_close");

    ZoVipWarehouseWindow::OpenFromNpc(innkeeper);
    // The order is fixed by the lock: the key is dragged on, a password is set and the activation
    // awaited, and only then are potions dropped into slot 7.
    co_await visit.Do("wait VipKey\npicture storage-vip-locked\ndrag " + BagSlotOf(bag, Key) + " VipKey" +
                      Typing("4711") + "tap \"Tamam\"\nwait \"etkinleşti\"\ndrag " + BagSlotOf(bag, Mana) +
                      " Vip_7\npicture storage-vip-count\ntap \"Tamam\"");
    co_await Await("potions in the vault", [&] { return vault.VipItems()[7].Count == 20; });
    // This time the vault is opened by its own button, away from the innkeeper. A wrong password
    // comes first and must be refused, and the right one is then typed into the same window.
    co_await visit.Do("tap VIPClose\ngone VipKey\ntap Btn_VipVault\nwait \"VIP depo şifresi\"" +
                      Typing("1174") + "tap \"Tamam\"\nwait \"reddetti\"\npicture storage-vip-wrong" +
                      Typing("4711") + "tap \"Tamam\"");
    // The drag out of the vault needs it open, and the script above ends before the answer to the
    // password.
    co_await Await("the vault from afar", [&] { return vault.VipIsOpen(); });
    co_await visit.Do(
        "tap btn_open_cos\npause 0.1\npicture storage-vip\ndrag Vip_7 Slot_Bag_26\ntap \"Tamam\"");
    co_await Await("potions in the bag", [&] { return bag.BagSlot(26).Id == Mana; });
}

}  // namespace

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "storage_tour", ZoMobile::Driver::Tour);
}
