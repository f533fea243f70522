/*
 * Drives item requests and server answers through a whole session with a character in it. A
 * request is sent and remembered, but the slots change only when the answer comes, and until then
 * further moves and removals are refused for some seconds. The tests cover what may come between
 * the two: a new character record, a zone change, a timeout or another request. Enter sends the
 * record made from self, so changing self first changes what the server claims.
 */
#include "session/items/items.h"
#include "session/self/self.h"

#include <gtest/gtest.h>

#include "realm/world/wire_records.h"
#include "tests/session/item_rules_for_tests.h"
#include "tests/session/session_rig.h"

namespace ZoMobile {

namespace {

constexpr std::uint32_t Sword = 110'000'001, Shield = 170'000'001, Potion = 389'010'000;
using Inv = ZoInventory;

/// A character with a sword and potions in its bag.
struct ItemsTest : testing::Test {
    ItemsTest() {
        self.UserId = 321;
        self.Name = "Selvora";
        self.Nation = 1, self.ClassId = 101, self.Level = 70;
        self.MaxHP = self.HP = 1000, self.MaxMP = self.MP = 500;
        self.Items.resize(Inv::Total);
        self.Items[14] = {.Id = Sword, .Count = 1};
        self.Items[15] = {.Id = Potion, .Count = 10};
        Enter();
    }
    void Enter() { rig.Receive(WizMyinfo, Realm::MyInfo(self).View()); }
    const ZoItemSlot& Slot(int index) { return rig->Items().Inventory().Slot(index); }

    SelfPlayerInfo self;
    SessionRig rig;
    ItemRulesForTests rules;
};

/// What the server says after a move: 38 bytes, or 64 with the vitals.
ZoByteBuffer MoveAnswer(bool withVitals) {
    // Values are chosen to leave their range: -5 and 300 do not fit a byte, and 800 as the new
    // maximum lies below the 1000 HP the character has.
    auto answer =
        ZoByteBuffer::Of(u8(1), u8(1), u16(77), u16(66), u32(5000), u16(0), u16(800), u16(900), i16(-5),
                         i16(300), i16(3), i16(4), i16(5), u16(300), u16(1), u16(2), u16(3), u16(4), u16(5));
    // 22 filler bytes, HP and MP bring 38 bytes to 64. The 901 is one above the maximum MP of 900.
    if (withVitals) {
        Realm::WriteZeros(answer, 22);
        answer.Write(u16(700));
        answer.Write(u16(901));
    }
    return answer;
}

}  // namespace

TEST_F(ItemsTest, ARecordThatOvertakesAMoveNeitherForgetsNorRepeatsIt) {
    for (const bool knowsIt : {false, true}) {
        Enter();
        ASSERT_TRUE(rig->Items().RequestItemMove(Inv::DirInvenInven, 0, 5));
        // Positions 0 and 5 are slots 14 and 19. With the swap the record already shows the
        // finished move, and the answer must not swap it back. Without it the record still shows
        // the old places, and the answer has to carry the move out.
        if (knowsIt) std::swap(self.Items[14], self.Items[19]);
        Enter();
        rig.Receive(WizItemMove, u8(1), u8(1));
        EXPECT_EQ(Slot(19).Id, Sword) << knowsIt;
        EXPECT_TRUE(Slot(14).IsEmpty()) << knowsIt;
    }
}

TEST_F(ItemsTest, AMoveHappensWhenTheServerSaysSo) {
    EXPECT_TRUE(rig->Items().RequestItemMove(Inv::DirInvenSlot, 0, 6));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizItemMove, u8(1), u8(1), Sword, u8(0), u8(6))));
    EXPECT_EQ(Slot(14).Id, Sword);
    // One unanswered move blocks both other moves and removals, even for items it does not touch.
    EXPECT_FALSE(rig->Items().RequestItemMove(Inv::DirInvenInven, 1, 2));
    EXPECT_FALSE(rig->Items().RequestItemRemove(0, 1, Potion));

    rig.Receive(WizItemMove, MoveAnswer(false).View());
    EXPECT_EQ(Slot(6).Id, Sword);
    const SelfPlayerInfo& self = rig->Self().SelfInfo();
    EXPECT_EQ(self.Attack, 77);
    // Bonuses and resistances are clamped to a byte: -5 gives 0 and 300 gives 255.
    EXPECT_EQ(self.StrengthBonus, 0);
    EXPECT_EQ(self.StaminaBonus, 255);
    EXPECT_EQ(self.FireResist, 255);
    EXPECT_EQ(self.PoisonResist, 5);
    EXPECT_EQ(self.HP, 800);
    EXPECT_EQ(rig->Items().Inventory().MaxWeight(), 5000u);
    // No move waits any more, so this answer only brings new values, and MP stops at 900.
    rig.Receive(WizItemMove, MoveAnswer(true).View());
    EXPECT_EQ(self.HP, 700);
    EXPECT_EQ(self.MP, 900);
}

