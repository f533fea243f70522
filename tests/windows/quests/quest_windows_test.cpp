/*
 * Checks how quests and talks with NPCs are put together from data tables and packets. Deliver
 * loads the tables, then WizQuest and the NPC messages refer to their rows by number, so the
 * tables must come before the windows that read them. The same data ends up in several places:
 * goals in the journal, pages in the NPC menu and rows in the daily list. The cases favour awkward
 * input, such as broken entries, missing tables and very long lists.
 */
#include "session/items/items.h"
#include "session/nearby/states.h"
#include "session/quests/quests.h"
#include "tests/windows/quests/quests_rig.h"
#include "windows/quests/daily_quest_window.h"
#include "windows/quests/npc_menu.h"
#include "windows/quests/quest_catalog.h"
#include "windows/quests/quest_journal.h"

namespace ZoMobile {

TEST_F(QuestsTest, GoalsAreThingsToBringAndMonstersToHunt) {
    Deliver("quest_helper", "1 0 5 1 1 21 1 7 5 3 0 0 1 8\n2 1 5 1 1 21 1 7 5 3 0 0 1 9\n");
    // The entries ":5" and "abc:1" are malformed and dropped, and the three places are matched
    // with what is left: Kuyu with 12, Tarla with 900005000, Liman with 13.
    Deliver("quest_exchange", "9\t12:3,:5,abc:1,900005000:77,13:1\t14:2\tKuyu|Tarla|Liman\n");
    Deliver("quest_monster",
            "5 101 0 0 0 9 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0\n"
            "77 101 102 101 0 3 0 0 0 0 2 0 0 0 0 0 0 0 0 0 0\n");
    // The kills are 9 and 1. The first goal wants 3, so it shows 3/3 and not 9/3.
    rig.Receive(WizQuest, u8(9), u8(1), u16(5), u16(9), u16(1), u16(0), u16(0));
    ZoInventory& inventory = rig->Items().Inventory();
    // Three slots hold item 12 in the end, but the goal must count 2.
    inventory.Slot(ZoInventory::RightHand) = inventory.BagSlot(0) = {.Id = 12};
    inventory.BagSlot(1) = {.Id = 12, .Count = 1};
    std::vector<std::string> goals;
    for (const auto& goal : ZoQuestHelperCatalog::Goals(&*rig, 5))
        goals.push_back(goal.Line() + (goal.Item ? " " + goal.Source : ""));
    EXPECT_THAT(
        goals, ElementsAre("#12 : 2/3 Kuyu", "Gri Kurt / Yaban Domuzu : 3/3", "#0 : 1/2", "#13 : 0/1 Liman"));
}

TEST_F(QuestsTest, TheJournalMakesRoomForWhatAQuestWantsAndGives) {
    Deliver("quest_helper", "40 0 7 0 1 21 1 7 5 3 0 0 99 9\n41 1 7 50 1 21 1 7 5 3 0 0 99 9\n");
    Deliver("quest_talk", "50\tSur|Taş getir.|Çabuk ol.\n");
    Deliver("quest_exchange", "9\t21:1,22:1,23:1,24:1,25:1,26:1,27:1\t31:1,32:1,33:1,34:1,35:1000000\t\n");
    With<ZoQuestViewerWindow>();
    rig.Receive(WizQuest, u8(2), u16(7), u8(3));
    // Quest 8 has no rows in the tables, which makes it the example of a quest without a
    // description.
    rig.Receive(WizQuest, u8(2), u16(8), u8(1));
    ZoQuestViewerWindow::ToggleJournal();
    EXPECT_EQ(Text("txt_title"), "Sur");
    EXPECT_TRUE(Text("txt_note")
                    .starts_with("(Tamamlanmaya hazır — NPC'ye git)\nTaş getir.\nÇabuk ol.\n#21 : 0/1\n"));
    EXPECT_TRUE(Text("txt_note").ends_with("\n#27 : 0/1"));
    EXPECT_TRUE(Seen("txt_needs_first_5") && Seen("txt_return_first_4"));
    EXPECT_FALSE(Seen("txt_return_first_5"));
    EXPECT_EQ(Text("txt_return_second_4"), "1,000,000");
    // The lower block moves down with the rows above it: 177 + 44 + 306 = 527 below the top.
    EXPECT_EQ(UiRect::Of(Named("group_bottom"))->Position().y, -(177 + 2 * 22 + 6 * 51));
    Click("btn_giveup");
    Click("btn_yes");
    // The server is told the number of the quest_helper row, 41, and not that of the quest, 7.
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizQuest, u8(5), u32(41))));

    Click("btn_next");
    // There are two quests, so the second click stays on the last page.
    Click("btn_next");
    EXPECT_EQ(Text("text_page"), "2/2");
    EXPECT_EQ(Text("txt_title"), "Görev 8");
    EXPECT_FALSE(Seen("group_middle_0") || Seen("group_0") || Seen("requital_0"));
    // Quest 5 is put before the one being read. The page number has to move from 2 to 3 so that
    // the text stays the same.
    rig.Receive(WizQuest, u8(2), u16(5), u8(1));
    EXPECT_EQ(Text("text_page") + " " + Text("txt_title"), "3/3 Görev 8") << "the one that is read stays";
    rig.Receive(WizQuest, u8(1), u16(0));
    EXPECT_FALSE(Seen("txt_title"));
}

