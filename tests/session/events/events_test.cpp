#include "session/entry/device_id.h"
#include "session/events/border.h"
#include "session/events/collection_race.h"
#include "session/events/monster_stone.h"
#include "session/events/schedule.h"
#include "session/events/siege.h"
#include "session/events/tower.h"
#include "session/quests/daily_quests.h"
#include "session/social/chat.h"
#include "tests/session/session_rig.h"

namespace ZoMobile {

struct EventsTest : testing::Test {
    EventsTest() {
        rig->Chat().OnInfoMessage.Subscribe(
            [this](const std::string& text, u32, InfoChannel) { notices.push_back(text); });
        rig.Sent();
    }
    void Enter(u16 zone) {
        rig.Receive(WizZoneChange, u8(3), zone, u16(100), u16(100), i16(0));
        rig.Sent();
    }
    void Race(u8 mode, u32 seconds) {
        const Bytes counts(mode == 1 ? 2 : 0);
        rig.Receive(Varlock, u8(0xAF), mode, u16(101), u16(5), counts, Bytes(2 * (4 + counts.size())),
                    u32(900004000), u32(1), u8(0), u8(3), u32(900004000), u32(1), u8(0), u8(4), Bytes(80),
                    seconds, u16(0), u16(9), u8(0), GameText{"Av"}, u8(21));
    }
    SessionRig rig;
    std::vector<std::string> notices;
};

TEST_F(EventsTest, AJoinNamesTheDeviceAndWaitsEightSecondsForItsAnswer) {
    BorderFamily& border = rig->Border();
    rig.Receive(WizEvent, u8(7), i16(4), u16(120));
    EXPECT_FALSE(border.RequestBorderRegistration(true));
    EXPECT_THAT(notices, ElementsAre("Mobil Border kaydı için GameServer güncellemesi gerekiyor."));
    rig.Receive(WizEvent, u8(7), i16(4), u16(120), u8(0), u8(1));
    EXPECT_TRUE(border.RequestBorderRegistration(true));
    EXPECT_FALSE(border.RequestBorderRegistration(true));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizEvent, u8(8), u32(0x3142445A), MobileDeviceId())));
    rig.Pump(8.1);
    EXPECT_TRUE(border.RequestBorderRegistration(true));
    rig.Receive(WizEvent, u8(8), u8(0), i16(4), u8(2));
    EXPECT_EQ(notices.back(), "Border kayıt süresi sona erdi.");
    EXPECT_FALSE(border.BorderDefence().RegistrationOpen);
}

TEST_F(EventsTest, TheArenaIsReadThereAloneAndTheWayToTheBridgesKeepsTheirRecord) {
    const BorderDefenceState& state = rig->Border().BorderDefence();
    rig.Receive(WizEvent, u8(3), u32(4), u32(9));
    EXPECT_FALSE(state.HasScore);
    Enter(84);
    rig.Receive(WizEvent, u8(3), u32(4), u32(9));
    rig.Receive(WizEvent, u8(49), ShortGameText{"Orvane"}, u8(2));
    rig.Receive(WizEvent, u8(49), u8(9), u8('x'), u8(1));
    EXPECT_EQ(std::tuple(state.AurenthScore, state.Carrier), std::tuple(9u, "Orvane"));
    rig.Receive(WizEvent, u8(10), u8(2), u8(0), u8(1), u32(0xFFFFFFFF));
    rig.Receive(WizOstreval, u8(5), u16(30));
    EXPECT_THAT(notices, ElementsAre("Border kazanıldı!"));
    EXPECT_EQ(SecondsLeft(state.MatchUntil), INT32_MAX);
    EXPECT_EQ(rig->MonsterStone().State().MissionUntil, 0);
    Enter(87);
    EXPECT_FALSE(state.InArena);
    EXPECT_TRUE(rig->Border().Tolvenn().InArena);
}

TEST_F(EventsTest, StonesAndTheTowerShareTheirOpcode) {
    rig->MonsterStone().RequestMonsterStone(300144036);
    rig->Tower().RequestVoskerEnter(3, true);
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizEvent, u8(6), u32(300144036)),
                                        Packet(WizEvent, u8(33), u32(810595000), u8(3))));
    rig.Receive(WizEvent, u8(6), u8(9));
    rig.Receive(WizEvent, u8(6), u8(9), u8(0));
    rig.Receive(WizEvent, u8(35), u16(0), u16(4), u16(2), u32(65), u32(3600));
    EXPECT_THAT(notices, ElementsAre("Monster Stone: canın en az yarısı dolu olmalı.",
                                     "Vosker Kulesi 4. kat / 2. oda — oda süresi 1:05, toplam 60:00"));
    const MonsterStoneState& run = rig->MonsterStone().State();
    rig.Receive(WizEvent, u8(10));
    EXPECT_FALSE(run.Completed);
    Enter(82);
    rig.Receive(WizOstreval, u8(5), u16(300));
    rig.Receive(WizEvent, u8(10), u8(1), u8(2), u8(3), u8(7));
    EXPECT_EQ(std::pair(SecondsLeft(run.MissionUntil), SecondsLeft(run.ExitUntil)), std::pair(300, 7));
}

