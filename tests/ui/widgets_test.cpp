/*
 * Checks the small widgets of the HUD by touching them as a player would and reading what they
 * report or show. Slots write their callbacks into a list of events, so the order of taps, long
 * presses and drops can be compared. The point panel spends a counter held by its fixture and is
 * placed by frames beside its window. The last tests cover a shared picture, a flickering image
 * and a text that scrolls.
 */
#include "ui/widgets/background_flicker.h"
#include "ui/widgets/long_text.h"
#include "ui/widgets/merchant_slot.h"
#include "ui/widgets/quick_point_panel.h"
#include "ui/widgets/skin_style.h"
#include "ui_rig.h"

namespace ZoMobile {

namespace {

constexpr std::uint32_t Sword = 121101000;

/// Two slots in a list that scrolls.
class SlotTest : public UiTest {
protected:
    // The content is 600 high in a view of 200, which leaves 400 to scroll. The slots are 90 wide
    // and start 100 apart, so a gap of 10 lies between them.
    SlotTest() {
        list = &AddScrollView(canvas, "List", Place::At(Corner::BottomLeft, {0, 0}, {200, 200}));
        list->SetContentHeight(600);
        for (int i = 0; i < 2; ++i) {
            Place place = Place::At(Corner::TopLeft, {float(i) * 100, 0}, {90, 90});
            slots[i] = &MerchantSlot::Attach(AddElement(*list->Content(), "Slot", place).Owner());
            slots[i]->Set(Sword, 12);
            // The number is captured by value, because the callback runs long after the loop has
            // ended.
            slots[i]->Tap = [=, this] { events.push_back("tap " + std::to_string(i)); };
            slots[i]->LongPress = [=, this] { events.push_back("long " + std::to_string(i)); };
        }
    }
    // Measured anew at each call, since the list may have scrolled.
    Vec2 At(int i) const { return UiRect::Of(slots[i]->Owner())->ScreenArea().Center(); }
    // The stop halfway makes it a movement in steps, as a finger's would be.
    void Drag(Vec2 from, Vec2 to) {
        Press(from);
        Move((from + to) * 0.5f);
        Move(to);
        Lift(to);
    }
    // Hands the events over and empties the list, so each check sees only what came after the last
    // one.
    std::vector<std::string> Events() { return std::exchange(events, {}); }

