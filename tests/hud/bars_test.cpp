/*
 * Tests the state bar, the target bar and the taskbar on a running HUD. A test asks
 * HudParts::Current for the parts it needs, changes vitals, targets or the device, and lets frames
 * pass before it reads the texts, fill amounts and visibility of named elements. Plain frames last
 * 0.02 seconds, so the frame counts place each check just before or after a moment at which
 * something changes.
 */
#include "base/settings.h"
#include "hud/state/state_bar.h"
#include "hud/state/state_bar_drag.h"
#include "hud/target/target_bar.h"
#include "hud/target/target_look.h"
#include "hud/taskbar/taskbar.h"
#include "hud/zone_names.h"
#include "hud_rig.h"
#include "session/self/self.h"

namespace ZoMobile {

struct Bars : HudTest {
    // The picture is the child's index within the bar. In the target's bar, 2 is the life itself
    // and 1 the trail that follows it.
    float Amount(std::string_view bar, int picture = 1) const {
        return Named(bar).Children()[static_cast<std::size_t>(picture)]->Get<Image>()->Amount();
    }
    /// How often any canvas was drawn anew.
    static std::uint64_t Drawings() {
        // The sum grows when any canvas is drawn anew, so two equal readings mean that nothing was
        // redrawn in between.
        std::uint64_t all = 0;
        for (Canvas* part : Canvas::InOrder()) all += part->Drawing().version;
        return all;
    }
    static NetworkTarget& Wolf() { return AddTarget(10007, "Wolf", true); }
};

// ---- The own character

TEST_F(Bars, LifeThatIsLostGoesAfterAPauseAndWonLifeIsThereAtOnce) {
    HudParts::Current<ZoStateBar>();
    Frames(1);
    EXPECT_EQ(Text("Text_HP"), "1000 / 1000");
    stats->SetServerVitals(500, 1000, 500, 500);
    EXPECT_EQ(Text("Text_HP"), "500 / 1000");
    // 14 frames are 0.28 seconds, just short of the pause, so the bar is still full although the
    // text has changed already.
    Frames(14);
    EXPECT_FLOAT_EQ(Amount("progress_HP"), 1) << "for 0.3 seconds";
    // By now 0.56 seconds have passed and the bar has been falling for about 0.26 of them,
    // somewhere between full and half.
    Frames(14);
    const float falling = Amount("progress_HP");
    EXPECT_LT(falling, 0.8f);
    EXPECT_GT(falling, 0.6f);
    // A second loss arrives while the bar still falls. One frame is enough to show movement, which
    // a new pause would prevent.
    stats->SetServerVitals(300, 1000, 500, 500);
    Frames(1);
    EXPECT_LT(Amount("progress_HP"), falling) << "no second pause";
    Frames(60);
    EXPECT_NEAR(Amount("progress_HP"), 0.3f, 1e-5f);
    // The other vital has a maximum of zero here, which must still give a plain text.
    stats->SetServerVitals(1000, 1000, 0, 0);
    Frames(2);
    EXPECT_GT(Amount("progress_HP"), 0.3f);
    EXPECT_EQ(Text("Text_MSP"), "0 / 0");
}

TEST_F(Bars, AGripMovesThePanelWithinTheHudAndStoresItsPlace) {
    HudParts::Current<ZoStateBar>();
    Frames(1);
    UiRect& panel = *UiRect::Of(Named("ZoStateBar"));
    auto& grip = panel.Owner().Add<StateBarDragMove>();
    grip.Panel = &panel;
    PointerEvent drag;
    // Pointer movement is in pixels of the screen and the panel's place in units of the canvas,
    // hence the factor. The 500 upwards are cut to 0, because the panel already stands at the top.
    drag.moved = Vec2(90, 500) * canvas->Factor();
    grip.OnDrag(drag);
    EXPECT_NEAR(panel.Position().x, 90, 0.01f);
    EXPECT_EQ(panel.Position().y, 0);
    // Far too long a way down ends at the lower edge: 181.5 - 1080 = -898.5. The sideways place
    // stays at 90, as this drag has no such part.
    drag.moved = {0, -5000};
    grip.OnDrag(drag);
    grip.OnDragEnd(drag);
    EXPECT_NEAR(Settings::GetFloat("ZO.StateBar.X2", 0), 90, 0.01f);
    EXPECT_NEAR(Settings::GetFloat("ZO.StateBar.Y2", 0), 181.5f - 1080, 0.01f);
}

TEST_F(Bars, WhatAilsTheCharacterTakesTurnsOfASecond) {
    HudParts::Current<ZoStateBar>();
    // The names are strung together, so two bars shown at once would give a text that fits neither
    // expected name.
    auto shown = [&] {
        std::string bars;
        for (const char* bar : {"progress_HP_lasting", "progress_HP_drop", "progress_HP_slow"})
            if (Named(bar).Active()) bars += bar;
        return bars;
    };
    Frames(1);
    EXPECT_EQ(shown(), "");
    for (int status : {1, 3}) rig.Receive(WizZoneability, u8(2), u8(status), u8(1));
    Frames(1);
    const std::string first = shown();
    // 50 frames are one second, one turn. Which of the two comes first is left open, so the pair
    // is compared without order.
    Frames(50);
    const std::string second = shown();
    EXPECT_THAT((std::vector{first, second}),
                testing::UnorderedElementsAre("progress_HP_lasting", "progress_HP_slow"));
    stats->SetServerVitals(0, 1000, 0, 500);
    Frames(1);
    EXPECT_EQ(shown(), "") << "of the dead";
}

TEST_F(Bars, NameLevelAndPlace) {
    HudParts::Current<ZoStateBar>();
    // Only the first and third coordinates are shown. Rounding halves up would make 103 of the
    // 102.5.
    player->PlaceAt({102.5f, 10, 203.5f});
    Frames(1);
    EXPECT_EQ(Text("text_level_id"), "Sv: 70 Selvora");
    EXPECT_EQ(Text("text_location"), "Havelmere 102, 204") << "halves go to the even one";
    // Long and short name are joined to check both at once. Zone 200 falls back to its number in
    // both, zone 81 only in the short one.
    EXPECT_EQ(ZoneName(1) + ShortZoneName(1), "Brackwold CastleBrackwold");
    EXPECT_EQ(ZoneName(200) + ShortZoneName(200), "Zone 200Bölge 200");
    EXPECT_EQ(ZoneName(81) + ShortZoneName(81), "Monster Stone IBölge 81");
}

TEST_F(Bars, NothingHidesBehindANotch) {
    HudParts::Current<ZoStateBar>();
    device.safeArea = {90, 0, 1190, 700};
    Frames(1);
    const Rect name = UiRect::Of(Named("text_level_id"))->ScreenArea();
    EXPECT_GT(name.x, 90);
    EXPECT_LT(name.Max().y, 700);
}

TEST_F(Bars, UnreadMessagesBlinkAndAreCounted) {
    HudParts::Current<ZoStateBar>();
    Frames(1);
    EXPECT_FALSE(Named("PmBadge").Active());
    ZoStateBar::ShowUnread(120);
    Frames(1);
    EXPECT_EQ(Text("PmBadge"), "99+");
    // The phase of the blinking is not known here, so the test remembers it and expects the
    // opposite a little over a second later.
    const bool lit = Named("img_mail_on").Active();
    Frames(51);
    EXPECT_NE(Named("img_mail_on").Active(), lit);
    ZoStateBar::ShowUnread(0);
    Frames(51);
    EXPECT_FALSE(Named("PmBadge").Active());
    EXPECT_FALSE(Named("img_mail_on").Active());
    EXPECT_TRUE(Named("img_mail_normal").Get<Image>()->Enabled());
}

// ---- The target

TEST_F(Bars, TheTargetsLifeIsAskedForAndFollowed) {
    HudParts::Current<ZoTargetBar>();
    NetworkTarget& wolf = Wolf();
    wolf.Level = 64;
    // Empties the list of sent packets, so that the next look shows only what the selection
    // caused.
    rig.Sent();
    Select(&wolf.Owner());
    Frames(1);
    EXPECT_THAT(rig.Sent(), testing::Contains(Packet(WizTargetHp, u16(10007), u8(1))));
    EXPECT_EQ(Text("name"), "Wolf Lv. 64");
    EXPECT_EQ(Text("Text_Health"), "");

    wolf.SetHP(1'200'000, 1'200'000);
    Frames(1);
    EXPECT_EQ(Text("Text_Health"), "1.200.000/1.200.000");
    wolf.SetHP(600'000, 1'200'000);
    // After 0.16 seconds the front picture is on its way to one half while the trail has not
    // moved. After 20 more frames the front has arrived and the trail is following.
    Frames(8);
    const float falling = Amount("grpg_level_0", 2);
    EXPECT_GT(falling, 0.5f);
    EXPECT_FLOAT_EQ(Amount("grpg_level_0", 1), 1) << "the trail waits";
    Frames(20);
    EXPECT_FLOAT_EQ(Amount("grpg_level_0", 2), 0.5f);
    EXPECT_LT(Amount("grpg_level_0", 1), 1);

    // 100 frames without an answer make two seconds, after which the request is repeated with 0
    // instead of 1 as its last byte.
    rig.Sent();
    Frames(100);
    EXPECT_THAT(rig.Sent(), testing::Contains(Packet(WizTargetHp, u16(10007), u8(0))))
        << "after two silent seconds";
    Select(nullptr);
    Frames(1);
    EXPECT_FALSE(Named("ZoTargetBar").Active());
}

TEST_F(Bars, WhoHidesIsNoTargetAnyMore) {
    HudParts::Current<ZoTargetBar>();
    NetworkTarget& rogue = AddTarget(7, "Marisk");
    Select(&rogue.Owner());
    Frames(2);
    EXPECT_GT(ZoTargetBar::VisibleTopHeight(), 0);
    // The target is still there but hidden, and the selection has to end on its own; a height of 0
    // means that the bar takes no room.
    rogue.SetStealthHidden(true);
    Frames(2);
    EXPECT_EQ(ZoTargetBar::VisibleTopHeight(), 0);
}

TEST_F(Bars, NamesOfTargetsTellWhatToExpect) {
    NetworkTarget& wolf = Wolf();
    // The own character is at level 70, so 65 and 75 mark the ends of the neutral range, five
    // levels either way. The neighbours 64 and 76 already change the colour, and 81 is eleven
    // above.
    const std::pair<int, Color> monsters[] = {{64, Rgb(0x1DDB16)},
                                              {65, Rgb(0xEAEAEA)},
                                              {75, Rgb(0xEAEAEA)},
                                              {76, Rgb(0xFF9436)},
                                              {81, Rgb(0xFF0000)}};
    for (auto [level, color] : monsters) {
        wolf.Level = static_cast<std::uint8_t>(level);
        EXPECT_EQ(TargetLook::NameColor(&wolf), color) << level;
    }
    wolf.DropProtoId = 19070;
    EXPECT_EQ(TargetLook::Name(wolf), "Wolf");

    NetworkTarget& other = AddTarget(7, "Marisk");
    // Better ranks have higher frames, but rank 0 and ranks past 200 share frame 4, the plain one.
    const std::pair<int, int> ranks[] = {{0, 4},  {1, 10},  {4, 9},   {10, 8},
                                         {40, 7}, {100, 6}, {200, 5}, {201, 4}};
    for (auto [rank, frame] : ranks) {
        other.MonthlyNpRank = static_cast<std::uint8_t>(rank);
        EXPECT_EQ(TargetLook::Frame(&other), frame) << rank;
    }
    // The rank is still 201 from the last round, so it is the cape alone that lifts the frame from
    // 4 to 11.
    other.CapeId = 97;
    EXPECT_EQ(TargetLook::Frame(&other), 11) << "a king";
}

TEST_F(Bars, ALongNameOfATargetStaysBesideTheSign) {
    HudParts::Current<ZoTargetBar>();
    const Label& shown = *Named("name").Get<Label>();
    for (const char* name :
         {"Kumandan Mahmutpasa Efendi", "Kumandan Mahmutpasa Efendi ve butun kardesleri"}) {
        Select(&AddTarget(7, name).Owner());
        Frames(2);
        // Makes sure that the name really is too long; otherwise the next check would hold without
        // any shortening.
        EXPECT_GT(shown.PreferredWidth(), shown.Rectangle().Width());
        EXPECT_LE(shown.Layout().size.x, shown.Rectangle().Width() + 0.1f);
    }
}

// ---- The taskbar

TEST_F(Bars, ExperienceAndNotices) {
    HudParts::Current<WorldTaskbar>();
    Frames(1);
    // 3 of 8 is 37.5 percent. The second call has a maximum of zero, which has to read as 0.00 and
    // not as a division by it.
    rig->Self().OnSelfExpChanged(3, 8, 70);
    EXPECT_EQ(Text("Experience"), "EXP:37.50%");
    rig->Self().OnSelfExpChanged(9, 0, 70);
    EXPECT_EQ(Text("Experience"), "EXP:0.00%");

    ZoTaskbar::Notify("Önce bir oyuncu seç");
    ZoTaskbar::Notify("Otur");
    // 124 frames are 2.48 seconds and two more pass the 2.5 that a notice stays. The second notice
    // replaced the first at once; had it waited its turn, it would still be showing.
    Frames(124);
    EXPECT_EQ(Text("Info"), "Otur");
    Frames(2);
    EXPECT_TRUE(Text("Info").starts_with("FPS ")) << Text("Info");
}

TEST_F(Bars, WhatTheSceneBroughtMakesWay) {
    UiRect& low = AddElement(*canvas, "Low", Place::At(Corner::BottomRight, {-5, 7}, {40, 40}));
    // A Ref turns false once its object is destroyed. This tells the target frame, which is
    // removed, from the life bar below, which is only switched off.
    const Ref<SceneObject> frame =
        &AddElement(AddElement(*hud, "Group", Place::Fill()), "TargetFrame", Place::Fill()).Owner();
    AddElement(*hud, "HPBar_BG", Place::Fill());
    HudParts::Current<WorldTaskbar>();
    HudParts::Current<ZoStateBar>();
    HudParts::Current<ZoTargetBar>();
    Frames(2);
    EXPECT_EQ(low.Position(), Vec2(-5, 7 + ZoTaskbar::ReservedHeight()));
    EXPECT_FALSE(frame);
    EXPECT_FALSE(Named("HPBar_BG").Active());
}

TEST_F(Bars, TheTaskbarFitsEveryScreen) {
    HudParts::Current<WorldTaskbar>();
    struct Case {
        Vec2 screen;
        float density;
        float reserved;  ///< 42 parts of the strip's 50
    };
    // By the width, on a phone by the width without its margins, and by the height.
    const Case cases[] = {{{1280, 720}, 0, 84},
                          {{2400, 1080}, 420, 42 * (2400 - 2 * 47.25f) / 921},
                          {{4000, 1080}, 0, 42 * 2 * 4000.0f / 1920},
                          {{6000, 1080}, 0, 42 * 1080 * 0.22f / 50}};
    for (const Case& each : cases) {
        device.screenSize = each.screen;
        device.density = each.density;
        device.phone = each.density > 0;
        // The fields are set directly, so the change has to be announced by hand before the next
        // frame.
        device.OnScreenChanged();
        Frames(1);
        EXPECT_NEAR(ZoTaskbar::ReservedHeight(), each.reserved, 0.05f) << each.screen.x;
        const Rect left = UiRect::Of(Named("Left"))->ScreenArea(),
                   right = UiRect::Of(Named("Right"))->ScreenArea();
        // The left and right groups must keep equal margins and must not overlap, even on the
        // narrowest screen.
        EXPECT_NEAR(left.x, each.screen.x - right.Max().x, 0.5f);
        EXPECT_LT(left.Max().x, right.x);
    }
}

// ---- All of it

TEST_F(Bars, AFrameWithoutNewsDrawsNothingAnew) {
    HudParts::Current<WorldTaskbar>();
    HudParts::Current<ZoStateBar>();
    HudParts::Current<ZoTargetBar>();
    NetworkTarget& wolf = Wolf();
    wolf.SetHP(100, 100);
    Select(&wolf.Owner());
    // Figures like the frame rate are read twice a second; between that everything rests.
    Frames(200);
    std::vector<std::uint64_t> changes;
    std::uint64_t before = Drawings();
    // One second of frames may redraw four times at most, which leaves room for the figures that
    // are read twice a second.
    for (int i = 0; i < 50; ++i) {
        Frames(1);
        const std::uint64_t now = Drawings();
        if (now != before) changes.push_back(std::exchange(before, now));
    }
    EXPECT_LE(changes.size(), 4u);
    // A real change must raise the sum, which shows that the calm before was not due to a counter
    // that never moves.
    wolf.SetHP(50, 100);
    Frames(1);
    EXPECT_GT(Drawings(), before);
}

}  // namespace ZoMobile
