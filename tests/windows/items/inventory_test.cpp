/*
 * Drives the inventory window with simulated touches, keys and incoming packets, then checks what
 * it sends, writes and shows. Most tests put items straight into the session's inventory, open the
 * window and drag or tap slots by name. rig.Sent() hands over what was sent since its previous
 * call, so a check covers just the steps after the one before, and a bare call discards packets
 * from the setup. The last test concerns the seal password window and therefore uses the plain
 * ItemsTest fixture.
 */
#include "base/log.h"
#include "base/settings.h"
#include "control/targets/combat_controller.h"
#include "engine/draw/camera.h"
#include "engine/draw/drawing.h"
#include "tests/windows/items/items_rig.h"
#include "windows/hotbar/hotbar.h"
#include "windows/items/bag/equipping.h"
#include "windows/items/bag/inventory_window.h"
#include "windows/items/bag/seal_password_window.h"

namespace ZoMobile {

struct InventoryTest : ItemsTest {
    ZoInventoryWindow& window = Add<ZoInventoryWindow>();
    // The direction byte decides how from and to are read: in these tests 1 goes from bag to worn
    // place, 3 from bag to bag and 9 from bag to magic bag.
    static WirePacket Move(u8 direction, u32 id, u8 from, u8 to) {
        return Packet(0x1F, u8(1), direction, id, from, to);
    }
};

TEST_F(InventoryTest, WhatIsPutOnTakesAFreePlaceBeforeItTakesAnothers) {
    Put(2, Ring);
    // Worn places fill up from round to round: with none taken the ring goes to 9, with 9 taken to
    // 11, and with both taken it replaces the one in 9.
    for (auto [worn, place] : {std::pair(0, 9), {9, 11}, {11, 9}}) {
        if (worn) Inventory().Slot(worn).Id = Ring;
        EXPECT_EQ(EquipFromBag(&*rig, Ring), "");
        EXPECT_THAT(rig.Sent(), ElementsAre(Move(1, Ring, 2, u8(place))));
        // This answer does not move the ring: the next round expects it at bag position 2 again,
        // which is why the worn slots are filled by hand.
        rig.Receive(0x1F, u8(1), u8(0));
    }
    Put(3, Dagger);
    Put(4, Potion);
    EXPECT_EQ(EquipFromBag(&*rig, Dagger), "Eşya sınıfına uygun değil");
    EXPECT_EQ(EquipFromBag(&*rig, Potion), "Bu eşya bu yuvaya takılamaz");
    EXPECT_EQ(EquipFromBag(&*rig, Sword), "Çantada yok");
    // The dagger counts as equippable although its class check failed above, so the two functions
    // answer different questions.
    EXPECT_TRUE(IsEquippable(Dagger, self));
    EXPECT_FALSE(IsEquippable(Potion, self));
}

TEST_F(InventoryTest, AMagicBagTakesItemsOnceItIsWornAndSilenceBlocksForFiveSeconds) {
    Put(3, Potion, 5);
    window.Open();
    TapOn("btn_open_cos");
    TapOn("btn_bag2");
    Drag("Slot_Bag_3", "Slot_Mbag_4");
    EXPECT_TRUE(Reads("Bu sayfayı kullanmak için sihirli çantayı kuşan."));
    // Slot 50 is where the magic bag is worn. Until it is filled, the drag gives the message above
    // and sends nothing.
    Inventory().Slot(50).Id = MagicBag;
    Drag("Slot_Bag_3", "Slot_Mbag_4");
    Drag("Slot_Bag_3", "Slot_Bag_9");
    // One packet for three drags: the first was refused, the third came while the second still
    // waited for its answer. Slot_Mbag_4 goes out as place 16, 12 further on, with btn_bag2
    // tapped.
    EXPECT_THAT(rig.Sent(), ElementsAre(Move(9, Potion, 3, 16)));
    // No answer ever comes, so just over five seconds must pass before another move is let
    // through.
    Frames(1, 5.1);
    Drag("Slot_Bag_3", "Slot_Bag_9");
    EXPECT_THAT(rig.Sent(), ElementsAre(Move(3, Potion, 3, 9)));
}

TEST_F(InventoryTest, WhatComesIntoASlotIsNotDraggedInPlaceOfWhatLayThere) {
    Put(3, Potion, 5);
    window.Open();
    // The drag is done by hand because the slot has to change between the last move and the
    // release, which Drag leaves no room for.
    const Vec2 from = At("Slot_Bag_3"), to = At("Slot_Bag_9");
    Finger(InputEvent::Kind::PointerDown, from);
    for (float way : {0.5f, 1.0f}) Finger(InputEvent::Kind::PointerMove, from + (to - from) * way);
    Put(3, Sword);  // as when the bag is sorted
    Finger(InputEvent::Kind::PointerUp, to);
    EXPECT_THAT(rig.Sent(), IsEmpty());
}

TEST_F(InventoryTest, TheQuestionBeforeDestroyingGoesWithItsItem) {
    Put(3, Potion, 25);
    window.Open();
    Drag("Slot_Bag_3", "btn_trashlock");
    EXPECT_TRUE(Reads("Can İksiri x25\nSilmek istediğine emin misin?"));
    Put(3, Sword);
    // No frame runs after Put, so the question has to close on the slot change itself and not on a
    // later update.
    EXPECT_FALSE(Seen("btn_Destroy_ok"));
    EXPECT_THAT(rig.Sent(), IsEmpty());
}

TEST_F(InventoryTest, ALongPressAsksForAnExchangeOnlyWhereThereIsOne) {
    Put(3, Sword);
    window.Open();
    TapOn("Slot_Bag_3", 0.6);
    EXPECT_TRUE(Seen("btn_equip"));
    EXPECT_THAT(rig.Sent(), IsEmpty());
}

TEST_F(InventoryTest, ItsKeyIsALetterWhileSomethingIsTyped) {
    // Press and release are pushed together and handled in a single frame.
    auto hitI = [&] {
        for (auto kind : {InputEvent::Kind::KeyDown, InputEvent::Kind::KeyUp})
            Input::Push({.kind = kind, .key = Key::I});
        Frames(1);
    };
    hitI();
    EXPECT_TRUE(window.Visible());
    AddInputField(*canvas, "Search", {}, {}, {}).StartEditing();
    // With a field being edited, the key must leave the window as the first press left it, which
    // is open.
    hitI();
    EXPECT_TRUE(window.Visible());
}

TEST_F(InventoryTest, MaintenanceIsAskedAlthoughTheWindowWasNeverOpened) {
    // Yes to question 5 is answered with 7, no to question 6 with 9. The window has to listen
    // before it is first opened for either to appear.
    rig.Receive(0xE9, u8(0xB6), u8(5));
    TapOn("btn_yes");
    rig.Receive(0xE9, u8(0xB6), u8(6));
    TapOn("btn_no");
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(0xE9, u8(0xB6), u8(7)), Packet(0xE9, u8(0xB6), u8(9))));
}

