/*
 * Server packets, taps on named elements and passing frames drive the windows for upgrading,
 * exchanging, crafting and healing, and the tests compare the texts on screen and the packets that
 * went out. rig.Sent() hands over what was sent since its last call and empties the list, so a
 * bare call to it drops packets that the next check should not see. Most of the cases turn on
 * answers that are late, missing or refused, and on a connection that cannot send for a while. The
 * last test checks a plain function without a window.
 */
#include "session/entry/heartbeat.h"
#include "session/self/kept.h"
#include "tests/windows/items/items_rig.h"
#include "windows/merchants/upgrades/anvil_window.h"
#include "windows/merchants/upgrades/auto_upgrade_window.h"
#include "windows/merchants/upgrades/chaotic_contents.h"
#include "windows/merchants/upgrades/chaotic_window.h"
#include "windows/merchants/upgrades/exchange_window.h"
#include "windows/merchants/upgrades/quenby_window.h"
#include "windows/merchants/upgrades/slave_priest_window.h"
#include "windows/party/nation/transfer_window.h"

namespace ZoMobile {
namespace {

struct UpgradeWindows : ItemsTest {
    static constexpr u32 Scroll = 379016000, Piece = 389160000;

    void Suspend(bool suspended) {
        // The rig gives out a const connection, hence the cast. While it is suspended the windows'
        // sends fail, which the tests use to see what a window keeps after a failed send.
        const_cast<ZoConnection*>(rig->GameConnection())->SetGameplaySuspended(suspended);
    }
    /// A sword and a scroll lie on the anvil, and their chance has been asked for.
    void LayOnAnvil() {
        Add<ZoAnvilWindow>();
        Put(0, Sword + 1);
        Put(1, Scroll, 5);
        // The dagger stays in the bag, for tests that change the choice.
        Put(2, Dagger + 1);
        rig.Receive(WizItemUpgrade, u8(1), u16(9));
        for (const char* name : {"upgrade_1", "Bag 0", "Bag 1"}) TapOn(name);
        // The chance is asked for only after the choice has rested a moment, so 0.2 seconds must
        // pass. The check below also empties the sent list, and a failed ASSERT leaves this helper
        // alone, not the test that called it.
        Frames(1, 0.2);
        ASSERT_EQ(rig.Sent().size(), 1u);
    }
};

TEST_F(UpgradeWindows, OnlyStacksAreNumberedOnTheAnvil) {
    LayOnAnvil();
    // The scroll is a stack of 5 and gets its number; the sword is a single item and gets none.
    EXPECT_TRUE(Reads("5"));
    EXPECT_FALSE(Reads("1"));
}

TEST_F(UpgradeWindows, AChanceForAnEarlierChoiceIsNotShown) {
    LayOnAnvil();
    TapOn("Bag 2");
    Frames(1, 0.2);
    // With the first request still open, the changed choice sends nothing yet. The answer that
    // comes next belongs to the sword: it is dropped, and the following frame sends the request
    // for the new choice.
    EXPECT_THAT(rig.Sent(), IsEmpty());
    rig.Receive(Varlock, u8(0xC4), u32(100), u32(0));
    Frames(1);
    EXPECT_FALSE(Reads("Oran %100"));
    EXPECT_EQ(rig.Sent().size(), 1u);
    // Twenty frames of 0.3 seconds make six seconds without an answer, after which the window says
    // so instead of waiting on.
    for (int i = 0; i < 20; ++i) Frames(1, 0.3);
    EXPECT_TRUE(Reads("Oran yanıtı alınamadı. İşlem onayından sonra eşleşmeyi sunucu doğrular."));
}

TEST_F(UpgradeWindows, AChanceIsShownForTheItemThatItWasAskedFor) {
    LayOnAnvil();
    for (const char* name : {"Bag 0", "Bag 2", "Bag 1"}) TapOn(name);  // the first clears the anvil
    Frames(1, 0.2);
    EXPECT_EQ(rig.Sent().size(), 1u);
    // A chance packet carries no item, so the answers can only be matched by their order: 100 is
    // for the sword's request and is passed over, 30 is for the dagger's and is shown.
    rig.Receive(Varlock, u8(0xC4), u32(100), u32(0));
    EXPECT_FALSE(Reads("Oran %100"));
    rig.Receive(Varlock, u8(0xC4), u32(30), u32(0));
    EXPECT_TRUE(Reads("Oran %30"));
}

TEST_F(UpgradeWindows, AChanceIsAskedForAgainWhenAnEarlierRequestHadNoAnswer) {
    LayOnAnvil();
    for (const char* name : {"Bag 0", "Bag 2", "Bag 1"}) TapOn(name);
    Frames(1, 0.2);
    // Two requests are open and one answer comes. It counts for the older, so the dagger still has
    // none; ten more seconds make the window ask again, and the next answer is the dagger's.
    rig.Receive(Varlock, u8(0xC4), u32(30), u32(0));
    rig.Sent();
    Frames(2, 5);
    EXPECT_EQ(rig.Sent().size(), 1u);
    rig.Receive(Varlock, u8(0xC4), u32(30), u32(0));
    EXPECT_TRUE(Reads("Oran %30"));
}

TEST_F(UpgradeWindows, AFeeThatCannotBePaidIsNotAskedAbout) {
    LayOnAnvil();
    Inventory().SetGold(400);
    // The fee of 1500 against 400 in gold leaves 1,100 missing. The lack is told at btn_ok, before
    // the question for confirmation could open.
    rig.Receive(Varlock, u8(0xC4), u32(70), u32(1500));
    TapOn("btn_ok");
    EXPECT_TRUE(Reads("Gildra yetersiz: 1,100 Gildra eksik."));
    EXPECT_FALSE(Reads("Onayla"));
}

TEST_F(UpgradeWindows, AQuestionThatWasClosedLeavesTheAnvilUsable) {
    LayOnAnvil();
    rig.Receive(Varlock, u8(0xC4), u32(70), u32(0));
    TapOn("btn_ok");
    // The box is closed by its own btn_close, neither yes nor no. The tap on the scroll must work
    // afterwards: it takes the scroll off and the chance falls back to a dash.
    Seen("ZoUifMessageBox")->FindBelow("btn_close")->Get<Button>()->Click();
    TapOn("Bag 1");
    EXPECT_TRUE(Reads("Oran —"));
}

TEST_F(UpgradeWindows, AnOutcomeIsSeenWhenTheShowEnds) {
    LayOnAnvil();
    TapOn("btn_ok");
    TapOn("btn_yes");
    rig.Receive(WizItemUpgrade, u8(2), u8(1), u8(1), Sword + 2, u8(0));
    // The answer is there at once, but after one second the new item is still hidden; three more
    // seconds take the show past its end.
    Frames(10, 0.1);
    EXPECT_FALSE(Reads("+2"));
    Frames(30, 0.1);
    EXPECT_TRUE(Reads("+2"));
    // The two are the upgrade itself and the chance for the new item, as LayOnAnvil has already
    // taken the first request from the list.
    EXPECT_EQ(rig.Sent().size(), 2u) << "the next chance is asked for, too";
    EXPECT_TRUE(Reads("Yükseltme başarılı!"));
    EXPECT_EQ(Inventory().BagSlot(0).Id, Sword + 2);
}

TEST_F(UpgradeWindows, ARunUsesTheScrollThatItWasStartedWithAndOutlastsSilence) {
    Add<ZoAutoUpgradeWindow>().Open();
    Put(0, Scroll);
    // sc1 is tapped after the start, so the run must go on with the 4 of sc4: both packets below
    // carry it.
    for (const char* name : {"sc4", "btn_start", "sc1"}) TapOn(name);
    rig.Sent();
    // The list names two items, each with its id, its place and five more bytes. The places 3 and
    // 4 come back in the packets that ask for the upgrades.
    rig.Receive(Varlock, Bytes{0xF1, 1, 2}, u16(2), Sword, u8(3), Bytes(5), Dagger, u8(4), Bytes(5));
    for (int i = 0; i < 30; ++i) Frames(1, 1);
    // Neither item gets an answer. The second is still sent once the first has had its time, and
    // the run then stops by itself.
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(Varlock, Bytes{0xF1, 2, 4}, Sword, u8(3)),
                                        Packet(Varlock, Bytes{0xF1, 2, 4}, Dagger, u8(4))));
    EXPECT_EQ(LastNotice(), "Auto Upgrade System has been stopped.");
}

