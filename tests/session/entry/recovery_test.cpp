#include "session/entry/recovery.h"
#include "session/entry/account.h"
#include "session/entry/entry.h"
#include "session/items/trade.h"
#include "session/merchants/chaotic.h"
#include "session/merchants/premium.h"
#include "session/nearby/tags.h"
#include "session/self/labour.h"
#include "session/self/self.h"
#include "session/social/chat.h"
#include "session/social/letters.h"

#include <gtest/gtest.h>

#include "tests/session/self/character_test.h"

namespace ZoMobile {

namespace {

constexpr u8 Reconnect = 0xF6, Authenticate = 2, Accepted = 1, TryLater = 2, Refused = 3;

struct RecoveryTest : CharacterTest {
    RecoveryTest() {
        rig->OnError.Subscribe([this](const std::string& text) { error = text; });
    }
    void Lose(const std::string& reason = "read_failed") {
        rig.servers.back()->Drop(reason);
        rig.Pump();
    }
    /// Until the new connection has asked to take the character back.
    void LoseAndAsk() {
        Lose();
        rig.Pump(10.1);  // connects,
        rig.Pump();      // and is connected
    }
    RecoveryFamily& Recovery() { return rig->Recovery(); }

    std::string error;
};

}  // namespace

TEST_F(RecoveryTest, ALostWorldIsEnteredAgain) {
    rig.Receive(WizGenie, u8(1), u8(4), u16(1), u16(30));
    Lose();
    EXPECT_EQ(rig->Stage(), SessionStage::Reconnecting);
    EXPECT_EQ(Recovery().ReconnectMessage(), "Bağlantı kesildi (read_failed). Yeniden bağlanılıyor…");
    EXPECT_EQ(Recovery().ReconnectWaitSeconds(), 10);
    rig.Pump(9.9);
    EXPECT_EQ(Recovery().ReconnectAttempts(), 0);
    rig.Pump(0.2);
    rig.Pump();
    EXPECT_EQ(rig.servers.back()->Host(), "192.0.2.2");
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(Varlock, Reconnect, Authenticate, LatinText{"Selvora"},
                                               LatinText{"deneme"}, LatinText{"KUA61R02300000"}, u8(1))));

    // Only the answer counts until it has come.
    rig.Say(WizHpChange, u16(1000), u16(1));
    EXPECT_EQ(rig->Self().SelfInfo().HP, 1000);
    rig.Say(Varlock, Reconnect, Accepted, u16(444));
    EXPECT_EQ(rig->Self().OwnUserId(), 444);
    EXPECT_EQ(Recovery().Phase(), RecoveryFamily::RecoveryPhase::Settling);
    EXPECT_FALSE(rig->Chat().SendChat(1, "merhaba"));
    rig.Say(WizNpcRegion, u16(2), u16(10007), u16(10008));
    EXPECT_THAT(rig.Sent(), IsEmpty());

    rig.Pump(3.1);
    EXPECT_EQ(rig->Stage(), SessionStage::InWorld);
    EXPECT_FALSE(Recovery().IsReconnecting());
    rig.Pump();
    auto sent = rig.Sent();
    EXPECT_THAT(sent, testing::Contains(Packet(WizPing)));
    EXPECT_THAT(sent, testing::Contains(Packet(WizReqNpcin, u16(2), u16(10007), u16(10008))));
    EXPECT_TRUE(rig->Chat().SendChat(1, "merhaba"));
}

/// Or the next private line would go nowhere, and count as said.
TEST_F(RecoveryTest, ThePrivatePartnerGoesWithTheConnection) {
    rig->Chat().SelectChatTarget("Marisk");
    rig.Receive(WizChatTarget, u8(1), i16(1), GameText{"Marisk"});
    ASSERT_EQ(rig->Chat().CurrentPrivateTarget(), "Marisk");
    LoseAndAsk();
    rig.Say(Varlock, Reconnect, Accepted, u16(444));
    EXPECT_EQ(rig->Chat().CurrentPrivateTarget(), "");
}

