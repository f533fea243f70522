/*
 * Plays the server's side of the personal, clan and premium storages and checks the packets that
 * go out and the items and coins that result. The fixture opens the personal warehouse, and a test
 * then makes a request, feeds in the reply and compares bag and storage. A move takes effect when
 * its answer is accepted, not when it is asked for, so the tests vary how answers come: refused,
 * doubled, late, after a close or from another storage. The list parser is checked on its own,
 * without a session.
 */
#include "base/log.h"
#include "session/items/items.h"
#include "session/items/storage_items.h"
#include "session/items/vip_storage.h"
#include "session/items/warehouse.h"
#include "session/nearby/states.h"
#include "tests/session/items/storage_packets.h"
#include "tests/session/session_rig.h"

namespace ZoMobile {

namespace {

constexpr u32 Potion = 389010000, Key = 800442000;

class Storage : public testing::Test {
protected:
    Storage() {
        bag.SetBagSlot(3, {.Id = Potion, .Duration = 1, .Count = 20});
        // This id comes back as the u16(0x1234) in the warehouse packets expected below.
        rig->States().RequestNpcEvent(0x1234);
        warehouse.RequestWarehouseOpen();
        // Place 25 is page 1, slot 1, at 24 slots a page: 1 * 24 + 1. The stack of 65533 lies two
        // below what a u16 can hold, so a deposit of 5 has to meet the cap.
        rig.Receive(0x45, u8(1), u8(1), u32(500), ByteSpan(StoredItems(192, {{25, {Potion, 1, 65533}}})));
        // The first amount is what the player carries, the second what the warehouse holds.
        rig.Receive(0xE9, u8(0xF3), u64(95'000'000'000), u64(700), u64(0));
        // Empties the list of sent packets, so that a test compares only what it caused itself.
        rig.Sent();
    }
    void OpenClan() { rig.Receive(0xD1, u8(1), u8(1), u32(40), ByteSpan(StoredItems(192))); }
    void OpenVip() {
        vip.RequestVipOpen(9);
        rig.Receive(VipOpened(false));
    }

    // Has to stay the first member, since the references below are taken from it while the fixture
    // is built.
    SessionRig rig;
    ZoInventory& bag = rig->Items().Inventory();
    WarehouseFamily& warehouse = rig->Warehouse();
    VipStorageFamily& vip = rig->VipStorage();
};

}  // namespace

// An extension does not tell its own width, so the parser has to find the one with which the whole
// list works out.
TEST(StorageList, FindsTheWidthOfExtensionsAndGivesUpOnRiddles) {
    std::array<ZoItemSlot, 2> two;
    for (std::size_t width : {6u, 7u}) {
        // The second record is the proof: with the wrong width its id would be read one byte off
        // and not come out as 8.
        const Bytes list =
            Packet(0, u32(7), i16(5), u16(1), u8(4), u32(1), LatinText{"ab"}, ByteSpan(Bytes(width, 9)),
                   u32(77), ByteSpan(StoredItems(1, {{0, {8, 1, 2}}})))
                .payload;
        ASSERT_TRUE(TryParseWarehouseItems(list, 0, two)) << width;
        EXPECT_EQ(two[0], (ZoItemSlot{7, 5, 1, 4, 0, 77}));
        EXPECT_EQ(two[1].Id, 8u);
    }
    // A plain record takes 17 bytes, so 192 of them need 3264 and the 3000 given can never
    // suffice. The parser has to give up instead of trying every combination of widths.
    std::array<ZoItemSlot, 192> all;
    EXPECT_FALSE(TryParseWarehouseItems(ForkingList(), 0, all));
}

TEST_F(Storage, WhereAnItemIsOnItsWayToIsNoFreePlace) {
    bag.SetBagSlot(3, {});
    // Takes 5 potions from page 1, slot 1 into bag place 0. That place is still empty but spoken
    // for, so the next free one is 1 until the refusal releases it.
    ASSERT_TRUE(warehouse.RequestWarehouseTransfer(false, 1, 1, 0, 5));
    EXPECT_EQ(rig->Items().FreeBagPosition(), 1);
    rig.Receive(0x45, u8(3), u8(0));
    EXPECT_EQ(rig->Items().FreeBagPosition(), 0);
}

TEST_F(Storage, ADepositWaitsForItsAnswerEvenOverAClose) {
    ASSERT_TRUE(warehouse.RequestWarehouseTransfer(true, 1, 1, 3, 5));
    EXPECT_THAT(rig.Sent(),
                ElementsAre(Packet(0x45, u8(2), u16(0x1234), Potion, u8(1), u8(3), u8(1), u32(5))));
    // One request at a time: while the deposit is unanswered, a move inside the warehouse is
    // refused too.
    EXPECT_FALSE(warehouse.RequestWarehouseSlotMove(1, 1, 2));
    warehouse.CloseWarehouse();
    // The second answer finds nothing waiting. Were it applied as well, the bag would end at 10
    // instead of 15.
    for (int answer = 0; answer < 2; ++answer) rig.Receive(0x45, u8(2), u8(1));
    EXPECT_EQ(bag.BagSlot(3).Count, 15);
    // 65533 + 5 would be 65538, which a u16 would wrap to 2; the count stops at 65535.
    EXPECT_EQ(warehouse.WarehouseItems()[25].Count, 65535);
}

TEST_F(Storage, ARefusalMovesNothing) {
    ASSERT_TRUE(warehouse.RequestWarehouseTransfer(false, 1, 1, 4, 2));
    rig.Receive(0x45, u8(3), u8(0));
    EXPECT_TRUE(bag.BagSlot(4).IsEmpty());
    // Drops the packet of the refused withdrawal, so that the list below holds the slot move
    // alone.
    rig.Sent();
    ASSERT_TRUE(warehouse.RequestWarehouseSlotMove(1, 1, 2));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(0x45, u8(4), u16(0x1234), Potion, u8(1), u8(1), u8(2))));
    rig.Receive(0x45, u8(4), u8(1));
    EXPECT_EQ(warehouse.WarehouseItems()[26].Id, Potion);
}

TEST_F(Storage, TheAnswerAboutCoinsIsNotTakenForALostOneAboutAnItem) {
    // 95,000,000,000 coins do not fit the bag's 32 bits, so it shows the highest value instead of
    // a wrapped one. The coin requests below still work with the full amount.
    EXPECT_EQ(bag.Gold(), UINT32_MAX);
    rig.Receive(WizPing);
    warehouse.RequestWarehouseTransfer(true, 0, 0, 3, 20);
    rig.Pump(8.1);
    rig.Receive(WizPing);  // asked later than for the item, so that its answer is lost
    rig.Sent();
    // The first is one above the largest transfer accepted, though more is carried; the second is
    // one above the 700 stored.
    EXPECT_FALSE(warehouse.RequestWarehouseCoinTransfer(true, 90'000'000'001));
    EXPECT_FALSE(warehouse.RequestWarehouseCoinTransfer(false, 701));
    ASSERT_TRUE(warehouse.RequestWarehouseCoinTransfer(true, 90'000'000'000));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(0xE9, u8(0xF4), u8(2), u16(0x1234), u64(90'000'000'000))));
    // This answer is about items while coins are being waited for, so the 20 potions offered
    // earlier must stay in the bag.
    rig.Receive(0x45, u8(2), u8(1));
    EXPECT_EQ(bag.BagSlot(3).Count, 20);
}

TEST_F(Storage, AnswersThatComeLateAreAboutWhatWasAskedFirst) {
    bag.SetBagSlot(4, {.Id = Key, .Count = 1});
    OpenVip();
    rig.Receive(WizPing);
    // After 8.1 seconds a new request is let through although the old one is unanswered, so two
    // are open in each storage at the end.
    for (int position : {3, 4}) {
        ASSERT_TRUE(warehouse.RequestWarehouseTransfer(true, 0, u8(position), u8(position), 1));
        ASSERT_TRUE(vip.RequestVipTransfer(true, u8(position), u8(position), 1));
        rig.Pump(8.1);
    }
    vip.RequestVipSetPassword("0042");  // which may be done at any time
    // The first answer belongs to place 3 and the second to place 4. The warehouse refuses and
    // then accepts, the premium storage does the reverse, so a mix-up of order or storage shows in
    // the ids below.
    rig.Receive(0x45, u8(2), u8(0));
    rig.Receive(0x45, u8(2), u8(1));
    rig.Receive(0x8B, u8(2), u8(1));
    rig.Receive(0x8B, u8(2), u8(0));
    EXPECT_EQ(std::tuple(warehouse.WarehouseItems()[3].Id, warehouse.WarehouseItems()[4].Id),
              std::tuple(0u, Key));
    EXPECT_EQ(std::tuple(vip.VipItems()[3].Id, vip.VipItems()[4].Id), std::tuple(Potion, 0u));
}

TEST_F(Storage, CoinsThatWereSpentElsewhereCannotBeStored) {
    rig.Receive(0xE9, u8(0xF3), u64(1000), u64(0), u64(0));
    // Spends 400 of the 1000 coins and leaves 600, which is now the limit for a deposit.
    rig.Receive(0x4A, u8(2), u32(400), u32(600));
    EXPECT_FALSE(warehouse.RequestWarehouseCoinTransfer(true, 601));
    EXPECT_TRUE(warehouse.RequestWarehouseCoinTransfer(true, 600));
}

TEST_F(Storage, TheClanKeepsItsOwnCoins) {
    OpenClan();
    // This is 2 to the power of 32, one more than the u32 amount in the clan's packet can carry.
    // The player does have that many.
    EXPECT_FALSE(warehouse.RequestWarehouseCoinTransfer(true, 4'294'967'296));
    ASSERT_TRUE(warehouse.RequestWarehouseCoinTransfer(true, 60));
    EXPECT_THAT(rig.Sent(),
                ElementsAre(Packet(0xD1, u8(2), u16(0), u32(900000000), u8(0), u8(0), u8(0), u32(60))));
    // An answer with the personal warehouse's opcode must not complete the clan's deposit, so the
    // 40 coins stay.
    rig.Receive(0x45, u8(2), u8(1));
    EXPECT_EQ(warehouse.WarehouseCoins(), 40u);
    rig.Receive(0xD1, u8(2), u8(1));
    // News of the personal coins arrives while the clan's storage is open. It is kept aside: 100
    // is shown until the close, and 800 after it.
    rig.Receive(0xE9, u8(0xF3), u64(1), u64(800), u64(0));
    EXPECT_EQ(warehouse.WarehouseCoins(), 100u);
    warehouse.CloseWarehouse();
    EXPECT_EQ(warehouse.WarehouseCoins(), 800u);
}

TEST_F(Storage, AShortListOpensNothing) {
    warehouse.CloseWarehouse();
    Log::Capture log;
    rig.Receive(0x45, u8(1), u8(1), u32(0), ByteSpan(StoredItems(191)));
    EXPECT_FALSE(warehouse.WarehouseIsOpen());
    // 191 records of 17 bytes make 3247, and the 6 bytes before them bring it to 3253.
    EXPECT_TRUE(log.Has("cozumlenemedi, bytes=3253"));
}

TEST_F(Storage, AKeyIsTakenOnceAndOnlyWhenItWasUsed) {
    bag.SetBagSlot(0, {.Id = Key, .Count = 3});
    OpenVip();
    // Place 3 holds potions, not a key.
    EXPECT_FALSE(vip.RequestVipUseKey(3));
    ASSERT_TRUE(vip.RequestVipUseKey(vip.VipKeyBagSlot()));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(0x8B, u8(1), u16(9), u8(0)),
                                        Packet(0x8B, u8(6), u16(9), Key, u8(0), u8(0), u8(0))));
    // The repeated answer must not take a second key: 3 becomes 2, not 1.
    for (int answer = 0; answer < 2; ++answer) rig.Receive(0x8B, u8(6), u8(1), u8(0), u32(1'800'000'000));
    EXPECT_EQ(bag.BagSlot(0).Count, 2);
    EXPECT_EQ(vip.VipExpiresAt(), 1'800'000'000u);
}

TEST_F(Storage, ThePremiumStorageGivesItemsBack) {
    OpenVip();
    rig.Receive(VipOpened(true, {{47, {.Id = Potion, .Duration = 1, .Count = 500}}}));
    rig.Sent();
    // The stack has to reach slot 0 first, because the withdrawal below takes its 300 from there
    // and leaves 200.
    ASSERT_TRUE(vip.RequestVipSlotMove(47, 0));
    rig.Receive(0x8B, u8(4), u8(1));
    ASSERT_TRUE(vip.RequestVipTransfer(false, 0, 27, 300));
    rig.Receive(0x8B, u8(3), u8(1));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(0x8B, u8(4), u16(0), Potion, u8(0), u8(47), u8(0), u16(500)),
                                        Packet(0x8B, u8(3), u16(0), Potion, u8(0), u8(0), u8(27), u16(300))));
    EXPECT_EQ(vip.VipItems()[0].Count, 200);
    EXPECT_EQ(bag.BagSlot(27).Count, 300);
}

TEST_F(Storage, ThePremiumStorageAsksForItsPasswordAndTakesItems) {
    int asked = 0;
    vip.OnVipPasswordRequired.Subscribe([&] { ++asked; });
    vip.RequestVipOpen(0);
    rig.Receive(0x8B, u8(11), u8(1));
    EXPECT_EQ(asked, 1);
    rig.Sent();
    // A password is exactly four digits, and it goes out as text, which keeps the leading zeros of
    // 0042.
    for (const char* wrong : {"123", "12345", "12a4"}) EXPECT_FALSE(vip.RequestVipEnterPassword(wrong));
    ASSERT_TRUE(vip.RequestVipEnterPassword("0042"));
    rig.Receive(VipOpened(true));
    ASSERT_TRUE(vip.RequestVipTransfer(true, 47, 3, 20));
    // Refused because the transfer before it is still unanswered.
    EXPECT_FALSE(vip.RequestVipTransfer(true, 46, 3, 1));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(0x8B, u8(11), u8(4), AsBytes("0042")),
                                        Packet(0x8B, u8(2), u16(0), Potion, u8(0), u8(3), u8(47), u16(20))));
    // Closing does not forget the open transfer; its answer still moves all 20 potions.
    vip.CloseVipWarehouse();
    rig.Receive(0x8B, u8(2), u8(1));
    EXPECT_TRUE(bag.BagSlot(3).IsEmpty());
    EXPECT_EQ(vip.VipItems()[47].Count, 20);
}

}  // namespace ZoMobile