TEST_F(UpgradeWindows, ALateOutcomeIsNotShownForTheNextItem) {
    rig->Heartbeat().Restart();
    rig.Pump();
    rig.Receive(WizPing);
    Add<ZoAutoUpgradeWindow>().Open();
    Put(0, Scroll);
    for (const char* name : {"sc4", "btn_start"}) TapOn(name);
    rig.Receive(Varlock, Bytes{0xF1, 1, 2}, u16(2), Sword, u8(3), Bytes(5), Dagger, u8(4), Bytes(5));
    Frames(30, 0.5);  // the first item has had its time
    // This success is the first item's, and comes when the second is already on its way. It must
    // not light up the second item's result.
    rig.Receive(Varlock, Bytes{0xF1, 3}, u32(10));
    Frames(4, 0.5);
    EXPECT_FALSE(Seen("img_succeed2"));
    rig.Receive(Varlock, Bytes{0xF1, 2}, u32(10));
    // The second item's own answer does show, here as burnt, which proves that late answers alone
    // are held back.
    rig.Receive(Varlock, Bytes{0xF1, 7}, u32(0));
    Frames(2, 0.5);
    EXPECT_TRUE(Seen("img_burn"));
    rig.Receive(Varlock, Bytes{0xF1, 3}, u32(10));
    // A further success for the same item is still counted, and the total stands at 2 after it.
    EXPECT_EQ(Text("totalsuccess"), "2") << "more may be said about an item";
}

