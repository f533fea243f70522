/*
 * Checks which elements hear a pointer, in which order, and what quick taps may reach. Small
 * listening components append their name and a letter for each event to one shared string, and a
 * test compares that string with the sequence it expects after pressing, moving and lifting. Other
 * tests ask directly which elements lie at a point. The last group puts a button, a neighbour and
 * a panel behind them, and changes the scene between two taps.
 */
#include "canvas_rig.h"

namespace ZoMobile {

using testing::ElementsAre;

namespace {
// Shared by all listeners here and kept between tests, so the fixture clears it before each one.
std::string calls;

/// Writes down the events of its element as letters.
struct Listener : Component, PointerDownHandler, PointerUpHandler, PointerClickHandler, PointerHoverHandler {
    std::string name;
    std::function<void()> onClick;
    void OnPointerDown(PointerEvent&) override { calls += name + "d"; }
    void OnPointerUp(PointerEvent&) override { calls += name + "u"; }
    void OnPointerClick(PointerEvent&) override {
        calls += name + "c";
        if (onClick) onClick();
    }
    void OnPointerEnter(PointerEvent&) override { calls += name + "e"; }
    void OnPointerExit(PointerEvent&) override { calls += name + "x"; }
};

// Notes b for the begin of a drag, m for each move and f for its end, and adds up the distances it
// is told.
struct Dragged : Component, DragHandler {
    std::string name;
    std::function<void(PointerEvent&)> onBegin;
    Vec2 moved{0};
    void OnDragBegin(PointerEvent& event) override {
        calls += name + "b";
        if (onBegin) onBegin(event);
    }
    void OnDrag(PointerEvent& event) override {
        calls += name + "m";
        moved += event.moved;
    }
    void OnDragEnd(PointerEvent&) override { calls += name + "f"; }
};

struct DropPlace : Component, DropHandler {
    void OnDrop(PointerEvent&) override { calls += "drop"; }
};

// Adds a listener to the element's object, which may already hold others of the same type. T needs
// a member called name.
template <class T>
T& Note(const Component& element, std::string name) {
    T& listener = element.Owner().Add<T>();
    listener.name = std::move(name);
    return listener;
}

// Returns what was noted so far and empties the string, so each check sees only the events since
// the last one.
std::string Taken() { return std::exchange(calls, ""); }

struct Pointers : CanvasTest {
    Pointers() { calls.clear(); }
    // The area is measured from the lower left corner of the parent, not of the screen.
    Image& Box(Parent parent, Rect area) {
        return AddImage(parent, "Box", Place::At(Corner::BottomLeft, area.Min(), area.Size()),
                        {.touch = true});
    }
};
}  // namespace

TEST_F(Pointers, ATapReachesEveryHandlerOfTheNearestElement) {
    Image& panel = Box(canvas, {0, 0, 400, 400});
    Image& button = Box(panel, {100, 100, 100, 100});
    Image& icon = Box(button, {20, 20, 20, 20});
    Note<Listener>(panel, "p");
    Note<Listener>(button, "1");
    Note<Listener>(button, "2");
    // The icon has no handler, so the button above it in the tree hears the tap, both listeners in
    // the order they were added. Entering and leaving also reach the panel, but down, up and click
    // stop at the button.
    Tap(icon);
    EXPECT_EQ(Taken(), "1e2epe1d2d1u2u1c2c1x2xpx");
    // Lifted over the panel instead of the button: the button still hears the up, but no click.
    Press({150, 150});
    Lift({10, 10});
    EXPECT_EQ(Taken(), "1e2epe1d2d1u2u1x2xpx");
    // Pointer -1 stays over the elements after it is lifted, so the exits come only with the move.
    // That move ends on the panel, which therefore hears none.
    Press({150, 150}, -1);
    Lift({150, 150}, -1);
    Move({10, 10}, -1);
    EXPECT_EQ(Taken(), "1e2epe1d2d1u2u1c2c1x2x");
}

TEST_F(Pointers, ABegunDragCancelsTheClick) {
    Image& view = Box(canvas, {0, 0, 400, 400});
    Image& button = Box(view, {100, 100, 100, 100});
    Note<Listener>(button, "1");
    Dragged& drag = Note<Dragged>(view, "v");
    view.Owner().Add<DropPlace>();
    Press({150, 150});
    // Five pixels are too few to begin a drag, so only the button has heard anything yet.
    Move({155, 150});
    EXPECT_EQ(Taken(), "1e1d");
    Move({155, 165});
    Move({155, 170});
    // The pressed one is let go as soon as another is dragged.
    EXPECT_EQ(Taken(), "vb1uvmvm");
    // The sum is 15 and 5 upwards. The five pixels to the right that came before the drag are not
    // in it.
    EXPECT_EQ(drag.moved, Vec2(0, 20));
    Lift({155, 170});
    EXPECT_EQ(Taken(), "dropvf1x");
}

TEST_F(Pointers, ADragCanBeRefusedOrHandedOn) {
    Image& view = Box(canvas, {0, 0, 400, 400});
    Image& slot = Box(view, {100, 100, 100, 100});
    Note<Dragged>(view, "v");
    // Handing on within the begin lets the next drag handler up the tree begin in the same move.
    // The slot hears neither moves nor an end.
    Note<Dragged>(slot, "s").onBegin = [](PointerEvent& event) { event.HandDragOn(); };
    Press({150, 150});
    Move({150, 180});
    Lift({150, 180});
    EXPECT_EQ(Taken(), "sbvbvmvf");

    // A refused drag goes to nobody: the view is not asked, the second move does not ask again,
    // and the click still comes.
    slot.Owner().Get<Dragged>()->onBegin = [](PointerEvent& event) { event.RefuseDrag(); };
    Note<Listener>(slot, "s");
    Press({150, 150});
    Move({150, 180});
    Move({150, 190});
    Lift({150, 190});
    EXPECT_EQ(Taken(), "sesdsbsuscsx");
}

TEST_F(Pointers, HandlersMayDestroyTheElementAndItsSiblings) {
    Image& list = Box(canvas, {0, 0, 400, 400});
    Image& row = Box(list, {0, 0, 100, 100});
    Box(list, {0, 100, 100, 100});
    Listener& first = Note<Listener>(row, "1");
    Note<Listener>(row, "2");
    // The first handler removes its own row and the sibling in the middle of the click, then puts
    // a new box in the same place. Neither the second handler nor the exits may be called after
    // that.
    first.onClick = [&] {
        while (!list.Owner().Children().empty()) list.Owner().Children()[0]->Destroy();
        Box(list, {0, 0, 100, 100});
    };
    Tap({50, 50});
    EXPECT_EQ(Taken(), "1e2e1d2d1u2u1c");  // the second handler is gone
    Frame();
    EXPECT_EQ(CanvasInput::At({50, 50}).front(), list.Owner().Children()[0]);
}

TEST_F(Pointers, AnErrorInOneHandlerStopsNobodyElse) {
    Image& box = Box(canvas, {0, 0, 100, 100});
    // The letter is written before the error is thrown, so 1c stands in the string and 2c must
    // follow it.
    Note<Listener>(box, "1").onClick = [] { throw std::runtime_error("a broken window"); };
    Note<Listener>(box, "2");
    Log::Capture log;
    Tap(box);
    EXPECT_THAT(Taken(), testing::HasSubstr("1c2c"));
    EXPECT_TRUE(log.Has("ZOMOBILE_CANVAS"));
}

TEST_F(Pointers, GoToTheTopmostElementThatTakesTouches) {
    // An empty name stands for no element at that point.
    auto topmost = [](Vec2 at) {
        auto found = CanvasInput::At(at);
        return found.empty() ? std::string() : found.front()->Name();
    };
    // The boxes are fully transparent, which shows that taking touches does not depend on being
    // visible.
    auto box = [&](Parent parent, std::string name) -> Image& {
        return AddImage(parent, std::move(name), Place::At(Corner::BottomLeft, {0, 0}, {100, 100}),
                        {.color = Color(0), .touch = true});
    };
    Image& low = box(canvas, "low");
    Image& high = box(canvas, "high");
    EXPECT_EQ(topmost({50, 50}), "high");
    high.Owner().SetSiblingIndex(0);
    EXPECT_EQ(topmost({50, 50}), "low");
    // Raising wins over the order among siblings, where the box is still the first. It also gives
    // the object a receiver of its own, and without that the box is passed over.
    RaiseAbove(high, 2);
    EXPECT_EQ(topmost({50, 50}), "high");
    high.Owner().Get<InputReceiver>()->SetEnabled(false);
    EXPECT_EQ(topmost({50, 50}), "low");

    Canvas& front = Canvas::Make("Front", 1);
    box(front, "front");
    EXPECT_EQ(topmost({50, 50}), "front");
    front.SetOrder(-1);
    EXPECT_EQ(topmost({50, 50}), "low");

    // The margin widens the right side by 10, so 105 still hits a box that ends at 100.
    low.SetTouchMargin({0, 0, 10, 0});
    EXPECT_EQ(topmost({105, 50}), "low");
    low.Owner().Add<UiGroup>().SetTakesTouches(false);
    EXPECT_EQ(topmost({50, 50}), "front");
    front.InWorld().SetTakesInput(false);
    EXPECT_EQ(topmost({50, 50}), "");
}

TEST_F(Pointers, ReachAWindowThatComesBack) {
    Image& window = Box(canvas, {0, 0, 100, 100});
    RaiseAbove(window, 2);
    EXPECT_EQ(CanvasInput::At({50, 50}).size(), 1u);
    window.Owner().SetActive(false);
    // The order of the siblings changes while the window is hidden. It must be found again when it
    // returns, although it took no part in that change.
    Box(canvas, {200, 0, 100, 100}).Owner().SetSiblingIndex(0);
    EXPECT_EQ(CanvasInput::At({50, 50}).size(), 0u);
    window.Owner().SetActive(true);
    EXPECT_EQ(CanvasInput::At({50, 50}).size(), 1u);
}

TEST_F(Pointers, PassWhereAClipOrTheSpriteIsEmpty) {
    UiRect& view = AddElement(canvas, "View", Place::At(Corner::BottomLeft, {0, 0}, {100, 100}));
    view.Owner().Add<Clip>();
    Image& row = Box(view, {0, 50, 100, 100});
    EXPECT_EQ(CanvasInput::At({50, 75}).size(), 1u);
    // The row reaches up to 150 but its clipping parent ends at 100.
    EXPECT_EQ(CanvasInput::At({50, 125}).size(), 0u);

    // The right pixel has an alpha of 10 / 255, about 0.04, which is below the limit of 0.1, so
    // touches on that half go through.
    auto texture = Texture::Make(2, 1, {255, 255, 255, 255, 255, 255, 255, 10});
    row.SetStyle({.sprite = Sprite::Whole(texture), .touch = true, .touchAlpha = 0.1f});
    EXPECT_EQ(CanvasInput::At({25, 75}).size(), 1u);
    EXPECT_EQ(CanvasInput::At({75, 75}).size(), 0u);
}

// ---- Two quick taps

namespace {
struct Clicked : Component, PointerClickHandler {
    std::string name;
    std::function<void()> then;
    void OnPointerClick(PointerEvent&) override {
        calls += name;
        if (then) then();
    }
};

/// A button "x", with a neighbour "n", on a panel "p" that lies behind both.
struct QuickTaps : Pointers {
    // The members below are initialized before this body runs, so the panel exists when the button
    // is added.
    QuickTaps() { AddButton(); }
    // Also used to replace a destroyed button. The fixed name lets the test find whichever button
    // is there now.
    void AddButton() {
        Clicked& button = Note<Clicked>(Box(panel, {100, 100, 50, 50}), "x");
        button.Owner().SetName("Close");
        button.then = [this, &button] {
            if (change) change(button.Owner());
        };
    }

