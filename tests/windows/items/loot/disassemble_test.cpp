/*
 * Checks the taking apart of items, from the request through results, refusal and silence to
 * closing by distance. The fixture's constructor does the first half: it puts the sword in the
 * bag, opens the window with the NPC's packet and taps through to the request. The packet tests
 * therefore begin with one request sent and unanswered.
 */
#include "loot_rig.h"
#include "session/items/items.h"
#include "windows/items/loot/disassemble_window.h"

namespace ZoMobile {

struct DisassembleTest : LootRig {
    static constexpr u32 Sword = LootRig::Sword + 7;

    DisassembleTest() {
        npc = &AddTarget(10020, "Sökücü", true);
        npc->Owner().SetPosition({105, 10, 100});
        rig->Items().Inventory().SetBagSlot(2, {.Id = Sword, .Count = 1});
        window = HudParts::Current<ZoDisassembleWindow>();
        Frames(1);
        rig.Receive(WizSelectMsg, u16(10020), u8(27), Bytes(57));
        // Drops what the setup sent, so that the tests see the request alone.
        rig.Sent();
        for (const char* name : {"a_slot_2", "btn_start", "btn_stop"}) Tap(Named(name));
    }
    const WirePacket request = Packet(WizItemUpgrade, u8(13), Sword, u8(2), u16(10020));
    Ref<NetworkTarget> npc;
    Ref<ZoDisassembleWindow> window;
};

TEST_F(DisassembleTest, WhatItGaveStaysOutOfTheBagUntilItIsTaken) {
    EXPECT_THAT(rig.Sent(), ElementsAre(request));
    EXPECT_TRUE(Named("a_crash").FindBelow("UpgradeLevel")) << "it looks like a plain one";
    // The bag holds all 9 before the result arrives, and the window holds back what was won: 9 - 5
    // - 1 shows as 3. A count of 1 has no number, hence the empty second text. Tapping a_m_1 takes
    // both results, and 9 appears.
    rig->Items().Inventory().SetBagSlot(4, {.Id = Potion, .Count = 9});
    rig.Receive(WizItemUpgrade, u8(13), u16(1), Sword, u8(2), u16(1), Potion, u8(4), u16(5), Potion, u8(4),
                u16(1));
    EXPECT_EQ(Text("r_count_0") + "," + Text("r_count_1") + "," + Text("s_count_4"), "5,,3");
    Tap(Named("a_m_1"));
    EXPECT_EQ(Text("r_count_0") + "," + Text("s_count_4"), ",9");
    Tap(Named("a_slot_4"));
    EXPECT_EQ(Text("txt_itemcrash"), "This item cannot be disassembled.");
}

TEST_F(DisassembleTest, SilenceAndRefusalFreeItAndDistanceClosesIt) {
    // Neither tap may send anything while the answer is outstanding; the second request below
    // comes from btn_stop after nine silent seconds.
    for (const char* name : {"btn_cancel", "btn_stop"}) Tap(Named(name));
    Frames(9, 1);
    EXPECT_THAT(Told(), ElementsAre(testing::StartsWith("Parçalama yanıt vermedi")));
    Tap(Named("btn_stop"));
    EXPECT_THAT(rig.Sent(), ElementsAre(request, request));
    rig.Receive(WizItemUpgrade, u8(13), u16(2));
    EXPECT_EQ(Text("txt_itemcrash"), "Your inventory is full. ");
    // This is 8 further along x than the constructor's spot, which is out of reach.
    npc->Owner().SetPosition({113, 10, 100});
    Frames(30);
    EXPECT_FALSE(window->Visible());
}

TEST_F(DisassembleTest, OnlyPlainThingsOfTheLowKindsGoIn) {
    using testing::HasSubstr;
    // The same sword passes in the fixture, so the expiration alone causes this refusal. Null
    // means there is no objection.
    EXPECT_THAT(ZoDisassembleWindow::Refusal({.Id = Sword, .Count = 1, .Expiration = 5}),
                HasSubstr("event item"));
    EXPECT_THAT(ZoDisassembleWindow::Refusal({.Id = 216'001'000, .Count = 1}),
                HasSubstr("a weapon and an armor"));
    EXPECT_EQ(ZoDisassembleWindow::Refusal({.Id = 7, .Count = 1}), nullptr);
}

}  // namespace ZoMobile
