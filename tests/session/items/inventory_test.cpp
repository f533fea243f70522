/*
 * Checks how an inventory turns moves into slot changes, with slots filled by hand and the
 * server's answer played by the test. Resolve turns positions into slot indexes, BeginMove only
 * notes the move, and CompleteMove carries it out on success. Changed gives true when worn items
 * are touched and false for the bag alone, and the fixture collects these values.
 */
#include "session/items/inventory.h"

#include <gtest/gtest.h>

#include "base/clock.h"
#include "tests/session/item_rules_for_tests.h"

namespace ZoMobile {

using Inv = ZoInventory;

namespace {

constexpr std::uint32_t Sword = 110'000'001, Shield = 170'000'001, Potion = 389'010'000;

/// Hands in what the server would: an inventory with these slots, and an answered move.
struct InventoryTest : testing::Test {
    InventoryTest() {
        inventory.Changed.Subscribe([this](bool equipment) { changes.push_back(equipment); });
    }
    void Put(int slot, std::uint32_t id, std::uint16_t count = 1) {
        inventory.Slot(slot) = {.Id = id, .Count = count};
    }
    // A fatal assertion returns only from this helper, so the test goes on after a direction that
    // does not resolve.
    void Move(int direction, int source, int destination, bool success = true) {
        auto move = Inv::Resolve(direction, source, destination);
        ASSERT_TRUE(move);
        inventory.BeginMove(direction, *move);
        inventory.CompleteMove(success);
    }
    std::pair<std::uint32_t, int> At(int slot) {
        return {inventory.Slot(slot).Id, inventory.Slot(slot).Count};
    }

