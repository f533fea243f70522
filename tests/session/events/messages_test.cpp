#include "tests/session/messages.h"

#include "session/events/border.h"
#include "session/events/collection_race.h"
#include "session/events/gm_panel.h"
#include "session/events/monster_stone.h"
#include "session/events/schedule.h"
#include "session/events/siege.h"
#include "session/events/tower.h"
#include "session/merchants/anvil.h"
#include "session/quests/daily_quests.h"
#include "session/quests/quests.h"
#include "session/social/chat.h"

namespace ZoMobile {

struct EventMessages : MessagesTest {
    EventMessages() {
        Tell("info", rig->Chat().OnInfoMessage,
             [](const std::string& text, u32, InfoChannel) { return text; });
    }
    void Enter(u16 zone) { rig.Receive(WizZoneChange, u8(3), zone, u16(100), u16(100), i16(0)); }
};

TEST_F(EventMessages, BorderAndBridges) {
    BorderFamily& border = rig->Border();
    Tell("border", border.OnBorderDefenceChanged);
    Tell("bridges", border.OnTolvennChanged);
    Check({
        {0x5F, "07 w4 w120 01 01", "border"},
        {0x5F, "10 w4 w300 w13", "border"},
        {0x5F, "10 w5 w1 w1", ""},
        {0x5F, "08 00 w4 05", "info Border kaydı için yeterli NP yok.; border"},
        {0x5F, "08 01 w4", "border"},
        {0x5F, "07 w100 w60", "bridges; border"},
        {0x5F, "08 00 w100 05", "info Tolvenn kaydı için yeterli NP yok.; bridges"},
        {0x5F, "08 01 w100", "bridges"},
        {0xE9, "E2 w300 w4 w50", "bridges"},
    });
    const BorderDefenceState &war = border.BorderDefence(), &bridges = border.Tolvenn();
    EXPECT_EQ(Fields(war.RegistrationOpen, war.Joined, war.UpgradeBonus, war.DorvakCount, war.AurenthCount),
              "false,false,true,300,13");
    EXPECT_EQ(Fields(bridges.RegistrationOpen, bridges.Joined, bridges.DorvakCount, bridges.AurenthCount),
              "true,true,300,4");
    EXPECT_EQ(SecondsLeft(bridges.RegistrationUntil), 50);
    EXPECT_TRUE(border.RequestTolvennRegistration(false));
    ExpectSent({"5F 09"});

    Enter(84);
    told.clear();
    Check({
        {0x5F, "31 a'\xF0' 02", "border"},
        {0x5F, "31 a'Av' 03", ""},
        {0x5F, "03 d70000 d2", "border"},
    });
    EXPECT_EQ(Fields(war.Carrier, war.CarrierNation, war.AltarAlive, war.DorvakScore), "ğ,2,false,70000");
    Check({{0x5F, "32 w30", "border"}});
    EXPECT_EQ(Fields(war.Carrier, war.CarrierNation, SecondsLeft(war.AltarUntil)), ",0,30");
    Check({
        {0x5F, "02 02", "border"},
        {0x7B, "05 w600", "border"},
        {0x5F, "0A 02 00 02 d20", "info Border sona erdi. Kazanan: Aurenth; border"},
        {0x5F, "02 02", ""},
    });
    EXPECT_EQ(Fields(war.AltarAlive, war.Finishing, SecondsLeft(war.MatchUntil)), "true,true,20");
}

TEST_F(EventMessages, RaceAndSiege) {
    CollectionRaceFamily& race = rig->CollectionRace();
    Tell("race", race.OnCollectionRaceChanged);
    Tell("gate", rig->Siege().OnGateState);
    Tell("anvil", rig->Anvil().OnAnvilEffect);
    Tell("siege", rig->Siege().OnCswChanged);
    std::string running = "AF 01 w100 w5 w1 w101 w6 w2 w0 w0 w0 d9 d70000 32 03";
    for (int reward = 1; reward < 10; ++reward) running += " d0 d0 00 00";
    running += " d600 w3 w300 02 t'\xF0' 15";
    Check({
        {0xE9, running.c_str(), "race"},
        {0xE9, "AF 03 w4 w301", "race"},
        {0xE9, "AF 02 w101 w9 w9 w9", "race"},
        {0xE9, "AF 05", "race"},
        {0x33, "00 01 w40001 02", "gate 40001,2"},
        {0x33, "00 01 w40001 03", ""},
        {0x33, "08 01 w300", "anvil 300,1"},
        {0x33, "01 00",
         "info Obje kullanılamadı. Yaklaş; CSW kapı kolunu yalnız kale sahibi clan kullanabilir."},
        {0x6D, "05 02 w1 w7 w8 t'\xF0' 09 w300 09 01", "siege"},
        {0x6D, "02 00 w7 w8 09 05", "siege"},
        {0xE9, "E1 00 d4000 a'\xF0' 01 d30", "siege"},
    });
    const ZoCollectionRaceState& r = race.State();
    EXPECT_EQ(Fields(r.Active, r.ServerHidden, r.Name, r.Zone, r.Nation, r.CompletedPlayers, r.PlayerLimit,
                     r.Remaining(), r.Targets[0].Count, r.Targets[1].Count, r.Targets[1].Required,
                     r.Rewards[0].ItemId, r.Rewards[0].Count, r.Rewards[0].Rate, r.Rewards[0].RandomSession),
              "true,true,ğ,21,2,4,301,600,1,6,6,9,70000,50,3");
    const SiegeFamily& s = rig->Siege();
    EXPECT_EQ(Fields(s.CswRanks.at(0).Name, s.CswRanks[0].Kills, s.CswRanks[0].Rank, s.CswOwnerClanId,
                     s.CswOwnerMark, s.CswOwnerGrade, s.CswOwnerName, s.CswPhaseSeconds),
              "ğ,300,1,7,8,5,ğ,4000");
    Check({{0xE9, "AF 04", "race"}, {0xE9, "E1 01", "siege"}});
    EXPECT_EQ(Fields(r.Active, s.CswRanks.size(), s.CswOwnerName), "false,0,");
}

TEST_F(EventMessages, TowerStonesAndRewards) {
    Tell("tower", rig->Tower().OnVoskerList, [](const VoskerTowerInfo& tower) {
        const VoskerRankRow &best = tower.Top[0], &own = tower.Own;
        return Fields(best.Rank, best.Name, best.Time, best.Room, own.Rank, own.Name, tower.MaxDungeon,
                      tower.EntranceLimit);
    });
    Tell("notes", rig->Schedule().OnEventNotesChanged);
    Tell("rewards", rig->Schedule().OnEventRewards, [](const EventRewardInfo& info) {
        return Fields(info.LocalId, info.Items.at(0).Winner, info.Items[0].ItemId, info.Items[0].Count,
                      info.WinnerTotals[3], info.LoserTotals[0]);
    });
    Check({
        {0x5F,
         "22 01 a'\xF0' d70000 d5 02 a'' d0 d0 03 a'' d0 d0 04 a'' d0 d0 05 a'' d0 d0 09 a'Av' d7 d3 d9 d2",
         "tower 1,ð,70000,5,9,Av,5,2"},
        {0x5F, "21 d6", "info Vosker Kulesi: boş oda yok, biraz sonra tekrar dene."},
        {0x5F, "21 d4", "info Vosker Kulesi: giriş reddedildi (kod 4)."},
        {0x5F, "24", "info Vosker Kulesi: 20 saniye sonra kuleden çıkarılacaksın."},
        {0x5F, "25 w9 w4 w2 d187", "info Vosker Kulesi bitti: 4. kat / 2. oda, süre 3:07"},
        {0x5F, "06 05", "info Monster Stone: taş yok ya da zaten bir etkinlik odasındasın."},
        {0x2E, "04 01 t'\xF0' t'Av'", "notes"},
        {0x2E, "04 02 t'g' t''", ""},
        {0xE9, "92 w9 01 01 d70000 d3 d1 d2 d3 d4 d5 d6 d7 d8", "rewards 9,true,70000,3,4,5"},
    });
    rig->Tower().RequestVoskerList();
    rig->Tower().RequestVoskerTown();
    rig->Schedule().RequestEventRewards(11);
    ExpectSent({"5F 22", "5F 26", "E9 92 w11"});
    Enter(82);
    told.clear();
    Check({{0x5F, "0A", ""}});
    EXPECT_EQ(SecondsLeft(rig->MonsterStone().State().ExitUntil), 20);
}

TEST_F(EventMessages, Quests) {
    Tell("say", rig->Quests().OnNpcSay, [](const auto& texts) { return fmt::format("{}", texts); });
    Tell("npc", rig->Quests().OnQuestNpcMessage);
    Tell("map", rig->Quests().OnQuestShowMap);
    Tell("daily", rig->DailyQuests().OnDailyQuestsChanged);
    Tell("rank", rig->DailyQuests().OnDailyRank, [](const DailyRankList& rank) {
        return Fields(rank.Type, rank.MyRank, rank.Diff, rank.Names.at(0));
    });
    Check({
        {0x56, "d9 d9 d1 d2 d3 d4 d5 d6 d7 d-8", "say [1, 2, 3, 4, 5, 6, 7, -8]"},
        {0x64, "07 d70000 w300", "npc 70000,300,0"},
        {0x64, "0B d70000", "map 70000"},
        {0xE9,
         "D3 00 w1 03 02 01 w500 w2 d9 d70000 w501 w1 d8 d5 w0 w0 d0 d0 w0 w0 d0 d0 15 d20 0A 53 t'\xF0' 01",
         "daily"},
        {0xE9, "D3 01 w1 03 02 w1 w1 w0 w0 d0", "daily"},
        {0xC2, "01 02 d70000 d-3 w1 a'\xF0'", "rank 2,70000,-3,ð"},
    });
    const ZoDailyQuest& q = rig->DailyQuests().DailyQuests().at(3);
    EXPECT_EQ(Fields(q.Type, q.KillType, q.Mobs[1], q.Targets[0], q.Rewards[0], q.Amounts[0], q.Zone,
                     q.ReplayHours, q.MinLevel, q.MaxLevel, q.Name, q.Premium),
              "2,1,501,2,9,70000,21,20,10,83,ğ,1");
    Check({{0xE9, "D3 02 03 w500", "daily"}, {0xE9, "D3 02 03 w500", ""}});
    EXPECT_EQ(Fields(q.Counts[0], q.Counts[1], q.Status), "2,1,1") << "done once and for all";
    Check({{0xE9, "D3 03", "daily"}});
    EXPECT_TRUE(rig->DailyQuests().DailyQuests().empty());
    rig->Quests().RequestQuestOp(3, 70000);
    rig->Quests().RequestQuestGiveUp(12);
    rig->DailyQuests().RequestDailyRank(3);
    ExpectSent({"64 03 d70000", "64 05 d12", "C2 01 03"});
}

TEST_F(EventMessages, GmPanel) {
    GmPanelFamily& panel = rig->GmPanel();
    Tell("events", panel.OnGmPanelChanged);
    Tell("menu", panel.OnGmPanelMenu);
    Tell("event", panel.OnGmPanelResult);
    Tell("action", panel.OnGmPanelActionResult);
    Tell("picture", panel.OnGmPanelScreenshot);
    Tell("page", panel.OnGmPanelPage, [](const GmPanelPage& page) {
        const GmPanelRow& row = page.Rows.at(0);
        return Fields(page.Screen, page.Key, page.Title, page.Page, page.Pages, row.Key, row.Icon,
                      row.IconType, row.Title, row.Sub, row.SubColor, row.Content, row.Button, row.Help);
    });
    Check({
        {0xE9, "91 01 01 05 01 w1 w2 w3 t'\xF0'", "events"},
        {0xE9, "91 02 05 01 t'\xF0'", "event 5,true,ğ"},
        {0xE9, "91 03 01 01 07 t'\xF0' 01 09 t'k' t'\xF0'", "menu"},
        {0xE9,
         "91 04 09 t'k' t'\xF0' w300 w301 01 t'r' d70000 04 t'T' t'\xF0' d5 t'C' 05 t'B' 06 07 t'H' t'D' 01",
         "page 9,k,ğ,300,301,r,70000,4,T,ğ,5,C,B,H"},
        {0xE9, "91 05 02 d70000 t'\xF0'", "action 2,70000,ğ"},
        {0xE9, "91 07 d70000 t'Av' t'u'", "picture 70000,Av,u"},
    });
    EXPECT_EQ(Fields(panel.GmPanelEvents().at(0).Name, panel.GmPanelCategories().at(0).Name,
                     panel.GmPanelCategories()[0].Tabs.at(0).Title, panel.GmPanelFullAdmin()),
              "ğ,ğ,ğ,true");
    panel.RequestGmPanelState();
    panel.SendGmPanelAction(5, true, 1, 300, 2);
    panel.RequestGmPanelMenu();
    panel.QueryGmPanel(9, "k", "ğ", 300, 30);
    ExpectSent({"E9 91 01", "E9 91 02 05 01 w1 w300 w2", "E9 91 03", "E9 91 04 09 t'k' t'\xF0' w300 1E"});
}

}  // namespace ZoMobile
