/*
 * Tests the hotbar in two layers. PagesTest works on HotbarPages alone: what it loads from the
 * settings, how it takes over older keys and how it limits bad values. HotbarTest puts the hotbar
 * and the skill window on a canvas and works them by touch, reading the outcome from the steps
 * sent, the messages and the places on screen. Both clear the settings before and after, because
 * the bar is stored there under the character's name.
 */
#include "windows/hotbar/hotbar.h"
#include "session/items/items.h"

#include "base/settings.h"
#include "control/walking/camera_drag.h"
#include "engine/canvas/cover.h"
#include "engine/canvas/pointer.h"
#include "session/self/points.h"
#include "tests/control/fight_rig.h"
#include "ui/hud_parts.h"
#include "ui/hud_place.h"
#include "ui/ui_canvas.h"
#include "windows/character/skill_window.h"

namespace ZoMobile {

namespace {

constexpr u32 Blow = 101001, Shout = 101002, Potion = 389'010'000;

struct TestHud final : HudHost {};

}  // namespace

// ---- What is kept

struct PagesTest : testing::Test {
    PagesTest() { Settings::Reset(); }
    ~PagesTest() override { Settings::Reset(); }
    // Writes a raw value below the hotbar's prefix, past the limits that HotbarPages would set.
    static void Keep(const std::string& key, float value) {
        Settings::SetFloat("ZoMobile.Hotbar." + key, value);
    }
    HotbarPages pages;
};

TEST_F(PagesTest, ANewCharacterHasSixSlotsInOrder) {
    pages.Load("Selvora");
    ASSERT_EQ(pages.Shown().size(), 6u);
    EXPECT_EQ(pages.Shown()[4].position, Vec2(14, -83));
    EXPECT_EQ(pages.Shown()[4].size, 80);
    pages.Shown()[4].skill = 7;
    pages.Save();
    // Turning back from the first page leads to 7: the pages 0 to 7 form a ring.
    pages.Turn(-1);
    EXPECT_EQ(pages.Page(), 7);
    pages.Load("Marisk");
    pages.Turn(1);
    // The slots belong to the name: Marisk has nothing where Selvora has just stored a skill.
    EXPECT_EQ(pages.Shown()[4].skill, 0u);
    pages.Load("Selvora");
    EXPECT_EQ(pages.Shown()[4].skill, 7u);
}

TEST_F(PagesTest, OlderBarsAreTakenOverAndPutInOrderOnce) {
    // These are keys of the older kind, one for each slot. The highest index, 9, makes the bar ten
    // slots long.
    Settings::SetInt("ZoMobile.SkillSlot.Selvora.3", 33);
    Settings::SetInt("ZoMobile.SkillSlot.Selvora.9", 99);
    pages.Load("Selvora");
    ASSERT_EQ(pages.Shown().size(), 10u);
    EXPECT_EQ(pages.Shown()[3].skill, 33u);
    EXPECT_EQ(pages.Shown()[9].position, Vec2(102, 93));

    // Without its mark the step to v2 runs once more and lifts the slot by 60, from 93 to 153. It
    // also sets the mark again, so the load after that changes nothing.
    Settings::Delete("ZO.HotbarGrid.v2.Selvora");
    pages.Load("Selvora");
    EXPECT_EQ(pages.Shown()[9].position, Vec2(102, 153)) << "moved up";
    pages.Load("Selvora");
    EXPECT_EQ(pages.Shown()[9].position, Vec2(102, 153)) << "only once";
}

TEST_F(PagesTest, ANewClassKeepsTheSkillsThatItHas) {
    std::vector<ZoSkillCatalog::Skill> skills;
    for (u32 id : {103001, 103005, 104001, 109001, 203001}) skills.emplace_back().Id = id;
    ZoSkillCatalog::Use(skills);
    pages.Load("Selvora");
    // A reference, so that the function below sees what TakeClass has done to the slots.
    auto& slots = pages.Shown();
    slots[0].skill = 103001;
    slots[1].skill = 103005;
    slots[2].skill = 104001;
    slots[3] = {.skill = 103001, .item = Potion};
    auto after = [&](int classId) {
        pages.TakeClass(classId);
        return std::array{slots[0].skill, slots[1].skill, slots[2].skill, slots[3].skill};
    };
    // In these ids the last three digits are the skill and those before them the class. 103001
    // becomes 109001, which is in the catalogue; 103005 stays, as there is no 109005. 104001 stays
    // too, and so does the slot that holds an item.
    EXPECT_EQ(after(109), (std::array<u32, 4>{109001, 103005, 104001, 103001}));
    EXPECT_EQ(after(203), (std::array<u32, 4>{203001, 103005, 104001, 103001}));
    // The catalogue is shared, so the five skills made up here must not stay behind for other
    // tests.
    ZoSkillCatalog::Reset();
}

TEST_F(PagesTest, WhatIsOutOfRangeIsLimited) {
    // With both marks set no step of taking over runs, and the values below reach the limits just
    // as they are.
    for (const char* mark : {"ZO.HotbarGrid.v1.A", "ZO.HotbarGrid.v2.A"}) Settings::SetInt(mark, 1);
    // The index -1 holds the number of slots on the page; 500 is cut to 128.
    Settings::SetInt("ZoMobile.Hotbar.v2.A.0.-1.count", 500);
    Settings::SetInt("ZoMobile.Hotbar.v2.A.0.0.skill", -5);
    Settings::SetInt("ZoMobile.Hotbar.v2.A.0.0.shape", 9);
    Keep("v2.A.0.0.size", 1000);
    // This is a place that the bar itself once gave, so the slot moves to today's place for it in
    // place of keeping the old one.
    Keep("v2.A.0.1.x", -145.5f);
    Keep("v2.A.0.1.y", 70.3f);
    Keep("Controls.v1.A.AutoTarget.size", 200);
    pages.Load("A");
    ASSERT_EQ(pages.Shown().size(), 128u);
    const HotbarSlot& slot = pages.Shown()[0];
    EXPECT_EQ(slot.skill, 0u);
    EXPECT_EQ(slot.shape, 2);
    EXPECT_EQ(slot.size, 112);
    EXPECT_EQ(pages.Shown()[1].position, Vec2(124, -125)) << "it had never been moved";
    EXPECT_EQ(pages.ControlSize("AutoTarget"), 112);
}

TEST_F(PagesTest, ButtonsStayWhereTheyWerePut) {
    Keep("Controls.v1.A.BasicAttack.x", 200);
    Keep("Controls.v1.A.BasicAttack.y", -100);
    for (int i = 0; i < 2; ++i) {
        pages.Load("A");
        // -100 + 60 = -40 on the first load; the second must not add 60 again.
        EXPECT_EQ(pages.ControlPosition("BasicAttack", {220, -145}), Vec2(200, -40)) << "lifted once";
    }
    pages.SaveControlPosition("SkillTree", {10, 20});
    pages.Load("A");
    EXPECT_EQ(pages.ControlPosition("SkillTree", {0, 0}), Vec2(10, 20));
}

TEST_F(PagesTest, ANewSlotGoesWhereThereIsRoom) {
    pages.Load("A");
    pages.Shown().resize(4);
    // With four slots left, the usual place of the fifth is free and is taken first.
    EXPECT_EQ(pages.FreePosition(), Vec2(14, -83));
    pages.Shown().clear();
    // Twelve slots in three columns, 88 apart: x is 102, 14 or -74, and y runs from -171 to 93.
    // That uses up the usual places, so the free spot farthest from the slots is wanted.
    for (int i = 0; i < 12; ++i)
        pages.Shown().push_back({.position = {102 - float(i % 3) * 88, float(i / 3) * 88 - 171}, .size = 80});
    EXPECT_EQ(pages.FreePosition(), Vec2(-250, 45)) << "farthest from all";
}

// ---- The hotbar and the skill window

struct HotbarTest : FightTest {
    HotbarTest() {
        Settings::Reset();
        device.screenSize = {1280, 720};
        self.SkillPoints = {5, 0, 0, 0, 0, 5, 3, 3, 1};
        Enter();
        Bag(0) = {.Id = Potion, .Count = 12};
        Canvas& canvas = Canvas::Make("HUD", 0, {.reference = {1920, 1080}, .match = 1});
        AddElement(canvas, "HUD", Place::Fill()).Owner().Add<TestHud>();
        hotbar = HudParts::Current<ZoHotbar>();
        skills = HudParts::Current<ZoSkillWindow>();
        HudActions::Set("skills", [this] { skills->Toggle(); });
        Frames(2);
    }
    ~HotbarTest() override { Settings::Reset(); }

