/*
 * Drives the hunting windows as a player would: taps go in through Input, server answers through
 * the rig, and the results are read from labels, places, stored settings and sent packets.
 * HuntWindows sets up the screen, the canvas and the Genie window, and HuntFigures adds a running
 * hunt with its statistics. Events and news take effect over frames, so the helpers run a frame
 * after each tap, and tests that wait for a timer let the clock run. Positions on the screen have
 * y growing upwards.
 */
#include "autohunt/bundle_effect.h"
#include "autohunt/genie_window.h"
#include "autohunt/stats_panel.h"
#include "autohunt/views/layout_renderer.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "hud/target/clearance.h"
#include "hud/target/target_bar.h"
#include "session/items/items.h"
#include "session/items/loot.h"
#include "tests/autohunt/hunt_rig.h"
#include "ui/hud_parts.h"
#include "ui/layout/uif_atlas.h"
#include "windows/character/pet_window.h"
#include "windows/merchants/premium/premium_bar.h"

namespace ZoMobile {
namespace {

struct HuntWindows : HuntTest {
    struct Hud final : HudHost {};

    HuntWindows() {
        // Screen and reference size are the same, so the positions expected below need no canvas
        // scale.
        device.screenSize = {1920, 1080};
        ZoUifAtlas::Reset();
        canvas = &Canvas::Make("HUD", 0, {.reference = {1920, 1080}});
        AddElement(*canvas, "HUD", Place::Fill()).Owner().Add<Hud>();
        genie = HudParts::Current<ZoGenieWindow>();
        Frames(2);
    }

    // Finds active objects only, so a null result also means "hidden"; the tests use it to ask
    // whether something is shown.
    SceneObject* Find(std::string_view name) const { return canvas->Owner().FindBelow(name, Among::Active); }
    // Throws with the name instead of returning null, so a missing element shows up as a readable
    // failure.
    UiRect& Named(std::string_view name) const {
        if (!Find(name)) throw ArgumentError("there is no " + std::string(name));
        return *UiRect::Of(*Find(name));
    }
    std::string Text(std::string_view name) const { return Named(name).Owner().GetBelow<Label>()->Text(); }
    // One frame per event, so that a press has been handled before its release arrives.
    void Pointer(InputEvent::Kind kind, Vec2 at) {
        Input::Push({.kind = kind, .pointer = 0, .position = at});
        Frames(1);
    }
    void TapAt(Vec2 at) {
        Pointer(InputEvent::Kind::PointerDown, at);
        Pointer(InputEvent::Kind::PointerUp, at);
    }
    void Tap(std::string_view name) { TapAt(Named(name).ScreenArea().Center()); }
    void Hours(u16 hours) { rig.Receive(WizGenie, u8(1), u8(6), hours); }

    Ref<Canvas> canvas;
    Ref<ZoGenieWindow> genie;
};

TEST_F(HuntWindows, AStartIsAskedOnceAndGivenUpAfterSevenSeconds) {
    // The two packets sent on opening are taken here. Each call of Sent returns what came since
    // the last one, so the later checks see only their own packets.
    EXPECT_THAT(rig.Sent(),
                ElementsAre(Packet(WizGenie, u8(1), u8(2)), Packet(Varlock, u8(0xE8), u8(0), u16(0))));
    // No hours are known yet, so the tap ends in a message and sends nothing.
    Tap("btn_genie_start");
    EXPECT_EQ(genie->Status(), "Genie süresi yok. Spirit veya süre yükle.");
    EXPECT_EQ(notices->last, genie->Status()) << "the main window is closed";
    Hours(60);
    Tap("btn_genie_start");
    Tap("btn_genie_start");
    // News of the hours neither answers the request nor clears it: the three taps since Hours(60)
    // give a single packet.
    Hours(59);
    Tap("btn_genie_start");
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizGenie, u8(1), u8(4))));
    Wait(6.5);
    EXPECT_EQ(genie->Status(), "Sunucu onayı bekleniyor...");
    // 7.5 seconds have passed in all, so the wait is over.
    Wait(1);
    EXPECT_EQ(genie->Status(), "Sunucu Genie isteğini onaylamadı. Süre, premium ve bölgeyi kontrol et.");

    // A late grant still starts the hunt, although the request was given up.
    Grant(true);
    EXPECT_FALSE(Find("btn_genie_start"));
    // Start and stop take turns on the bar, so a tap right after the change is ignored. After 0.4
    // seconds it counts.
    Tap("btn_genie_stop");
    EXPECT_THAT(rig.Sent(), IsEmpty()) << "it was meant for the start";
    Wait(0.4);
    Tap("btn_genie_stop");
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizGenie, u8(1), u8(5))));
    // Hours running out ends the hunt as the server's word, without another request.
    Hours(0);
    EXPECT_EQ(genie->Status(), "Genie durdu");
}

