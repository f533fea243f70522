/*
 * Tests what may go wrong between a price being shown and being paid, in the shop, the stalls, the
 * repair and the premium store. The usual pattern is to open a question, change the price or the
 * bag under it, confirm, and expect no packet. Other tests leave a request unanswered: it must
 * block a second one until it is answered or given up after later pings. What the player can spend
 * is taken from packets and has to show at once in the windows that are open.
 */
#include "engine/draw/camera.h"
#include "session/items/warehouse.h"
#include "session/merchants/services.h"
#include "session/merchants/shop.h"
#include "session/merchants/stalls.h"
#include "session/nearby/states.h"
#include "tests/windows/merchants/market_rig.h"
#include "tools/tables/shop_stock.h"
#include "windows/merchants/premium/premium_texts.h"
#include "windows/merchants/premium/store_window.h"
#include "windows/merchants/shop/shop_window.h"
#include "windows/merchants/stalls/player_merchant_ui.h"
#include "windows/merchants/stalls/stall_counters.h"

namespace ZoMobile {
namespace {

TEST_F(MarketTest, TheShopKeepsItsBasketThroughSilenceAndRefusal) {
    auto& shop = Add<ZoMerchantWindow>();
    rig->States().RequestNpcEvent(40);
    rig.Receive(WizTradeNpc, Tools::SmithGroup);
    // The second press of Action comes while the first purchase is unanswered and must not buy
    // again.
    for (const char* name : {"PageDown", "PageDown", "Product_0", "Action", "Action"}) Press(name);
    EXPECT_EQ(Text("Page"), "2");
    EXPECT_EQ(Sent(WizItemTrade).size(), 1u);
    // Enough time passes for the shop to say that the answer is late. It still waits, so the
    // refusal below is accepted, and the basket keeps its total for another try.
    Frames(2, 5);
    EXPECT_THAT(Text("Status"), testing::StartsWith("Yanıt gecikti"));
    rig.Receive(WizItemTrade, u8(0), u8(3));
    EXPECT_EQ(Text("Status"), "Sunucu islemi reddetti (3)");
    EXPECT_NE(Text("Total"), "0");
    rig->Disconnect();
    EXPECT_FALSE(shop.Visible());
}

TEST_F(MarketTest, TheShopTellsWhenItWaitsNoLonger) {
    Add<ZoMerchantWindow>();
    rig->States().RequestNpcEvent(40);
    rig.Receive(WizTradeNpc, Tools::SmithGroup);
    for (const char* name : {"Product_0", "Action"}) Press(name);
    // Pings that are answered after the purchase show that its own answer is not coming. Unlike
    // mere silence, this lets the player press Action again.
    for (int ping = 0; ping < 3; ++ping) {
        rig.Pump(3.1);
        rig.Receive(WizPing);
    }
    Frames(1);
    EXPECT_THAT(Text("Status"), testing::StartsWith("Yanıt gecikti"));
    Press("Action");
    // Nothing was drained since the first purchase, so both are counted here.
    EXPECT_EQ(Sent(WizItemTrade).size(), 2u);
    rig.Receive(WizItemTrade, u8(0), u8(3));
    Frames(1);
    EXPECT_EQ(Text("Status"), "Sunucu islemi reddetti (3)");
}

TEST_F(MarketTest, TheShopSellsNothingButWhatItAskedAbout) {
    Add<ZoMerchantWindow>();
    ZoInventory& bag = rig->Items().Inventory();
    bag.SetBagSlot(0, {Potion, 1, 20});
    rig->States().RequestNpcEvent(40);
    rig.Receive(WizTradeNpc, Tools::SmithGroup);
    Press("Bag_0");
    // The question was about 20 potions. Selling by slot number alone would now give away the
    // sword.
    bag.SetBagSlot(0, {Sword, 1, 1});  // as when the bag is sorted under the question
    Press("btn_ok");
    Press("Action");
    EXPECT_TRUE(Sent(WizItemTrade).empty());
}

TEST_F(MarketTest, TheShopShowsWhatAResetOfPointsHasLeft) {
    Add<ZoMerchantWindow>();
    // Starts from 10,000 so that both amounts below can only come from the answers, which carry
    // the gold that is left and not what the reset has cost.
    rig->Warehouse().SetWalletCoins(10'000);
    rig->States().RequestNpcEvent(40);
    rig.Receive(WizTradeNpc, Tools::SmithGroup);
    rig.Receive(WizClassChange, u8(4), u8(1), u32(800), u8(90));  // of skills
    EXPECT_EQ(Text("Gildra"), "800");
    rig.Receive(WizClassChange, u8(3), u8(1), u32(300), ByteSpan(Bytes(22, 1)));  // of stats
    EXPECT_EQ(Text("Gildra"), "300");
}

TEST_F(MarketTest, ARefusedRepairCanBeAskedForAgain) {
    ZoInventory& worn = rig->Items().Inventory();
    // The fields are id, durability and count, so both swords are worn down to 5.
    worn.Slot(6) = worn.Slot(8) = {Sword, 5, 1};
    rig->States().RequestNpcEvent(40);
    EXPECT_EQ(rig->Services().RepairAllEquipped(), 2);
    // The answers name no slot and are matched in the order of the requests: slot 6 is repaired,
    // slot 8 is refused. That is why the next call finds one piece to ask for.
    rig.Receive(WizItemRepair, u8(1));
    rig.Receive(WizItemRepair, u8(0));
    EXPECT_EQ(worn.Slot(8).Duration, 5);
    EXPECT_EQ(rig->Services().RepairAllEquipped(), 1);  // which stays unanswered
    for (int ping = 0; ping < 3; ++ping) {
        rig.Pump(3.1);
        rig.Receive(WizPing);
    }
    // Slot 6 is worn down again after its repair, and the refusal below must leave it at this 5.
    // The request that was given up must not block a new one.
    worn.Slot(6).Duration = 5;
    EXPECT_EQ(rig->Services().RepairAllEquipped(), 1);
    rig.Receive(WizItemRepair, u8(0));
    EXPECT_EQ(worn.Slot(6).Duration, 5);
}

TEST_F(MarketTest, AStallSellsOnlyAtThePriceThatWasConfirmed) {
    Add<ZoPlayerMerchantUI>();
    rig.Receive(StallAppears(9));
    rig->Stalls().RequestMerchantLook(9);
    rig.Receive(SellerList(9, Sword, 1, 100));
    for (const char* name : {"at0", "at0"}) Press(name);
    // The same sword now costs 9000. The purchase packet carries no price, so the server could not
    // tell that the player had agreed to 100.
    rig.Receive(SellerList(9, Sword, 1, 9000));
    rig.Sent();
    Press("Confirm");
    EXPECT_THAT(Sent(WizMerchant), IsEmpty());
    for (const char* name : {"at0", "at0", "Confirm"}) Press(name);
    // Tapped by name and not through Press, which fails if the button is no longer active. The
    // second tap must not buy again.
    Tap(Named("Confirm"));
    EXPECT_THAT(Sent(WizMerchant), ElementsAre(Packet(WizMerchant, u8(6), Sword, u16(1), u8(0), u8(0))));
    // When the seller goes out of sight, his open stall goes with him.
    rig->Nearby().OnPlayerRemoved(9);
    EXPECT_FALSE(Named("at0").ActiveInHierarchy());
}

TEST_F(MarketTest, AStallBuysOnlyAtThePriceThatWasConfirmed) {
    Add<ZoPlayerMerchantUI>();
    rig->Items().Inventory().SetBagSlot(0, {Sword, 1, 1});
    rig.Receive(StallAppears(9, 1));
    rig->Stalls().RequestMerchantLook(9);
    // A list has twelve places of 12 bytes each: the item, its count, its durability and the
    // price. The first is filled and the other eleven are zero.
    auto wants = [&](u32 price) {
        rig.Receive(WizMerchant, u8(35), u8(1), u16(9), Sword, u16(1), i16(1), price,
                    ByteSpan(Bytes(11 * 12)));
    };
    wants(9000);
    Press("area0");
    // The buyer lowers his price from 9000 to 1 while the question is open. As with buying, the
    // packet holds no price, so the old question must not be answered with a sale.
    wants(1);
    rig.Sent();
    Press("btn_msg_ok");
    EXPECT_THAT(Sent(WizMerchant), IsEmpty());
    for (const char* name : {"area0", "btn_msg_ok"}) Press(name);
    EXPECT_THAT(Sent(WizMerchant), ElementsAre(Packet(WizMerchant, u8(36), u8(0), u8(0), u16(1))));
}

TEST_F(MarketTest, ALostConnectionEndsTheStallAndItsSigns) {
    Add<ZoPlayerMerchantUI>();
    rig.Receive(StallAppears(9));
    // The player already rests when the stall opens. The stall has to set a hold of its own, or
    // ending the rest would let him walk away from it.
    player->MovementLocked.Set(Hold::Rest, true);
    rig.Receive(WizMerchant, u8(1), i16(1));
    Frames(1);
    player->MovementLocked.Set(Hold::Rest, false);
    EXPECT_TRUE(player->MovementLocked) << "whoever rested before stays at the stall, too";
    EXPECT_TRUE(canvas->Owner().FindBelow("Merchant_9"));
    // The hold for the connection is set first, so that the lock does not open between the two.
    // Once it is lifted, nothing may be left of the stall's hold.
    player->MovementLocked.Set(Hold::Connection, true);
    rig->Disconnect();
    EXPECT_TRUE(player->MovementLocked) << "until there is a connection again";
    player->MovementLocked.Set(Hold::Connection, false);
    EXPECT_FALSE(player->MovementLocked);
    EXPECT_FALSE(canvas->Owner().FindBelow("Merchant_9"));
}

TEST_F(MarketTest, ACounterThatIsMeasuredByItsAbsenceStaysAway) {
    SceneObject& eye = SceneObject::Make("Camera");
    eye.SetTag("MainCamera");
    eye.Add<Camera>();
    eye.SetPosition({100, 12, 90});
    Add<ZoPlayerMerchantUI>();
    rig.Receive(StallAppears(rig->Self().OwnUserId()));
    Frames(2);
    SceneObject* counter = World::Current().FindNamed("ZoMerchantCounter_sell");
    ASSERT_TRUE(counter);
    // Hides the counter from outside. The window may switch it only when it comes into range or
    // leaves it, and not in every frame, or it would be back at once.
    counter->SetActive(false);
    Frames(2);
    EXPECT_FALSE(counter->Active());
    // The camera goes out of range at z = 0 and returns at 90, which is the change that shows the
    // counter again.
    for (const float z : {0.0f, 90.0f}) {
        eye.SetPosition({100, 12, z});
        Frames(1);
    }
    EXPECT_TRUE(counter->Active()) << "it has come into range anew";
}

TEST_F(MarketTest, TheStoreNeverAsksTwiceNorAtAPriceThatWasNotShown) {
    Add<ZoPowerUpStore>().Open();
    rig.Receive(Varlock, u8(0xB9), u32(1000), u32(0));
    Offer({10, 20});
    for (const char* card : {"PusCard0", "PusCard1"}) Tap(*Named(card).Child("ToBasket"));
    // The second entry rises from 20 to 900 after it was put in the basket, while the first still
    // costs what was shown.
    Offer({10, 900});
    rig.Sent();
    // Only the first entry is bought, and only once, as its purchase is unanswered when the second
    // attempt is made. The basket is left with 20 TC, the price the player saw. The balance stays
    // at 1,000 because the server has not told a new one.
    for (int attempt = 0; attempt < 2; ++attempt) {
        Press("PusBuyBasket");
        Press("btn_confirm");
        Frames(2, 5);
    }
    EXPECT_THAT(Sent(Varlock), ElementsAre(Packet(Varlock, u8(0xA8), u8(1), u32(1), u8(1))));
    EXPECT_EQ(Text("PusBasketTotal"), "20 TC");
    EXPECT_EQ(Text("PusTC"), "TC: 1,000");
}

TEST_F(MarketTest, WhatNationalPointsCanPayFollowsThem) {
    constexpr u8 points = 2;
    Add<ZoPowerUpStore>().Open();
    rig.Receive(Varlock, u8(0xA8), u32(1), u32(1), Potion, u32(500), u8(1), u32(1), points, u32(0));
    Add<ZoMerchantWindow>();
    rig->States().RequestNpcEvent(40);
    rig.Receive(WizTradeNpc, ShopFamily::LoyaltyGroup);
    // Goes down and up again, so that the button is seen to change both ways. The last value is
    // the price itself, and 500 points are enough for 500.
    for (u32 have : {700, 400, 500}) {
        rig.Receive(WizLoyaltyChange, u8(1), have, u32(0));
        EXPECT_EQ(Named("PusCard0").Child("Buy")->Get<Button>()->Usable(), have >= 500) << have;
        EXPECT_EQ(Text("Gildra"), std::to_string(have) + " NP");
    }
}

TEST_F(MarketTest, AHiddenCategoryShiftsNoOthers) {
    Add<ZoPowerUpStore>().Open();
    rig.Receive(Varlock, u8(0xD6), u32(2), u32(1), GameText{"Gizli"}, u8(0), u32(2), GameText{"Açık"}, u8(1));
    rig.Receive(Varlock, u8(0xA8), u32(2), u32(1), Potion, u32(11), u8(1), u32(1), u8(0), u32(0), u32(2),
                Potion, u32(22), u8(2), u32(1), u8(0), u32(0));
    // The first button belongs to category 2, as category 1 is hidden. Taking the button's index
    // for the place in the packet's list would show the entry for 11 instead.
    Press("PusCategory0");
    EXPECT_EQ(Text("Price"), "22 TC");
}

TEST_F(MarketTest, CountersWithIndicesOutOfRangeAreLeftOut) {
    // Each vertex takes five numbers, so 15 of them make three vertices with the indices 0 to 2.
    // The 3 in "buy" points past them, and the whole part is dropped without harming "sell".
    const auto models = ZoMerchantCounters::Read(R"({"parts": [
        {"name": "sell", "v": [0,0,0,0,0, 1,0,0,0,0, 0,1,0,0,0], "i": [0,1,2]},
        {"name": "buy", "v": [0,0,0,0,0, 1,0,0,0,0, 0,1,0,0,0], "i": [0,1,3]}]})");
    EXPECT_THAT(models, ElementsAre(testing::Key("sell")));
}

TEST(PremiumText, TimeLeftInItsLargestUnit) {
    // Remaining counts in hours and ClanRemaining in minutes. Both round down: 24 hours are one
    // day, and 1439 minutes are 23 hours, one minute short of a day.
    EXPECT_EQ(PremiumText::Remaining(0), "Premium süresinin son günü.");
    EXPECT_EQ(PremiumText::Remaining(24), "Premium Service : 1 gün kaldı.");
    EXPECT_EQ(PremiumText::ClanRemaining(59), "Clan Premium : 59 dakika kaldı.");
    EXPECT_EQ(PremiumText::ClanRemaining(1439), "Clan Premium : 23 saat kaldı.");
}

}  // namespace
}  // namespace ZoMobile