    // Throws in place of returning null, so a wrong name ends the test with that name in its
    // message.
    SceneObject& Named(std::string_view name) const {
        SceneObject* found = ZoUiCanvas::Find()->Owner().FindBelow(name);
        if (!found) throw ArgumentError("there is no " + std::string(name));
        return *found;
    }
    Vec2 Middle(std::string_view name) const { return UiRect::Of(Named(name))->ScreenArea().Center(); }
    void Touch(InputEvent::Kind kind, Vec2 at) {
        Input::Push({.kind = kind, .pointer = 0, .position = at});
        Frames(1);
    }
    void Tap(std::string_view name) {
        Touch(InputEvent::Kind::PointerDown, Middle(name));
        // The middle is looked up again for the release, so the finger follows a button that moved
        // when it was pressed.
        Touch(InputEvent::Kind::PointerUp, Middle(name));
        Frames(1);
    }
    void Drag(std::string_view from, std::string_view to) {
        Touch(InputEvent::Kind::PointerDown, Middle(from));
        // A stop halfway, so that the drag consists of more than one jump onto its target.
        Touch(InputEvent::Kind::PointerMove, (Middle(from) + Middle(to)) / 2.0f);
        Touch(InputEvent::Kind::PointerMove, Middle(to));
        Touch(InputEvent::Kind::PointerUp, Middle(to));
        Frames(1);
    }
    std::string Text(std::string_view name) const {
        const auto* label = Named(name).GetBelow<Label>(Among::All);
        return label ? label->Text() : "";
    }