TEST_F(QuestsTest, NpcsSpeakPageByPageAndTheTowersKeeperCountsCertificates) {
    With<ZoQuestMenuWindow>();
    // Leaves another speaker's name behind, which the talk below must replace.
    ZoQuestMenuWindow::ShowTitled("Korhen", "", {});
    rig.Receive(WizNpcInout, u8(1), u16(12),
                Realm::NpcRecord({.Name = "Marisk", .NpcType = NpcSpawnInfo::NamedType}).View());
    // The talk itself carries no name here, so the request is what ties it to NPC 12.
    rig->States().RequestNpcEvent(12);
    // Of these eight numbers two become pages, 18100 and 18110. The others are passed over, so the
    // second page already has the closing button.
    rig.Receive(WizNpcSay, Bytes(8), i32(-1), i32(18100), i32(5), i32(0), i32(18110), i32(-1), i32(-1),
                i32(-1));
    EXPECT_EQ(Text("txt_title"), "Marisk") << "not whoever spoke last";
    EXPECT_TRUE(Text("txt_talk").starts_with("Selam, Selvora.\nSurların"));
    EXPECT_EQ(Text("btn_0"), "İleri");
    Click("btn_0");
    EXPECT_TRUE(Text("txt_talk").starts_with("Gri kurtlar"));
    EXPECT_EQ(Text("btn_0"), "Tamam");
    Click("btn_0");
    EXPECT_FALSE(Seen("re_Quest_Npc_Menu"));

    rig.Sent();
    // This script name opens no menu of its own: the window asks for the ranking first and shows
    // itself when the answer comes.
    rig.Receive(WizSelectMsg, u16(9), u8(0), i32(0), i32(18100), Bytes(48, 0xFF),
                ShortLatinText{"DIMENSION"});
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizEvent, u8(34))));
    EXPECT_FALSE(Seen("re_Quest_Npc_Menu"));
    auto answer = [&] {
        rig.Receive(WizEvent, u8(34), u8(1), ShortGameText{"Korhen"}, u32(125), u32(7), Bytes(4 * 10),
                    u8(255), ShortGameText{"Selvora"}, u32(3600), u32(1), u32(2), u32(0));
    };
    answer();
    EXPECT_NE(
        Text("txt_talk").find("kayıtlı derecen yok.\n\nSınıf sıralaması:\n1. Korhen — 7. oda, 2:05\n\nG"),
        std::string::npos);
    EXPECT_EQ(Text("btn_0"), "Uzaklaş.");
    // The menu is built when an answer arrives, so the certificate has to be in the bag before the
    // second one.
    rig->Items().Inventory().BagSlot(3) = {.Id = 810595000, .Count = 1};
    answer();
    EXPECT_EQ(Text("btn_1"), "2. kattan gir (sertifika harcar)");
    Click("btn_1");
    // The entry names the certificate's item id and the floor, 2.
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizEvent, u8(33), u32(810595000), u8(2))));
}