    // The order of these members matters: the two listeners after the panel are added to it or to
    // a box on it.
    Image& panel = Box(canvas, {0, 0, 400, 400});
    Clicked& behind = Note<Clicked>(panel, "p");
    Clicked& neighbour = Note<Clicked>(Box(panel, {150, 100, 50, 50}), "n");
    std::function<void(SceneObject&)> change;
};
}  // namespace

TEST_F(QuickTaps, AreBothMeantForWhatHeardTheFirst) {
    const auto nothing = [](SceneObject&) {};
    const auto hide = [](SceneObject& button) { button.SetActive(false); };
    const auto hideBoth = [this](SceneObject& button) {
        button.SetActive(false);
        neighbour.Owner().SetActive(false);
    };
    const auto buildAnew = [this](SceneObject& button) {
        button.Destroy();
        AddButton();
    };
    const auto once = [](SceneObject&) { CanvasInput::HearOnce(); };
    // The first two points are only 10 pixels apart but lie on either side of the border at 150
    // between the button and its neighbour; the third is 30 away from the first.
    const Vec2 same{145, 125}, beside{155, 125}, farther{175, 125};
    struct Case {
        const char* what;
        std::function<void(SceneObject&)> change;
        Vec2 second;
        const char* heard;
        double pause = 0.1;
    };
    // A quick second tap is dropped when it would reach something that only the first tap
    // uncovered. It is heard by what was already there, or by a new button in the old one's place.
    // After 0.4 seconds it goes to whatever lies there.
    for (const Case& c : std::initializer_list<Case>{
             {"a button that is meant to be tapped fast", nothing, same, "xx"},
             {"and its neighbour", nothing, beside, "xn"},
             {"a list that is built anew", buildAnew, same, "xx"},
             {"what lay behind a window", hide, same, "x"},
             {"a neighbour of something that has gone", hide, beside, "xn"},
             {"what lay behind a neighbour", hideBoth, beside, "x"},
             {"another place", hide, farther, "xn"},
             {"a moment later", hide, same, "xp", 0.4},
             {"what spends something", once, same, "x"},
             {"what spends something, a moment later", once, same, "xx", 0.4},
         }) {
        SCOPED_TRACE(c.what);
        // Earlier cases may have hidden either of the two, so both are shown again before the next
        // one.
        panel.Owner().Path("Close")->SetActive(true);
        neighbour.Owner().SetActive(true);
        change = c.change;
        Tap(same);
        Frame(c.pause / 2);
        Frame(c.pause / 2);
        Tap(c.second);
        EXPECT_EQ(Taken(), c.heard);
        // 0.6 seconds of rest keep the last tap of this case from pairing with the first tap of
        // the next.
        Frame(0.3);
        Frame(0.3);
    }
}

TEST_F(QuickTaps, AreNotMeantForWhatHasComeWhenTheySlideOrWhenThereAreThree) {
    change = [](SceneObject& button) { button.SetActive(false); };
    Tap({125, 125});
    Frame(0.2);
    // The second touch slides by 25 pixels and is still dropped, and so is the third. That one
    // comes 0.4 seconds after the first, so the time is not counted from the first alone. The
    // fourth reaches the panel.
    Press({125, 125});
    Move({125, 150});
    Lift({125, 150});
    Frame(0.2);
    Tap({125, 125});
    EXPECT_EQ(Taken(), "x");
    Frame(0.2);
    Tap({125, 125});
    EXPECT_EQ(Taken(), "p");
}

TEST_F(QuickTaps, BeginWithAFingerThatWasDownWhenAWindowCame) {
    Press({125, 125});
    Note<Clicked>(Box(canvas, {0, 0, 400, 400}), "w");
    // The window now lies over the button, so lifting clicks neither of them. The tap right after
    // it is dropped too, because the finger was down before the window came.
    Lift({125, 125});
    Tap({125, 125});
    EXPECT_EQ(Taken(), "");
    Frame(0.3);
    Frame(0.3);
    Tap({125, 125});
    EXPECT_EQ(Taken(), "w");
}

TEST_F(QuickTaps, AFingerThatRestedOrAnotherOneBeginsNoQuickTaps) {
    Press({125, 125});
    Image& window = Box(canvas, {0, 0, 400, 400});
    Note<Clicked>(window, "w");
    // With 0.6 seconds between press and lift, the touch no longer counts as the first of two, and
    // the next tap reaches the window.
    Frame(0.3);
    Frame(0.3);
    Lift({125, 125});
    Tap({125, 125});
    EXPECT_EQ(Taken(), "w");
    window.Owner().SetActive(false);
    Frame(0.3);
    Frame(0.3);

    change = [&](SceneObject&) { window.Owner().SetActive(true); };
    // A second finger rests on the panel. Its lift between the two taps must not make the window,
    // shown by the first tap, hear the second.
    Press({300, 300}, 1);
    Frame();
    Tap({125, 125});
    Lift({300, 300}, 1);
    Tap({125, 125});
    EXPECT_EQ(Taken(), "x");
}

TEST_F(QuickTaps, ADragIsMeantWhereItBegins) {
    change = [](SceneObject& button) { button.SetActive(false); };
    Note<Dragged>(panel, "v");
    Tap({125, 125});
    EXPECT_EQ(Taken(), "x");
    // As a tap this would be dropped, since the button has just gone. As a drag it goes to the
    // panel at once.
    Press({125, 125});
    Move({125, 150});
    Lift({125, 150});
    EXPECT_EQ(Taken(), "vbvmvf");
}

}  // namespace ZoMobile
