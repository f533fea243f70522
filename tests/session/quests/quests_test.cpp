/*
 * Follows quests from the list sent on entering, through state changes and kill counts, to the
 * menus of NPCs. The fixture's constructor delivers the list, so each test starts with quests 10
 * and 11. Menus stand apart: the last one received supplies the script name for the answer.
 */
#include "session/quests/quests.h"

#include <gtest/gtest.h>

#include "tests/session/self/character_test.h"

namespace ZoMobile {

namespace {

struct QuestsTest : CharacterTest {
    // Nine quests are announced but two follow, and the single byte left over is too short for a
    // third.
    QuestsTest() { rig.Receive(WizQuest, u8(1), u16(9), u16(10), u8(1), u16(11), u8(3), u8(0)); }
    const QuestsFamily::QuestEntry& Quest(u16 id) { return rig->Quests().Quests().at(id); }
};

/// A menu with the script's name behind its length.
ZoByteBuffer Menu(u8 length, std::string_view script) {
    // The length is given separately from the script so that a test can make the two disagree.
    // Each button's text id equals its index.
    ZoByteBuffer menu = ZoByteBuffer::Of(u16(77), u8(1), i32(5), i32(900));
    for (i32 button = 0; button < 12; ++button) menu.Write(button);
    menu.Write(length);
    menu.Append(AsBytes(script));
    return menu;
}

}  // namespace

TEST_F(QuestsTest, FollowTheServersStates) {
    EXPECT_EQ(rig->Quests().Quests().size(), 2u);  // as many as there are, not as many as announced
    EXPECT_EQ(Quest(11).State, 3);
    Heard all(rig->Quests().OnQuestsChanged);
    Heard states(rig->Quests().OnQuestStateChanged);
    rig.Receive(WizQuest, u8(2), u16(10), u8(1));  // as before
    rig.Receive(WizQuest, u8(2), u16(12), u8(4));  // was never there
    rig.Receive(WizQuest, u8(2), u16(11), u8(4));
    rig.Receive(WizQuest, u8(2), u16(12), u8(1));
    // Four packets raise four general events but two state events: repeating a state, or finishing
    // an unknown quest, changes nothing. State 4 takes quest 11 out of the list.
    EXPECT_THAT(states.Take(), ElementsAre("11 4", "12 1"));
    EXPECT_EQ(all.Take().size(), 4u);
    EXPECT_FALSE(rig->Quests().Quests().contains(11));
}

TEST_F(QuestsTest, CountKills) {
    rig.Receive(WizQuest, u8(9), u8(1), u16(20), u16(3), u16(4));
    // Places count from 1, so 4 is the last of the four counters and 5 is ignored.
    rig.Receive(WizQuest, u8(9), u8(2), u16(20), u8(4), u16(9));
    rig.Receive(WizQuest, u8(9), u8(2), u16(20), u8(5), u16(1));
    EXPECT_EQ(Quest(20).State, 1);
    EXPECT_THAT(Quest(20).Kills, ElementsAre(3, 4, 0, 9));
}

TEST_F(QuestsTest, AMenuIsAnsweredWithItsScript) {
    std::vector<QuestsFamily::QuestMenu> menus;
    rig->Quests().OnQuestMenu.Subscribe([&](const auto& menu) { menus.push_back(menu); });
    // Two bytes are promised and one is there, so no menu is shown.
    rig.Receive(WizSelectMsg, Menu(2, "a").View());
    EXPECT_TRUE(menus.empty());
    rig.Receive(WizSelectMsg, Menu(5, "a.lua").View());
    ASSERT_EQ(menus.size(), 1u);
    EXPECT_EQ(menus[0].NpcId, 77);
    EXPECT_EQ(menus[0].ButtonTextIds[11], 11);
    rig->Quests().SendQuestMenuSelect(2);
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizSelectMsg, u8(2), ShortLatinText{"a.lua"}, u8(0xFF))));
}

}  // namespace ZoMobile