TEST_F(QuestsTest, ALongMenuScrollsAboveItsWayOut) {
    With<ZoQuestMenuWindow>();
    const UiRect& hud = canvas->Rectangle();
    auto bottom = [&](std::string_view part) { return hud.AreaOf(*UiRect::Of(Named(part))).y; };
    int chosen = -1;
    for (const int quests : {11, 70}) {
        std::vector<MenuItem> items;
        for (int i = 0; i < quests; ++i)
            items.push_back({"Görev " + std::to_string(i), [&chosen, i] { chosen = i; }});
        ZoQuestMenuWindow::ShowCustom(1, "", std::move(items));
        Frames(2);
        // The buttons are numbered from 0, so the way out comes right after the last quest: btn_11
        // or btn_70.
        const std::string leave = "btn_" + std::to_string(quests);
        EXPECT_EQ(Text(leave), "Uzaklaş.");
        EXPECT_GT(bottom(leave), hud.Area().y);
        auto* list = Named("rows").Get<ScrollView>();
        // 11 quests still fit without scrolling, 70 do not.
        EXPECT_EQ(list->MostOffset() > 0, quests > 11);
        // Position 0 is the end of the list. Even there the last quest must stand above the way
        // out and not behind it.
        list->SetPosition(0);
        EXPECT_GT(bottom("btn_" + std::to_string(quests - 1)), bottom(leave));
    }
    Click("btn_69");
    EXPECT_EQ(chosen, 69);
}

TEST_F(QuestsTest, NoEmptyPanelCoversAWindowThatOpensByItself) {
    With<ZoQuestMenuWindow>();
    for (const u8 flag : {18, 27, 1}) {
        // The 48 bytes of 0xFF read as twelve choices of -1, that is none. For flags 18 and 27 the
        // menu must therefore stay away.
        rig.Receive(WizSelectMsg, u16(9), flag, i32(0), i32(18100), Bytes(48, 0xFF), ShortLatinText{"a.lua"});
        EXPECT_EQ(Seen("re_Quest_Npc_Menu"), flag == 1) << int(flag);
    }
}

TEST_F(QuestsTest, ADailyQuestCountsDownUntilItCanBeTakenAgain) {
    auto quest = [](u8 id, u8 type, u8 zone, const char* name) {
        return ZoByteBuffer::Of(id, type, u8(2), u16(1), u16(4), u32(900000000), u32(50), Bytes(36), zone,
                                u32(1), u8(1), u8(99), GameText{name}, u8(0));
    };
    With<ZoDailyQuestWindow>();
    Enter(2);
    // Quest 3 is sent after 9 but listed before it. The two with a zone other than 0 are left out,
    // even the one whose zone she is in.
    rig.Receive(Varlock, u8(0xD3), u8(0), u16(4), quest(9, 2, 0, "Bir kez").View(),
                quest(3, 1, 0, "Her gün").View(), quest(4, 0, 2, "Yabancı").View(),
                quest(5, 0, 11, "Uzak").View());
    HudParts::Current<ZoDailyQuestWindow>()->Open();
    auto cell = [&](const char* row, const char* id) {
        return Named(row).FindBelow(id)->Get<Label>()->Text();
    };
    EXPECT_EQ(cell("group_quest_00", "txt_quest_title"), "Her gün");
    EXPECT_EQ(cell("group_quest_01", "txt_quest_title"), "Bir kez");
    EXPECT_FALSE(Seen("group_quest_02"));
    // 90061 seconds are 86400 + 3600 + 60 + 1, one each of days, hours, minutes and seconds.
    rig.Receive(Varlock, u8(0xD3), u8(1), u16(2), u8(3), u8(0), Bytes(8), u32(90061), u8(9), u8(1), Bytes(8),
                u32(0));
    EXPECT_EQ(cell("group_quest_00", "txt_quest_time"), "01:01:01:01");
    EXPECT_EQ(cell("group_quest_01", "txt_quest_status"), "Finished");
    // Runs the wait past its end without another message, so the row has to change to "Ongoing" by
    // itself.
    Frames(2, 90060);
    EXPECT_EQ(cell("group_quest_00", "txt_quest_status"), "Ongoing");
    EXPECT_EQ(cell("group_quest_00", "txt_quest_time"), "-");
    Click("btn_selectquest00");
    EXPECT_EQ(Text("text_quest_name"), "<Kill Enemy>");
    // One reward was sent and zeros after it, so the second place stays hidden.
    EXPECT_TRUE(Seen("Reward1") && !Seen("Reward2"));
    Click("btn_close");
    EXPECT_FALSE(Seen("quest_rewards"));
}

}  // namespace ZoMobile