    ScrollView* list = nullptr;
    std::array<MerchantSlot*, 2> slots;
    std::vector<std::string> events;
};
using Happened = std::vector<std::string>;

}  // namespace

TEST_F(SlotTest, ShowsWhatItHolds) {
    SceneObject& slot = slots[0]->Owner();
    // Attaching again returns the slot that is already there.
    EXPECT_EQ(&MerchantSlot::Attach(slot), slots[0]);
    auto* icon = slot.Child("Icon")->Get<Image>();
    auto* count = slot.Child("Count")->Get<Label>();
    EXPECT_TRUE(icon->Enabled());
    EXPECT_EQ(count->Text(), "12");
    // A single item shows no number.
    slots[0]->Set(Sword, 1);
    EXPECT_EQ(count->Text(), "");
    // An id of 0 empties the slot, whatever count comes with it.
    slots[0]->Set(0, 5);
    EXPECT_FALSE(icon->Enabled());
    EXPECT_EQ(count->Text(), "");
}

TEST_F(SlotTest, TellsTapsFromLongPresses) {
    Tap(At(0));
    EXPECT_EQ(Events(), Happened{"tap 0"});
    Press(At(0));
    // Twenty frames are long enough for a long press, and lifting the finger afterwards adds no
    // tap.
    for (int i = 0; i < 20; ++i) Frame();
    Lift(At(0));
    EXPECT_EQ(Events(), Happened{"long 0"});
    // The right button gives a long press without any waiting.
    Push({.kind = InputEvent::Kind::PointerDown, .button = PointerButton::Right, .position = At(1)});
    Push({.kind = InputEvent::Kind::PointerUp, .button = PointerButton::Right, .position = At(1)});
    EXPECT_EQ(Events(), Happened{"long 1"});
}

TEST_F(SlotTest, ItemsCanBeDraggedElsewhere) {
    SceneObject* target = &canvas.Owner();
    // With DropOn set, a drag to the side carries the item instead of moving the list.
    slots[0]->DropOn = [&](SceneObject* to) {
        events.push_back("drop");
        target = to;
    };
    Press(At(0));
    Move(At(0) + Vec2(30, 0));
    SceneObject* ghost = canvas.Owner().Child("MerchantDragGhost");
    ASSERT_TRUE(ghost && ghost->Active());
    EXPECT_EQ(UiRect::Of(*ghost)->ScreenArea().Center(), At(0) + Vec2(30, 0));
    Move(At(1));
    Lift(At(1));
    EXPECT_FALSE(ghost->Active());
    // The callback gets the object under the pointer, so the slot is looked for from there
    // upwards.
    EXPECT_EQ(target->GetAbove<MerchantSlot>(), slots[1]);
    // Nothing lies there, so the callback is still called, but with null.
    Drag(At(0), {900, 600});
    EXPECT_EQ(target, nullptr);
    // From the centre of a slot 90 wide, 30 to the side is still inside it. Such a drag ends as a
    // tap and not as a drop.
    Drag(At(0), At(0) + Vec2(30, 0));
    EXPECT_EQ(Events(), (Happened{"drop", "drop", "tap 0"}));
    EXPECT_EQ(list->Offset(), 0);

    Press(At(0));
    Move(At(0) + Vec2(30, 0));
    // Hiding the list in the middle of a drag must take the ghost away too, as no Lift has come to
    // end it.
    list->Owner().SetActive(false);
    EXPECT_FALSE(ghost->Active());
}

TEST_F(SlotTest, OtherDragsMoveTheListBehind) {
    Drag(At(0), At(0) + Vec2(0, 60));
    EXPECT_GT(list->Offset(), 20);
    Events();
    // Slow ones are no long presses.
    Press(At(0));
    // The finger moves first and then rests for as long as a long press takes. Having moved, it
    // gives neither a long press nor, lifted elsewhere, a tap.
    Move(At(0) + Vec2(0, 20));
    for (int i = 0; i < 20; ++i) Frame();
    Lift({600, 600});
    EXPECT_EQ(Events(), Happened());
}

// ---- Points

class QuickPointTest : public UiTest {
protected:
    // The window reaches from 20 to 420 across the screen, which the expected places below build
    // on.
    QuickPointTest() : window(AddElement(canvas, "Stats", Place::At(Corner::Left, {20, 0}, {400, 300}))) {
        panel = ZoQuickPointPanel::Create(window, [this] { return "Puan: " + std::to_string(points); },
                                          {{.Label = [] { return "Güç"; },
                                            .Plus1 = [this] { --points; },
                                            .Plus10 = [this] { points -= 10; },
                                            .CanAdd = [this] { return points > 0; }},
                                           {.Label = [] { return "Can"; }, .Plus1 = [] {}}});
        // The panel finds its place beside the window in a frame, so one must run before a test
        // measures it.
        Frame();
    }
    SceneObject* Box() const { return panel->Owner().Child("Box"); }