TEST_F(UpgradeWindows, ARunEndsWithTheConnection) {
    Add<ZoAutoUpgradeWindow>().Open();
    Put(0, Scroll);
    for (const char* name : {"sc4", "btn_start"}) TapOn(name);
    rig.Receive(Varlock, Bytes{0xF1, 1, 2}, u16(3), Sword, u8(3), Bytes(5), Dagger, u8(4), Bytes(5), Sword,
                u8(5), Bytes(5));
    // The first item's request is dropped here, so the empty list below speaks of the rest of the
    // run.
    rig.Sent();
    Suspend(true);
    for (int i = 0; i < 20; ++i) Frames(1, 1);
    Suspend(false);
    // The connection is back for twenty seconds and two items are left, yet nothing goes out: a
    // run that lost its connection is ended, not paused.
    for (int i = 0; i < 20; ++i) Frames(1, 1);
    EXPECT_THAT(rig.Sent(), IsEmpty());
    EXPECT_EQ(LastNotice(), "Auto Upgrade System has been stopped.");
}

TEST_F(UpgradeWindows, ABlockListThatCouldNotBeSentIsSavedLater) {
    // One item is blocked beforehand, kept under the player's name, so that the later save has
    // something old to carry along.
    KeepItems(Kept::BlockedExchanges, rig->Self().SelfInfo().Name, {Sword});
    Add<ZoChaoticWindow>();
    rig.Receive(WizItemUpgrade, u8(4), u16(9));
    Put(0, Piece);
    Frames(15);
    TapOn("a_slot_0");
    TapOn("btn_result");
    rig.Sent();
    rig.Receive(Varlock, u8(0xAE), u8(0x21), u32(0), u32(1), Potion, u32(12345));
    // The only row makes up the whole of the list, so its 12345 reads as 100.00%.
    EXPECT_TRUE(Reads("100.00%"));
    TapOn("ar_1");
    Suspend(true);
    // The first save fails and must leave the list marked as unsaved, or the second tap would have
    // nothing to send. The packet then holds both ids, the kept sword and the potion just blocked.
    TapOn("btn_save");
    Suspend(false);
    TapOn("btn_save");
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(Varlock, u8(0xE5), u8(2), u16(2), Sword, Potion)));
}