TEST_F(HuntWindows, TheQuickBarIsWholeAfterEveryRedraw) {
    genie->Options().monsters.targetRows = 2;
    // Two messages force two redraws; parts left over from the first, or missing after the second,
    // would show in the checks.
    Hours(30);
    Hours(60);
    EXPECT_EQ(Text("str_progress"), "Time Left : 60 Hour(s)");
    EXPECT_FLOAT_EQ(genie->QuickWindow()->Height(), 93 * 1.7f);
    EXPECT_FLOAT_EQ(Named("btn_genie_start").Width(), 51 * 1.7f);
    // With two rows shown, adding belongs to the last of them and returning to the first, and the
    // third row has no button yet.
    for (const char* shown : {"btn_TargetTwoAdd", "btn_TargetOneReturn"}) EXPECT_TRUE(Find(shown)) << shown;
    for (const char* hidden : {"btn_TargetOneAdd", "btn_TargetTwoReturn", "btn_TargetSamOn"})
        EXPECT_FALSE(Find(hidden)) << hidden;
}

TEST_F(HuntWindows, PickersOfferWhatFitsTheSlot) {
    Bag(0) = {.Id = LifePotion, .Count = 3};
    Bag(1) = {.Id = ManaPotion, .Count = 1};
    Bag(5) = {.Id = LifePotion, .Count = 4};
    Tap("btn_genie_open");
    // Opens the picker of a slot, reads its rows and then taps Row1, so each call also chooses the
    // first entry after "Temizle". The labels have to be read before that tap, which ends the
    // picking.
    auto offered = [this](const char* slot) {
        Tap(slot);
        std::vector<std::string> rows;
        for (const Label* label : Named("GeniePickerBox").Owner().AllBelow<Label>())
            rows.push_back(label->Text());
        Tap("Row1");
        return rows;
    };
    EXPECT_THAT(offered("GenieSlot_7"), ElementsAre("Temizle", "Skill101001", "Skill101002"));
    EXPECT_THAT(offered("GenieSlot_41"), ElementsAre("Temizle", "Skill101004", "Skill101005", "Skill101006"));
    // Two stacks of the same potion, 3 and 4, become one row with 7, and the mana potion is left
    // out because this slot heals.
    EXPECT_THAT(offered("GenieSlot_24"), ElementsAre("Temizle", "Skill492001 ×7"));
    // The choice is stored at once, without a tap on Save.
    EXPECT_EQ(Settings::GetInt("ZoGenie.Selvora.Attack7"), int(Bolt));
    EXPECT_EQ(Settings::GetInt("ZoGenie.Selvora.Party1"), int(Heal));
    EXPECT_EQ(Settings::GetInt("ZoGenie.Selvora.Potion0"), int(LifePotion));
    // The only mana potion is gone, so the list holds a notice in place of an entry.
    Bag(1) = {};
    EXPECT_THAT(offered("GenieSlot_26"), ElementsAre("Temizle", "Envanterde uygun pot yok"));
}

