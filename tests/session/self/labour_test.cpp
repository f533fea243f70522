/*
 * Checks mining and fishing, which share one opcode and differ in the subcode: 1 to 3 for mining,
 * 6 to 8 for fishing. The server names the player in its replies, and the code sets its own state
 * or that of a player nearby. Own requests change no state by themselves.
 */
#include "session/self/labour.h"

#include "session/nearby/nearby.h"
#include "tests/session/self/character_test.h"

namespace ZoMobile {

using LabourTest = CharacterTest;

TEST_F(LabourTest, TheServerSaysWhoGathers) {
    LabourFamily& labour = rig->Labour();
    Heard mining(labour.OnMiningState), fishing(labour.OnFishingState);
    EXPECT_FALSE(labour.SendMiningAttempt());
    EXPECT_TRUE(labour.SendMiningStart());
    // Somebody else's start raises the event but leaves the own state alone.
    rig.Receive(WizMining, u8(1), u16(1), u16(50));
    EXPECT_FALSE(labour.SelfMining());
    rig.Receive(WizMining, u8(1), u16(1), u16(321));
    rig.Receive(WizMining, u8(6), u16(1), u16(321));
    EXPECT_TRUE(labour.SendMiningAttempt());
    EXPECT_TRUE(labour.SendFishingAttempt());
    EXPECT_THAT(rig.Sent(),
                ElementsAre(Packet(WizMining, u8(1)), Packet(WizMining, u8(2)), Packet(WizMining, u8(7))));
    // This stop has no user id and is taken as the own one, hence "321 0".
    rig.Receive(WizMining, u8(3), u16(2));
    // Player 50 stops fishing while the own fishing goes on.
    rig.Receive(WizMining, u8(8), u16(1), u16(50));
    EXPECT_FALSE(labour.SelfMining());
    EXPECT_TRUE(labour.SelfFishing());
    EXPECT_THAT(mining.Take(), ElementsAre("50 1", "321 1", "321 0"));
    EXPECT_THAT(fishing.Take(), ElementsAre("321 1", "50 0"));
}

TEST_F(LabourTest, ThePlayersRecordTellsWhetherItWorks) {
    PlayerSpawnInfo miner;
    miner.UserId = 50, miner.Name = "Marisk", miner.Nation = 1, miner.Level = 60, miner.Race = 1,
    miner.ClassId = 101, miner.RestState = 7;
    rig.Receive(WizUserInout, u8(1), u8(0), u16(50), Realm::PlayerRecord(miner).View());
    // A reference into the list, so the later packets show in it: 7 while mining, 1 after the
    // stop, 8 while fishing.
    const PlayerSpawnInfo& player = *rig->Nearby().FindPlayer(50);
    ASSERT_EQ(player.RestState, 7);
    rig.Receive(WizMining, u8(3), u16(1), u16(50));
    EXPECT_EQ(player.RestState, 1);
    rig.Receive(WizMining, u8(6), u16(1), u16(50));
    EXPECT_EQ(player.RestState, 8);
}

TEST_F(LabourTest, MiningIsQuietAboutMostFailures) {
    LabourFamily& labour = rig->Labour();
    Heard mining(labour.OnMiningError), fishing(labour.OnFishingError);
    Heard found(labour.OnMiningResult);
    // Mining reports failure 0 and keeps quiet about 3; fishing reports both.
    for (u16 result : {0, 3}) {
        rig.Receive(WizMining, u8(2), result);
        rig.Receive(WizMining, u8(7), result);
    }
    rig.Receive(WizMining, u8(2), u16(1), u16(5), u16(6));
    EXPECT_THAT(mining.Take(), ElementsAre("0"));
    EXPECT_THAT(fishing.Take(), ElementsAre("0", "3"));
    EXPECT_THAT(found.Take(), ElementsAre("5 6"));
    // Three bytes are too few for the four-byte total, so it stays 0.
    rig.Receive(WizMining, u8(18), u8(3), u16(9), u8(0));
    EXPECT_EQ(labour.TrainingTotalExp(), 0u);
    rig.Receive(WizMining, u8(18), u8(3), u32(9));
    EXPECT_EQ(labour.TrainingTotalExp(), 9u);
}

}  // namespace ZoMobile