    Clock::Manual clock;
    ItemRulesForTests rules;
    ZoInventory inventory;
    std::vector<bool> changes;
};

}  // namespace

TEST_F(InventoryTest, PositionsOfAMoveBecomeSlots) {
    struct Case {
        int direction, source, destination, from, to;
    };
    // Bag positions start at slot 14, so 27 becomes 41, and worn positions stay as they are. The
    // Mbag starts at 51, so 23 becomes 74.
    for (Case c : {Case{Inv::DirInvenSlot, 27, 13, 41, 13},
                   {Inv::DirSlotInven, 13, 27, 13, 41},
                   {Inv::DirInvenInven, 0, 1, 14, 15},
                   {Inv::DirInvenToTavisk, 0, 6, 14, 50},
                   {Inv::DirTaviskToInven, 8, 0, 48, 14},
                   {Inv::DirInvenToMbag, 0, 23, 14, 74},
                   {Inv::DirMbagToInven, 12, 0, 63, 14}}) {
        auto move = Inv::Resolve(c.direction, c.source, c.destination);
        ASSERT_TRUE(move) << c.direction;
        EXPECT_EQ(std::pair(move->source, move->destination), std::pair(c.from, c.to)) << c.direction;
    }
    // Refused are a move onto itself, positions one past the end, such as 28 in the bag, and
    // directions that Resolve does not know.
    for (Case c : {Case{Inv::DirInvenInven, 5, 5},
                   {Inv::DirTaviskToInven, 9, 0},
                   {Inv::DirInvenSlot, 28, 0},
                   {Inv::DirInvenToMbag, 0, 24},
                   {5, 0, 0},
                   {12, 0, 0},
                   {255, 0, 0}})
        EXPECT_FALSE(Inv::Resolve(c.direction, c.source, c.destination)) << c.direction;
}

TEST_F(InventoryTest, AWeaponForBothHandsSendsTheShieldIntoTheBag) {
    rules.twoHanded = {Sword};
    Put(17, Sword);
    Put(Inv::LeftHand, Shield);
    // Position 3 is slot 17. The shield lands there because the sword has just left it, so no
    // other free slot is needed.
    Move(Inv::DirInvenSlot, 3, Inv::RightHand);
    EXPECT_EQ(At(Inv::RightHand).first, Sword);
    EXPECT_EQ(At(17).first, Shield);
    EXPECT_EQ(At(Inv::LeftHand).first, 0u);
    EXPECT_EQ(changes, std::vector{true});
}

TEST_F(InventoryTest, StacksMergeOnlyOnSomeWays) {
    struct Case {
        int direction, source, destination, sourceCount, destinationCount, sourceAfter, destinationAfter;
    };
    // Both stacks hold the same item, so only the counts show what happened. 60000 and 10000 would
    // make 70000 and stop at 65535, two single items stay apart, and inside the bag 5 and 3 change
    // places.
    for (Case c : {Case{Inv::DirInvenToMbag, 14, 51, 60000, 10000, 0, 65535},
                   {Inv::DirInvenToMbag, 14, 51, 1, 1, 1, 1},
                   {Inv::DirInvenInven, 14, 15, 5, 3, 3, 5}}) {
        Put(c.source, Potion, static_cast<std::uint16_t>(c.sourceCount));
        Put(c.destination, Potion, static_cast<std::uint16_t>(c.destinationCount));
        inventory.BeginMove(c.direction, {c.source, c.destination});
        inventory.CompleteMove(true);
        EXPECT_EQ(At(c.source).second, c.sourceAfter) << c.direction;
        EXPECT_EQ(At(c.destination).second, c.destinationAfter) << c.direction;
    }
}

TEST_F(InventoryTest, AMoveWaitsFiveSecondsButALateAnswerCounts) {
    Put(14, Potion);
    inventory.BeginMove(Inv::DirInvenInven, {14, 15});
    clock.Pass(4.9);
    EXPECT_TRUE(inventory.MovePending());
    clock.Pass(0.1);
    EXPECT_FALSE(inventory.MovePending());
    // The wait is over, yet the move is still remembered and is carried out. A second answer must
    // do nothing, or it would swap the potion back to slot 14.
    inventory.CompleteMove(true);
    inventory.CompleteMove(true);  // nothing waits any more
    EXPECT_EQ(At(15).first, Potion);

    Move(Inv::DirInvenInven, 1, 0, false);
    EXPECT_EQ(At(15).first, Potion);
}

TEST_F(InventoryTest, StacksOutsideTheBagAndTheWornItemsAreIgnored) {
    inventory.SetStack(0, 20, Potion, 1, 0);
    inventory.SetStack(2, 0, Potion, 1, 0);
    EXPECT_TRUE(changes.empty());
    // Position 3 of the bag is slot 17, and 70000 is cut to 65535, the largest count a slot can
    // hold.
    inventory.SetStack(1, 3, Potion, 70000, 9);
    EXPECT_EQ(At(17), std::pair(Potion, 65535));
    // A count of 0 clears the item number too, so the slot is truly empty.
    inventory.SetStack(1, 3, Potion, 0, 0);
    EXPECT_EQ(At(17), std::pair(0u, 0));
    EXPECT_EQ(changes, (std::vector{false, false}));
}

TEST_F(InventoryTest, AnAnvilUsesUpEachMaterialOnce) {
    // The first position is the item to upgrade, in slot 16. 255 is skipped, 5 and 6 are materials
    // in slots 19 and 20, and the repeated 2 must not use up the upgraded item.
    const std::uint8_t positions[] = {2, 255, 5, 2, 6};
    struct Case {
        int result;
        bool isProtected;
        std::uint32_t resultItem, upgraded;
    };
    // Result 0 without protection destroys the item even if a result item is named. In the other
    // cases a result item replaces the sword, and 0 leaves it as it was.
    for (Case c : {Case{0, false, 0, 0},
                   {1, false, Sword + 1, Sword + 1},
                   {1, false, 0, Sword},
                   {0, true, Sword - 1, Sword - 1},
                   {0, true, 0, Sword},
                   {0, false, Sword - 1, 0}}) {
        Put(16, Sword), Put(19, Potion, 2), Put(20, Potion, 1);
        inventory.ApplyAnvilResult(c.result, c.isProtected, positions, c.resultItem);
        EXPECT_EQ(At(16).first, c.upgraded);
        EXPECT_EQ(At(19), std::pair(Potion, 1));
        EXPECT_EQ(At(20).first, 0u);
    }
    changes.clear();
    // Any change here would have fired Changed, so the silence shows that result 2 uses up no
    // material.
    inventory.ApplyAnvilResult(2, false, positions, 0);
    EXPECT_TRUE(changes.empty());
}

}  // namespace ZoMobile