TEST_F(HuntWindows, ALongListStaysOnTheScreenAndShowsTheSlotsSkill) {
    std::vector<Skill> skills;
    for (u32 i = 1; i <= 10; ++i) skills.push_back(Make(101'000 + i, 7, 0));
    Learn(skills);
    genie->Options().attackSkills[0] = 101'009;
    // Leaves the pointer in the lower right corner, where a picker opened at it would run off the
    // screen.
    TapAt({1919, 1});
    genie->OpenPicker(0);
    const Rect box = Named("GeniePickerBox").ScreenArea();
    // The box is pushed in to 8 from the right edge (1512 + 400 = 1912) and 8 from the bottom.
    EXPECT_EQ(box, (Rect{1512, 8, 400, 428}));
    // Row0 is "Temizle", so skill 101009 stands in Row9. The list is scrolled until that row is
    // the lowest one in view, at 8 + 4 + 2 = 14.
    EXPECT_FLOAT_EQ(Named("Row9").ScreenArea().y, box.y + 4 + 2);
}

TEST_F(HuntWindows, SwitchesAndSteppersKeepTheirBounds) {
    GenieSettings& settings = genie->Options();
    // One more than this would overflow; the step must still end at 100.
    settings.hpRate = std::numeric_limits<int>::max();
    settings.actionRange = 7;
    Tap("btn_genie_open");
    Tap("HpMore");
    EXPECT_EQ(Text("HpPct"), "100%");
    Tap("MpTrack");
    EXPECT_EQ(Settings::GetInt("ZoGenie.Selvora.MpRate"), 54);
    // Refused for the present class: a message appears and the flag stays off. After Become(207)
    // the same tap works and marks the first slot as off.
    Tap("btn_combo35On");
    EXPECT_EQ(Text("GenieStatus"), "3 - 5 Combo yalnız okçu (Rogue/yay) içindir");
    EXPECT_FALSE(settings.Flag(GenieSwitch::Combo));
    Become(207);
    Tap("btn_combo35On");
    EXPECT_TRUE(Find("ComboOn") && Find("GenieSlotOff_0"));
    Tap("TabMisc");
    Tap("Area Range-");
    EXPECT_EQ(Text("Area RangeVal"), "5 m");
}

TEST_F(HuntWindows, ThePartyCodeIsSentOnceThereIsOne) {
    Tap("btn_genie_open");
    // Drops what was sent so far, so the packets below come from the party code alone.
    rig.Sent();
    Tap("btn_auto_partyCheck");
    EXPECT_EQ(Text("GenieStatus"), "Auto Party için PT KODU yaz");
    Tap("PtCode");
    Named("PtCode").Owner().Get<InputField>()->SetText("42");
    // The hours redraw the window in the middle of typing. The field must keep its "42", and
    // nothing may be sent before Save.
    Hours(3);  // news do not end the typing
    EXPECT_THAT(rig.Sent(), IsEmpty());
    Tap("Save");
    // The code travels as its length in 16 bits, here 2, followed by its characters.
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(Varlock, u8(0xE8), u8(1), u16(2), u8('4'), u8('2'))));
    EXPECT_EQ(Text("GenieStatus"), "Genie ayarları kaydedildi");
}

TEST_F(HuntWindows, ALayoutMayBringPagesSwitchesAndSliders) {
    const ZoUif::Node layout = ZoUifJson::Load(R"json({"rect": [0, 0, 200, 200], "children": [
        {"type": "button", "id": "btn_auto_attack_on", "rect": [10, 20, 50, 40]},
        {"type": "string", "id": "str_015", "rect": [0, 50, 40, 70]},
        {"type": "progress", "id": "hours", "rect": [0, 70, 100, 80]},
        {"id": "explain", "rect": [0, 0, 200, 200], "children": [
            {"type": "string", "id": "str_explain_title", "rect": [0, 80, 99, 99]}]},
        {"type": "string", "id": "RecoveryHp_str", "rect": [0, 100, 40, 120]},
        {"type": "trackbar", "id": "scr_hp_recovery_rate", "rect": [0, 120, 100, 140]}]})json");
    const ZoUif::Node noTwins;
    GenieLayoutRenderer renderer(*genie, noTwins, 1.5f);
    // Has to come before the drawing, since the bar is filled from the hours known then: 30 hours
    // give 0.25, so 120 would fill it.
    Hours(30);
    renderer.DrawNode(AddElement(*canvas, "Page", Place::TopLeft(100, 100, 300, 300)), layout);
    // Scaled by 1.5, the rect is 60 by 30 at (15, 30). It is widened to 72 by 45 for the finger:
    // the left edge stays, the height grows about its middle at 45, so the top moves to 22.5.
    EXPECT_EQ(Named("btn_auto_attack_on").GetPlace(), Place::TopLeft(15, 22.5f, 72, 45));
    EXPECT_EQ(Text("btn_auto_attack_on"), "KAPALI");
    // The node brings no text, so the number in its id is shown.
    EXPECT_EQ(Text("str_015"), "15");
    EXPECT_EQ(Find("hours")->Get<Image>()->Amount(), 0.25f);
    EXPECT_FALSE(Find("str_explain_title"));
    for (const bool on : {true, false}) {
        Tap("btn_auto_attack_on");
        EXPECT_EQ(genie->Options().Flag(GenieSwitch::AutoAttack), on);
    }
    // Almost at the left end of the slider, yet the rate stops at 1%, not 0.
    TapAt(Named("scr_hp_recovery_rate_Touch").ScreenArea().Min() + Vec2(0.1f, 5));
    EXPECT_EQ(Text("RecoveryHp_str"), "1%");
    // The explain page stays hidden until this click, and appears with the next drawing.
    genie->Click("btn_explan");
    renderer.DrawNode(Named("Page"), layout);
    EXPECT_EQ(Text("str_explain_title"), "Genie Bilgi");
}

