/*
 * Follows loot from the dropped box to the picked item, including automatic looting, reward
 * effects and notices. Drop puts a box into the world, Contents plays the server's answer to
 * opening it and Picked confirms one item, while the tests compare the requests in between. Time
 * passes through Frames, mostly in steps of a quarter second, so the product of its arguments
 * gives the elapsed time.
 */
#include "engine/draw/camera.h"
#include "loot_rig.h"
#include "windows/items/loot/auto_drop_result.h"
#include "windows/items/loot/icon_fly.h"
#include "windows/items/loot/loot_window.h"
#include "windows/items/loot/unique_notice.h"
#include "world/objects/loot_box.h"
#include "world/objects/loot_reward.h"

namespace ZoMobile {

struct LootTest : LootRig {
    LootTest() {
        window = HudParts::Current<ZoLootWindow>();
        Frames(2);
        rig.Sent();
    }
    static SceneObject* Box(u32 bundle) {
        return ZoClientContext::FindNamed("ZO_ItemBox_" + std::to_string(bundle));
    }
    void Drop(u32 bundle, float metres = 2) { sync->OnLootDropped(bundle, {100 + metres, 10, 100}); }
    // All eight places are written, the empty ones as id 0 and count 0. The map is taken by value
    // because operator[] inserts the missing places.
    void Contents(u32 bundle, std::map<int, u32> items) {
        auto payload = ZoByteBuffer::Of(bundle, u8(1));
        for (int place = 0; place < 8; ++place) {
            payload.Write(items[place]);
            payload.Write(u16(items[place] ? 2 : 0));
        }
        rig.Receive(WizBundleOpenReq, Bytes(payload.View().begin(), payload.View().end()));
        Frames(1);
    }
    void Picked(u32 bundle, u32 item, u16 place, i8 position = 3) {
        rig.Receive(WizItemGet, u8(1), bundle, position, item, u16(2), u32(0), place);
    }
    // A place is 92 high, so a column of 552 gives 6. A hidden column counts as 0.
    float Cells() const { return Seen("ZO_LootBox") ? UiRect::Of(Named("ZO_LootBox"))->Height() / 92 : 0; }
    Ref<ZoLootWindow> window;
};

TEST_F(LootTest, ABoxIsOpenedEmptiedAndGoes) {
    Drop(7);
    ASSERT_TRUE(Box(7)->Get<ZoLootBundleWorldObject>()->OnWorldTap());
    Contents(7, {{0, Potion}, {5, Sword}});
    // The last filled place decides the height: place 5 gives six cells. Once only place 0 is
    // left, the column still keeps four.
    EXPECT_EQ(Cells(), 6);
    // Place 1 is empty, so this tap sends nothing.
    Tap(Named("LootSlot_1"));
    Tap(Named("LootSlot_5"));
    EXPECT_THAT(rig.Sent(),
                ElementsAre(Packet(WizBundleOpenReq, u32(7)), Packet(WizItemGet, u32(7), Sword, u16(5))));
    for (u8 refusal : {0, 6, 7}) rig.Receive(WizItemGet, refusal);
    EXPECT_THAT(Told(), ElementsAre("İtem alınamadı.", "Ağırlık sınırı dolu.", "Envanter dolu."));
    EXPECT_EQ(Cells(), 6);
    Picked(7, Sword, 5);
    EXPECT_EQ(Cells(), 4);
    Picked(7, Potion, 0);
    EXPECT_EQ(Cells(), 0);
    // The emptied box is gone after 13 * 0.25 = 3.25 seconds.
    Frames(13, 0.25);
    EXPECT_FALSE(Box(7));
}

TEST_F(LootTest, AHighColumnStaysOnTheScreen) {
    Drop(7, 0);
    window->OpenBundle(7);
    SceneObject& eye = SceneObject::Make("Camera");
    eye.SetTag("MainCamera");
    eye.Add<Camera>();
    // The camera stands 6 behind the box and 1 above it. Place 7 makes the column eight cells
    // tall, so it has to be kept below the top edge.
    eye.SetPosition({100, 11, 94});
    Contents(7, {{0, Potion}, {7, Sword}});
    const Rect column = UiRect::Of(Named("ZO_LootBox"))->ScreenArea();
    EXPECT_GT(column.height, device.screenSize.y / 3);
    EXPECT_LE(column.Max().y, device.screenSize.y + 0.1f);
}

TEST_F(LootTest, TimeEndsTheColumnAndBoxesThatNobodyOpens) {
    Drop(7);
    Drop(8);
    window->OpenBundle(7);
    Contents(7, {{0, Potion}});
    // Five seconds pass and 5.0 remain, so the column lasts ten; the next twenty frames end it.
    Frames(20, 0.25);
    EXPECT_EQ(Text("Timer"), "5.0");
    Frames(20, 0.25);
    EXPECT_EQ(Cells(), 0);
    EXPECT_TRUE(Box(8));
    // Opening box 8 does not prolong its life, and contents that arrive after it has gone must not
    // bring up a column.
    window->OpenBundle(8);
    Frames(3, 0.25);
    EXPECT_FALSE(Box(8));
    Contents(8, {{0, Potion}});
    EXPECT_EQ(Cells(), 0);
}

TEST_F(LootTest, AutomaticLootingTakesWhatIsNearAndNotBlocked) {
    rig->Loot().SaveBlockedDrops({Sword, GoldItemId});
    rig.Sent();
    // Of the boxes at 7 and 5 only the nearer is opened. Moving the player to x 104 leaves box 7,
    // at 107, just 3 away, and it follows.
    Drop(7, 7);
    Drop(8, 5);
    Frames(4, 0.25);
    EXPECT_THAT(rig.Sent(), IsEmpty());
    ZoLootRewardComet::SetAutoLootEnabled(true);
    Frames(4, 0.25);
    Contents(8, {{0, GoldItemId}, {1, Sword}, {2, Potion}});
    // Gold is taken although it is on the blocked list; the sword is left.
    EXPECT_THAT(rig.Sent(),
                ElementsAre(Packet(WizBundleOpenReq, u32(8)), Packet(WizItemGet, u32(8), GoldItemId, u16(0)),
                            Packet(WizItemGet, u32(8), Potion, u16(2))));
    EXPECT_EQ(Cells(), 0);
    player->PlaceAt({104, 10, 100});
    Frames(2, 0.25);
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizBundleOpenReq, u32(7))));
}

