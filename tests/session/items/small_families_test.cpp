/*
 * Checks several small packet families through a session: rig.Receive plays the server, the
 * families' methods play the player, and rig.Sent hands over what has left since it was last
 * called. Most of the tests are about trades, whose agreements and cancellations do not say which
 * request they belong to. The family therefore has to sort out crossed, late and doubled answers
 * by itself, and holds a new request back while an old cancellation may still be confirmed.
 * Pumping lets time pass and waiting requests leave.
 */
#include "session/entry/heartbeat.h"
#include "session/items/auto_drop.h"
#include "session/items/items.h"
#include "session/items/maintenance.h"
#include "session/items/timed_items.h"
#include "session/items/trade.h"
#include "session/nearby/helmet.h"
#include "session/nearby/tags.h"
#include "session/social/letters.h"
#include "tests/session/session_rig.h"

namespace ZoMobile {

TEST(Trade, BothMayAskAtOnce) {
    for (const bool agreesFirst : {true, false}) {
        SessionRig rig;
        TradeFamily& trade = rig->Trade();
        std::vector<u16> opened;
        trade.OnTradeOpened.Subscribe([&](u16 peer) { opened.push_back(peer); });
        trade.SendTradeRequest(70);
        // Player 70 asks while the own request to 70 is under way. Agreeing and the server's
        // answer could each open the trade, but the window may open only once, and no question may
        // be left over.
        rig.Receive(0x30, u8(1), u16(70));
        if (agreesFirst) trade.ReplyTradeRequest(true);
        rig.Receive(0x30, u8(2), u16(1));
        EXPECT_FALSE(trade.IsAsked());
        EXPECT_THAT(opened, ElementsAre(70)) << "the second time would empty the window";
    }
}

// Leaves out other traffic, such as pings, which a session may send while it is pumped.
static std::vector<WirePacket> SentOfTrades(SessionRig& rig) {
    auto sent = rig.Sent();
    std::erase_if(sent, [](const WirePacket& packet) { return packet.opcode != 0x30; });
    return sent;
}

TEST(Trade, OpensOnlyForWhoWasAskedOrHasAsked) {
    SessionRig rig;
    TradeFamily& trade = rig->Trade();
    std::vector<u16> opened;
    trade.OnTradeOpened.Subscribe([&](u16 peer) { opened.push_back(peer); });
    rig.Receive(0x30, u8(2), u16(1));
    // An agreement nobody waits for is answered with a cancellation and opens nothing.
    EXPECT_THAT(SentOfTrades(rig), ElementsAre(Packet(0x30, u8(8))));  // or the server kept it open
    rig.Pump(10.1);
    EXPECT_FALSE(trade.SendTradeRequest(0));
    trade.SendTradeRequest(70);
    rig.Receive(0x30, u8(2), u16(1));
    // During a trade with 70 the question from 71 is refused at once with 0, without the player
    // being asked, and an own request to 71 is refused too.
    rig.Receive(0x30, u8(1), u16(71));
    EXPECT_FALSE(trade.IsAsked() || trade.SendTradeRequest(71)) << "they trade already";
    rig.Receive(0x30, u8(8));
    rig.Receive(0x30, u8(1), u16(72));
    // Player 72 has already asked, so this call goes out as an agreement and not as a second
    // request.
    trade.SendTradeRequest(72);
    rig.Receive(0x30, u8(8));
    trade.ReplyTradeRequest(true);
    EXPECT_THAT(SentOfTrades(rig), ElementsAre(Packet(0x30, u8(1), u16(70)), Packet(0x30, u8(2), u8(0)),
                                               Packet(0x30, u8(2), u8(1)), Packet(0x30, u8(2), u8(1))));
    rig.Pump(10.1);
    rig.Receive(0x30, u8(1), u16(73));
    rig.Receive(WizZoneChange, u8(3), u16(2), u16(100), u16(100), i16(0));
    // The zone change has ended the question from 73. The reply is still sent, but 73 is not among
    // the opened trades.
    trade.ReplyTradeRequest(true);
    // Position 3 is given, but this item leaves with 255 in its place.
    trade.SendTradeAdd(3, 900000000, 50);
    EXPECT_THAT(SentOfTrades(rig), ElementsAre(Packet(0x30, u8(8)), Packet(0x30, u8(2), u8(1)),
                                               Packet(0x30, u8(3), u8(255), u32(900000000), u32(50))));
    EXPECT_THAT(opened, ElementsAre(70, 72));
}

TEST(Trade, OnlyOneIsAskedAtATime) {
    SessionRig rig;
    TradeFamily& trade = rig->Trade();
    int told = 0;
    trade.OnTradePacket.Subscribe([&](ByteSpan) { ++told; });
    rig.Receive(WizPing);
    rig->Heartbeat().Restart();
    // Lets a ping leave before the requests, so that its answer can come after the cancellation
    // without saying anything about it.
    rig.Pump();
    // All three calls succeed, but only the request to 70 leaves, followed by its cancellation.
    // The one to 71 is replaced by the one to 72, which waits.
    for (u16 player : {70, 71, 72}) EXPECT_TRUE(trade.SendTradeRequest(player));
    // This agreement belongs to the cancelled request to 70. Taken for the newest one, it would
    // open a trade with the wrong player.
    rig.Receive(0x30, u8(2), u16(1));  // it was on its way
    EXPECT_EQ(trade.TradePeerId(), 0);
    rig.Receive(WizPing);  // asked earlier than the cancellation
    rig.Pump(3.1);
    EXPECT_THAT(SentOfTrades(rig), ElementsAre(Packet(0x30, u8(1), u16(70)), Packet(0x30, u8(8))));
    EXPECT_EQ(told, 0);
    // Answers keep their order, so a ping sent after the cancellation and answered before any
    // confirmation shows that none will come. The request to 72 may leave now.
    rig.Receive(WizPing);  // asked later, and nothing was said about it
    rig.Pump();
    rig.Receive(0x30, u8(2), u16(1));
    EXPECT_EQ(trade.TradePeerId(), 72);
    EXPECT_EQ(told, 1);
}

TEST(Trade, WhoHasEndedARequestCanBeAskedAgainAtOnce) {
    SessionRig rig;
    TradeFamily& trade = rig->Trade();
    trade.SendTradeRequest(70);
    rig.Receive(0x30, u8(8));
    // Four calls in this test lead to three packets, so repeated taps for the same player do not
    // pile up requests.
    for (int tap = 0; tap < 2; ++tap) trade.SendTradeRequest(70);
    rig.Pump(10.1);
    trade.SendTradeRequest(70);  // that one stands
    EXPECT_THAT(SentOfTrades(rig),
                ElementsAre(Packet(0x30, u8(1), u16(70)), Packet(0x30, u8(8)), Packet(0x30, u8(1), u16(70))));
}

TEST(Trade, WhoAsksBeforeTheOwnRequestLeavesIsNotAsked) {
    SessionRig rig;
    TradeFamily& trade = rig->Trade();
    for (u16 player : {70, 71}) trade.SendTradeRequest(player);
    rig.Receive(0x30, u8(1), u16(71));
    // The refusal also drops the own request to 71 that was still waiting. Otherwise it would
    // leave during the next ten seconds and ask the player just turned down.
    trade.ReplyTradeRequest(false);
    rig.Pump(10.1);
    EXPECT_THAT(SentOfTrades(rig),
                ElementsAre(Packet(0x30, u8(1), u16(70)), Packet(0x30, u8(8)), Packet(0x30, u8(2), u8(0))));
}

/// Then two confirmations come, and the next request leaves after both.
TEST(Trade, BothMayCancelAtOnce) {
    SessionRig rig;
    int ends = 0;
    rig->Trade().OnTradePacket.Subscribe(
        [&](ByteSpan packet) { ends += packet[0] == TradeFamily::ExchangeCancel; });
    rig.Receive(WizPing);
    rig->Heartbeat().Restart();
    rig->Trade().SendTradeRequest(71);
    rig.Receive(0x30, u8(2), u16(1));
    rig->Trade().SendTradeCancel();
    // Waits behind the cancellation of the trade with 71. Sent at once, it could be ended by a
    // confirmation meant for that trade.
    rig->Trade().SendTradeRequest(72);
    // One of these is the other side's cancellation and one confirms the own. The player is told
    // of the end only once.
    rig.Receive(0x30, u8(8));
    rig.Receive(0x30, u8(8));
    rig.Pump(3.1);
    // With this ping answered no further confirmation can be on its way, so the agreement below
    // belongs to 72.
    rig.Receive(WizPing);
    rig.Pump();
    rig.Receive(0x30, u8(2), u16(1));
    EXPECT_EQ(rig->Trade().TradePeerId(), 72);
    EXPECT_EQ(ends, 1);
}

TEST(TimedItems, TheListEndsWithItsBytes) {
    SessionRig rig;
    // The count says 4, but the bytes hold two whole rows and the start of a third. The second row
    // has item 0 and is left out, so one item remains.
    rig.Receive(0xE9, u8(0xB8), u8(4), u8(1), u32(7), u8(2), u32(99), u8(1), u32(0), u8(3), u32(5), u8(1),
                u16(0));
    EXPECT_THAT(rig->TimedItems().TempItems(), ElementsAre(TempItem{1, 7, 2, 99}));
}

TEST(AutoDrop, GrantsTheToolAndListsWhatItUpgrades) {
    SessionRig rig;
    AutoDropFamily& family = rig->AutoDrop();
    rig.Receive(0xE9, u8(0xBA), u8(23), u32(1));
    EXPECT_TRUE(family.AutoUpgradeEquipped());
    // Without the number after it, the same message takes the tool away again.
    rig.Receive(0xE9, u8(0xBA), u8(23));
    EXPECT_FALSE(family.AutoUpgradeEquipped());
    std::vector<AutoUpgradeItem> listed;
    family.OnAutoUpgradeList.Subscribe([&](u8, const auto& items) { listed = items; });
    // Of three announced rows the first has item 0 and the last breaks off after its item number,
    // so only item 9 is listed.
    rig.Receive(0xE9, u8(0xF1), u8(1), u8(80), u16(3), u32(0), u8(1), u32(0), u8(0), u32(9), u8(2), u32(0),
                u8(0), u32(8));
    EXPECT_THAT(listed, ElementsAre(AutoUpgradeItem{9, 2}));
    family.RequestAutoUpgradeList(2, true, 3);
    family.RequestAutoUpgradeItem(2, 9, 4);
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(0xE9, u8(0xF1), u8(1), u8(2), u8(1), u8(3)),
                                        Packet(0xE9, u8(0xF1), u8(2), u8(2), u32(9), u8(4))));
}