/// Nobody would answer its stop.
TEST_F(RecoveryTest, MiningEndsWithTheConnection) {
    rig.Receive(WizMining, u8(1), u16(1), rig->Self().OwnUserId());
    ASSERT_TRUE(rig->Labour().SelfMining());
    LoseAndAsk();
    rig.Say(Varlock, Reconnect, Accepted, u16(444));
    EXPECT_FALSE(rig->Labour().SelfMining());
}

TEST_F(RecoveryTest, WhatTheCharacterSufferedFromEndsWithTheConnection) {
    rig.Receive(WizZoneability, u8(2), u8(1), u8(1));
    ASSERT_EQ(rig->Self().SelfStatusMask(), 2);
    LoseAndAsk();
    rig.Say(Varlock, Reconnect, Accepted, u16(444));
    EXPECT_EQ(rig->Self().SelfStatusMask(), 0);
}

TEST_F(RecoveryTest, WaitsAgainWhenNobodyAnswers) {
    LoseAndAsk();
    EXPECT_EQ(Recovery().Phase(), RecoveryFamily::RecoveryPhase::AwaitingReply);
    rig.Pump(60.1);
    EXPECT_TRUE(Recovery().CanRetryReconnect());
    Recovery().RetryReconnectNow();
    rig.Pump();
    EXPECT_EQ(Recovery().ReconnectAttempts(), 2);
    Lose("refused");
    EXPECT_TRUE(Recovery().CanRetryReconnect());
    EXPECT_EQ(error, "");
}

TEST_F(RecoveryTest, TheServerMayPutItOffOrRefuse) {
    LoseAndAsk();
    rig.Say(Varlock, Reconnect, TryLater, GameText{"Önceki oturum açık"});
    EXPECT_EQ(Recovery().ReconnectMessage(), "Önceki oturum açık");
    rig.Pump(10.1);
    rig.Pump();
    rig.Say(Varlock, Reconnect, TryLater, u16(5), u32(0));  // the reason is cut off
    EXPECT_EQ(Recovery().ReconnectMessage(), "Önceki oturum kapanıyor; yeniden denenecek.");
    rig.Pump(10.1);
    rig.Pump();
    rig.Say(Varlock, Reconnect, Refused, GameText{"closed by Server POLICY"});
    EXPECT_EQ(error,
              "Oturum sunucu tarafından kapatıldı. Hesabına başka bir cihazdan giriş yapılmış olabilir.");
    EXPECT_EQ(rig->Stage(), SessionStage::Failed);
    EXPECT_TRUE(Recovery().ReconnectFailed());
}

TEST_F(RecoveryTest, WhatWasAskedOverTheLostConnectionCountsNoMore) {
    int trades = 0, switches = 0;
    bool arrived = false;
    rig->Trade().OnTradeOpened.Subscribe([&](u16) { ++trades; });
    rig->Premium().OnPremiumSwitchResult.Subscribe([&](bool) { ++switches; });
    rig->Letters().OnLetterUnread.Subscribe([&](int, bool isNew) { arrived = isNew; });
    rig.Receive(WizExchange, u8(1), u16(71));
    rig->Premium().SwitchPremium(3);
    rig->Letters().RequestLetterUnread();
    LoseAndAsk();
    rig.Say(Varlock, Reconnect, Accepted, u16(444));
    rig.Pump(3.1);
    EXPECT_TRUE(rig->Trade().ReplyTradeRequest(true));
    rig.Receive(WizPremium, u8(1), u8(0), u8(7), u32(0));
    rig.Receive(WizShoppingMall, u8(6), u8(1), u8(0));
    EXPECT_EQ(trades, 0);
    EXPECT_EQ(switches, 0);
    EXPECT_TRUE(arrived);
}

TEST_F(RecoveryTest, AnswersOverTheNewConnectionAreAboutWhatWasAskedThere) {
    Bag(0) = {.Id = 389101000, .Count = 1};
    Bag(1) = {.Id = 389010000, .Count = 1};
    std::vector<u32> told;
    rig->Chaotic().OnChaoticDropList.Subscribe(
        [&](auto& question, u32, auto&) { told.push_back(question.ItemId); });
    rig->Chaotic().RequestChaoticDropList(ChaoticFamily::Asker::Bag, 0);
    LoseAndAsk();
    rig.Say(Varlock, Reconnect, Accepted, u16(444));
    rig.Pump(3.1);
    rig.Pump();
    rig->Chaotic().RequestChaoticDropList(ChaoticFamily::Asker::Bag, 1);
    rig.Receive(Varlock, u8(0xAE), u8(0x21), u32(1), u32(0));
    EXPECT_THAT(told, ElementsAre(389010000u));
}