    Ref<ZoHotbar> hotbar;
    Ref<ZoSkillWindow> skills;
};

TEST_F(HotbarTest, SkillsComeFromTheTreeByTapAndByDrag) {
    Tap("SkillSlot_2");
    ASSERT_TRUE(skills->Visible()) << "an empty slot asks for a skill";
    Tap("SkillName_101001");
    EXPECT_EQ(notices->last, "Sert Vuruş 2. slota eklendi. [101001]");
    Drag("SkillName_101002", "SkillSlot_1");
    EXPECT_EQ(notices->last, "Savaş Narası 1. slota eklendi. [101002]");
    skills->Close();
    Tap("SkillSlot_1");
    EXPECT_THAT(Acts(), ElementsAre(Step(3, Shout, 321)));
    EXPECT_EQ(Text("CooldownText"), "20");
    Frames(1);
    HotbarPages kept;
    // A second HotbarPages sees only what is in the settings, so this proves that the bar was
    // stored. Slots count from 1 on screen and from 0 here: slot 1 is Shown()[0].
    kept.Load("Selvora");
    EXPECT_EQ(kept.Shown()[0].skill, Shout);
    EXPECT_EQ(kept.Shown()[1].skill, Blow);
}

TEST_F(HotbarTest, NoChoiceOutlivesItsUse) {
    Tap("SkillSlot_3");
    // The tap made slot 3 wait for a skill. Closing the window must end that, or the skill tapped
    // next would land in the slot in place of being chosen.
    skills->Close();
    skills->Open();
    Tap("SkillName_101001");
    EXPECT_EQ(hotbar->ChosenSkill(), Blow) << "the slot waits no longer";

    // Dropped on something that is not a slot, the skill is merely chosen, as if it had been
    // tapped.
    Drag("SkillName_101002", "btn_reset_skill");
    EXPECT_EQ(notices->last, "Skill seçildi; skill yuvasına dokunabilirsin.");
    EXPECT_EQ(hotbar->ChosenSkill(), Shout);

    // A skill that the character does not have is refused when it reaches the slot, and the choice
    // is dropped with it.
    hotbar->ChooseSkill({.Id = 7});
    Tap("SkillSlot_1");
    EXPECT_EQ(notices->last, "Bu skill henüz açık değil.");
    EXPECT_EQ(hotbar->ChosenSkill(), 0u);
}

TEST_F(HotbarTest, ABareLayoutServes) {
    Files::TemporaryFolder content;
    // The layout has a size and no parts at all, so the window must bring what it needs by itself,
    // down to the reset button.
    Files::Replace(content.Path() / "UI/ZO/re_skill.bytes", R"({"rect": [0, 0, 447, 735]})");
    AssetStore::Reset();
    AssetStore::Mount(Tests::Assets());
    AssetStore::Mount(content.Path());
    skills->Open();
    Tap("SkillName_101001");
    EXPECT_EQ(hotbar->ChosenSkill(), Blow);
    Tap("btn_reset_skill");
    Tap("Evet");
    EXPECT_EQ(casting->Message(), "Skill sıfırlama isteği gönderildi.");
}

TEST_F(HotbarTest, APotionShowsItsCountAndIsDrunk) {
    // Choosing and placing are two steps: the item waits until the next tap on a slot.
    EXPECT_TRUE(ZoHotbar::SelectInventoryItem(Potion));
    Tap("SkillSlot_1");
    EXPECT_EQ(Text("Count"), "12");
    Bag(0).Count = 11;
    // The test changes the bag directly, so it has to announce the change itself before the count
    // can follow.
    rig->Items().Inventory().NotifyChanged(false);
    EXPECT_EQ(Text("Count"), "11");
    Tap("SkillSlot_1");
    EXPECT_EQ(Acts().size(), 1u);
    Tap("SkillSlot_1");
    EXPECT_THAT(Acts(), IsEmpty()) << "not so quickly";
    EXPECT_FALSE(ZoHotbar::SelectInventoryItem(1));

    ZoHotbar::SelectInventoryItem(Potion);
    // The last potion goes between choosing and placing.
    Bag(0) = {};
    Tap("SkillSlot_2");
    EXPECT_TRUE(skills->Visible()) << "the bag has none left to place, so the slot does what it always does";
}

TEST_F(HotbarTest, TheBarMakesRoomForTheTree) {
    const float before = Middle("BasicAttack").x;
    skills->Open();
    auto& group = Named("ZoSkillWindow").GetOrAdd<UiGroup>();
    // The window is open but cannot be seen, as while it fades in; the bar may move only once it
    // shows.
    group.SetAlpha(0);
    Frames(2);
    EXPECT_EQ(Middle("BasicAttack").x, before) << "it is not seen yet";
    group.SetAlpha(1);
    Frames(2);
    EXPECT_LT(UiRect::Of(Named("ZoSkillHotbar"))->ScreenArea().Max().x,
              UiRect::Of(Named("btn_reset_skill"))->ScreenArea().x);
    skills->Close();
    Frames(2);
    EXPECT_EQ(Middle("BasicAttack").x, before);
}

TEST_F(HotbarTest, WhatIsOpenMakesNoSlotSmaller) {
    auto area = [this](const char* name) { return UiRect::Of(Named(name))->ScreenArea(); };
    Tap("HotbarEdit_EditMode");
    // Index 5 is SkillSlot_6. It is put far to the left, clear of both windows below, to show that
    // a slot placed by hand stays where it is.
    hotbar->Move(5, "", {-700, 200});
    Tap("HotbarEdit_EditMode");
    const Rect slot = area("SkillSlot_1"), arrow = area("NextSkillPage");
    const Vec2 far = Middle("SkillSlot_6");
    // The minimap leaves the slots alone, while the item window lies over them and must push them
    // aside.
    const struct {
        HudPlace place;
        Rect area;
        bool overSlots;
    } cases[] = {{HudPlace::Minimap, {1050, 380, 220, 220}, false},
                 {HudPlace::ItemWindow, {850, 60, 420, 600}, true}};
    for (const auto& open : cases) {
        const Vec2 unit(1.5f);  // the canvas is half as large again as the screen
        Image& window =
            AddImage(*ZoUiCanvas::Find(), "Open",
                     Place::At(Corner::BottomLeft, open.area.Min() * unit, open.area.Size() * unit));
        StandOnHud(window.Rectangle(), open.place);
        Frames(2);
        EXPECT_NEAR(area("SkillSlot_1").width, slot.width, 0.1);
        // The slot moves exactly when the window would cover it, and keeps its width either way.
        EXPECT_EQ(area("SkillSlot_1") != slot, open.overSlots);
        EXPECT_LT(glm::distance(Middle("SkillSlot_6"), far), 0.1) << "it was put there";
        for (const char* part : {"SkillSlot_1", "BasicAttack", "NextSkillPage"}) {
            const Rect both = Overlap(area(part), open.area);
            EXPECT_LT(std::min(both.width, both.height), 9) << part;  // but for its edge
        }
        // The bar is edited while it stands aside. Only the slot moved by hand may be stored, not
        // the passing places of the others, which is why slot 1 is back at its old place once the
        // window has gone.
        const Rect aside = area("SkillSlot_1");
        Tap("HotbarEdit_EditMode");
        hotbar->Move(4, "", {200, 200});
        Tap("HotbarEdit_EditMode");
        EXPECT_EQ(area("SkillSlot_1"), aside) << "only what is dropped moves";
        window.Owner().SetActive(false);
        Frames(2);
        EXPECT_EQ(area("SkillSlot_1"), slot);
        EXPECT_EQ(area("NextSkillPage"), arrow);
    }
}

TEST_F(HotbarTest, TheBarStaysUnderAFinger) {
    skills->Open();
    Frames(2);
    const Vec2 slot = Middle("SkillSlot_2");
    Touch(InputEvent::Kind::PointerDown, slot);
    // Closing the tree would send the bar back to its place, and the slot would slip away from
    // under the finger before it is lifted.
    skills->Close();
    Frames(2);
    Touch(InputEvent::Kind::PointerUp, slot);
    EXPECT_TRUE(skills->Visible()) << "the tap counts";
}

TEST_F(HotbarTest, ASlotThatWasPutFarAwayStaysInSightOnASmallerScreen) {
    auto unfold = [this](Vec2 screen) {
        device.screenSize = screen;
        Frames(2);
        return UiRect::Of(Named("SkillSlot_1"))->ScreenArea();
    };
    unfold({1280, 1024});
    Tap("HotbarEdit_EditMode");
    // Far above the upper edge of the low screen that follows.
    hotbar->Move(0, "", {-400, 2000});
    Tap("HotbarEdit_EditMode");
    const Rect there = unfold({1280, 1024}), folded = unfold({1280, 560});
    EXPECT_GT(there.y, 900);
    EXPECT_LT(folded.Max().y, 560);
    // The place is limited only for showing and not stored that way, so the tall screen gets back
    // exactly what it had.
    EXPECT_EQ(unfold({1280, 1024}), there);
}

TEST_F(HotbarTest, PointsAreSpentAsFarAsTheyGo) {
    skills->Open();
    Tap("btn_4");
    // Ten are asked for and five are there, so five packets go out, one for each point.
    Tap("+10");
    EXPECT_EQ(casting->Message(), "5 skill puanı gönderildi.");
    const auto sent = rig.Sent();
    EXPECT_EQ(std::count(sent.begin(), sent.end(), Packet(WizSkillptChange, u8(5))), 5);
    rig->Points().OnSkillResetResult(3, 5000);
    EXPECT_EQ(casting->Message(), "Skill sıfırlanamadı. Gerekli Gildra: 5000");
}

TEST_F(HotbarTest, WhileItIsEditedNothingIsUsed) {
    Target(2);
    Tap("HotbarEdit_EditMode");
    Tap("HotbarEdit_AddSlot");
    EXPECT_TRUE(Named("SkillSlot_7").Active());
    // While editing, a tap picks the button for the size buttons in place of attacking with it.
    Tap("BasicAttack");
    EXPECT_FALSE(combat->IsAutoAttacking());
    Tap("HotbarEdit_ResizePlus");
    EXPECT_EQ(UiRect::Of(Named("BasicAttack"))->Width(), 140);
    Drag("SkillSlot_7", "SkillTree");
    const Vec2 at = Middle("SkillSlot_7"), wanted = Middle("SkillTree");
    EXPECT_NEAR(at.x, wanted.x, 1);
    Tap("HotbarEdit_EditMode");
    EXPECT_EQ(notices->last, "Bar düzeni kaydedildi.");
    Tap("BasicAttack");
    EXPECT_TRUE(combat->IsAutoAttacking());
}

TEST_F(HotbarTest, NoFingerLosesItsTapToAnother) {
    hotbar->AssignSkill(Shout, 0);
    Frames(2);
    auto touch = [this](InputEvent::Kind kind, int finger, std::string_view name) {
        Input::Push({.kind = kind, .pointer = finger, .position = Middle(name)});
        Frames(2);
    };
    using enum InputEvent::Kind;
    touch(PointerDown, 0, "SkillSlot_1");
    touch(PointerDown, 1, "BasicAttack");
    // Drawing the bar anew between press and release must not take the pressed slot away from its
    // finger.
    hotbar->Redraw();
    touch(PointerUp, 1, "BasicAttack");
    touch(PointerUp, 0, "SkillSlot_1");
    EXPECT_THAT(Acts(), ElementsAre(Step(3, Shout, 321)));

    touch(PointerDown, 0, "SkillSlot_1");
    touch(PointerDown, 1, "NextSkillPage");
    touch(PointerUp, 1, "NextSkillPage");
    touch(PointerUp, 0, "SkillSlot_1");
    // The slot was pressed on one page and let go on the next. An empty slot would open the tree,
    // so a closed tree shows that the release did not count.
    EXPECT_FALSE(skills->Visible()) << "the empty slot of the next page was not meant";

    const auto& view = CameraDragArea::Add(*ZoUiCanvas::Find());
    for (const int finger : {0, 1}) {
        touch(PointerDown, finger, "BasicAttack");
        touch(PointerMove, finger, "SkillTree");
    }
    // The fingers lift in the opposite order, so the one that began first is the last to go, and
    // still the drag has to end.
    for (const int finger : {1, 0}) touch(PointerUp, finger, "SkillTree");
    EXPECT_FALSE(view.IsDragging()) << "else nothing would turn the camera any more";
}

TEST_F(HotbarTest, AnUnchangedBarIsNotDrawnAnew) {
    Frames(5);
    Canvas& bar = *Named("ZoSkillHotbar").Get<Canvas>();
    const auto* first = &Named("SkillSlot_1");
    const auto before = bar.Drawing().version;
    Frames(20);
    EXPECT_EQ(bar.Drawing().version, before);
    // The same address means that the slot was kept and not built again, which the version alone
    // would not tell.
    EXPECT_EQ(&Named("SkillSlot_1"), first);
}

}  // namespace ZoMobile
