/*
 * Prints the time for opening a full bag, showing a tooltip and reading two packets built to be
 * hard to parse. The items rig supplies the inventory and the session, and the times themselves
 * have no limit here.
 */
#include <chrono>
#include <cstdio>

#include "session/items/storage_items.h"
#include "tests/session/items/storage_packets.h"
#include "tests/windows/items/items_rig.h"
#include "windows/items/bag/inventory_window.h"
#include "windows/items/trade/trade_offers.h"

namespace ZoMobile {

template <class Work>
static double Milliseconds(Work work, int times = 1) {
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < times; ++i) work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count() /
           times;
}

TEST_F(ItemsTest, TheFullBagAndATooltip) {
    auto& window = Add<ZoInventoryWindow>();
    // Even positions get one Sword + 3, odd ones 51 potions, until every position is taken.
    for (int position = 0; position < ZoInventory::HaveMax; ++position)
        Put(position, position % 2 ? Potion : Sword + 3, u16(position % 2 * 50 + 1));
    auto openAndClose = [&] {
        window.Open();
        // Drawn before the window closes, so the finished draw list is part of each opening.
        canvas->Drawing();
        Frames(1);
        window.Close();
    };
    const double first = Milliseconds(openAndClose), again = Milliseconds(openAndClose, 20);
    std::printf("bag: first opening %.2f ms, later ones %.2f ms (%.3f of the first)\n", first, again,
                again / first);

    ZoItemTooltipWindow tooltip;
    bool other = false;
    const double shown = Milliseconds(
        [&] { tooltip.Show({.Id = (other = !other) ? 149901000u : 189901000u}, {.session = &*rig}); }, 100);
    std::printf("tooltip: %.3f ms (%.3f of a frame)\n", shown, shown / (1000.0 / 60));
}

TEST_F(ItemsTest, ListsThatProvokeBacktracking) {
    std::array<ZoItemSlot, 192> slots;
    const Bytes list = ForkingList();
    // The list has to be refused, so the parser cannot stop early at a reading that fits.
    std::printf("warehouse list: %.2f ms\n",
                Milliseconds([&] { EXPECT_FALSE(TryParseWarehouseItems(list, 0, slots)); }));

    // At every other byte a record can begin, in more than one width.
    ZoByteBuffer result = ZoByteBuffer::Of(u8(7), u8(1), u32(0), u16(255));
    // Behind a head of 1 + 1 + 4 + 2 = 8 bytes come 4000 * 2 = 8000 more.
    for (int i = 0; i < 4000; ++i) result.Write(u16(0x0010));
    std::printf("trade result: %.2f ms\n",
                Milliseconds([&] { TradeOffers().ApplyDone(Inventory(), result.View()); }));
}

}  // namespace ZoMobile
