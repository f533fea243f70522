/*
 * Moves items between the bag and the three warehouses, which speak under the opcodes 0x45
 * (personal), 0xD1 (clan) and 0x8B (premium). A test opens one with a packet, drags or taps slots,
 * and checks the request that goes out and what the answer changes. The requests name the source
 * slot, the goal and the count, so choosing the goal is the client's work. The last test reads the
 * premium layout without a session's packets.
 */
#include "session/items/vip_storage.h"
#include "session/items/warehouse.h"
#include "session/nearby/states.h"
#include "tests/session/items/storage_packets.h"
#include "tests/windows/items/items_rig.h"
#include "ui/widgets/merchant_slot.h"
#include "windows/items/bag/inventory_window.h"
#include "windows/items/storage/vip_layout.h"
#include "windows/items/storage/vip_window.h"
#include "windows/items/storage/warehouse_window.h"

namespace ZoMobile {

TEST_F(ItemsTest, ADepositFindsAStackWithRoomOrAnEmptyPlace) {
    Add<ZoWarehouseWindow>();
    rig->States().RequestNpcEvent(9);
    rig->Warehouse().RequestWarehouseOpen();
    rig.Receive(0x45, u8(1), u8(1), u32(0),
                ByteSpan(StoredItems(192, {{0, {Sword, 1, 1}}, {2, {Potion, 1, 1999}}})));
    rig.Sent();
    struct Case {
        u16 count;
        u32 expiration;
        const char* onto;
        u8 goal;
    };
    // The stack in place 2 holds 1999 and a stack ends at 9999. So 8000 more fit and join it even
    // when dropped on the empty place 5. With 8001 they do not: dropped on the stack they go to
    // the first empty place, 1, and dropped on 5 they stay there. A different expiration also
    // prevents joining. A drop on no slot at all looks for a stack first.
    for (Case c : {Case{8000, 0, "Slot_Bank_5", 2},
                   {8001, 0, "Slot_Bank_2", 1},
                   {8001, 0, "Slot_Bank_5", 5},
                   {1, 77, "Slot_Bank_2", 1},
                   {1, 0, "Status", 2}}) {
        Inventory().SetBagSlot(3, {.Id = Potion, .Count = c.count, .Expiration = c.expiration});
        Drag("Slot_Bag_3", c.onto);
        EXPECT_THAT(rig.Sent(),
                    ElementsAre(Packet(0x45, u8(2), u16(9), Potion, u8(0), u8(3), c.goal, u32(c.count))))
            << c.count << c.onto;
        // The refusal ends the wait and leaves both sides as they were, so the next case starts
        // from the same stock.
        rig.Receive(0x45, u8(2), u8(0));
        EXPECT_TRUE(Reads("Sunucu islemi reddetti"));
    }
    Drag("Slot_Bag_3", "Slot_Bag_4");
    EXPECT_TRUE(Reads("Canta icinde tasima icin envanteri kullan"));
    // A tap chooses the slot to move from and asks for a goal. The steps below show two things
    // that end this choice: a change of the inventory and a drag.
    TapOn("Slot_Bag_3");
    EXPECT_TRUE(Reads("Hedef yuvaya dokun"));
    Inventory().SetGold(7);  // which ends the choice
    EXPECT_FALSE(Reads("Hedef yuvaya dokun"));
    TapOn("Slot_Bag_3");
    Finger(InputEvent::Kind::PointerDown, At("Slot_Bag_3"));
    for (auto kind : {InputEvent::Kind::PointerMove, InputEvent::Kind::PointerUp}) Finger(kind, {1, 1});
    EXPECT_FALSE(Reads("Hedef yuvaya dokun")) << "nor after a drag to nowhere";
    rig->Disconnect();
    EXPECT_FALSE(Seen("Slot_Bank_0"));
}

TEST_F(ItemsTest, WithoutItsPromptTheWarehouseStillMovesItems) {
    const Files::TemporaryFolder content;
    // This layout has no children, so the prompt for an amount cannot be built. Coins then cannot
    // be moved, but a single sword needs no amount and goes at once.
    UseLayout(content, "re_tradecount", R"({"rect": [0, 0, 200, 100]})");
    Add<ZoWarehouseWindow>();
    Put(3, Sword);
    rig.Receive(0xD1, u8(1), u8(1), u32(40), ByteSpan(StoredItems(192)));
    rig.Sent();
    TapOn("btn_gold");
    EXPECT_FALSE(Seen("ClientTradeCount"));
    Drag("Slot_Bag_3", "Slot_Bank_0");
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(0xD1, u8(2), u16(0), Sword, u8(0), u8(3), u8(0), u32(1))));
}

