/*
 * Hands loot answers to a session with a character in it and checks what is told, kept and sent.
 * An answer gives the stack's new total and no loot place, so the family has to remember the
 * earlier count and the order of its requests.
 */
#include "session/items/loot.h"
#include "session/items/items.h"

#include "base/settings.h"
#include "tests/session/self/character_test.h"

namespace ZoMobile {

namespace {

constexpr u32 Arrow = 391010000;

struct LootTest : CharacterTest {
    LootTest() {
        rig->Loot().OnLootPickupResult.Subscribe([this](const LootPickupResult& result) { last = result; });
    }
    // Settings outlive the session, so a filter stored here would reach later tests.
    ~LootTest() override { Settings::Reset(); }
    void Pickup(i8 position, u32 item, u16 count, u32 gold = 0) {
        rig.Receive(WizItemGet, u8(1), u32(5), position, item, count, gold, u16(2));
    }
    LootPickupResult last;
};

}  // namespace

TEST_F(LootTest, KnowsWhatWasAddedToAStack) {
    Pickup(3, Arrow, 20);
    EXPECT_EQ(last.PickedCount, 20);
    // The 23 is the new total of the stack, so 23 - 20 = 3 were picked up.
    Pickup(3, Arrow, 23);
    EXPECT_EQ(last.PickedCount, 3);
    EXPECT_EQ(Bag(3).Count, 23);
    Pickup(-1, Arrow, 5);
    EXPECT_EQ(last.BagPosition, -1);
    Pickup(-1, GoldItemId, 0, 777);
    EXPECT_EQ(rig->Items().Inventory().Gold(), 777u);
    rig.Receive(WizItemGet, u8(6));
    EXPECT_EQ(last.Code, 6);
    EXPECT_EQ(last.ItemId, 0u);
}

TEST_F(LootTest, WhatIsOnItsWayIsNotAskedForAgain) {
    auto take = [&](u16 place) {
        return rig->Loot().RequestLootItem(5, Arrow, place) && !rig.Sent().empty();
    };
    EXPECT_TRUE(take(2));
    EXPECT_TRUE(take(3));
    EXPECT_FALSE(take(2));
    // The 3 is a bag position here, not the loot place. The first answer settles the oldest
    // request, place 2, so place 3 is still on its way until the failure frees it.
    Pickup(3, Arrow, 20);
    EXPECT_FALSE(take(3));
    rig.Receive(WizItemGet, u8(6));  // too heavy
    EXPECT_TRUE(take(3));
}

TEST_F(LootTest, TheFilterIsKeptForEachCharacter) {
    std::string many = "abc,0,900000000";
    for (int id = 1; id <= 350; ++id) many += "," + std::to_string(id);
    Settings::SetText("ZO.DropBlock.Selvora", many);
    Enter();
    // Of more than 350 entries 300 are kept. Saving is stricter: a list of 301 is refused as a
    // whole.
    EXPECT_EQ(rig->Loot().BlockedLootItems().size(), 300u);
    EXPECT_FALSE(rig->Loot().IsLootItemBlocked(GoldItemId));

    EXPECT_FALSE(rig->Loot().SaveBlockedDrops(std::vector<u32>(301, Arrow)));
    EXPECT_TRUE(rig->Loot().SaveBlockedDrops({Arrow, GoldItemId}));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(Varlock, u8(0xE5), u8(0), u16(2), Arrow, GoldItemId)));
    // Gold is sent along but is not kept as blocked.
    EXPECT_THAT(rig->Loot().BlockedLootItems(), ElementsAre(Arrow));
    rig.Receive(Varlock, u8(0xE5), u8(1));
    EXPECT_THAT(rig->Loot().BlockedLootItems(), IsEmpty());
}

TEST_F(LootTest, ListsAreCheckedBeforeTheyAreRead) {
    int opened = 0, drops = 0;
    // Adding 1 for each call makes an empty bundle visible too.
    rig->Loot().OnLootBundleOpened.Subscribe(
        [&](u32, const auto& slots) { opened += 1 + static_cast<int>(slots.size()); });
    rig->Loot().OnTargetDropList.Subscribe([&](u16, const auto&) { ++drops; });
    rig.Receive(WizBundleOpenReq, u32(5), u8(1), Arrow, u16(1));
    EXPECT_EQ(opened, 0);
    rig.Receive(WizBundleOpenReq, u32(5), u8(0));
    EXPECT_EQ(opened, 1);
    // Each frame has bytes for one row, so counts of 2 and 0xFFFFFFFF promise more than follows.
    for (u32 count : {1u, 2u, 0xFFFFFFFFu})
        rig.Receive(Varlock, u8(0xAE), u8(1), u16(9), count, Arrow, u16(100), u8(1));
    rig.Receive(Varlock, u8(0xAE), u8(1), u16(9), u32(1), Arrow, u16(100), u8(2));
    EXPECT_EQ(drops, 1);
}

}  // namespace ZoMobile