TEST_F(HuntWindows, TheTargetBarPushesTheQuickBarAside) {
    HudParts::Current<ZoTargetBar>();
    genie->ShiftQuick({-700, 0});
    const float before = genie->QuickWindow()->Position().x;
    Wait(0.5);
    // Without a target there is no bar to avoid, so the player's own place is left alone.
    EXPECT_EQ(genie->QuickWindow()->Position().x, before);
    Target(5);
    Wait(0.5);
    const UiRect& whole = canvas->Rectangle();
    const Rect bar = *DrawnArea(whole, *Find("ZoTargetBar")), quick = whole.AreaOf(*genie->QuickWindow());
    // The top edge of the quick bar ends 6 below the lower edge of the target bar. The place it
    // was pushed to is stored like one the player chose.
    EXPECT_NEAR(quick.Max().y, bar.y - 6, 0.01f);
    EXPECT_EQ(Settings::GetFloat("ZoGenie.QuickY"), genie->QuickWindow()->Position().y);
}

TEST_F(HuntWindows, ThePremiumColumnStaysBelowTheQuickBar) {
    HudParts::Current<ZoPremiumBar>();
    Frames(1);
    rig.Receive(WizNotice, u8(4), u8(1), GameText{"Şenlik"}, GameText{"İki kat tecrübe"});
    Frames(1);
    EXPECT_NEAR(Named("ZoPremiumBar").ScreenArea().Max().y, genie->QuickWindow()->ScreenArea().y - 2, 0.01f);
    // Once the quick bar has moved down by 200, the column no longer hangs under it but goes to
    // the top of the screen, 4 from the edge.
    genie->ShiftQuick({0, -200});
    Frames(1);
    EXPECT_NEAR(Named("ZoPremiumBar").ScreenArea().Max().y, 1080 - 4, 0.01f);
}

TEST_F(HuntWindows, NothingLiesOnTheShortcutToThePet) {
    HudParts::Current<ZoPremiumBar>();
    HudParts::Current<ZoPetWindow>();
    rig->Items().Inventory().Slot(5) = {.Id = 610'001'000, .Count = 1};
    Frames(1);
    // Four notices make the column long enough to reach for the shortcut.
    for (int i = 0; i < 4; ++i)
        rig.Receive(WizNotice, u8(4), u8(1), GameText{"Şenlik " + std::to_string(i)}, GameText{"Şölen"});
    Frames(2);
    // The shared area of both rectangles; 0 means that they touch at most.
    auto covered = [&](const UiRect& other) {
        const Rect both = Overlap(Named("PetShortcut").ScreenArea(), other.ScreenArea());
        return both.width * both.height;
    };
    EXPECT_EQ(covered(*genie->QuickWindow()), 0);
    EXPECT_EQ(covered(Named("ZoPremiumBar")), 0);
    genie->ShiftQuick({0, -300});
    Frames(2);
    EXPECT_EQ(covered(Named("ZoPremiumBar")), 0);
}

// ---- In the world

TEST_F(HuntWindows, TheRingLiesAroundTheOriginAndTheLightAtTheFeet) {
    HudParts::Current<ZoGenieBundleEffect>();
    auto ring = [] { return World::Current().FindNamed("ZoGenieAreaZone"); };
    auto light = [this] { return walker->Owner().Child("ZO_Genie_FootAnchor"); };
    Wait(1);
    EXPECT_FALSE(ring() || light());
    Grant(true);
    Wait(1);
    walker->PlaceAt({120, 10, 100});
    Wait(3);
    ASSERT_TRUE(ring() && light());
    const MeshData& disc = ring()->Get<MeshRenderer>()->mesh->Data();
    EXPECT_EQ(disc.vertices.size(), 16u * 97);
    // The centre is still (100, 100), where the hunt began, though the walker now stands at x 120.
    // The rim lies slightly outside the range of 60, at about 60.95, and 0.08 above the ground.
    EXPECT_LT(glm::distance(disc.vertices.back(), Vec3(100 + 60 * 64 / 63.0f, 10.08f, 100)), 0.01f);
    genie->Options().actionRange = std::numeric_limits<int>::max();
    Wait(0.1);
    // An enormous range is capped, so the mesh grows from 16 to 25 times 97 vertices and no
    // further. The reference taken above is still used, so the effect has to refill the same mesh.
    EXPECT_EQ(disc.vertices.size(), 25u * 97);

    Grant(false);
    Wait(0.5);
    EXPECT_FALSE(ring() || light());
    // A preview shows the ring without a hunt, for more than 9 and less than 10.5 seconds.
    genie->PreviewArea();
    Wait(9);
    EXPECT_TRUE(ring());
    Wait(1.5);
    EXPECT_FALSE(ring());
}