TEST_F(ItemsTest, HandsAndWearersAreAskedFirst) {
    auto& inventory = rig->Items().Inventory();
    rules.twoHanded = {Sword};
    inventory.Slot(Inv::LeftHand) = {.Id = Shield, .Count = 1};
    inventory.Slot(Inv::RightHand) = {.Id = Sword + 1, .Count = 1};
    // The sword would push out two items but frees only one bag slot, so the request is refused
    // before anything is sent.
    EXPECT_FALSE(rig->Items().RequestItemMove(Inv::DirInvenSlot, 0, 6));
    inventory.Slot(Inv::RightHand) = {};
    rules.notForUs = {Sword};
    EXPECT_FALSE(rig->Items().RequestItemMove(Inv::DirInvenSlot, 0, 6));
    rules.notForUs = {};
    // The refusals above left nothing pending, or this request would be refused as well.
    EXPECT_TRUE(rig->Items().RequestItemMove(Inv::DirInvenSlot, 0, 6));
}

TEST_F(ItemsTest, DestroyingWaitsEightSecondsForAnAnswer) {
    bool destroyed = false;
    rig->Items().OnItemRemoveResult.Subscribe([&](bool success) { destroyed = success; });
    // Slot 14 holds the sword, so a request that names the potion is turned down.
    EXPECT_FALSE(rig->Items().RequestItemRemove(0, 0, Potion));
    EXPECT_TRUE(rig->Items().RequestItemRemove(0, 0, Sword));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizItemRemove, u8(0), u8(0), Sword)));
    EXPECT_FALSE(rig->Items().RequestItemMove(Inv::DirInvenInven, 1, 2));
    rig.clock.Pass(8);
    EXPECT_TRUE(rig->Items().RequestItemMove(Inv::DirInvenInven, 0, 2));
    rig.Receive(WizItemMove, u8(1), u8(1));

    // The late answer is still reported, but the item is removed only if it is where it was when
    // the request was made.
    rig.Receive(WizItemRemove, u8(1));
    EXPECT_TRUE(destroyed);
    EXPECT_EQ(Slot(16).Id, Sword);  // it had moved away meanwhile
}

TEST_F(ItemsTest, AMoveThatIsAnsweredLateIsNotTakenForTheNextOne) {
    // The moves go from slot 14 to 19 and from 15 to 20. Five seconds let the second one start
    // while the first is unanswered.
    for (u8 place : {5, 6}) {
        rig->Items().RequestItemMove(Inv::DirInvenInven, u8(place - 5), place);
        rig.Pump(5);
    }
    // Answers are matched in the order of the requests: yes moves the sword, no leaves the potion.
    // Matching the newest first would do the opposite.
    for (bool done : {true, false}) rig.Receive(WizItemMove, u8(1), done);
    EXPECT_EQ(std::tuple(Slot(19).Id, Slot(15).Id), std::tuple(Sword, Potion));
}

TEST_F(ItemsTest, AnItemIsAlsoDestroyedOnTheWayToAnotherZone) {
    rig->Items().RequestItemRemove(0, 0, Sword);
    rig.Receive(WizZoneChange, u8(3), u16(2), u16(100), u16(100), i16(0));
    // The pending removal has to outlive the zone change, or the sword would stay in the bag
    // although the server has destroyed it.
    rig.Receive(WizItemRemove, u8(1));
    EXPECT_TRUE(Slot(14).IsEmpty());
}

TEST_F(ItemsTest, UsedUpItemsAreCounted) {
    std::vector<std::uint32_t> used;
    rig->Items().OnItemStackConsumed.Subscribe(
        [&](std::uint32_t, std::uint32_t count) { used.push_back(count); });
    // The packet carries the new total. From 10 to 7 uses 3, a rise to 9 uses nothing and is not
    // told, and 0 uses the remaining 9.
    for (std::uint32_t count : {7, 9, 0}) {
        auto change = ZoByteBuffer::Of(u16(1), u8(1), u8(1), Potion, count, u8(0), i16(1));
        rig.Receive(WizItemCountChange, change.View());
    }
    EXPECT_THAT(used, ElementsAre(3, 9));
    EXPECT_TRUE(Slot(15).IsEmpty());
}

TEST_F(ItemsTest, ASortedBagReplacesTheOldOne) {
    auto sorted = ZoByteBuffer::Of(u8(2), u8(1));
    for (int i = 0; i < Inv::HaveMax; ++i)
        Realm::WriteItem(sorted, i ? ZoItemSlot() : ZoItemSlot{.Id = Potion, .Count = 10});
    rig.Receive(WizItemMove, sorted.View());
    EXPECT_EQ(Slot(14).Id, Potion);
    EXPECT_TRUE(Slot(15).IsEmpty());
    // After a list cut off at 50 bytes the first stack must still be there.
    rig.Receive(WizItemMove, sorted.View().first(50));
    EXPECT_EQ(Slot(14).Id, Potion);
}

}  // namespace ZoMobile
