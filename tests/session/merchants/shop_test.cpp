/*
 * Checks buying and selling at merchants, from the basket and its plan over the request to the
 * server's answer. A merchant opens when the server names a group of goods, and requests carry
 * that group and the NPC it belongs to. Bag, coins and points change with the answer, and one
 * trade at a time may be open. The last tests cover the planning of a basket and the reading of
 * the catalog file without any packets.
 */
#include "session/merchants/shop.h"

#include "session/merchants/services.h"
#include "session/nearby/states.h"
#include "session/self/self.h"
#include "tests/session/merchants/customer.h"

namespace ZoMobile {
namespace {

constexpr ZoMerchantCatalog::Product Sword{.ItemId = 77, .Duration = 900, .Index = 5, .Line = 2};

struct Shop : testing::Test {
    Shop() {
        TellOwnRecord(rig);
        // Both groups sell the same product, so tests can tell coins from points by the group
        // alone.
        ZoMerchantCatalog::Use({{101, {Sword}}, {249000, {Sword}}});
        rig->States().RequestNpcEvent(40);
        rig.Sent();
    }
    SessionRig rig;
    ShopFamily& shop = rig->Shop();
    ZoInventory& bag = rig->Items().Inventory();
    ZoMerchantBasket basket;
    std::string error;
};

TEST_F(Shop, APurchaseCountsOnceTheServerConfirmsIt) {
    rig.Receive(WizTradeNpc, i32(101));
    basket.AddBuy(Sword, 1, false, error);
    ASSERT_TRUE(shop.RequestMerchantBasket(basket, false, error)) << error;
    rig.clock.Pass(60);
    // Time does not release the basket. A second purchase could otherwise be paid for while the
    // first is merely slow; the delay is only reported.
    EXPECT_FALSE(shop.RequestMerchantBasket(basket, false, error));
    EXPECT_TRUE(shop.MerchantResponseDelayed());
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizItemTrade, u8(1), i32(101), u16(40), u8(1), u32(77), u8(0),
                                               u16(1), u8(2), u8(5))));
    // The short answer is dropped without ending the wait, so the full one after it still counts.
    rig.Receive(WizItemTrade, u8(1), u32(9000), u32(0));  // a byte short
    EXPECT_TRUE(bag.BagSlot(0).IsEmpty());
    rig.Receive(WizItemTrade, u8(1), u32(9000), u32(0), u8(0));
    EXPECT_EQ(bag.BagSlot(0), (ZoItemSlot{77, 900, 1}));
    EXPECT_EQ(bag.Gold(), 9000u);
}

TEST_F(Shop, ATradeCountsFromWhatLiesThereByNow) {
    constexpr ZoItemSlot Other{88, 1, 4};
    // The plan was made when place 2 held 30. The trade of 20 is applied to what is there now: 29
    // becomes 49 or 9, not 50 or 10. Selling 20 of 19 empties the place instead of wrapping, and
    // an item of another kind is left alone.
    const struct {
        bool selling;
        ZoItemSlot now, after;
    } cases[] = {{false, {77, 5, 29}, {77, 5, 49}}, {false, {}, {77, 900, 20}}, {false, Other, Other},
                 {true, {77, 5, 29}, {77, 5, 9}},   {true, {77, 5, 19}, {}},    {true, Other, Other}};
    for (const auto& c : cases) {
        bag.SetBagSlot(2, c.now);
        ZoMerchantProtocol::Apply(bag, c.selling, {{Sword, 20, 2, {77, 5, 30}}});
        EXPECT_EQ(bag.BagSlot(2), c.after) << c.selling << " " << c.now.Count;
    }
}

TEST_F(Shop, TheGoodsBelongToWhomeverSellsThem) {
    rig.Receive(WizNpcInout, u8(1), u16(40), Realm::NpcRecord({.ProtoId = 5, .SellingGroup = 101}).View());
    rig.Receive(WizNpcInout, u8(1), u16(41), Realm::NpcRecord({.ProtoId = 6}).View());
    rig->States().RequestNpcEvent(41);
    rig.Receive(WizTradeNpc, i32(101));
    rig.Sent();
    ASSERT_TRUE(shop.RequestMerchantBuy(Sword, 0, 1));
    // The NPC id follows one byte and the four of the group, so it starts at 5. It is 40, who
    // sells group 101, although 41 was addressed last.
    EXPECT_EQ(ReadAt<u16>(rig.Sent().at(0).payload, 5), 40);
}

TEST_F(Shop, ARefusedSaleChangesNothingAndPointsAreNoCoins) {
    rig.Receive(WizRepairNpc, i32(249000));
    bag.SetBagSlot(4, {88, 1, 20});
    ASSERT_TRUE(shop.RequestMerchantSell(4, 7));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizItemTrade, u8(2), i32(249000), u16(40), u8(1), u32(88),
                                               u8(4), u16(7))));
    rig.Receive(WizItemTrade, u8(0), u8(3));
    EXPECT_EQ(bag.BagSlot(4).Count, 20);
    shop.RequestMerchantSell(4, 7);
    // With group 249000 the total in the answer counts as loyalty points, so 55 goes there and the
    // 10,000 coins stay.
    rig.Receive(WizItemTrade, u8(1), u32(55), u32(0), u8(0));
    EXPECT_EQ(bag.BagSlot(4).Count, 13);
    EXPECT_EQ(bag.Gold(), 10'000u);
    EXPECT_EQ(rig->Self().SelfInfo().Loyalty, 55u);
    // No product of this group has index 6, so nothing is requested.
    EXPECT_FALSE(shop.RequestMerchantBuy({.ItemId = 77, .Index = 6, .Line = 2}, 0, 1));
    rig->Disconnect();
    EXPECT_FALSE(shop.MerchantIsOpen());
}