TEST_F(ItemsTest, ClanCoinsWhoseAnswerWasLostAreNotAddedWithAnItem) {
    Add<ZoWarehouseWindow>();
    Put(3, Sword);
    rig.Receive(0xE9, u8(0xF3), u64(100), u64(0), u64(0));
    rig.Receive(0xD1, u8(1), u8(1), u32(40), ByteSpan(StoredItems(192)));
    rig.Receive(WizPing);
    // 60 coins would make the clan's 40 into 100 if their answer came.
    ASSERT_TRUE(rig->Warehouse().RequestWarehouseCoinTransfer(true, 60));
    rig.Pump(8.1);
    rig.Receive(WizPing);  // asked later than for the coins
    Drag("Slot_Bag_3", "Slot_Bank_0");
    // The answer does not say what it is for. The first must be given to the sword, as the coins'
    // request has been given up, and the second finds nothing waiting. So the clan's gold stays
    // 40.
    for (int answer = 0; answer < 2; ++answer) rig.Receive(0xD1, u8(2), u8(1));
    EXPECT_EQ(rig->Warehouse().WarehouseItems()[0].Id, Sword);
    EXPECT_TRUE(Reads("Klan Gildra: 40"));
}

TEST_F(ItemsTest, ThePremiumWarehouseSendsOnlyWhatWasAskedAboutAndClosesWithTheBag) {
    auto& bag = Add<ZoInventoryWindow>();
    auto& vault = Add<ZoVipWarehouseWindow>();
    Put(3, Potion, 9);
    ZoVipWarehouseWindow::OpenFromNpc(9);
    rig.Receive(VipOpened(true, {{4, {Potion, 1, 2}}}));
    rig.Sent();
    Drag("Slot_Bag_3", "Vip_0");
    Fill("10");
    TapOn("btn_ok");
    EXPECT_TRUE(Reads("Geçerli adet gir."));
    Fill("5");
    // The slot still holds 9 pieces, so the count of 5 would fit. It is the changed item that must
    // stop the request.
    Put(3, 389030000, 9);
    TapOn("btn_ok");
    EXPECT_THAT(rig.Sent(), IsEmpty());
    Put(3, Potion, 9);
    Drag("Slot_Bag_3", "Vip_0");
    // Nothing is typed this time, so the prompt offers the whole stack of 9. It goes to place 4,
    // where the same potion lies, and not to Vip_0 where it was dropped.
    TapOn("btn_ok");
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(0x8B, u8(2), u16(0), Potion, u8(0), u8(3), u8(4), u16(9))));
    bag.Close();
    EXPECT_FALSE(vault.Visible());
}

TEST_F(ItemsTest, BehindTheQuestionForItsPasswordThePremiumWarehouseIsEmpty) {
    constexpr u8 EnterPassword = 11;
    Add<ZoInventoryWindow>();
    Add<ZoVipWarehouseWindow>();
    // Counts the slots that show an item; an id of 0 marks an empty one.
    auto items = [&] {
        const auto slots = Seen("ZO_VIP_Warehouse")->AllBelow<MerchantSlot>();
        return std::ranges::count_if(slots, [](const MerchantSlot* slot) { return slot->ItemId != 0; });
    };
    ZoVipWarehouseWindow::OpenFromNpc(9);
    rig.Receive(VipOpened(true, {{4, {Potion, 1, 2}}}));
    EXPECT_EQ(items(), 1);
    ZoVipWarehouseWindow::OpenFromNpc(9);
    // The contents from the first opening are still known when the password is asked for, and must
    // no longer be seen.
    rig.Receive(0x8B, EnterPassword, u8(1));
    // The second round shows that a wrong password brings the same question back, with the slots
    // still empty.
    for (int attempt = 0; attempt < 2; ++attempt) {
        EXPECT_EQ(items(), 0);
        Fill("1234");
        TapOn("btn_ok");
        EXPECT_FALSE(Seen("ClientTradeCount"));
        rig.Receive(0x8B, EnterPassword, u8(2));  // a wrong one
        EXPECT_TRUE(Reads("VIP depo şifresi"));
    }
}

TEST_F(ItemsTest, OfThePremiumLayoutOnlyTheLeftPartCounts) {
    SceneObject& panel = AddElement(*canvas, "Panel", {}).Owner();
    // The two areas at 334 and 335 mark the border: the first counts and the second does not.
    // Nothing is taken from base_notice, nor from btn_gold and its caption. The text of str_page
    // is found inside an image and starts at "1" whatever the layout says.
    const VipLayout layout = VipLayout::Build(R"({"rect": [0, 0, 700, 500], "children": [
        {"type": "area", "id": "0", "areaType": 3, "rect": [334, 0, 380, 45]},
        {"type": "area", "id": "1", "areaType": 3, "rect": [335, 0, 380, 45]},
        {"type": "base", "id": "base_notice", "children": [{"type": "area", "id": "2", "areaType": 3, "rect": [0, 0, 9, 9]}]},
        {"type": "button", "id": "btn_gold", "rect": [0, 0, 9, 9], "children": [{"type": "string", "rect": [0, 0, 9, 9]}]},
        {"type": "image", "children": [{"type": "string", "id": "str_page", "text": "7", "rect": [0, 0, 9, 9]}]}]})",
                                              panel, [] {});
    ASSERT_EQ(layout.areas.size(), 1u);
    EXPECT_EQ(layout.areas[0].id, "0");
    EXPECT_EQ(panel.Children().size(), 1u);
    EXPECT_EQ(Text("str_page"), "1");
    EXPECT_THROW(VipLayout::Build("{}", panel, [] {}), DataError);
}

}  // namespace ZoMobile
