/*
 * Checks what the exchange, chaotic and upgrade families send and what they make of the answers. A
 * test fills the bag or lets the server announce something, makes requests, and compares the
 * packets in Sent or the values that reach a subscriber. Several answers are torn on purpose, to
 * show that an incomplete entry at the end is left out or the whole message is ignored.
 */
#include "session/merchants/upgrades.h"

#include "session/items/items.h"
#include "session/merchants/chaotic.h"
#include "session/merchants/exchange.h"
#include "tests/session/session_rig.h"

namespace ZoMobile {
namespace {

struct Upgrades : testing::Test {
    SessionRig rig;
    ZoInventory& bag = rig->Items().Inventory();
};

TEST_F(Upgrades, OnlyDeclaredItemsAreExchanged) {
    ExchangeFamily& exchange = rig->Exchange();
    EXPECT_FALSE(exchange.RequestRightClickExchangeOptions(7));
    rig.Receive(Varlock, u8(0xE6), u8(4), u16(1), u32(7));
    // The count says 2 but one item follows. The 7 declared before must survive this, as the
    // requests below need it.
    rig.Receive(Varlock, u8(0xE6), u8(4), u16(2), u32(8));  // promises more than it holds
    exchange.RequestRightClickExchangeOptions(7);
    exchange.RequestRightClickExchange(7, 0);
    exchange.RequestRightClickExchange(7, 9);
    exchange.RespondVoucherExchange(7, false);
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(Varlock, u8(0xE6), u8(1), u32(7)),
                                        Packet(Varlock, u8(0xE6), u8(3), u32(7)),
                                        Packet(Varlock, u8(0xE6), u8(3), u32(7), u32(9)),
                                        Packet(Varlock, u8(0xE6), u8(11), u32(7))));
    rig->Disconnect();
    EXPECT_FALSE(exchange.CanRightClickExchange(7));
}

TEST_F(Upgrades, ChoicesLieEightBytesApart) {
    std::vector<u32> heard;
    rig->Exchange().OnRightClickExchangeOptions.Subscribe([&](u32 item, auto& choices, bool must) {
        heard = {item, choices[0], choices[1], must};
    });
    // The choices take 4 + 4 + 4 + 188 = 200 bytes, with 5 at 0 and 6 at 8, and then the item.
    // Here the last byte, the flag, is missing, so nobody is told.
    rig.Receive(Varlock, u8(0xE6), u8(1), u32(5), u32(1), u32(6), Bytes(188), u32(7));
    EXPECT_THAT(heard, IsEmpty());
    rig.Receive(Varlock, u8(0xE6), u8(1), u32(5), u32(1), u32(6), Bytes(188), u32(7), u8(1));
    EXPECT_THAT(heard, ElementsAre(7, 5, 6, 1));
}

TEST_F(Upgrades, TheGeneratorIsNamedAndItsCountCapped) {
    // Names the generator; its 10007 has to come back in the exchange request below.
    rig.Receive(WizItemUpgrade, u8(4), u16(10007));
    EXPECT_FALSE(rig->Chaotic().SendChaoticExchange(5, 28, 1, {}));
    // 450 is more than one request may ask for and goes out as 300.
    rig->Chaotic().SendChaoticExchange(5, 3, 450, {.VipBank = true, .Mage = true});
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(Varlock, u8(0xB4), u16(10007), u32(5), Bytes{3, 0, 0, 1},
                                               u16(300), Bytes{0, 0, 1, 0})));

    bag.SetBagSlot(3, {.Id = 5, .Count = 1});
    std::vector<ChaoticFamily::Drop> drops;
    rig->Chaotic().OnChaoticDropList.Subscribe([&](auto& asked, u32, auto& list) {
        EXPECT_EQ(asked.ItemId, 5u);
        drops = list;
    });
    EXPECT_TRUE(rig->Chaotic().RequestChaoticDropList(ChaoticFamily::Asker::Bag, 3));
    // The 9 at the end lacks its second number and gives no drop.
    rig.Receive(Varlock, u8(0xAE), u8(0x21), u32(1), u32(5), u32(8), u32(250), u32(9));
    EXPECT_THAT(drops, ElementsAre(ChaoticFamily::Drop{8, 250}));
}

TEST_F(Upgrades, SealsTheItemThatTheAnswerNames) {
    bag.SetBagSlot(2, {.Id = 123, .Count = 1});
    EXPECT_FALSE(rig->Upgrades().RequestItemSeal(true, 2, "1234567a"));
    // The code is good, as the next line shows; what is refused is opening an item that is not
    // sealed.
    EXPECT_FALSE(rig->Upgrades().RequestItemSeal(false, 2, "12345678"));
    EXPECT_TRUE(rig->Upgrades().RequestItemSeal(true, 2, "12345678"));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizItemUpgrade, u8(8), u8(1), u16(0), u32(123), u8(2),
                                               LatinText{"12345678"})));
    // Slot 2 is right but holds 123, not 124, so the answer must not touch it.
    rig.Receive(WizItemUpgrade, u8(8), u8(1), u8(1), u32(124), u8(2));
    EXPECT_EQ(bag.BagSlot(2).Flag, 0);
    rig.Receive(WizItemUpgrade, u8(8), u8(1), u8(1), u32(123), u8(2));
    EXPECT_EQ(bag.BagSlot(2).Flag, 4);
}

TEST_F(Upgrades, MaterialsAreSpelledInDigits) {
    bag.SetBagSlot(2, {.Id = 123, .Count = 1500});
    bag.SetBagSlot(4, {.Id = 1000000001, .Count = 2});
    using Materials = std::vector<UpgradesFamily::Material>;
    EXPECT_FALSE(rig->Upgrades().RequestQuenby(9, -1, Materials{{28, 1}}));
    // An item is written with at least 9 digits and a count with 3: 000000123 and 999, then
    // 1000000001 and 002. The 1500 is cut to 999, the most that three digits can say, and an item
    // of ten digits keeps them all.
    rig->Upgrades().RequestQuenby(9, 6, Materials{{2, 1500}, {4, 2}});
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizItemUpgrade, u8(11), u16(9), u32(700009000),
                                               Bytes{6, 2, 2, 4, 0}, AsBytes("0000001239991000000001002"))));
}

TEST_F(Upgrades, DismantlingListsWhatItGave) {
    std::vector<UpgradesFamily::DisassembleGot> got;
    rig->Upgrades().OnDisassembleResult.Subscribe([&](u16, u32, u8, auto& list) { got = list; });
    // An entry is 4 + 1 + 2 = 7 bytes. The 9 begins a second one that is cut off, so it is not
    // listed.
    rig.Receive(WizItemUpgrade, u8(13), u16(1), u32(5), u8(1), u16(0), u32(8), u8(3), u16(2), u32(9));
    EXPECT_THAT(got, ElementsAre(UpgradesFamily::DisassembleGot{8, 3, 2}));
}

}  // namespace
}  // namespace ZoMobile