TEST_F(InventoryTest, ABrokenLayoutIsReportedOnceToThoseWhoBorrowItsArt) {
    const Files::TemporaryFolder content;
    UseLayout(content, "re_inventory", "{");
    Log::Capture log;
    // Every call gets no sprite, but the three failures must leave a single log line.
    for (int frame = 0; frame < 3; ++frame) EXPECT_FALSE(ZoInventoryWindow::SideButtonSprite());
    EXPECT_THAT(log.Lines(), ElementsAre(testing::HasSubstr("ZOMOBILE_INVENTORY: UI/ZO/re_inventory: ")));
}

TEST_F(InventoryTest, AnOpenBagFilmsNobodyWhileItsClientIsBehindTheOthers) {
    World& world = window.InWorld();
    PlayerFocus::Of(world).self = &player->Owner();
    window.Open();
    Frames(1);
    EXPECT_TRUE(world.FindNamed("ZoInvCharCamera")->Get<Camera>()->Running());
    // The window stays open; hiding its world alone has to stop the drawing.
    world.SetShown(false);
    Frames(1);
    EXPECT_FALSE(Drawing::Visible(world));
}

TEST_F(InventoryTest, WhatIsDraggedToTheHotbarIsPutOnFromThere) {
    // Settings outlive a test, so they are cleared at both ends to keep stored values from passing
    // between tests.
    Settings::Reset();
    player->Owner().GetOrAdd<CombatController>();
    player->Owner().GetOrAdd<SkillCasting>();
    Add<ZoHotbar>();
    Put(3, Sword);
    window.Open();
    Frames(30);
    rig.Sent();
    Drag("Slot_Bag_3", "SkillSlot_1");
    // Dropping on the hotbar sends nothing. The sword stays at bag position 3 until the slot is
    // tapped, which then puts it on at place 6.
    EXPECT_THAT(rig.Sent(), IsEmpty());
    Frames(2);
    TapOn("SkillSlot_1");
    EXPECT_THAT(rig.Sent(), ElementsAre(Move(1, Sword, 3, 6)));
    Settings::Reset();
}

TEST_F(ItemsTest, OnlyThePlayersCancelEndsThePasswordDialogOnTheServer) {
    Add<ZoSealPasswordWindow>();
    rig.Receive(0xE9, u8(0xB6), u8(21), u8(2));
    EXPECT_TRUE(Reads("Şifre yanlış, kalan hak: 2"));
    // Seven digits are turned down locally: the list at the end holds no packet for them.
    Fill("1234567");
    TapOn("btn_ok");
    EXPECT_EQ(LastNotice(), "Şifre 8 rakam olmalı.");
    Fill("12345670");
    TapOn("btn_ok");
    EXPECT_EQ(Named("ClientTradeCount").GetBelow<InputField>(Among::All)->Text(), "");
    // None of these server steps may send the closing packet 13; the single one expected below
    // comes from btn_cancel.
    for (u8 step : {u8(22), u8(24), u8(43)}) {
        rig.Receive(0xE9, u8(0xB6), step);
        Frames(1);
    }
    TapOn("btn_cancel");
    Frames(2);
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(0xE9, u8(0xD1), u8(7), LatinText{"12345670"}),
                                        Packet(0xE9, u8(0xD1), u8(13))));
}

}  // namespace ZoMobile