    int points = 11;
    UiRect& window;
    ZoQuickPointPanel* panel;
};

TEST_F(QuickPointTest, SpendsPointsWhileThereAreAny) {
    auto buttons = Box()->AllBelow<Button>();
    ASSERT_EQ(buttons.size(), 4u);  // the second row has no "+10"
    // The four are BtnX, both buttons of the first row and the "+1" of the second. Tapping [1] and
    // [2] spends 1 and 10 of the 11 points.
    Tap(*buttons[1]);
    Tap(*buttons[2]);
    EXPECT_EQ(points, 0);
    EXPECT_EQ(Box()->AllBelow<Label>()[0]->Text(), "Puan: 0");
    // At 0 points CanAdd says no, and without it this tap would leave -1.
    Tap(*buttons[1]);
    EXPECT_EQ(points, 0);
}

TEST_F(QuickPointTest, StandsBesideItsWindow) {
    const UiRect& box = *UiRect::Of(*Box());
    EXPECT_NEAR(box.Width(), 299, 0.01f);
    // The gap of 8 is scaled by 1.15 like the box, so it starts at 420 + 9.2 = 429.2.
    EXPECT_NEAR(box.ScreenArea().x, 420 + 8 * 1.15f, 0.01f);
    EXPECT_NEAR(box.ScreenArea().Center().y, 360, 0.01f);
    // Now the window spans 880 to 1280 and leaves no room on its right. The box changes to the
    // left side, and its top stops at the screen's edge.
    window.SetPlace(Place::At(Corner::TopRight, {0, 0}, {400, 100}));
    Frame();
    EXPECT_NEAR(box.ScreenArea().Max().x, 880 - 8 * 1.15f, 0.01f);
    EXPECT_NEAR(box.ScreenArea().Max().y, 720, 0.01f);
}

TEST_F(QuickPointTest, ComesBackWithItsWindow) {
    Tap(*Box()->Child("BtnX")->Get<Button>());
    Frame();
    EXPECT_FALSE(Box()->Active());
    // Closing by BtnX lasts until the window itself goes and comes back. The frame in between lets
    // the panel notice that it was gone.
    window.Owner().SetActive(false);
    Frame();
    window.Owner().SetActive(true);
    Frame();
    EXPECT_TRUE(Box()->Active());
}

// ---- Pictures

TEST(SkinStyle, ActionButtonIsPaintedOnce) {
    auto button = ZoSkinStyle::ActionButton();
    EXPECT_EQ(ZoSkinStyle::ActionButton(), button);
    EXPECT_EQ(button->Pixels(), (Rect{0, 0, 16, 24}));
    EXPECT_EQ(button->Border(), Vec4(3));
}

TEST_F(UiTest, FlickeringPicturesTakeTurns) {
    auto& image = AddImage(canvas, "Fire", {});
    auto& flicker = image.Owner().Add<BackgroundFlicker>();
    flicker.target = &image;
    // All three show the same white texture and are told apart as separate sprites.
    for (int i = 0; i < 3; ++i) flicker.frames.push_back(Sprite::Whole(Texture::White()));
    std::vector<int> shown;
    for (int frame = 0; frame < 44; ++frame) {
        Frame(1.0 / 60);
        // Only changes are recorded, and after picture 2 the turn goes back to 0.
        for (int i = 0; i < 3; ++i)
            if (image.GetSprite() == flicker.frames[i] && (shown.empty() || shown.back() != i))
                shown.push_back(i);
    }
    EXPECT_EQ(shown, (std::vector<int>{1, 2, 0, 1}));
}

TEST_F(UiTest, ALongTextScrollsFromItsTop) {
    Label& text = AddLabel(canvas, "Text", Place::At(Corner::BottomLeft, {0, 0}, {200, 60}), "");
    std::string letter;
    for (int line = 0; line < 20; ++line) letter += "Yet another line of it\n";
    ShowLongText(&text, letter);
    auto& view = *text.Owner().GetAbove<ScrollView>();
    // The label was 60 high, so the rest of the text must be within reach; the extra unit allows
    // for rounding.
    EXPECT_GE(view.MostOffset(), text.PreferredHeight() - 61);
    // Position 0 is the end of the text and 1 its top. Showing the same text again keeps the
    // place, while a changed text starts at the top.
    view.SetPosition(0);
    ShowLongText(&text, letter);
    EXPECT_EQ(view.Position(), 0) << "the same text stays where it is read";
    ShowLongText(&text, letter + "The end");
    EXPECT_EQ(view.Position(), 1);
    ShowLongText(&text, "Short");
    EXPECT_EQ(view.MostOffset(), 0);
    // An empty text must leave nothing to touch at the middle of its area.
    ShowLongText(&text, "");
    EXPECT_TRUE(CanvasInput::At({100, 30}).empty()) << "what lies below can be touched";
}

}  // namespace ZoMobile
