/*
 * Plays through buttons, toggles, sliders, scroll views and input fields with pointer, key and
 * text events, and checks what they show and what they report. Controls places elements by screen
 * area, so the numbers in a test's presses can be compared with those of its elements. Fields
 * builds on it and gathers in one list each text that a field made by Add reports when editing
 * ends. Since every event runs a frame, the order of events in a test is also its timeline.
 */
#include "canvas_rig.h"

namespace ZoMobile {

struct Controls : CanvasTest {
    // For a direct child of the unscaled canvas, these are also the screen positions to press.
    static Place At(Rect area) { return Place::At(Corner::BottomLeft, area.Min(), area.Size()); }
};

TEST_F(Controls, ButtonsShowTheirStateOverTheirOwnLook) {
    auto own = Sprite::Whole(Texture::White()), held = Sprite::Whole(Texture::White());
    int clicks = 0;
    Button& button = AddButton(canvas, "Button", At({0, 0, 100, 40}), {.sprite = own}, [&] { ++clicks; });
    Image& image = *button.Owner().Get<Image>();
    button.SetLook(ControlColors{.pressed = Color(0.5f), .disabled = Color(0.2f), .fadeSeconds = 0.1f});
    Press({50, 20});
    // At most about 0.067 of the 0.1 seconds of fading have passed, counting the frame that Press
    // ran, so the red lies strictly between 1 and 0.5.
    Frame(0.05);
    float faded = image.StateColor().r;
    EXPECT_LT(faded, 1);
    EXPECT_GT(faded, 0.5f);
    Frame(0.2);
    EXPECT_EQ(image.StateColor(), Color(0.5f));
    EXPECT_EQ(image.GetColor(), Color(1));
    Lift({50, 20});
    EXPECT_EQ(clicks, 1);

    button.SetLook(ControlSprites{.pressed = held, .chosen = held});
    Press({50, 20});
    EXPECT_EQ(image.GetSprite(), own);
    Lift({50, 20});
    EXPECT_EQ(Control::Chosen(), &button);
    Press({200, 200});
    Lift({200, 200});
    EXPECT_EQ(Control::Chosen(), nullptr);

    button.SetClick([&] { clicks += 10; });
    Tap(button);
    // Two clicks from before plus 10. SetClick replaces the old listener; had it been kept, the
    // sum would be 13.
    EXPECT_EQ(clicks, 12);
    UiGroup& group = canvas.Owner().Add<UiGroup>();
    group.SetUsable(false);
    Tap(button);
    EXPECT_EQ(clicks, 12);
}

TEST_F(Controls, DisabledByTheirGroupLookSo) {
    Button& button = AddButton(canvas, "Button", At({0, 0, 100, 40}), {}, nullptr);
    button.SetLook(ControlColors{.disabled = Color(0.2f), .fadeSeconds = 0});
    UiGroup& group = canvas.Owner().Add<UiGroup>();
    Frame();
    group.SetUsable(false);
    Frame();
    EXPECT_EQ(button.Target()->StateColor(), Color(0.2f));
}

TEST_F(Controls, TogglesAndSlidersTellWhatThePlayerChanged) {
    std::vector<float> told;
    Toggle& toggle =
        AddToggle(canvas, "Toggle", At({0, 0, 20, 20}), {}, {}, [&](bool on) { told.push_back(on); });
    // Turns the toggle on without telling, so the tap turns it off and 0 is the first value told.
    toggle.SetQuietly(true);
    Tap(toggle);
    EXPECT_FALSE(toggle.On());

    Slider& slider = AddSlider(canvas, "Slider", At({100, 100, 120, 20}), {}, {}, 20,
                               [&](float value) { told.push_back(value); });
    slider.SetRange(0, 10, true);
    slider.SetQuietly(3);
    // The handle is 20 wide on a way of 120, which leaves 100 to travel, or 10 for each step. The
    // value 3 puts its left edge at 100 + 30.
    EXPECT_EQ(slider.Owner().Path("Way/Handle")->Get<UiRect>()->ScreenArea(), (Rect{130, 100, 20, 20}));
    // This is the handle's centre at 3, so nothing changes and nothing is told. At 166 the value
    // is (166 - 110) / 10 = 5.6, rounded to 6, and at 900 it stops at the end of the range, 10.
    Press({140, 110});
    Move({166, 110});
    Move({900, 110});
    Lift({900, 110});
    EXPECT_THAT(told, testing::ElementsAre(0, 6, 10));
}

TEST_F(Controls, ScrollViewsMoveBetweenTheirEnds) {
    ScrollView& view = AddScrollView(canvas, "List", At({0, 0, 100, 100}));
    ScrollBar& bar = AddScrollBar(view, 10, {}, {});
    Frame();
    EXPECT_FALSE(bar.Owner().Active());
    view.SetContentHeight(400);
    int clicks = 0;
    AddButton(*view.Content(), "Row", Place::Row(0, 400), {}, [&] { ++clicks; });
    // Position 1 is the top of the content and 0 its end.
    EXPECT_EQ(view.Position(), 1);
    EXPECT_TRUE(bar.Owner().Active());

    Press({50, 10});
    Move({50, 30});
    Move({50, 70});
    // The finger went from 10 to 70, and the content follows the whole way, including the first
    // move.
    EXPECT_EQ(view.Offset(), 60);
    Lift({50, 70});
    EXPECT_EQ(clicks, 0);
    float before = view.Offset();
    for (int i = 0; i < 10; ++i) Frame(1.0 / 60);
    EXPECT_GT(view.Offset(), before);  // it runs on
    for (int i = 0; i < 600; ++i) Frame(1.0 / 60);
    float rest = view.Offset();
    // Ten seconds are enough for the motion to die out, so one more frame must change nothing.
    Frame();
    EXPECT_EQ(view.Offset(), rest);

    view.SetPosition(1);
    Press({50, 10});
    Move({50, 70});
    Lift({50, 70});
    Press({50, 10});  // stops it, and means no row
    rest = view.Offset();
    Lift({50, 10});
    EXPECT_EQ(view.Offset(), rest);
    EXPECT_EQ(clicks, 0);
    Tap({50, 10});
    EXPECT_EQ(clicks, 1);
    Press({50, 10});  // a tap that slips
    Move({50, 25});
    Lift({50, 25});
    Tap({50, 10});
    EXPECT_EQ(clicks, 2);

    view.SetPosition(0);
    // The content is 400 high and the view 100, so 300 is the farthest offset.
    EXPECT_EQ(view.Offset(), 300);
    Push({.kind = InputEvent::Kind::Wheel, .position = {50, 50}, .wheel = {0, 1}});
    EXPECT_EQ(view.Offset(), 270);
    // The handle takes the share of the bar that the view shows of the content: 100 * 100 / 400.
    EXPECT_FLOAT_EQ(bar.Owner().Path("Handle")->Get<UiRect>()->Height(), 25);
    Press({95, 99});  // beside the handle, which jumps there
    Lift({95, 99});
    EXPECT_EQ(view.Position(), 1);

    view.settings.drag = false;
    Press({50, 10});
    Move({50, 70});
    Lift({50, 70});
    EXPECT_EQ(view.Offset(), 0);
    // Content shorter than the view can't scroll and counts as being at the top.
    view.SetContentHeight(50);
    EXPECT_EQ(view.Position(), 1);
}

struct Fields : Controls {
    /// A field that ends while it is edited tells, so the list must still be there.
    ~Fields() override { FrameLoop::Reset(); }
    InputField& Add(const InputField::Settings& settings = {}) {
        InputField& field = AddInputField(canvas, "Field", At({0, 0, 200, 30}), {}, {.align = Corner::Left},
                                          settings, "Name");
        field.Listen(field.OnEnded, [this](const std::string& text) { ended.push_back(text); });
        return field;
    }
    std::vector<std::string> ended;
};

TEST_F(Fields, TakeTypedText) {
    InputField& field = Add({.limit = 6});
    EXPECT_TRUE(field.Owner().Path("Area/Placeholder")->Get<Label>()->Enabled());
    // Nothing is being edited yet, so the text goes nowhere.
    Type("x");
    EXPECT_EQ(field.Text(), "");
    Tap(field);
    EXPECT_TRUE(device.KeyboardShown());
    Type("Çağrı");
    Type("12");
    // The limit counts characters, not bytes: the first five take eight bytes in UTF-8, and there
    // is still room for the 1 but not for the 2.
    EXPECT_EQ(field.Text(), "Çağrı1");
    Hit(Key::Backspace);
    Hit(Key::Left);
    Hit(Key::Backspace);
    // The first Backspace took the 1, Left moved the caret before the last letter, and the second
    // Backspace took the r.
    EXPECT_EQ(field.Text(), "Çağı");
    Hit(Key::Home);
    Hit(Key::Delete);
    // A field of one line drops the line break and keeps the S.
    Type("\nS");
    EXPECT_EQ(field.Text(), "Sağı");
    EXPECT_FALSE(field.Owner().Path("Area/Placeholder")->Get<Label>()->Enabled());
}

TEST_F(Fields, EnterEndsEditingAndStartsItAgain) {
    InputField& field = Add();
    Tap(field);
    Type("Hello");
    bool pressedAtTheEnd = false;
    // Listeners run while the key still counts as pressed, so other code can tell that this Return
    // belonged to the field.
    field.OnEnded.Subscribe([&](const std::string&) { pressedAtTheEnd = Input::KeyPressed(Key::Return); });
    Hit(Key::Return);
    EXPECT_TRUE(pressedAtTheEnd);
    EXPECT_TRUE(field.EndedWithDone());
    EXPECT_FALSE(field.Editing());
    EXPECT_EQ(CanvasInput::Selected(), &field);
    // A repeat from a held key must not start editing again; only a new press does.
    Hit(Key::Return, true);
    EXPECT_FALSE(field.Editing());
    Hit(Key::Return);
    EXPECT_TRUE(CanvasInput::Typing());
    Tap({500, 500});
    EXPECT_EQ(CanvasInput::Selected(), nullptr);
    EXPECT_FALSE(field.EndedWithDone());
    EXPECT_THAT(ended, testing::ElementsAre("Hello", "Hello"));
    EXPECT_FALSE(device.KeyboardShown());
}

TEST_F(Fields, KeepToTheirKind) {
    InputField& digits = Add({.kind = InputKind::Digits});
    digits.SetText("-1a2");
    EXPECT_EQ(digits.Text(), "12");
    InputField& number = Add({.kind = InputKind::Integer});
    number.StartEditing();
    // A minus is taken only at the front, so the second one is dropped.
    Type("-4-2");
    EXPECT_EQ(number.Text(), "-42");
    InputField& name = Add({.limit = 6, .letters = LetterSet::Latin});
    name.StartEditing();
    Type("ş");
    Type("Iş…ık");
    // The letters are turned into Latin ones before they are counted. The ellipsis becomes three
    // dots, so s, I, s and the dots fill all six places and the last two letters are dropped.
    EXPECT_EQ(name.Text(), "sIs...") << "the limit counts what is sent";
    InputField& secret = Add({.letters = LetterSet::Every, .masked = true});
    secret.SetText("ığ");
    EXPECT_EQ(secret.Owner().Path("Area/Text")->Get<Label>()->Text(), "●●");
}

TEST_F(Fields, ANumberIsTypedAnew) {
    InputField& number = Add({.kind = InputKind::Integer});
    number.SetText("20");
    Tap(number);
    // The first input after the tap replaces the 20, and the next one is added to it.
    Type("5");
    Type("1");
    EXPECT_EQ(number.Text(), "51");
    InputField& search = Add({.anew = true});
    search.SetText("kılıç");
    Tap(search);
    Type("iksir");
    EXPECT_EQ(search.Text(), "iksir");
}

TEST_F(Fields, AreLiftedOverTheKeyboardWithTheirWindow) {
    // The keyboard covers the lower 360 of the 720 units. The high field stands at 100 + 400 = 500
    // and needs no lift, while the low one at 140 does.
    device.keyboardShare = 0.5f;
    UiRect& window = AddElement(canvas, "Window", At({100, 100, 400, 500}));
    InputField& low = AddInputField(window, "Low", At({0, 40, 200, 30}), {}, {});
    InputField& high = AddInputField(window, "High", At({0, 400, 200, 30}), {}, {});
    const Vec2 written = window.Position();
    Image& other = AddImage(canvas, "Other", At({100, 370, 400, 40}), {.touch = true});
    RaiseAbove(window, 1);
    RaiseAbove(other, 2);
    auto bottom = [](const InputField& field) { return UiRect::Of(field.Owner())->ScreenArea().y; };

    Tap(high);
    EXPECT_EQ(bottom(high), 500);
    Tap(low);
    EXPECT_GT(bottom(low), 360);
    EXPECT_LT(bottom(low), 380);
    // The lift shows in the screen area only; the position set by the caller stays as written.
    EXPECT_EQ(window.Position(), written);
    EXPECT_EQ(CanvasInput::At({150, 390}).front(), &low.Owner()) << "in front of what stands there";
    // Nothing moves away from under a finger that closes the keyboard.
    const float lifted = bottom(high);
    Press({900, 600});
    EXPECT_EQ(bottom(high), lifted);
    CanvasTest::Lift({900, 600});
    EXPECT_EQ(bottom(high), 500) << "at once: what the tap opened must be seen";
    EXPECT_EQ(CanvasInput::At({150, 390}).front(), &other.Owner());
}

TEST_F(Fields, BringTheirButtonsOverTheKeyboardWhereThereIsRoom) {
    device.keyboardShare = 0.5f;
    for (const float height : {200.0f, 500.0f}) {
        UiRect& question = AddElement(canvas, "Question", At({100, 100, 300, height}));
        InputField& field = AddInputField(question, "Field", At({0, 60, 200, 30}), {}, {});
        AddButton(question, "Ok", At({0, 10, 100, 30}), {}, nullptr);
        Tap(field);
        const float bottom = question.ScreenArea().y, line = field.Rectangle().ScreenArea().y;
        EXPECT_GT(line, 360);
        // Above the keyboard 360 units are left. A window of 200 fits there whole with its button,
        // but one of 500 doesn't, so it rises only as far as its field needs.
        EXPECT_EQ(bottom > 360, height == 200) << "a larger one would leave the screen";
        question.Owner().Destroy();
        Frame();
    }
}

TEST_F(Fields, MayHaveSeveralLines) {
    InputField& field = Add({.lines = true});
    field.StartEditing();
    Type("one");
    Hit(Key::Return);
    Type("two");
    Hit(Key::Up);
    // Up took the caret from the end of the second line to the end of the first.
    Type("!");
    EXPECT_EQ(field.Text(), "one!\ntwo");
    // The caret's line is in sight.
    auto* label = field.Owner().Path("Area/Text")->Get<Label>();
    const auto& line = label->Layout().lines[0];
    EXPECT_NEAR(label->Rectangle().OffsetMax().y, line.top, 0.01f);
    EXPECT_LT(line.top, 0);
}

TEST_F(Fields, MarkAndCopyText) {
    InputField& field = Add();
    field.SetText("one two");
    field.StartEditing();
    // Hit sends only a key down, so Control stays held during the second key and has to be
    // released by its own event.
    auto shortcut = [&](Key key) {
        Hit(Key::Control);
        Hit(key);
        Push({.kind = InputEvent::Kind::KeyUp, .key = Key::Control});
    };
    shortcut(Key::A);
    shortcut(Key::X);
    EXPECT_EQ(field.Text(), "");
    shortcut(Key::V);
    shortcut(Key::V);
    EXPECT_EQ(field.Text(), "one twoone two");
}

TEST_F(Fields, EndWithAPhonesKeyboard) {
    device.phone = true;
    InputField& field = Add();
    Tap(field);
    Frame();
    EXPECT_TRUE(field.Editing());
    // On a phone, the keyboard going away ends editing, even though no key or tap reached the
    // field.
    device.ShowKeyboard(false);
    Frame();
    EXPECT_FALSE(field.Editing());
}

}  // namespace ZoMobile