TEST_F(UpgradeWindows, OnlyThePlayersOwnQuestionComplainsOfSilence) {
    Add<ZoChaoticContentsWindow>();
    Put(0, Piece);
    // IsBreakable asks the server on behalf of the program, so its silence of six seconds brings
    // no notice. Request is the player's question, and it goes out although the one before was
    // never answered.
    ZoChaoticContentsWindow::IsBreakable(Piece, 14);
    for (int i = 0; i < 6; ++i) Frames(1, 1);
    EXPECT_EQ(LastNotice(), "");
    EXPECT_TRUE(ZoChaoticContentsWindow::Request(14));
    for (int i = 0; i < 6; ++i) Frames(1, 1);
    EXPECT_EQ(LastNotice(), "Sunucu içerik listesini göndermedi.");
}

TEST_F(UpgradeWindows, AVoucherStaysOfferedUntilItsAnswerIsSent) {
    Add<ZoRightClickExchangeWindow>();
    rig.Receive(Varlock, u8(0xE6), u8(9), u32(7), u32(3), i32(500), u8(0));
    EXPECT_EQ(LastNotice(), "3 kupon → 500 TC");
    Suspend(true);
    // The confirmation cannot be sent, so the voucher 7 stays on offer and the later Cancel can
    // still answer for it.
    TapOn("Confirm");
    EXPECT_EQ(LastNotice(), "Onay gönderilemedi.");
    Suspend(false);
    TapOn("Cancel");
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(Varlock, u8(0xE6), u8(11), u32(7))));
}

TEST_F(UpgradeWindows, ASecondTapBeforeTheAnswerExchangesAndCraftsNothingMore) {
    Add<ZoRightClickExchangeWindow>();
    Add<ZoQuenbyWindow>();
    rig.Receive(Varlock, u8(0xE6), u8(4), u16(1), Sword);
    rig.Receive(Varlock, u8(0xE6), u8(2), u8(0));
    EXPECT_EQ(LastNotice(), "Değişim yapılamadı.") << "the choices were refused";
    rig.Receive(Varlock, u8(0xE6), u8(1), Bytes(200), Sword, u8(0));
    // The second tap falls while the first waits for its answer, and sends nothing.
    for (int tap = 0; tap < 2; ++tap) TapOn("Confirm");
    const WirePacket exchange = Packet(Varlock, u8(0xE6), u8(3), Sword);
    EXPECT_THAT(rig.Sent(), ElementsAre(exchange));
    // A refusal ends the waiting, so the same item may be sent again.
    rig.Receive(Varlock, u8(0xE6), u8(2), u8(0));
    TapOn("Confirm");
    EXPECT_THAT(rig.Sent(), ElementsAre(exchange));
    // Eight seconds without an answer end the waiting as well.
    Frames(1, 8);
    TapOn("Confirm");
    EXPECT_THAT(rig.Sent(), ElementsAre(exchange));
    // Success closes this exchange before the crafting part goes through the same three steps:
    // double tap, refusal, silence.
    rig.Receive(Varlock, u8(0xE6), u8(2), u8(1));

    Put(0, Sword);
    rig.Receive(WizSelectMsg, u16(9), u8(18), Bytes(57));
    TapOn("a_slot_0");
    for (int tap = 0; tap < 2; ++tap) TapOn("btn_ok");
    EXPECT_EQ(rig.Sent().size(), 1u);
    rig.Receive(WizItemUpgrade, u8(11), u8(0));
    TapOn("btn_ok");
    EXPECT_EQ(rig.Sent().size(), 1u);
    Frames(1, 8);  // an answer that never comes blocks nothing for good
    TapOn("btn_ok");
    EXPECT_EQ(rig.Sent().size(), 1u);
}