TEST(Tags, TheOwnTagIsChangedAndComesWithTheBalances) {
    SessionRig rig;
    TagsFamily& tags = rig->Tags();
    EXPECT_FALSE(tags.SendTagChange(std::string(21, 'a'), 0));
    // Spaces around the text are removed, and the color leaves with its lowest byte first:
    // 0x030201 becomes 1, 2, 3.
    tags.SendTagChange(" Usta ", 0x030201);
    EXPECT_THAT(rig.Sent(),
                ElementsAre(Packet(0xE9, u8(0xD1), u8(2), LatinText{"Usta"}, u8(1), u8(2), u8(3))));
    std::vector<std::string> results;
    tags.OnTagResult.Subscribe([&](const std::string& text, bool) { results.push_back(text); });
    for (u8 status : {u8(1), u8(0)})
        rig.Receive(0xE9, u8(0xD1), u8(3), status, u16(5), LatinText{"Usta"}, u8(1), u8(2), u8(3));
    EXPECT_THAT(results, ElementsAre("Tag değiştirildi: Usta"));
    // The tag stands behind another text and nine more bytes, so both have to be passed over
    // before it can be read.
    rig.Receive(0xE9, u8(0xA7), ByteSpan(Bytes(42)), u16(6), LatinText{"x"}, ByteSpan(Bytes(9)),
                LatinText{"Bey"}, u8(1), u8(2), u8(3));
    ASSERT_TRUE(tags.TryGetPlayerTag(6));
    EXPECT_EQ(tags.TryGetPlayerTag(6)->Text, "Bey");
}