TEST_F(HuntWindows, ItLetsGoWhenItsWorldLosesTheSession) {
    genie->Click("btn_auto_attack_on");
    genie->Options().attackSkills[0] = Bolt;
    Wolf(10, 0, 40);
    Grant(true);
    Wait(1);
    ASSERT_TRUE(walker->FollowActive());
    // No frame runs after this, so following and hunting must both end within the call.
    GameSession::Current().SetActiveSession(nullptr);
    EXPECT_FALSE(walker->FollowActive() || genie->Hunter().Running());
}

// ---- Statistics

struct HuntFigures : HuntWindows {
    HuntFigures() {
        Frames(1);
        Grant(true);
        Frames(1);
    }
    void Pick(u32 item, u16 count, u8 code = 1, u32 gold = 0) {
        rig->Loot().OnLootPickupResult(
            {.Code = code, .ItemId = item, .PickedCount = count, .ActualGold = gold});
    }
    // Initialised before the constructor's body runs, so the panel exists when the hunt is granted
    // and sees its start. Being a reference, it shows the current figures without asking again.
    const ZoGenieStatsPanel::Figures& run = HudParts::Current<ZoGenieStatsPanel>()->Run();
};

TEST_F(HuntFigures, CountWhatTheRunBrings) {
    rig->Magic().OnTargetDamage(10, -5, Me, 0);
    rig->Magic().OnTargetDamage(11, -5, Me, 4);
    rig->Magic().OnTargetDamage(Me, -5, 10, 0);
    // Five reported falls make one kill: the repeat for 10, the 12 that no hit above names, and
    // the player's own fall add nothing.
    for (u16 fallen : {10, 10, 11, 12, int(Me)}) rig->Magic().OnTargetHP(fallen, 0, 100, false);
    rig->Items().OnGoldChanged(1, 1200, 0);
    // Only 1200 from the first change and 34 from the shared pickup count, 1234 in all. The 99
    // comes with another code and is left out.
    rig->Items().OnGoldChanged(2, 99, 0);
    Pick(GoldItemId, 0, 2, 34);
    self.Exp = 90;
    self.Level = 7;
    Enter();
    // From 90 at level 7 the gains are 10 and 50; the drop to 120 counts nothing, nor does the
    // jump to level 8, where the count starts afresh. The last 10 make it 70.
    for (auto [experience, level] : {std::pair(100, 7), {150, 7}, {120, 7}, {500, 8}, {510, 8}})
        rig->Self().OnSelfExpChanged(experience, 1000, u8(level));
    Pick(LifePotion, 3);
    Pick(LifePotion, 2);
    // Code 7 is no successful pickup, so the one drop is the life potion with 3 + 2 = 5.
    Pick(ManaPotion, 9, 7);
    EXPECT_EQ(std::tuple(run.kills, run.coins, run.experience, run.drops.size()),
              std::tuple(1, 1234, 70, 1u));
    EXPECT_EQ(Text("Drop0"), "5");

    // These are 24 more kinds after the potion. The list keeps 24, so the oldest goes and item 1
    // is in front.
    for (u32 item = 1; item <= 24; ++item) Pick(item, 1);
    EXPECT_EQ(std::pair(run.drops.size(), run.drops.front().Id), std::pair(24ul, 1u));
    EXPECT_EQ(Named("ZoGenieStats").Height(), 300);
    // A single frame of 3725 seconds: 3600 + 120 + 5 reads 01:02:05.
    Frames(1, 3725);
    EXPECT_EQ(Find("Süre")->AllBelow<Label>().back()->Text(), "01:02:05");
    Tap("Fold");
    EXPECT_EQ(Named("ZoGenieStats").Height(), 26);
    EXPECT_EQ(Settings::GetInt("ZO.GenieStats.Fold"), 1);
}

TEST_F(HuntFigures, EndWithAStopButOutlastALostConnection) {
    for (const bool lost : {false, true}) {
        Pick(GoldItemId, 0, 1, 50);
        // The connection must be seen to break before the hunt ends; the same end without a loss
        // clears the figures at the next start.
        if (lost) {
            rig.servers.back()->Drop("cut");
            rig.Pump();
        }
        Grant(false);
        Frames(1);
        EXPECT_FALSE(Find("ZoGenieStats"));
        Grant(true);
        Frames(1);
        EXPECT_EQ(run.coins, lost ? 50 : 0);
    }
}

}  // namespace
}  // namespace ZoMobile