/// The server tells new strength by the message that answers a move.
TEST_F(RecoveryTest, AnItemThatWasBeingMovedStaysWhenTheAnswerIsLost) {
    self.Items[ZoInventory::InventInvent] = {.Id = 389010000, .Count = 3};
    Enter();
    ASSERT_TRUE(rig->Items().RequestItemMove(ZoInventory::DirInvenInven, 0, 5));
    LoseAndAsk();
    rig.Say(Varlock, Reconnect, Accepted, u16(444));
    rig.Pump(3.1);
    rig.Receive(WizItemMove, u8(1), u8(1));
    EXPECT_EQ(Bag(0).Id, 389010000u);
}

TEST_F(RecoveryTest, TheOwnTagFollowsTheNewId) {
    rig.Receive(Varlock, u8(0xD1), u8(1), u16(2), u16(321), GameText{"Usta"}, Bytes{1, 2, 3}, u16(444),
                GameText{"Gitti"}, Bytes{1, 2, 3});
    LoseAndAsk();
    rig.Say(Varlock, Reconnect, Accepted, u16(444));
    ASSERT_TRUE(rig->Tags().TryGetPlayerTag(444));
    EXPECT_EQ(rig->Tags().TryGetPlayerTag(444)->Text, "Usta");
    EXPECT_FALSE(rig->Tags().TryGetPlayerTag(321));
}

TEST_F(RecoveryTest, AnAcceptanceWithoutAnIdIsNone) {
    LoseAndAsk();
    rig.Say(Varlock, Reconnect, Accepted, u8(1));
    EXPECT_EQ(error, "Sunucu yeniden bağlantıda karakter kimliğini göndermedi.");
}

TEST_F(RecoveryTest, AutoHuntIsStartedAgainThreeTimesAtMost) {
    auto start = Packet(WizGenie, u8(1), u8(4));
    rig.Receive(WizGenie, u8(1), u8(4), u16(1), u16(30));
    LoseAndAsk();
    rig.Say(Varlock, Reconnect, Accepted, u16(321));
    rig.Receive(WizGenie, u8(1), u8(5), u16(1));  // the server ended it meanwhile
    rig.Pump(3.1);
    rig.Sent();

    std::vector<int> at;
    for (int second = 1; second <= 80; ++second) {
        rig.Pump(1);
        for (const auto& packet : rig.Sent())
            if (packet == start) at.push_back(second);
    }
    EXPECT_THAT(at, ElementsAre(25, 35, 45));
}

TEST_F(RecoveryTest, AutoHuntOutlivesASecondLoss) {
    rig.Receive(WizGenie, u8(1), u8(4), u16(1), u16(30));
    for (int loss = 0; loss < 2; ++loss) {
        LoseAndAsk();
        rig.Say(Varlock, Reconnect, Accepted, u16(321));
        rig.Receive(WizGenie, u8(1), u8(5), u16(1));  // the server ended it meanwhile
        rig.Pump(3.1);
    }
    rig.Sent();
    rig.Pump(25.1);
    EXPECT_THAT(rig.Sent(), testing::Contains(Packet(WizGenie, u8(1), u8(4))));
}

TEST(Recovery, OutsideTheWorldALossIsAFailure) {
    SessionRig rig(SessionStage::Idle);
    rig->Entry().ConnectToGameServer({.Name = "Tarrow", .Ip = "192.0.2.2"});
    rig.Pump();
    rig.servers.back()->Drop("refused");
    rig.Pump();
    EXPECT_EQ(rig->StatusMessage(), "GameServer bağlantısı kesildi: refused");
    EXPECT_EQ(rig->Stage(), SessionStage::Failed);
}

}  // namespace ZoMobile
