/*
 * Drives the player's own stall, visits to other stalls, stall previews and two neighbouring
 * families through a session rig: packets from the server go in with Receive, requests go out
 * through the families, and Sent tells what has left. Reading Sent also empties it, so a later
 * check sees just the packets since the one before. The first byte after the opcode says what kind
 * of message it is, and a request and its answer usually share it. A request that is refused
 * returns false and adds nothing to Sent. Much of the state waits for the answer, so the order of
 * requests and packets matters.
 */
#include "session/merchants/stalls.h"

#include "session/items/warehouse.h"
#include "session/merchants/offline_merchant.h"
#include "session/merchants/premium.h"
#include "tests/session/merchants/customer.h"

namespace ZoMobile {
namespace {

using State = PlayerMerchantState;

struct Stalls : testing::Test {
    Stalls() { TellOwnRecord(rig); }
    /// Its stall wants three of an item that is whole at 900.
    void VisitBuyer() {
        rig.Receive(StallAppears(9, 1));
        stalls.RequestMerchantLook(9);
        // One wanted item takes 4 + 2 + 2 + 4 = 12 bytes: item, count, durability, price. The
        // zeros behind it fill the other eleven places of the stall.
        rig.Receive(WizMerchant, u8(35), u8(1), u16(9), u32(77), u16(3), i16(900), u32(10),
                    ByteSpan(Bytes(11 * 12)));
    }
    // Has to stay the first member: the references below are bound through it, and members are
    // initialised in the order they are declared.
    SessionRig rig;
    StallsFamily& stalls = rig->Stalls();
    ZoInventory& bag = rig->Items().Inventory();
    std::string error;
};

TEST_F(Stalls, ASellingStallFromItsSetupToItsEnd) {
    bag.SetBagSlot(2, {77, 1, 30});
    stalls.RequestMerchantOpen();
    rig.Receive(WizMerchant, u8(1), i16(1));
    // The price fits into 32 bits without a sign but not with one, and the flag alone decides
    // whether it is taken.
    EXPECT_FALSE(stalls.RequestMerchantAdd(2, 21, 4'290'000'000, false, 1, error));
    EXPECT_TRUE(stalls.RequestMerchantAdd(2, 21, 4'290'000'000, true, 1, error));
    // The bag slot counts as listed from the request on, before the server has answered.
    EXPECT_TRUE(stalls.IsBagSlotListed(2));
    rig.Receive(WizMerchant, u8(3), i16(1), u32(77), u16(0), i16(0), u32(0), u8(0), u8(1));
    stalls.RequestMerchantInsert(std::string(45, 'a'), error);
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizMerchant, u8(1)),
                                        Packet(Varlock, u8(0xB5), u8(3), u32(77), u16(21), u32(4'290'000'000),
                                               u8(2), u8(1), u8(0), u8(1)),
                                        Packet(WizMerchant, u8(7), GameText{std::string(40, 'a')})));
    // 3 is the player's own id here, so the own stall shows up among the displays too, and the
    // closing packet below takes it away by the same id.
    rig.Receive(WizMerchant, u8(7), u16(1), GameText{"a"}, u16(3), u8(0), u32(0), u32(77));
    EXPECT_EQ(stalls.MerchantMode(), State::Selling);
    EXPECT_EQ(stalls.MerchantDisplays().at(3).Items[0], 77u);
    bag.BagSlot(2).Count = 40;  // as when a letter brought more of them
    // Makes 40 the count that later losses are measured from. Against the 30 from the time of
    // listing, the 35 below would not look like a sale.
    stalls.SyncOwnSlotsWithBag();
    bag.BagSlot(2).Count = 35;
    rig.Receive(WizMerchant, u8(9), u32(77), GameText{"Marisk"});
    // The sale names no count, so it is taken from the bag: 40 - 35 = 5 are gone, and 21 - 5 = 16
    // stay listed.
    EXPECT_EQ(stalls.MerchantOwnSlots()[1].value().Count, 16);
    rig.Receive(WizMerchant, u8(2), u16(3));
    EXPECT_EQ(stalls.MerchantMode(), State::None);
    EXPECT_THAT(stalls.MerchantDisplays(), IsEmpty());
}

// The answers to a cancel carry only success or failure, so each one belongs to the oldest cancel
// still open: the first frees slot 2, the refusal leaves slot 3 listed, and the third frees slot
// 4.
TEST_F(Stalls, ItemsAreGivenBackInTurnByAnswersWithoutTheirPlaces) {
    rig.Receive(WizPing);
    rig.Receive(WizMerchant, u8(1), i16(1));
    for (u8 slot : {2, 3, 4}) {
        bag.SetBagSlot(slot, {77, 1, 30});
        stalls.RequestMerchantAdd(slot, 1, 10, false, slot, error);
        rig.Receive(WizMerchant, u8(3), i16(1), u32(77), u16(0), i16(0), u32(0), u8(0), slot);
        stalls.RequestMerchantCancel(slot);
    }
    rig.Receive(WizMerchant, u8(4), i16(1));
    EXPECT_FALSE(stalls.IsBagSlotListed(2));
    rig.Receive(WizMerchant, u8(4), i16(-1));
    rig.Receive(WizMerchant, u8(4), i16(1));
    EXPECT_TRUE(stalls.IsBagSlotListed(3));
    EXPECT_FALSE(stalls.IsBagSlotListed(4));
}

TEST_F(Stalls, WishesArePaidWithCoinsBeyond32Bits) {
    rig.Receive(WizMerchant, u8(33), i16(1));
    // Two at 0x8000'0000 cost 0x1'0000'0000, which would wrap to 0 in 32 bits and look free. The
    // wallet set below holds exactly that sum, and that is enough.
    EXPECT_FALSE(stalls.RequestBuyMerchantInsert({{77, 2, 0x8000'0000}}, error));
    rig->Warehouse().SetWalletCoins(0x1'0000'0000);
    EXPECT_TRUE(stalls.RequestBuyMerchantInsert({{77, 2, 0x8000'0000}}, error));
    EXPECT_THAT(rig.Sent(),
                ElementsAre(Packet(WizMerchant, u8(34), u8(1), u32(77), u16(2), u32(0x8000'0000))));
    rig.Receive(WizMerchant, u8(34), u8(1));
    EXPECT_EQ(stalls.MerchantOwnWishes().size(), 1u);
}

TEST_F(Stalls, AnUnansweredVisitIsAskedAgainAndOnePurchaseWaitsAtATime) {
    rig.Receive(StallAppears(9));
    stalls.RequestMerchantLook(9);
    // With the first question still open, this sends a leave (8) and then asks again. The third
    // call below comes after the list has arrived and sends nothing.
    stalls.RequestMerchantLook(9);
    rig.Receive(SellerList(9, 77, 5, 100));
    stalls.RequestMerchantLook(9);
    // 28 is refused as a place in the bag, and the same purchase into place 4 goes out. A second
    // one has to wait until the server answers the first.
    EXPECT_FALSE(stalls.RequestMerchantBuy(0, 5, 28, error));
    EXPECT_TRUE(stalls.RequestMerchantBuy(0, 5, 4, error));
    EXPECT_FALSE(stalls.RequestMerchantBuy(0, 5, 4, error));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizMerchant, u8(5), u16(9)), Packet(WizMerchant, u8(8)),
                                        Packet(WizMerchant, u8(5), u16(9)),
                                        Packet(WizMerchant, u8(6), u32(77), u16(5), u8(0), u8(4))));
    // The 0 after the item is what the stall has left, so its place 0 becomes empty. The answer
    // also ends the wait.
    rig.Receive(WizMerchant, u8(6), i16(1), u32(77), u16(0), u8(0));
    EXPECT_TRUE(stalls.MerchantLookSlots()->at(0).IsEmpty());
    EXPECT_FALSE(stalls.MerchantBuyBusy());
}

TEST_F(Stalls, AStallIsOccupiedThoughTheOneBeforeDidNotOpen) {
    // 9 appears as a buying stall and 10 as a selling one, so the two visits are refused by
    // different messages, 35 and 5.
    for (u16 sid : {9, 10}) rig.Receive(StallAppears(sid, sid == 9));
    stalls.RequestMerchantLook(9);
    rig.Receive(WizMerchant, u8(35), u8(0));
    // The refusal of 9 must have ended that visit, or the refusal of this one could leave an old
    // id behind.
    stalls.RequestMerchantLook(10);
    rig.Receive(WizMerchant, u8(5), i16(-7), LatinText{"Marisk"});
    EXPECT_EQ(stalls.MerchantLookSid(), 0);
}

TEST_F(Stalls, OnlyWholeItemsAreSoldIntoAStall) {
    VisitBuyer();
    // One point below the 900 that the stall asks for is already too little.
    bag.BagSlot(4) = {77, 899, 1};
    EXPECT_FALSE(stalls.RequestBuyMerchantSell(4, 0, 1, error));
    bag.BagSlot(4).Duration = 900;
    stalls.RequestBuyMerchantSell(4, 0, 1, error);
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizMerchant, u8(35), u16(9)),
                                        Packet(WizMerchant, u8(36), u8(4), u8(0), u16(1))));
}

TEST_F(Stalls, ABuyingStallTellsWhatItStillWants) {
    VisitBuyer();
    bag.BagSlot(4) = {77, 900, 2};
    ASSERT_TRUE(stalls.RequestBuyMerchantSell(4, 0, 1, error));
    // The last number is what the stall still wants: 3 - 1 = 2. The answer also lets the next sale
    // go out.
    rig.Receive(WizMerchant, u8(37), u8(1), u8(0), u16(2));
    EXPECT_EQ(stalls.MerchantLookSlots()->at(0).Count, 2);
    EXPECT_TRUE(stalls.RequestBuyMerchantSell(4, 0, 1, error));
    rig.Receive(WizMerchant, u8(29));
    EXPECT_EQ(stalls.MerchantLookSid(), 0);
}

TEST_F(Stalls, PreviewsShowItemsAndTheirPrices) {
    // The items lie by place, and the 0 keeps place 1 empty, so 78 belongs to place 2.
    rig.Receive(WizMerchant, u8(49), u8(1), u16(9), i8(0), u8(1), u32(77), u32(0), u32(78));
    // Prices come in a packet of their own, each followed by its flag, in the same order as the
    // items. The pair for the empty place must be there too, or 600 would move to place 1.
    rig.Receive(WizMerchant, u8(50), u8(1), u16(9), u8(0), u8(1), u32(500), u8(1), u32(0), u8(0), u32(600),
                u8(0));
    const MerchantDisplay& sells = stalls.MerchantDisplays().at(9);
    EXPECT_EQ(std::tuple(sells.Items[2], sells.Prices[2], sells.IsTC[0], sells.IsTC[2], sells.Visible()),
              std::tuple(78u, 600u, true, false, 8));
    rig.Receive(WizMerchant, u8(40), u16(10), u32(77), u32(78));
    EXPECT_EQ(stalls.MerchantDisplays().at(10).State, MerchantDisplay::Buys);
    EXPECT_EQ(stalls.MerchantDisplays().at(10).Items[1], 78u);
}

TEST_F(Stalls, PreviewsAreAskedForOnceAndOneAfterTheOther) {
    for (u16 sid : {9, 9, 10}) rig.Receive(StallAppears(sid));
    // No time passes between these ticks, so 10 has to wait although it is already known. 9
    // appeared twice and is still asked for once.
    for (int frame = 0; frame < 3; ++frame) stalls.TickPlayerMerchant();
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizMerchant, u8(49), u16(9))));
    rig.clock.Pass(0.125);
    stalls.TickPlayerMerchant();
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizMerchant, u8(49), u16(10))));
}

TEST(StallProtocol, SellerListsWithExtensionsAndFlags) {
    // The lengths in bytes of the item's extension, of what follows it, and of the flags at the
    // end, and whether such a list is accepted.
    const struct {
        std::size_t extension, tail, flags;
        bool whole;
    } cases[] = {{3, 6, 0, true}, {3, 7, 12, true}, {3, 7, 13, false}, {3, 6, 11, false}, {65, 6, 0, false}};
    for (const auto& c : cases) {
        // An item has 4 + 2 + 2 + 4 + 4 = 16 bytes before its extension, and the zeros for the
        // other eleven places count 16 each. The flags are one byte for each of twelve places, so
        // 11 or 13 of them spoil the list, while none at all is fine.
        const auto list =
            Packet(0, u16(9), u32(77), u16(1), i16(1), u32(5), u32(1), u16(c.extension),
                   ByteSpan(Bytes(c.extension + c.tail + 11 * 16)), ByteSpan(Bytes(c.flags, 1)));
        const auto stall = ZoPlayerMerchantProtocol::TryReadSellerList(list.payload, 0);
        ASSERT_EQ(stall.has_value(), c.whole) << c.extension << " " << c.tail << " " << c.flags;
        if (stall) EXPECT_EQ(stall->Items[0].IsTC, c.flags != 0);
    }
}

TEST_F(Stalls, TheApprentices) {
    OfflineMerchantFamily& merchant = rig->OfflineMerchant();
    SlaveMerchantData data;
    auto panel = merchant.OnSlaveMerchantPanel.Subscribe([&](const SlaveMerchantData& told) { data = told; });
    // The coins are the second number, and the bag begins after 12 * 6 = 72 bytes.
    rig.Receive(Varlock, u8(0xF9), u8(1), u8(3), u32(5), u32(6), ByteSpan(Bytes(12 * 6)), u32(77), u16(2));
    EXPECT_EQ(data.Coins, 6u);
    EXPECT_EQ(data.BagId[0], 77u);
    rig.Receive(Varlock, u8(0xF9), u8(1), u8(6));
    // A false first choice goes out as 2, here and for the priest, while the priest's other flags
    // go out as 1 and 0.
    merchant.RequestSlavePriceBox(500, false);
    merchant.RequestSlavePriest(false, 60, true, false, true, true);
    EXPECT_THAT(rig.Sent(),
                ElementsAre(Packet(Varlock, u8(0xE9), u8(6), u8(0)),
                            Packet(Varlock, u8(0xE9), u8(5), u32(500), u8(2)),
                            Packet(Varlock, u8(0xEB), u8(2), u8(60), u8(1), u8(0), u8(1), u8(1))));
    rig.Receive(Varlock, u8(0xEB), u8(1));
    EXPECT_TRUE(merchant.SlavePriestBarOpen());
}

TEST_F(Stalls, ASwitchOfThePremiumIsAnsweredOnce) {
    PremiumFamily& premium = rig->Premium();
    std::vector<bool> results;
    auto told = premium.OnPremiumSwitchResult.Subscribe([&](bool ok) { results.push_back(ok); });
    // Names two premiums, 3 and 7, with 3 in use. It therefore confirms a switch to 3 but not one
    // to 7.
    const auto list = Packet(WizPremium, u8(1), u8(5), u8(3), u16(9), u8(7), u16(48), u8(3), u32(0));
    premium.SwitchPremium(3);
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizPremium, u8(4), u8(3))));
    rig.Receive(list);
    premium.SwitchPremium(7);
    // Two packets follow the switch to 7, and together they must give a single false.
    rig.Receive(WizPremium, u8(4));
    rig.Receive(list);
    EXPECT_THAT(results, ElementsAre(true, false));
    EXPECT_EQ(premium.Premiums().size(), 2u);
}

}  // namespace
}  // namespace ZoMobile
