/*
 * Feeds packets about tags, helmets and objects to a session and checks what is kept or told. Each
 * test mixes messages that must count with ones that must not: for another player, refused, torn
 * or out of range. What was known before has to outlast the torn ones.
 */
#include "session/events/siege.h"
#include "session/merchants/anvil.h"
#include "session/nearby/helmet.h"
#include "session/nearby/tags.h"
#include "tests/session/self/character_test.h"

namespace ZoMobile {

using Marks = CharacterTest;
constexpr u8 TagPacket = 0xD1;

TEST_F(Marks, TagsAndMilitaryRanksComeAndGo) {
    const TagsFamily& tags = rig->Tags();
    // Two entries of id, text and three colour bytes, where 51 / 255 = 0.2. The text "-" means no
    // tag, so 8 has none.
    rig.Receive(Varlock, TagPacket, u8(1), u16(2), u16(7), GameText{"Boss"}, u8(255), u8(0), u8(51), u16(8),
                GameText{"-"}, u8(1), u8(1), u8(1));
    ASSERT_TRUE(tags.TryGetPlayerTag(7));
    EXPECT_EQ(tags.TryGetPlayerTag(7)->Text, "Boss");
    EXPECT_EQ(tags.TryGetPlayerTag(7)->Color, Color(1, 0, 0.2f, 1));
    EXPECT_FALSE(tags.TryGetPlayerTag(8));

    rig.Receive(Varlock, TagPacket, u8(15), u16(7), GameText{"Captain"});
    EXPECT_EQ(tags.MilitaryRankOf(7), "Captain");
    // A rank that is too long also replaces the old one: "Captain" is gone afterwards.
    rig.Receive(Varlock, TagPacket, u8(15), u16(7), GameText{std::string(25, 'x')});
    EXPECT_EQ(tags.MilitaryRankOf(7), "") << "too long";

    rig.Receive(Varlock, TagPacket, u8(1), u16(500), u16(7));
    EXPECT_TRUE(tags.TryGetPlayerTag(7)) << "a torn list takes nothing away";
}

TEST_F(Marks, OnlyTheOwnHelmetChangesTheOwnChoice) {
    // The session's own id is 321, so this one for 9 must change nothing.
    rig.Receive(WizHelmet, u8(1), u8(1), u32(9));
    EXPECT_FALSE(rig->Helmet().HideHelmet());
    rig.Receive(WizHelmet, u8(1), u8(0), u32(321));
    EXPECT_TRUE(rig->Helmet().HideHelmet());
    EXPECT_FALSE(rig->Helmet().HideTavisk());
}

TEST_F(Marks, ObjectEventsAreGatesOrAnvils) {
    std::vector<std::string> heard;
    rig->Siege().OnGateState.Subscribe(
        [&](u16 id, u8 state) { heard.push_back(fmt::format("gate {} {}", id, state)); });
    rig->Anvil().OnAnvilEffect.Subscribe(
        [&](u16 id, u8 result) { heard.push_back(fmt::format("anvil {} {}", id, result)); });
    rig.Receive(WizObjectEvent, u8(1), u8(1), u16(40), u8(2));
    rig.Receive(WizObjectEvent, u8(1), u8(0), u16(40), u8(1));  // refused
    rig.Receive(WizObjectEvent, u8(1), u8(1), u16(40), u8(3));  // no such state
    rig.Receive(WizObjectEvent, u8(1), u8(1), u16(40));
    // An anvil puts its result before the id, where a gate has its success flag.
    rig.Receive(WizObjectEvent, u8(8), u8(0), u16(41));
    EXPECT_THAT(heard, ElementsAre("gate 40 2", "anvil 41 0"));
}

}  // namespace ZoMobile
