/*
 * Checks that elements made from templates work like elements built by code. One test parses a
 * screen from JSON, copies it and drives the copy's button with a pointer. The other copies live
 * elements and uses only the copy, so that a reference still leading back to the original would
 * show in one of the two.
 */
#include "canvas_rig.h"
#include "engine/scene/templates.h"

namespace ZoMobile {

using ElementFiles = CanvasTest;

TEST_F(ElementFiles, HoldWholeScreens) {
    auto screen = ObjectTemplate::Parse("screen", ParseJson(R"({
        "components": [{"type": "UiRect"}, {"type": "Canvas", "order": 3, "reference": [1920, 1080]},
                       {"type": "InputReceiver"}],
        "children": [{
            "name": "Ok",
            "components": [
                {"type": "UiRect", "anchorMin": [0, 0], "anchorMax": [0, 0], "position": [60, 30],
                 "size": [120, 60]},
                {"type": "Image", "color": [1, 0, 0, 1], "touch": true},
                {"type": "Button", "look": {"colors": {"pressed": [0, 0, 0, 1], "fadeSeconds": 0}}}],
            "children": [{"name": "Text", "components": [{"type": "Label", "text": "Tamam", "size": 20}]}]}]
    })"));
    SceneObject& root = screen->Copy();
    EXPECT_EQ(root.Get<Canvas>()->Order(), 3);
    auto& button = *root.Path("Ok")->Get<Button>();
    // The button covers 120 by 60 units from the lower left corner. 80 by 40 pixels means a factor
    // of 2/3, which is what a screen of 1280 by 720 gives for a reference of 1920 by 1080.
    EXPECT_EQ(UiRect::Of(button.Owner())->ScreenArea(), (Rect{0, 0, 80, 40}));
    EXPECT_EQ(root.Path("Ok/Text")->Get<Label>()->Text(), "Tamam");
    int clicks = 0;
    button.SetClick([&] { ++clicks; });
    Press({40, 20});
    EXPECT_EQ(button.Target()->StateColor(), Color(0, 0, 0, 1));
    Lift({40, 20});
    EXPECT_EQ(clicks, 1);
}

TEST_F(ElementFiles, CopiesUseTheirOwnParts) {
    UiRect& panel = AddElement(canvas, "Panel", Place::At(Corner::BottomLeft, {0, 0}, {200, 200}));
    AddInputField(panel, "Field", Place::Row(0, 30), {}, {}, {.limit = 3});
    ScrollView& view = AddScrollView(panel, "List", Place::Fill(0, 0, 0, 30));
    AddScrollBar(view, 10, {}, {});
    view.SetContentHeight(500);

    SceneObject& copy = ObjectTemplate::CopyOf(panel.Owner(), &canvas.Owner());
    // The copy now spans 300 to 500 across, so its bar, 10 units wide, lies at 490 to 500, where
    // the press below lands.
    UiRect::Of(copy)->SetPosition({300, 0});
    auto& field = *copy.Path("Field")->Get<InputField>();
    Tap(field);
    Type("abcd");
    EXPECT_EQ(copy.Path("Field/Area/Text")->Get<Label>()->Text(), "abc");
    EXPECT_EQ(panel.Owner().Path("Field/Area/Text")->Get<Label>()->Text(), "");
    Press({495, 1});  // the lower end of the copy's bar
    Lift({495, 1});
    EXPECT_EQ(copy.Path("List")->Get<ScrollView>()->Position(), 0);
    EXPECT_EQ(view.Position(), 1);
}

}  // namespace ZoMobile
