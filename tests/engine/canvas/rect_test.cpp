/*
 * Checks the places and sizes of elements in pixels and in canvas units. Most tests change a
 * parent, the scaling or the screen and read the result without a frame in between, so stale
 * values would show. The others cover hidden elements, turned ones, texts fitted to their place
 * and the canvas factor itself.
 */
#include "base/numbers.h"
#include "canvas_rig.h"

namespace ZoMobile {

using testing::ElementsAre;
using Rects = CanvasTest;

TEST_F(Rects, AreRightInTheCallThatChangesThem) {
    device.screenSize = {2400, 1080};
    canvas.SetScaling({.reference = {1280, 720}, .match = 1});
    EXPECT_EQ(canvas.Factor(), 1.5f);
    EXPECT_EQ(canvas.Size(), Vec2(1600, 720));

    // The sides come as left, bottom, right and top: 1600 - 100 and 720 - 20 leave 1500 by 700,
    // with the upper right corner still that of the canvas.
    UiRect& panel = AddElement(canvas, "Panel", Place::Fill(100, 20, 0, 0));
    UiRect& close = AddElement(panel, "Close", Place::At(Corner::TopRight, {-10, -20}, {30, 40}));
    EXPECT_EQ(panel.Size(), Vec2(1500, 700));
    EXPECT_EQ(close.ScreenArea(), (Rect{2400 - 60, 1080 - 90, 45, 60}));

    panel.SetSize({400, 300});
    panel.SetPivot(Corner::BottomLeft);
    // The offsets hold the far corner back from the canvas's: 1600 - 1200 = 400 and 720 - 420 =
    // 300.
    panel.SetOffsets({0, 0}, {-1200, -420});
    EXPECT_EQ(panel.ScreenArea(), (Rect{0, 0, 600, 450}));
    EXPECT_EQ(close.ScreenArea(), (Rect{540, 360, 45, 60}));
    EXPECT_EQ(panel.AreaOf(close), (Rect{360, 240, 30, 40}));

    panel.SetScale(0.5f);
    EXPECT_EQ(close.ScreenArea(), (Rect{270, 180, 22.5f, 30}));
    // Half the screen halves the factor to 0.75, and the new size alone must be enough.
    device.screenSize = {1200, 540};
    EXPECT_EQ(close.ScreenArea(), (Rect{135, 90, 11.25f, 15}));
}

TEST_F(Rects, AreRightOnHiddenElementsToo) {
    UiRect& window = AddElement(canvas, "Window", Place::Fill());
    window.Owner().SetActive(false);
    UiRect& row = AddElement(window, "Row", Place::Row(10, 20, 5));
    EXPECT_EQ(row.ScreenArea(), (Rect{5, 690, 1270, 20}));
    Label& label = AddLabel(row, "Text", Place::Fill(), "A text", {.size = 20});
    EXPECT_GT(label.PreferredWidth(), 40);
}

TEST_F(Rects, HoldTheirTextsButForWhatScrolls) {
    const std::string sum = "4.294.967.295";
    const Place slot = Place::At(Corner::Center, {0, 0}, {50, 20});
    Label& count = AddLabel(canvas, "Count", slot, sum, {.size = 14});
    EXPECT_EQ(count.Layout().lines.size(), 1u);
    EXPECT_LE(count.Layout().size.x, 50.01f);
    Label& line = AddLabel(*AddScrollView(canvas, "List", slot).Content(), "Line", slot, sum, {.size = 14});
    InputField& field = AddInputField(canvas, "Field", slot, {}, {.size = 14});
    field.SetText(sum);
    // Text in a scrolled list or an input field keeps its size, since it can be moved into view;
    // the plain label above had to shrink.
    for (const Label* scrolls : {&line, field.Owner().FindBelow("Text")->Get<Label>()})
        EXPECT_EQ(scrolls->Layout().fontSize, 14);
}

TEST_F(Rects, TurnWithTheirObjects) {
    UiRect& panel = AddElement(canvas, "Panel", Place::At(Corner::BottomLeft, {100, 100}, {40, 20}));
    panel.SetPivot(Corner::BottomLeft);
    panel.SetTurn(90);
    auto corners = panel.Corners();
    std::vector<int> rounded;
    for (Vec2 corner : corners) rounded.insert(rounded.end(), {RoundToInt(corner.x), RoundToInt(corner.y)});
    // A quarter turn to the left about the lower left corner: the upper left corner goes from
    // (100, 120) to (80, 100).
    EXPECT_THAT(rounded, ElementsAre(100, 100, 80, 100, 80, 140, 100, 140));
    EXPECT_NEAR(glm::distance(panel.FromScreen({90, 130}), Vec2(30, 10)), 0, 0.001f);
}

TEST_F(Rects, CoverTheirParentInProportion) {
    UiRect& picture = AddElement(canvas, "Picture", Place::Cover(1));
    // A square that covers 1280 by 720 has sides of 1280 and hangs over by 280 above and below.
    EXPECT_EQ(picture.ScreenArea(), (Rect{0, -280, 1280, 1280}));
}

TEST(CanvasScaling, BlendsTheRatiosOfWidthAndHeight) {
    FrameLoop::Reset();
    Device device;
    Device::Use(&device);
    device.screenSize = {2560, 720};
    Canvas& canvas = Canvas::Make("Canvas", 0, {.reference = {1280, 720}, .match = 0.5f});
    // The ratios are 2 and 1, and their even blend is the root of 2, not the mean of 1.5.
    EXPECT_NEAR(canvas.Factor(), std::sqrt(2.0f), 0.0001f);
    // The device is a local variable, so it must be taken out of use before the test ends.
    Device::Use(nullptr);
    FrameLoop::Reset();
}

}  // namespace ZoMobile