TEST(Tags, PerksOfAnInspectedPlayerHaveOneLength) {
    SessionRig rig;
    std::vector<int> last;
    rig->Tags().OnViewInfoPerks.Subscribe([&](const auto& perks) { last.push_back(perks[12]); });
    // The frames differ by one byte each, and only one length is accepted. In a shifted frame the
    // last two bytes would not line up with perk 12.
    for (std::size_t before : {80u, 81u, 82u}) rig.Receive(0xE9, u8(0xD9), ByteSpan(Bytes(before)), u16(4));
    EXPECT_THAT(last, ElementsAre(4));
}

TEST(Maintenance, SortingWaitsForAMove) {
    SessionRig rig;
    rig->Items().Inventory().BeginMove(ZoInventory::DirInvenInven, {14, 15});
    EXPECT_FALSE(rig->Maintenance().RequestInventoryArrange());
    // Sorting would change the slots that a pending move refers to, so it is refused until the
    // five seconds of that move are over.
    rig.clock.Pass(5.1);
    EXPECT_TRUE(rig->Maintenance().RequestInventoryArrange());
    rig->Helmet().RequestHelmet(true, false);
    // The choice holds at once, without an answer from the server.
    EXPECT_TRUE(rig->Helmet().HideHelmet());
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(0x1F, u8(2)), Packet(0x87, u8(1), u8(0))));
}