TEST_F(EventsTest, ARaceKeepsThePlayersChoiceAndAsksForPoolsThatItLacks) {
    CollectionRaceFamily& race = rig->CollectionRace();
    std::vector<std::size_t> previews;
    race.OnCollectionRaceRewardPreview.Subscribe(
        [&](const auto& items) { previews.push_back(items.size()); });
    Race(0, 20);
    race.SetCollectionRaceWindow(false, true);
    Race(1, 20);
    rig.Receive(Varlock, u8(0xAF), u8(2), u16(101), u16(8), u16(0), u16(0));
    EXPECT_TRUE(race.State().Minimized);
    EXPECT_EQ(race.State().Targets[0].Count, 5);

    EXPECT_TRUE(race.RequestCollectionRewardPreview(0));
    EXPECT_FALSE(race.RequestCollectionRewardPreview(0));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(Varlock, u8(0xAE), u8(4), u8(0))));
    for (int twice = 0; twice < 2; ++twice)
        rig.Receive(Varlock, u8(0xAE), u8(1), u16(0), u32(1), u32(7), u16(50), u8(2));
    rig.Receive(Varlock, u8(0xD0), u8(4), u16(4), u8(3), u32(7), u8(3), u32(8), u8(3), u32(7), u8(0), u32(9));
    EXPECT_TRUE(race.RequestCollectionRewardPreview(0));
    EXPECT_THAT(previews, ElementsAre(1, 2));
    EXPECT_EQ(race.CollectionRewardDisplayItem(0, 4), 8u);
    rig.Pump(21);
    EXPECT_FALSE(race.State().Active);
}

TEST_F(EventsTest, ALatePreviewIsNotTakenForThatOfAnotherReward) {
    CollectionRaceFamily& race = rig->CollectionRace();
    std::vector<std::size_t> previews;
    race.OnCollectionRaceRewardPreview.Subscribe(
        [&](const auto& items) { previews.push_back(items.size()); });
    Race(0, 60);
    rig.Receive(WizPing);
    for (int reward : {0, 1}) {
        ASSERT_TRUE(race.RequestCollectionRewardPreview(reward));
        if (reward == 0) rig.Pump(8.1);
    }
    for (u32 items : {1, 2}) rig.Receive(Varlock, u8(0xAE), u8(1), u16(0), items, Bytes(6 * items), u8(2));
    EXPECT_THAT(previews, ElementsAre(2));
}

TEST_F(EventsTest, TheSiegeIsKnownUntilItsZoneIsLeft) {
    SiegeFamily& siege = rig->Siege();
    EXPECT_FALSE(siege.RequestCswRank());
    Enter(30);
    rig.Receive(Varlock, u8(0xE1), u8(0), u32(90), ShortGameText{"Boz"}, u8(2), u32(30));
    rig.Receive(Varlock, u8(0xE1), u8(0), u32(5), u8(0), u8(3));
    rig.Receive(WizSiege, u8(5), u8(2), u16(1), u16(7), u16(1), GameText{"Boz"}, u8(0), u16(12), u8(0),
                u8(1));
    EXPECT_EQ(std::tuple(siege.Phase, siege.CswPhaseSeconds, siege.CswOwnerName),
              std::tuple(CswPhase::War, 1800u, "Boz"));
    EXPECT_EQ(siege.CswRanks.at(0).Kills, 12);
    siege.RequestCswRank();
    siege.RequestCswRank();
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizSiege, u8(5), u8(2), u16(0))));
    Enter(21);
    EXPECT_EQ(siege.Phase, CswPhase::Closed);
    EXPECT_THAT(siege.CswRanks, IsEmpty());
}

TEST_F(EventsTest, ATimedQuestWaitsHoweverLongItIsToldTo) {
    rig.Receive(Varlock, u8(0xD3), u8(0), u16(1), u8(3), u8(1), u8(0), u16(101), u16(2), Bytes(8 + 36),
                u8(21), u32(0xFFFFFFFF), u8(1), u8(80), GameText{"Av"}, u8(0));
    const ZoDailyQuest& quest = rig->DailyQuests().DailyQuests().at(3);
    for (int kills = 0; kills < 3; ++kills) rig.Receive(Varlock, u8(0xD3), u8(2), u8(3), u16(101));
    EXPECT_EQ(std::tuple(quest.Status, quest.Counts[0], quest.Remaining()), std::tuple(0, 0u, INT32_MAX));
    rig.Receive(Varlock, u8(0xD3), u8(1), u16(1), u8(3), u8(0), u64(0), u32(0));
    rig.Receive(Varlock, u8(0xD3), u8(2), u8(3), u16(101));
    EXPECT_EQ(std::tuple(quest.Status, quest.Counts[0]), std::tuple(2, 1u));
    rig.Receive(WizDailyrank, u8(1), u8(5), u32(4), u16(2), ShortLatinText{"Orvane"}, u8(9), u8('x'));
    EXPECT_THAT(rig->DailyQuests().DailyRanks().at(5).Names, ElementsAre("Orvane"));
}

TEST_F(EventsTest, TheScheduleIsSortedAndNotesGoByTheirTitles) {
    ScheduleFamily& schedule = rig->Schedule();
    rig.Receive(Varlock, u8(0xD8), u32(23), u32(59), u32(59), u16(3), GameText{"B"}, u32(21), u32(30),
                GameText{"X"}, u32(25), u32(0), GameText{"A"}, u32(8), u32(0));
    ASSERT_EQ(schedule.EventShowList().size(), 2u);
    EXPECT_EQ(schedule.EventShowList()[0].Name, "A");
    rig.clock.Pass(1.5);
    EXPECT_EQ(schedule.EventServerSeconds(), 0);
    rig.Receive(WizNotice, u8(4), u8(1), GameText{"A"}, GameText{"1"}, GameText{"B"}, GameText{"2"},
                GameText{"B"}, GameText{"3"}, GameText{"A"}, GameText{""});
    ASSERT_EQ(schedule.EventNotes().size(), 1u);
    EXPECT_EQ(schedule.EventNotes()[0].Text, "3");
    for (int i = 0; i < 600; ++i)
        rig.Receive(WizNotice, u8(4), u8(1), GameText{std::to_string(i)}, GameText{"1"});
    EXPECT_EQ(schedule.EventNotes().size(), 512u);
}

}  // namespace ZoMobile