TEST_F(LootTest, ACometWaitsAndThenFliesToTheCharacter) {
    LootRewards::SpawnOne(true, {108, 10, 100}, Color(1), 8, 0.5f, 1);
    // The Ref turns false when the comet is destroyed, so it can still be tested at the end.
    const Ref<SceneObject> comet = ZoClientContext::FindNamed("ZO_GildraComet");
    Frames(20);
    EXPECT_EQ(comet->Position().x, 108);
    Frames(30);
    EXPECT_NEAR(comet->Position().x, 104, 1);
    Frames(30);
    EXPECT_FALSE(comet);
}

TEST_F(LootTest, PickedItemsFlyAndUniqueOnesAreAnnouncedInTurn) {
    HudParts::Current<ZoLootIconFly>();
    HudParts::Current<ZoUniqueItemNotice>();
    Frames(1);
    for (u32 item : {Ring, GoldItemId, Potion, Ring}) Picked(0, item, 0);
    Frames(2, 0.25);
    const SceneObject& flying = *ZoClientContext::FindNamed("ZoLootIconFly");
    // Gold does not fly, so four pickups make three icons, counted by their outlines.
    EXPECT_EQ(flying.AllBelow<Outline>().size(), 3u);
    Frames(38, 0.25);
    EXPECT_EQ(flying.AllBelow<Outline>().size(), 0u);
    // After ten seconds in all the icons are gone but a notice still shows, since the two rings
    // are announced one after the other. Two seconds later both are done.
    EXPECT_TRUE(Seen("ZoUniqueItemNotice"));
    Frames(8, 0.25);
    EXPECT_FALSE(Seen("ZoUniqueItemNotice"));
}

TEST_F(LootTest, WhatIsWonAutomaticallyIsListedAndTheBankIsToldOfOnce) {
    HudParts::Current<ZoAutoDropResult>();
    Frames(1);
    for (u32 item : {Sword, Potion, Potion, Potion, Potion}) rig.Receive(Varlock, u8(0xBA), u8(0), item);
    // Discards the notices of the five wins above.
    Told();
    rig.Receive(Varlock, u8(0xBA), u8(1), u32(900'001'000));
    // The pickup with position -1 and the packet after it both report the bank, yet one notice is
    // expected. The last notice, the bare item name, comes from tapping the icon.
    Picked(0, Potion, 0, -1);
    rig.Receive(Varlock, u8(0xBA), u8(4), Potion);
    Tap(Named("ZoDropResultIcon"));
    Tap(Named("itemicon1"));
    EXPECT_THAT(Told(), ElementsAre("[Balık] EXP kazandın", "Envanter dolu, Can İksiri bankaya gönderildi.",
                                    "Can İksiri"));
    EXPECT_EQ(Text("txt_title"), "Auto Fishing");
    // Sub-code 2 ends the list, removing the icon and the open window together.
    rig.Receive(Varlock, u8(0xBA), u8(2));
    EXPECT_FALSE(Seen("ZoDropResultIcon") || Seen("txt_title"));
}

}  // namespace ZoMobile
