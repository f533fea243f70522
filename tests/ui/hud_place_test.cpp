/*
 * Checks where HUD panels come to stand when several want the same spot. A case puts images at
 * wanted places, hands them to StandOnHud, runs frames so that the places are worked out, and
 * compares the areas on the screen with plain numbers. A panel that has to move keeps a gap of 4
 * to what it avoids, hence figures such as 454 or 346. Later cases do the same for
 * StandBesideWindows, which acts at once without a frame, and for WayToFreePlace, the bare
 * geometry. Coordinates count from the lower left corner, so a larger y is further up.
 */
#include "ui/hud_place.h"

#include <array>
#include <set>

#include "base/settings.h"
#include "engine/canvas/pointer.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/drag_handle.h"
#include "ui_rig.h"

namespace ZoMobile {

namespace {

/// Panels on a HUD of 1280 by 720 with a notch of 60 at its left.
class HudPlaces : public UiTest {
protected:
    HudPlaces() { device.safeArea = {60, 0, 1220, 720}; }

    // The area is the place the panel wants; where it really stands is known after a frame,
    // through Of. The last argument names a setting: a panel with a value stored there counts as
    // placed by the player.
    Image& Add(HudPlace place, Rect area, const std::string& stored = "") {
        Image& panel = AddImage(canvas, "Panel", Place::At(Corner::BottomLeft, area.Min(), area.Size()),
                                {.touch = true});
        StandOnHud(panel.Rectangle(), place, stored);
        return panel;
    }
    static Rect Of(const Image& panel) { return panel.Rectangle().ScreenArea(); }
};

}  // namespace

// Who yields depends on the HudPlace and not on who came first: buffs are added before party, yet
// they are the ones that move.
TEST_F(HudPlaces, LaterOnesStepAsideWhileTheFirstIsThere) {
    Image& buffs = Add(HudPlace::Buffs, {70, 300, 200, 60});
    Image& party = Add(HudPlace::Party, {0, 280, 180, 100});
    Frame();
    EXPECT_EQ(Of(party), (Rect{60, 280, 180, 100}));  // beside the notch
    EXPECT_EQ(Of(buffs).x, 70);
    // Party covers 280 to 380 and buffs are 60 high. With the gap of 4 they can go down to 216 or
    // up to 384, both 84 away from 300, so either side will do.
    EXPECT_TRUE(Of(buffs).Max().y <= 280 || Of(buffs).y >= 380) << Of(buffs).y;

    // An inactive panel takes up no room, and buffs return to exactly the place they asked for.
    party.Owner().SetActive(false);
    Frame();
    EXPECT_EQ(Of(buffs), (Rect{70, 300, 200, 60}));
}

TEST_F(HudPlaces, NobodyGoesBackAndForth) {
    device.screenSize = {1277, 719};  // places are no whole numbers
    Image& bar = AddImage(canvas, "Bar", Place::At(Corner::Top, {0, 0}, {300.3f, 250.7f}));
    StandOnHud(bar.Rectangle(), HudPlace::TargetBar);
    // Bar and Gm both hang at the middle of the upper edge, so Gm has to stand wholly to the left
    // or right of Bar.
    Image& gm = AddImage(canvas, "Gm", Place::At(Corner::Top, {0, 0}, {120.1f, 60}));
    StandOnHud(gm.Rectangle(), HudPlace::GmButton);
    Image& race = Add(HudPlace::CollectionRace, {500, 600, 200, 60});
    Frame();
    const Rect stands = Of(gm);
    EXPECT_TRUE(stands.Max().x <= Of(bar).x || stands.x >= Of(bar).Max().x);
    for (int i = 0; i < 6; ++i) {
        // Race asks for a slightly different place in each round, from 500 to 501.5. Gm must not
        // answer with even a rounding step, hence the exact comparison with where it stood after
        // the first frame.
        race.Rectangle().SetPosition({500.0f + float(i) * 0.3f, 600});
        Frame();
        EXPECT_EQ(Of(gm), stands);
    }
}

TEST_F(HudPlaces, FramesMayTouchButNothingLiesUnderTheMinimap) {
    Image& party = Add(HudPlace::Party, {900, 300, 200, 100});
    // Tracker reaches up to 310 while party begins at 300. An overlap of 10 between these two is
    // let pass; with the minimap in the very place of party the same 10 are too much, and tracker
    // has to end at 300 or lower.
    Image& tracker = Add(HudPlace::QuestTracker, {900, 210, 200, 100});
    Frame();
    EXPECT_EQ(Of(tracker).y, 210);
    party.Owner().SetActive(false);
    Add(HudPlace::Minimap, {900, 300, 200, 100});
    Frame();
    EXPECT_LE(Of(tracker).Max().y, 300);
}

TEST_F(HudPlaces, WhatThePlayerHasPlacedStays) {
    Image& party = Add(HudPlace::Party, {400, 280, 180, 100});
    Image& tracker = Add(HudPlace::QuestTracker, {700, 280, 180, 100});
    MakeMovable(tracker.Rectangle(), tracker, "Tracker");
    Frame();
    // The finger grips tracker 10 to the right of its left edge, so lifting it at 450 leaves the
    // panel at 440. It then covers 440 to 620 by 280 to 380, and party, which wanted 400 to 580,
    // has to leave that area.
    Press({710, 300});
    for (const float x : {650, 550, 450}) {
        Move({x, 300});
        // A frame after each step has the panels placed while the drag still goes on, so tracker
        // must not be pushed out from under the finger when it comes over party.
        Frame();
    }
    Lift({450, 300});
    Frame();
    EXPECT_EQ(Of(tracker).x, 440);
    EXPECT_FALSE(Of(party).x < 620 && Of(party).Max().x > 440 && Of(party).Max().y > 280 &&
                 Of(party).y < 380);

    // So does one that is made where it was left the last time.
    Settings::SetFloat("Race.X", 440);
    // Race is made right on top of party, wherever party has gone by now; its place comes from
    // Of(party) and not from the stored 440. That a value is stored at all makes race stay and
    // party leave.
    Image& race = Add(HudPlace::CollectionRace, Of(party), "Race.X");
    const Rect left = Of(race);
    Frame();
    EXPECT_EQ(Of(race), left);
    EXPECT_NE(Of(party), left);
}

TEST_F(HudPlaces, WhatThePlayerHasPlacedIsInSightOnASmallerScreen) {
    Settings::SetFloat("Race.X", 1000);
    Image& race = Add(HudPlace::CollectionRace, {1000, 600, 200, 60}, "Race.X");
    const struct {
        Vec2 screen;
        float notch;  ///< at the right
        Vec2 stands;
    } cases[] = {{{1280, 720}, 0, {1000, 600}},
                 {{700, 720}, 0, {500, 600}},
                 {{600, 500}, 0, {400, 440}},
                 {{1280, 720}, 100, {980, 600}},
                 {{1280, 720}, 0, {1000, 600}}};
    // One panel goes through all cases in turn. A width of 700 pushes it to 700 - 200 = 500, a
    // height of 500 to 500 - 60 = 440, and a notch of 100 to 1180 - 200 = 980, flush with the
    // edge. The last case has the first screen again and wants 1000 back: a shift for a small
    // screen must not replace the player's own place.
    for (const auto& [screen, notch, stands] : cases) {
        device.screenSize = screen;
        device.safeArea = {0, 0, screen.x - notch, screen.y};
        device.OnScreenChanged();
        Frame();
        Frame(0.3);
        EXPECT_EQ(Of(race).Min(), stands) << screen.x;
    }
}

TEST_F(HudPlaces, APanelStaysWhileItSaysSomething) {
    Add(HudPlace::Chat, {60, 0, 400, 200});
    UiRect& party = AddElement(canvas, "Party", Place::At(Corner::BottomLeft, {60, 100}, {200, 300}));
    AddImage(party, "Member", Place::At(Corner::Top, {0, 0}, {200, 30}));
    Label& status = AddLabel(party, "Status", Place::At(Corner::Bottom, {0, 0}, {200, 18}), "Mikrofon açık");
    // Without the status only Member shows, at 370 to 400 and clear of the chat, which ends at
    // 200. The status lies at 100 to 118, within the chat's height. The panel must be placed as if
    // it were there already, or it would jump as soon as the text appears.
    status.Owner().SetActive(false);
    StandOnHud(party, HudPlace::Party);
    Frame();
    const Rect stands = party.ScreenArea();
    status.Owner().SetActive(true);
    Frame();
    EXPECT_EQ(party.ScreenArea(), stands);
}

TEST_F(HudPlaces, WindowsLieOverWhatAppearsLater) {
    Image& window =
        AddImage(canvas, "Window", Place::At(Corner::Center, {0, 0}, {400, 300}), {.touch = true});
    ZoUiCanvas::PlaceWindowAboveHotbar(window.Rectangle());
    Image& score = AddImage(canvas, "Score", Place::At(Corner::Center, {0, 0}, {100, 50}), {.touch = true});
    ZoUiCanvas::PlaceWindowAboveHotbar(score.Rectangle());
    // Score was brought up after the window and would lie over it. Becoming a part of the HUD has
    // to put it behind again; both cover the middle of the screen, so the hit at 640, 360 tells
    // which is in front.
    StandOnHud(score.Rectangle(), HudPlace::StateBar);
    EXPECT_EQ(CanvasInput::At({640, 360}).front(), &window.Owner());
}

TEST_F(HudPlaces, NobodyMakesWayForWhatStandsOverTheKeyboard) {
    device.keyboardShare = 0.5f;
    Image& chat = Add(HudPlace::Chat, {60, 0, 300, 200});
    InputField& line = AddInputField(chat, "Line", Place::At(Corner::BottomLeft, {0, 10}, {280, 30}), {}, {});
    Image& party = Add(HudPlace::Party, {60, 400, 180, 100});
    Frame();
    const Rect stands = Of(party);
    // Four frames of 0.3 each, so that a panel which sets off late or slides slowly is noticed
    // too.
    auto stays = [&] {
        for (int i = 0; i < 4; ++i) {
            Frame(0.3);
            EXPECT_EQ(Of(party), stands);
        }
    };
    // The keyboard takes the lower 360 of 720, and a chat of 200 standing on it reaches into the
    // 400 to 500 of party. Party must stay all the same, while the chat is up and after it has
    // gone down.
    Tap(line);
    stays();
    EXPECT_GT(Of(chat).y, 300);
    Press({1000, 600});  // closes the keyboard; the chat goes down when the finger lifts
    stays();
    Lift({1000, 600});
    stays();
    EXPECT_EQ(Of(chat).y, 0);
}

// The four bars leave a hole of 440 to 840 by 110 to 610 around the middle. Party wants a place
// under the left one and moves to 440 + 4 = 444. It then reaches 644, over the character, which is
// allowed here because no other place is free.
TEST_F(HudPlaces, WhatIsAlwaysThereMayStandOverTheCharacter) {
    for (const Rect& area :
         {Rect{60, 0, 380, 720}, {840, 0, 440, 720}, {440, 0, 400, 110}, {440, 610, 400, 110}})
        Add(HudPlace::StateBar, area);
    Image& party = Add(HudPlace::Party, {70, 300, 200, 150});
    Frame();
    EXPECT_EQ(Of(party), (Rect{444, 300, 200, 150}));
}

TEST_F(HudPlaces, EachIsHomeAgainWhenOthersHaveComeAndGone) {
    Image& window = AddImage(canvas, "Window", Place::At(Corner::BottomLeft, {300, 300}, {400, 300}));
    ZoUiCanvas::PlaceWindowAboveHotbar(window.Rectangle());
    Image* others[] = {&window, &Add(HudPlace::Hotbar, {300, 360, 250, 80}),
                       &Add(HudPlace::Party, {320, 420, 200, 100})};
    // Buffs want 400 to 460, which overlaps all three of the others: the window, the hotbar up to
    // 440 and party from 420.
    Image& buffs = Add(HudPlace::Buffs, {300, 400, 200, 60});
    auto show = [&](int which, bool shown) {
        others[which]->Owner().SetActive(shown);
        Frame(0.3);
    };
    const std::array<int, 3> orders[] = {{0, 1, 2}, {1, 0, 2}, {2, 1, 0}, {1, 2, 0}};
    std::set<float> withAll;
    // Each order of coming is paired with each order of going, 16 rounds in all. In the first
    // round everything is shown already.
    for (const auto& come : orders)
        for (const auto& go : orders) {
            for (const int which : come) show(which, true);
            withAll.insert(Of(buffs).y);
            for (const int which : go) show(which, false);
            EXPECT_EQ(Of(buffs), (Rect{300, 400, 200, 60}));
        }
    // One value in the set means that the place depends on who is there and not on the order in
    // which they came.
    EXPECT_EQ(withAll.size(), 1u);
    show(0, true);
    EXPECT_EQ(Of(buffs).y, 400) << "windows lie over panels";
}

// Race covers the middle of the screen and goes 154 to the left, where it ends at 546. With the
// gap of 4 the character's area begins at 550.
TEST_F(HudPlaces, WhatEventsBringStandsBesideTheCharacter) {
    Image& race = Add(HudPlace::CollectionRace, {500, 300, 200, 150});
    Frame();
    EXPECT_EQ(Of(race), (Rect{346, 300, 200, 150}));
}

TEST_F(HudPlaces, ARegistrationCoversNoWindowThatCanBeUsed) {
    constexpr Rect home{100, 300, 200, 200};
    Image& registration = Add(HudPlace::Registration, home);
    auto add = [&](const char* name) -> Image& {
        Image& part = AddImage(canvas, name, Place::At(Corner::BottomLeft, {80, 250}, {300, 200}));
        ZoUiCanvas::PlaceWindowAboveHotbar(part.Rectangle());
        return part;
    };
    Image &window = add("Window"), &banner = add("Banner");
    // The button is the only difference between window and banner, which share one place. It makes
    // the window something that can be used: registration rises to 250 + 200 + 4 = 454 for it, but
    // stays home under the banner alone.
    AddButton(window, "Close", Place::At(Corner::TopRight, {0, 0}, {30, 30}), {}, nullptr);
    const struct {
        bool window, banner;
        Vec2 stands;
    } cases[] = {{true, false, {100, 454}}, {true, true, {100, 454}}, {false, true, home.Min()}};
    for (const auto& [opened, told, stands] : cases) {
        window.Owner().SetActive(opened);
        banner.Owner().SetActive(told);
        // The place has to be right after the first frame already and must not swing back in the
        // two that follow.
        for (int i = 0; i < 3; ++i) {
            Frame(0.3);
            EXPECT_EQ(Of(registration).Min(), stands) << opened << told;
        }
    }
}

// Between chat and hotbar only 560 to 720 is free, 160 for a panel of 200. It ends at 720 - 4 =
// 716 and so begins at 516, which covers 44 of the chat but nothing of the hotbar.
TEST_F(HudPlaces, ARegistrationWithoutAFreePlaceCoversNoSlots) {
    Add(HudPlace::Chat, {60, 0, 500, 720});
    Add(HudPlace::Hotbar, {720, 0, 500, 720});
    Image& registration = Add(HudPlace::Registration, {560, 0, 200, 200});
    Frame();
    EXPECT_EQ(Of(registration).Min(), Vec2(516, 0));
}

TEST_F(HudPlaces, APanelCanBeSmallerWhereItsCornerIsFull) {
    Image& party = Add(HudPlace::Party, {900, 300, 380, 100});
    party.Owner().SetActive(false);
    Image& tracker = AddImage(canvas, "Tracker", Place::At(Corner::TopRight, {0, 0}, {300, 400}));
    UiRect& rect = tracker.Rectangle();
    // The callback lets the panel choose its height before it is placed. Party covers the right
    // side up to 400 and leaves 320 above it, too little for 400, so the tracker takes 250 and
    // hangs at 470 to 720. It asks about 400 each time, not about its present height, or it could
    // not grow again once party is gone.
    StandOnHud(rect, HudPlace::QuestTracker, "", [&] { rect.SetHeight(FitsOnHud(rect, 400) ? 400 : 250); });
    Frame();
    EXPECT_EQ(Of(tracker), (Rect{980, 320, 300, 400}));
    party.Owner().SetActive(true);
    Frame();
    EXPECT_EQ(Of(tracker), (Rect{980, 470, 300, 250}));
    party.Owner().SetActive(false);
    Frame();
    EXPECT_EQ(Of(tracker), (Rect{980, 320, 300, 400}));
}

TEST_F(HudPlaces, PanelsLieBehindWindowsAlsoWhenTheyAppearLater) {
    Image& window = AddImage(canvas, "Window", Place::At(Corner::BottomLeft, {100, 100}, {400, 400}));
    Image& party = AddImage(canvas, "Party", Place::At(Corner::BottomLeft, {100, 100}, {180, 100}));
    for (Image* part : {&window, &party}) ZoUiCanvas::PlaceWindowAboveHotbar(part->Rectangle());
    StandOnHud(party.Rectangle(), HudPlace::Party);
    party.Owner().SetActive(false);
    Frame();
    party.Owner().SetActive(true);
    // Checked without a frame after party came back: the order has to be right at once, not one
    // picture later.
    EXPECT_LT(party.Rectangle().InCanvas()->Order(), window.Rectangle().InCanvas()->Order());
}

TEST_F(HudPlaces, NoticesCoverNoWindow) {
    constexpr Vec2 home{0, -60};
    Image& notice = AddImage(canvas, "Notice", Place::At(Corner::Top, home, {400, 40}));
    // The page is tiny and lies in the corner, so the window's numbers are screen coordinates, and
    // a window below another element must be found as well.
    Image& page = AddImage(canvas, "Page", Place::At(Corner::BottomLeft, {0, 0}, {10, 10}));
    Image& window = AddImage(page, "Window", Place::At(Corner::BottomLeft, {0, 0}, {10, 10}));
    for (Image* part : {&notice, &window}) ZoUiCanvas::PlaceWindowAboveHotbar(part->Rectangle());
    const struct {
        Rect window;
        Vec2 stands;
    } cases[] = {{{440, 200, 400, 300}, {440, 620}},
                 {{440, 200, 400, 450}, {440, 654}},  // above it
                 {{440, 20, 150, 690}, {594, 620}},   // beside it
                 {{100, 10, 1100, 700}, {440, 680}},  // on its title
                 {{0, 0, 1280, 720}, {440, 620}}};    // what darkens the screen is no window
    // Home is 440, 620. A window up to 650 lifts the notice to 654. One up to 710 leaves no room
    // above, so the notice goes beside it to 590 + 4 = 594. With 100 and 80 left at the sides
    // neither works, and it lies along the upper edge at 720 - 40 = 680.
    for (const auto& [area, stands] : cases) {
        window.Rectangle().SetPlace(Place::At(Corner::BottomLeft, area.Min(), area.Size()));
        StandBesideWindows(notice.Rectangle(), home);
        EXPECT_EQ(Of(notice).Min(), stands) << area.width << " x " << area.height;
    }
    // The same large window, but the notice now belongs to the lower edge. It stays there, since
    // the way out onto the title is for notices at the top.
    window.Rectangle().SetPlace(Place::At(Corner::BottomLeft, {100, 10}, {1100, 700}));
    notice.Rectangle().SetPlace(Place::At(Corner::Bottom, {0, 150}, {400, 40}));
    StandBesideWindows(notice.Rectangle(), {0, 150});
    EXPECT_EQ(Of(notice).Min(), Vec2(440, 150)) << "no need to lie on a title";
}

TEST_F(HudPlaces, WhatDarkensTheScreenIsNoWindow) {
    device.screenSize = {1920, 1080};  // where a scaled picture ends a part of a pixel before the edge
    device.safeArea = {};
    constexpr Vec2 home{0, -60};
    Image& notice = AddImage(canvas, "Notice", Place::At(Corner::Top, home, {400, 40}));
    // The shade has a canvas of its own, scaled by 1080 / 900 = 1.2, so its edges are computed and
    // may miss the screen's by a fraction. It must still count as covering everything, or the
    // notice would try to avoid it.
    AddImage(Canvas::Make("Page", 30, {.reference = {1600, 900}, .match = 1}), "Shade", Place::Fill());
    Frame();
    StandBesideWindows(notice.Rectangle(), home);
    EXPECT_EQ(notice.Rectangle().Position(), home);
}

TEST(FreePlaces, AreTheNearest) {
    const Rect room{0, 0, 1000, 600};
    const Rect taken[] = {{0, 400, 300, 200}, {300, 500, 300, 100}};
    // The way is what has to be added to the area. The second case is first brought into the room
    // and then goes below the taken part: 400 - 4 - 20 = 376, which is 274 less than 650. The
    // fourth needs both directions, as going right to 304 alone would end under the second part.
    // The last finds no free place and just moves to the edge, where it overlaps less.
    struct {
        Rect area;
        Vec2 way;
    } cases[] = {{{400, 100, 100, 100}, Vec2(0)},
                 {{-20, 650, 100, 20}, Vec2(20, -274)},
                 {{250, 420, 100, 60}, Vec2(54, 0)},
                 {{250, 520, 100, 80}, Vec2(54, -104)},
                 {{0, 10, 1000, 450}, Vec2(0, -10)}};
    for (const auto& [area, way] : cases) EXPECT_EQ(WayToFreePlace(area, room, taken), way) << area.x;
}

}  // namespace ZoMobile
