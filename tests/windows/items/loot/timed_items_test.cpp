/*
 * Drives the window that reminds a player of items about to expire, and the exit menus that share
 * its class. Packets go into the rig, frames are run, and the tests look at what stands on the
 * canvas. The window keeps static state that outlives a single window, so the fixture resets it
 * before each test.
 */
#include "loot_rig.h"
#include "session/self/names.h"
#include "windows/items/timed/temp_item_list.h"
#include "windows/items/timed/temp_item_panel.h"

namespace ZoMobile {

struct TimedItemsTest : LootRig {
    static constexpr u32 Now = 1'800'000'000;
    // Stands for a character coming into the game: the old window goes, while the statics and the
    // session stay.
    void Enter() {
        if (window) window->Destroy();
        window = HudParts::Current<ZoTempItemListWindow>();
        Frames(2);
    }
    void List(u8 place) {
        rig.Receive(Varlock, u8(0xB8), u8(1), place, Sword, u8(0), Now);
        Frames(1);
    }
    TimedItemsTest() { ZoTempItemListWindow::ResetStatics(); }
    Ref<ZoTempItemListWindow> window;
};

TEST_F(TimedItemsTest, WhatIsLeftIsToldInItsLargestUnit) {
    // The clock counts 100 ns ticks from the year 1, and 62,135,596,800 seconds lie between that
    // and 1970.
    rig.clock.SetUtcTicks((62'135'596'800 + Now) * 10'000'000);
    // Units are rounded down, so 90000 s (25 hours) is one day, but anything under a minute still
    // counts as one. The -5 wraps as u32, and the sum wraps back to Now - 5.
    for (auto [seconds, text] : {std::pair{172800, "2 Days"},
                                 {90000, "1 Day"},
                                 {86399, "23 Hours"},
                                 {3600, "1 Hour"},
                                 {3599, "59 Minutes"},
                                 {59, "1 Minutes"},
                                 {0, "Expired"},
                                 {-5, "Expired"}})
        EXPECT_EQ(TempItemPanel::Remaining(Now + u32(seconds)), text);
}

TEST_F(TimedItemsTest, ACharacterIsRemindedOnceARunAndNotOnADayThatWasTicked) {
    Enter();
    List(0);
    ASSERT_TRUE(Seen("ZoTempItemList"));
    List(3);
    EXPECT_EQ(Named("Row0").AllBelow<Label>()[1]->Text(), "Warehouse");
    Enter();
    EXPECT_FALSE(Seen("ZoTempItemList"));
    rig->Names().RequestNameChange("Ildemar");
    rig.Receive(WizNameChange, u8(3));
    Enter();
    EXPECT_FALSE(Seen("ZoTempItemList")) << "a new name makes nobody else of him";

    ZoTempItemListWindow::ResetStatics();
    Enter();
    Tap(Named("Skip"));
    // A reset acts as a new run of the program, so the skip must be remembered outside the
    // statics.
    ZoTempItemListWindow::ResetStatics();
    Enter();
    EXPECT_FALSE(Seen("ZoTempItemList"));
}

TEST_F(TimedItemsTest, TheExitTakesTheRemindersPlaceAndQuits) {
    static int quits = 0;
    HudActions::Set(HudAction::Quit, [] { ++quits; });
    Enter();
    List(0);
    ASSERT_TRUE(ZoTempItemListWindow::OpenExit());
    EXPECT_FALSE(Seen("ZoTempItemList"));
    Tap(Named("Exit Game"));
    EXPECT_EQ(quits, 1);
    Tap(Named("Cancel"));
    EXPECT_FALSE(Seen("ZoTempItemExit"));
}

TEST_F(TimedItemsTest, WithoutASessionAPlainMenuLeadsOut) {
    static int quits = 0;
    HudActions::Set(HudAction::Quit, [] { ++quits; });
    GameSession::Current().SetActiveSession(nullptr);
    ZoTempItemListWindow::OpenExitMenu();
    Frames(1);
    for (const Label* label : canvas->Owner().AllBelow<Label>())
        if (label->Text() == "Oyundan çık") {
            // The label is found by its caption, and the question it opens must be confirmed
            // before anything quits.
            Tap(label->Owner());
            break;
        }
    EXPECT_EQ(quits, 0);
    Tap(Named("btn_yes"));
    EXPECT_EQ(quits, 1);
}

}  // namespace ZoMobile