// The answer is applied to a bag place by its number, so nothing may be moved or removed while a
// trade is open. A refusal frees the bag as well.
TEST_F(Shop, TheBagKeepsStillUntilTheTradeIsAnswered) {
    rig.Receive(WizTradeNpc, i32(101));
    bag.SetBagSlot(4, {88, 1, 20});
    shop.RequestMerchantSell(4, 7);
    auto move = [&] { return rig->Items().RequestItemMove(ZoInventory::DirInvenInven, 4, 5); };
    EXPECT_FALSE(move());
    EXPECT_FALSE(rig->Items().RequestItemRemove(0, 4, 88));
    rig.Receive(WizItemTrade, u8(0), u8(3));
    EXPECT_TRUE(move());
}

TEST_F(Shop, AMenuComesFirstWhereSomebodyShowsOne) {
    // With a listener for the menu, the goods wait until OpenPendingMerchant is called.
    auto menu = rig->Services().OnNpcTradeMenu.Subscribe([](u16, bool) {});
    rig.Receive(WizTradeNpc, i32(101));
    EXPECT_FALSE(shop.MerchantIsOpen());
    rig->States().RequestNpcEvent(41);
    rig.Sent();
    rig->Services().RequestItemRepair(1, 6, 77);
    // The repair goes to 40, whose menu is open, and not to 41, who was addressed afterwards.
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizItemRepair, u8(1), u8(6), u16(40), u32(77))));
    rig->Services().OpenPendingMerchant();
    EXPECT_EQ(shop.MerchantGroup(), 101);
}

TEST_F(Shop, StacksAreToppedUpBeforeFreePlacesAreTaken) {
    auto stacks = [](u32) { return true; };
    // Fills all 28 places, so that only stacks of item 77 have room.
    for (int position = 0; position < 28; ++position) bag.BagSlot(position) = {1, 1, 1};
    bag.BagSlot(2) = {77, 1, 5, 2};  // bound
    bag.BagSlot(3) = {77, 1, 9990};
    basket.AddBuy(Sword, 20, true, error);
    // Together with the 20 already in the basket this would make 9999, which is refused.
    EXPECT_FALSE(basket.AddBuy(Sword, 9979, true, error));
    ZoMerchantBasket::Entries lines;
    // The stack of 9990 takes 9 and is full at 9999. The bound stack is not topped up, so 11 are
    // left without a place until place 1 is freed.
    EXPECT_FALSE(basket.TryPlan(false, bag, stacks, lines, error));
    EXPECT_EQ(error, "Çantada tüm sepet için yer yok");
    bag.BagSlot(1) = {};
    ASSERT_TRUE(basket.TryPlan(false, bag, stacks, lines, error));
    EXPECT_THAT(lines, ElementsAre(testing::FieldsAre(testing::_, 9, 3, testing::_),
                                   testing::FieldsAre(testing::_, 11, 1, testing::_)));

    EXPECT_FALSE(basket.AddSell(5, {1, 1, 1, 4}, error));
    basket.AddSell(3, bag.BagSlot(3), error, 7);
    // One piece fewer than when the sale was added. Seven could still be sold, but the plan is
    // refused because the place has changed, and PruneSales removes the entry.
    bag.BagSlot(3).Count = 9989;
    EXPECT_FALSE(basket.TryPlan(true, bag, stacks, lines, error));
    EXPECT_EQ(basket.PruneSales(bag), 1);
}

TEST(ShopCatalog, LinesCountByGroupAndBrokenFilesAreRefused) {
    auto file = ZoByteBuffer::Of(AsBytes("ZOMS"), u32(2), u32(3));
    for (i32 group : {7, 9, 7})
        file.Append(Packet(0, u32(0), group, ByteSpan(Bytes(12)), u32(77), u32(5), u32(70'000),
                           ByteSpan(Bytes(22 * 12)))
                        .payload);
    EXPECT_THAT(ZoMerchantCatalog::Read(file.View()).at(7),
                ElementsAre(testing::FieldsAre(77, 5, 65535, 1, 0), testing::FieldsAre(77, 5, 65535, 1, 1)));
    // The first record ends at 12 + 296 = 308, so 400 bytes break off inside the second.
    EXPECT_THROW(ZoMerchantCatalog::Read(file.View().first(400)), ShortRead);
    // A single byte too many is refused too, as a file must end with its last record.
    file.Write(u8(0));
    EXPECT_THROW(ZoMerchantCatalog::Read(file.View()), DataError);
}

}  // namespace
}  // namespace ZoMobile