TEST_F(UpgradeWindows, CraftingSendsOnlyWhatWasLaid) {
    Add<ZoQuenbyWindow>();
    Put(0, Sword);
    Put(1, Piece, 50);
    rig.Receive(WizSelectMsg, u16(9), u8(18), Bytes(57));
    TapOn("a_slot_0");
    TapOn("a_slot_1");
    // Both this dialog and the crafting window have a btn_ok, so the button is looked for below
    // Input_count.
    Seen("Input_count")->Child("btn_ok")->Get<Button>()->Click();
    // The bag changes after the laying: a dagger lies where the sword was, and the pieces have
    // shrunk from 50 to 20.
    Put(0, Dagger);
    Put(1, Piece, 20);
    TapOn("btn_ok");
    // The sword is left out because its place now holds another item. The pieces go as text, nine
    // digits of id and three of count: 389160000 and 020.
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizItemUpgrade, u8(11), u16(9), u32(0), Bytes{0, 1, 1, 0},
                                               AsBytes("389160000020"))));
}

TEST_F(UpgradeWindows, WhatAnNpcOffersStaysBehindWithIt) {
    Add<ZoChaoticWindow>();
    Add<ZoQuenbyWindow>();
    LayOnAnvil();
    rig.Receive(Varlock, u8(0xC4), u32(70), u32(0));
    TapOn("btn_ok");
    rig.Receive(WizItemUpgrade, u8(4), u16(9));
    rig.Receive(WizSelectMsg, u16(9), u8(18), Bytes(57));
    constexpr const char* parts[] = {"ZoUifMessageBox", "Bag 0", "reqoah", "area_m_0"};
    Frames(1);
    // The parts must be seen first, or their absence after the zone change would prove nothing.
    for (const char* part : parts) EXPECT_TRUE(Seen(part)) << part;
    rig.Receive(WizZoneChange, u8(3), u16(21), u16(100), u16(100), i16(0));
    Frames(1);
    for (const char* part : parts) EXPECT_FALSE(Seen(part)) << part;
}

TEST_F(UpgradeWindows, ThePriestStopsWhenItsDutiesChange) {
    Add<ZoSlavePriestWindow>();
    rig.Receive(Varlock, u8(0xEB), u8(1));
    TapOn("btn_priest_start");
    TapOn("btn_priest_open");
    // The last button of the row raises the rate; five clicks take it from the 50 sent at the
    // start to 90.
    for (int i = 0; i < 5; ++i) Seen("scr_healing_recovery_rate")->AllBelow<Button>().back()->Click();
    EXPECT_TRUE(Reads("90%"));
    TapOn("btn_ac_recovery_off");
    TapOn("btn_hp_recovery_off");
    // Starting sends 50 with all duties on. Switching off the first duty sends the stop, with 90
    // and a 0 for that duty; the second switch finds the priest stopped and sends nothing.
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(Varlock, u8(0xEB), Bytes{1, 50, 1, 1, 1, 1}),
                                        Packet(Varlock, u8(0xEB), Bytes{2, 90, 1, 0, 1, 1})));
    rig.Receive(Varlock, u8(0xEB), u8(0));
    EXPECT_FALSE(Seen("btn_priest_start") || Seen("btn_ac_recovery_off"));
}

TEST(NationTransfer, RacesCycleWithinTheirNation) {
    // Each row is race, nation, step and the race expected. In nation 1 the races 2, 3 and 4 form
    // a ring: 4 steps on to 2. Race 5 steps like 2, to 3 or back to 4, while 6 and 14 stay as they
    // are. In nation 2, one step back from 12 wraps round to 13.
    const int cases[][4] = {{2, 1, 1, 3}, {4, 1, 1, 2},    {5, 1, 1, 3},  {5, 1, -1, 4},
                            {6, 1, 1, 6}, {12, 2, -1, 13}, {14, 2, 1, 14}};
    for (auto [race, nation, step, next] : cases)
        EXPECT_EQ(ZoNationTransferWindow::CycleRace(u8(race), u8(nation), step), next) << race;
}

}  // namespace
}  // namespace ZoMobile
