/*
 * Follows a trade with one partner from the accepted request to its result or its end. Offers are
 * taken from the bag by taps, and each waits for an answer that does not name it. The result
 * carries the new gold and the received items, while the client itself takes away what was
 * confirmed. Each way out must also release the player's movement.
 */
#include "session/items/trade.h"
#include "base/log.h"
#include "session/entry/heartbeat.h"
#include "tests/windows/items/items_rig.h"
#include "windows/items/trade/trade_window.h"

namespace ZoMobile {

struct TradeTest : ItemsTest {
    // The window member is initialised before this body runs, so it is there when the partner
    // accepts.
    TradeTest() {
        rig->Trade().SendTradeRequest(70);
        rig.Receive(0x30, u8(2), u16(1));
        rig.Sent();
    }
    ZoTradeUI& window = Add<ZoTradeUI>();
};

TEST_F(TradeTest, AResultCountsOnceAndOnlyWhatWasConfirmedLeavesTheBag) {
    Put(0, Potion, 20);
    Put(1, Sword);
    EXPECT_TRUE(player->MovementLocked);
    TapOn("TradeBag0");
    Fill("15", "edit_trade");
    TapOn("btn_ok");
    TapOn("TradeBag1");
    // A second tap on the same slot must not offer the sword twice.
    TapOn("TradeBag1");
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(0x30, u8(3), u8(0), Potion, u32(15)),
                                        Packet(0x30, u8(3), u8(1), Sword, u32(1))));
    // The answers come in the order of the offers: the potions are accepted, the sword is refused
    // and therefore stays in the bag.
    rig.Receive(0x30, u8(3), u8(1));
    rig.Receive(0x30, u8(3), u8(0));
    for (int result = 0; result < 2; ++result)
        rig.Receive(0x30, u8(7), u8(1), u32(900), u16(3), u8(0), Potion, u16(2), i16(1), u8(0), u8(5), Ring,
                    u16(1), i16(1), u8(0), u32(9), LatinText{"ab"}, ByteSpan(Bytes(7, 1)), u8(6), Dagger,
                    u16(1), i16(50), u8(0), u32(0));
    // 20 less the 15 offered plus the 2 received makes 7. Counting the repeated result would
    // change this.
    EXPECT_EQ(Bag(0).Count, 7);
    EXPECT_EQ(std::tuple(Bag(1).Id, Bag(5).Id, Bag(6).Id, Inventory().Gold()),
              std::tuple(Sword, Ring, Dagger, 900u));
    EXPECT_FALSE(player->MovementLocked);
}

TEST_F(TradeTest, AnAnswerIsNotForAnEarlierOfferThatGotNone) {
    Put(0, Sword);
    Put(1, Dagger);
    rig->Heartbeat().Restart();
    TapOn("TradeBag0");
    // The pings go on while the sword's offer gets no answer, so it is given up. The next answer
    // then belongs to the dagger, and only the dagger leaves.
    for (int ping = 0; ping < 3; ++ping) {
        rig.Pump(3.1);
        rig.Receive(WizPing);
    }
    TapOn("TradeBag1");
    rig.Receive(0x30, u8(3), u8(1));
    rig.Receive(0x30, u8(7), u8(1), u32(900), u16(0));
    EXPECT_EQ(std::pair(Bag(0).Id, Bag(1).Id), std::pair(Sword, 0u));
}

TEST_F(TradeTest, NineLinesAreAllAndALostConnectionEndsIt) {
    for (int position = 0; position < 10; ++position) {
        Put(position, Sword);
        TapOn("TradeBag" + std::to_string(position));
    }
    EXPECT_EQ(rig.Sent().size(), 9u);
    EXPECT_EQ(LastNotice(), "You cannot add more items.");
    // Closing by the button does not hide the window yet; here it is the lost connection that
    // does.
    TapOn("btn_close");
    EXPECT_TRUE(window.Visible());
    rig->Disconnect();
    Frames(1);
    EXPECT_FALSE(window.Visible());
    EXPECT_FALSE(player->MovementLocked);
}

TEST_F(TradeTest, AWayWithinTheZoneEndsIt) {
    // The player is only moved within the zone, but the trade is cancelled at the partner's side
    // too.
    rig.Receive(WizZoneChange, u8(3), u16(21), u16(100), u16(100), i16(0));
    EXPECT_FALSE(window.Visible());
    EXPECT_FALSE(player->MovementLocked);
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(0x30, u8(8))));
}

/// With these serial numbers the first record could be a short one, and all that follows it another item.
TEST_F(TradeTest, AResultIsReadAsWhatThePartnerHasLaidDown) {
    const LatinText serial{"12345678"};
    // These ids tell the reader what to expect in the result. If the first record were ended
    // early, the 9 of the serial would be read as a slot, which is why Bag(9) must be empty.
    for (const u32 item : {Ring, Dagger}) rig.Receive(0x30, u8(4), item, u32(1), i16(1));
    rig.Receive(0x30, u8(7), u8(1), u32(900), u16(2), u8(5), Ring, u16(1), i16(1), u8(0), u32(9), serial,
                u16(28), u32(0), u8(6), Dagger, u16(1), i16(1), u8(0), u32(9), serial, u16(0), u32(0));
    EXPECT_EQ(std::tuple(Bag(5).Id, Bag(6).Id, Bag(9).Id), std::tuple(Ring, Dagger, 0u));
}

TEST_F(TradeTest, AResultThatCannotBeReadStillSetsTheGold) {
    Log::Capture log;
    // The payload is 8 bytes of head and 10 of one record, the 18 in the log, and cannot hold the
    // 256 records it announces. The gold is read before them and still counts, but no item is put
    // down.
    rig.Receive(0x30, u8(7), u8(1), u32(5), u16(256), u8(0), Ring, u16(1), i16(1), u8(0));
    EXPECT_TRUE(log.Has("ZOMOBILE_TRADE_DONE_PARSE: len=18 n=256"));
    EXPECT_TRUE(Bag(0).IsEmpty());
    EXPECT_EQ(Inventory().Gold(), 5u);
}

}  // namespace ZoMobile