TEST(Letters, ACountThatWasNotAskedForIsOneNewLetter) {
    SessionRig rig;
    LettersFamily& letters = rig->Letters();
    std::vector<std::pair<int, bool>> told;
    letters.OnLetterUnread.Subscribe([&](int count, bool arrived) { told.emplace_back(count, arrived); });
    letters.RequestLetterUnread();
    rig.Receive(0x6A, u8(6), u8(1), u8(3));
    rig->SetStage(SessionStage::Idle);
    EXPECT_FALSE(letters.RequestLetterUnread());
    // Nobody has asked for this count, so its 0 is not used. It means one more letter than the 3
    // known before, which gives 4.
    rig.Receive(0x6A, u8(6), u8(1), u8(0));
    EXPECT_THAT(told, ElementsAre(std::pair(3, false), std::pair(4, true)));
}

TEST(Letters, AreListedSentAndDeleted) {
    SessionRig rig;
    LettersFamily& letters = rig->Letters();
    std::vector<Letter> listed;
    letters.OnLetterList.Subscribe([&](bool, const auto& rows) { listed = rows; });
    // A letter of kind 2 has ten more bytes for item, count and coins before its last two fields.
    // The plain letter comes first, so a wrong row length would garble the second.
    rig.Receive(0x6A, u8(6), u8(2), i8(1), u8(2), u32(1), u8(1), ShortLatinText{"a"}, ShortLatinText{"b"},
                u8(1), u32(261201), u16(9), u32(2), u8(1), ShortLatinText{"c"}, ShortLatinText{"d"}, u8(2),
                u32(77), u16(3), u32(500), u32(261202), u16(8));
    ASSERT_EQ(listed.size(), 2u);
    EXPECT_EQ(std::tuple(listed[1].Sender, listed[1].ItemId, listed[1].Coins, listed[1].DaysLeft),
              std::tuple("d", 77u, 500u, u16(8)));
    // Six letters are too many for one request, and nothing is sent.
    EXPECT_FALSE(letters.DeleteLetters({1, 2, 3, 4, 5, 6}));
    letters.DeleteLetters({1, 2});
    // The text goes out in a one-byte Turkish encoding, so the second letter has length 1 and byte
    // 0xFE. Position 300 does not fit a byte and becomes 255, where a plain cast would give 44.
    letters.SendLetter("M", "ş", "t", 300, 77);
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(0x6A, u8(6), u8(7), u8(2), u32(1), u32(2)),
                                        Packet(0x6A, u8(6), u8(6), u8(1), 'M', u8(1), u8(0xFE), u8(2),
                                               u32(77), u8(255), u32(0), u8(1), 't')));
}

}  // namespace ZoMobile
