/*
 * Tests the event windows by sending them the server's messages and reading labels, heights and
 * replies. A test first puts its windows on the HUD by With, then plays packets to them and lets
 * frames pass. The second argument of Frames is the time per frame: 0 updates the layout without
 * moving a countdown, while larger values run timers on. Most of the cases concern what happens
 * around a change, such as a shorter list, a second tap or a repeated phase.
 */
#include "tests/windows/quests/quests_rig.h"
#include "ui/hud_place.h"
#include "ui/ui_canvas.h"
#include "windows/events/collection_race_window.h"
#include "windows/events/event_list.h"
#include "windows/events/registration_window.h"
#include "windows/events/siege_window.h"
#include "windows/events/tournament_window.h"
#include "windows/quests/labour_controller.h"

namespace ZoMobile {

TEST_F(QuestsTest, TheEventListFallsBackToThePagesThatThereAre) {
    With<ZoEventListWindow>();
    auto schedule = [&](u16 count) {
        Bytes entries;
        // The number of an entry is also its hour, so a time on the screen tells which entry
        // stands there: 11:05 is the eleventh.
        for (u32 hour = 1; hour <= count; ++hour) {
            const auto entry = Packet(0, GameText{"Etkinlik"}, hour, u32(5)).payload;
            entries.insert(entries.end(), entry.begin(), entry.end());
        }
        rig.Receive(Varlock, u8(0xD8), u32(7), u32(5), u32(9), count, entries);
    };
    schedule(11);
    HudParts::Current<ZoEventListWindow>()->Toggle();
    Frames(1, 0);
    EXPECT_EQ(Text("txt_server_time"), "07:05:09");
    // Eleven entries fill one page of ten and begin a second. The other click must not go beyond
    // it.
    for (int i = 0; i < 2; ++i) Click("btn_next");
    EXPECT_EQ(Text("text_page"), "2");
    EXPECT_EQ(Named("base_event1").FindBelow("txt_event_time")->Get<Label>()->Text(), "11:05");
    EXPECT_FALSE(Seen("base_event2"));
    // The second page no longer exists with ten entries, so the window has to go back to the first
    // by itself.
    schedule(10);
    EXPECT_EQ(Text("text_page"), "1");
    EXPECT_TRUE(Seen("base_event10"));
}

TEST_F(QuestsTest, ATournamentKeepsScoreAndEndsWithABannerThatCanBeginAnew) {
    With<ZoTournamentScoreWindow>();
    auto score = [&](u8 monument) {
        // The time is in seconds: 3605 = 60 * 60 + 5, shown as 60:05.
        rig.Receive(WizBattleEvent, u8(18), u8(2), u16(12), u16(7), u32(3605), monument);
    };
    score(2);
    EXPECT_EQ(Text("str_clan_score_1") + ":" + Text("str_clan_score_2") + " " + Text("str_time"),
              "12:7 60:05");
    EXPECT_TRUE(Seen("img_adv_2") && !Seen("img_adv_1"));
    Enter(2);
    EXPECT_FALSE(Seen("str_time"));

    auto victory = [&](u8 type) { rig.Receive(WizBattleEvent, u8(19), u8(1), type); };
    victory(2);
    // 80 frames of 0.05 are 4 seconds, in which the banner is up; the 200 that follow add 10, by
    // which it has gone.
    Frames(80, 0.05);
    EXPECT_TRUE(Seen("Img_Action_2") && !Seen("Img_Action_3"));
    Frames(200, 0.05);
    EXPECT_FALSE(Seen("Img_Action_2"));
    // Another result after the banner has ended must start it again, with the new picture and
    // without the old one.
    victory(3);
    Frames(80, 0.05);
    EXPECT_TRUE(Seen("Img_Action_3") && !Seen("Img_Action_2"));
}

TEST_F(QuestsTest, ARacesPanelIsAsLongAsItsRows) {
    With<ZoCollectionRaceWindow>();
    struct Case {
        int targets;
        std::vector<int> rewards;
        float height;
    };
    // The longer race comes last, and the checks after the loop read its rows.
    for (const Case& race : {Case{1, {}, 131}, {3, {0, 3}, 460}}) {
        Bytes rows;
        auto add = [&](const auto&... fields) {
            const Bytes row = Packet(0, fields...).payload;
            rows.insert(rows.end(), row.begin(), row.end());
        };
        // The message has a fixed number of places, 3 targets and 10 rewards. Unused ones are sent
        // with id 0 and must take no height in the panel.
        for (int i = 0; i < 3; ++i) add(u16(i < race.targets ? 101 : 0), u16(5));
        for (int i = 0; i < 10; ++i) {
            const bool given = std::ranges::count(race.rewards, i) > 0;
            add(u32(given ? 389010000 : 0), u32(3), u8(150), u8(0));
        }
        rig.Receive(Varlock, u8(0xAF), u8(0), rows, u32(7500), u16(1000), u16(1000), u8(1), GameText{"Av"},
                    u8(23));
        const UiRect& panel = *UiRect::Of(Named("ZoCollectionRace"));
        EXPECT_EQ(panel.Height(), race.height);
    }
    // 7500 seconds are 125 minutes; the minutes run on past 60 instead of becoming hours.
    EXPECT_EQ(Text("text_time") + " " + Text("text_event_zone"), "125:00 Havelmere");
    EXPECT_EQ(Named("text_winners").Get<Label>()->Layout().glyphs.size(), 12u) << "1000 of 1000";
    // The rate was sent as 150 and is shown as no more than 100.
    EXPECT_EQ(Named("requital_3").FindBelow("txt_rate")->Get<Label>()->Text(), "% 100");
    EXPECT_FALSE(Seen("requital_1"));
    Tap(Named("text_time"));  // right below a button that is small for a finger
    EXPECT_EQ(UiRect::Of(Named("ZoCollectionRace"))->Height(), 81);
    Click("btn_close");
    EXPECT_FALSE(Seen("ZoCollectionRace"));
    Click("CollectionRaceReopen");
    // The panel was folded before it was closed, and it comes back folded.
    EXPECT_TRUE(Seen("btn_max") && !Seen("items"));
}

TEST_F(QuestsTest, ARegistrationShowsEachNationsShareAndWhatThereIsToWin) {
    With<ZoBorderDefenceWindow>();
    rig.Receive(WizEvent, u8(7), i16(4), u16(120), u8(0), u8(1));
    // Compares whole texts of active labels, so a part of a longer text or a hidden label does not
    // count.
    auto says = [&](std::string_view text) {
        for (const Label* label : Named("ZoBorderDefenceWindow").AllBelow<Label>(Among::Active))
            if (label->Text() == text) return true;
        return false;
    };
    EXPECT_TRUE(says("—") && says("Ödül bilgisi bekleniyor"));
    rig.Receive(WizEvent, u8(16), u16(4), u16(1), u16(7));
    // 1 and 7 of 8 are 12.5 and 87.5 percent. They show as 12 and 88, which still make 100.
    EXPECT_TRUE(says("12%") && says("88%"));
    rig.Receive(Varlock, u8(0x92), u16(11), u8(0), Bytes(32));
    EXPECT_FALSE(says("Ödül yok")) << "a table of the other event";
    // Table 9 belongs to this window although the registration itself came as event 4; table 11
    // above did not. The zeros behind the one reward are shown as "Ödül yok".
    rig.Receive(Varlock, u8(0x92), u16(9), u8(1), u8(1), u32(389010000), u32(2500), u32(5), u32(200),
                Bytes(24));
    EXPECT_TRUE(says("NP 200   •   Exp 5") && says("2.500") && says("Ödül yok"));
}

TEST_F(QuestsTest, ARegistrationIsHomeAgainThoughItUnfoldedWhereItHadSteppedAside) {
    With<ZoBorderDefenceWindow>();
    rig.Receive(WizEvent, u8(7), i16(4), u16(120), u8(0), u8(1));
    Frames(1, 0);
    const UiRect& panel = *UiRect::Of(Named("ZoBorderDefenceWindow"));
    const Rect home = panel.ScreenArea();
    Image& other = AddImage(*ZoUiCanvas::Find(), "Other", Place::Between({0, 0.45f}, {1, 1}));
    StandOnHud(other.Rectangle(), HudPlace::StateBar);
    // Unfolds and folds again, so the panel ends with the size it had at the start and its area
    // can be compared with home.
    for (int i = 0; i < 2; ++i) {
        Click("BorderExpand");
        Frames(1, 0);
        EXPECT_NE(panel.ScreenArea(), home);
    }
    other.Owner().SetActive(false);
    Frames(1, 0);
    EXPECT_EQ(panel.ScreenArea(), home);
}

TEST_F(QuestsTest, ADoubleTapDoesNotTakeItselfBack) {
    With<ZoTolvennWindow, ZoMiningController>();
    player->Owner().SetTag("Player");
    player->PlaceAt({610, 10, 350});
    rig->Items().Inventory().Slot(ZoInventory::RightHand) = {.Id = 389132000, .Duration = 5, .Count = 1};
    rig.Receive(WizEvent, u8(7), i16(100), u16(120));
    Frames(1, 0.3);
    const WirePacket join = Packet(WizEvent, u8(8)), leave = Packet(WizEvent, u8(9)),
                     start = Packet(WizMining, u8(1)), stop = Packet(WizMining, u8(3));
    // For each button: what the first tap sends, the server's answer to it, and what a later tap
    // sends to undo it.
    const struct {
        const char* button;
        WirePacket first, answer, second;
    } spots[] = {{"BorderJoin", join, Packet(WizEvent, u8(8), u8(1), i16(100)), leave},
                 {"ZoMiningButton", start, Packet(WizMining, u8(1), u16(1), rig->Self().OwnUserId()), stop}};
    for (const auto& [button, first, answer, second] : spots) {
        rig.Sent();
        Tap(Named(button));
        // No answer has come, so the second tap sends nothing.
        Tap(Named(button));
        EXPECT_THAT(rig.Sent(), ElementsAre(first));
        rig.Receive(answer);
        // The answer has just turned the button into its opposite. A tap in the same moment still
        // belongs to the double tap and must not leave or stop at once.
        Tap(Named(button));
        EXPECT_THAT(rig.Sent(), IsEmpty());
        // After 0.8 seconds a tap is a new wish, and now it does undo the first.
        Frames(2, 0.4);
        Tap(Named(button));
        EXPECT_THAT(rig.Sent(), ElementsAre(second));
    }
}

TEST_F(QuestsTest, TheSituationOpensByItselfOnceInEachWar) {
    With<ZoCswWindow>();
    Enter(30);
    auto phase = [&](u8 number) {
        rig.Receive(Varlock, u8(0xE1), u8(0), u32(3599), ShortGameText{"Boz"}, number);
    };
    phase(1);
    EXPECT_TRUE(Seen("btn_siegewarfare_situation") && !Seen("str_info_1"));
    phase(2);
    EXPECT_EQ(Text("str_info_1") + Text("str_info_2"),
              "Castle Siege Time : [59 : 59]Preparation Time : [ 0 : 0]");
    Click("btn_close");
    // The same phase comes again after the player closed the window, which must stay closed until
    // the button is pressed.
    phase(2);
    EXPECT_FALSE(Seen("str_info_1"));
    Click("btn_siegewarfare_situation");
    EXPECT_TRUE(Seen("str_info_1"));

    Click("RankButton");
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizSiege, u8(5), u8(2), u16(0))));
    // 50 frames of 0.25 are 12.5 seconds, time enough for the open ranking to ask exactly once
    // more.
    Frames(50, 0.25);
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizSiege, u8(5), u8(2), u16(0))));
    rig.Receive(WizSiege, u8(5), u8(2), u16(0));
    EXPECT_EQ(Named("List").FindBelow("E")->Get<Label>()->Text(), "Henüz kayıtlı clan / kill yok.");
    // 24 wide letters are a hard case for a clan's name: a text that wraps would become taller
    // than its label, which the loop below looks for.
    rig.Receive(WizSiege, u8(5), u8(2), u16(1), u16(7), u16(0), GameText{std::string(24, 'W')}, u8(0), u16(9),
                u8(0), u8(1));
    Frames(1, 0.25);
    for (const Label* text : Named("Row").AllBelow<Label>(Among::Active))
        EXPECT_LE(text->Layout().size.y, text->Rectangle().Height()) << text->Text();
}

}  // namespace ZoMobile
