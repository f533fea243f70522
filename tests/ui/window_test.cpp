/*
 * Checks windows from their making to their answers: how they follow the active session, fit the
 * screen, stack above the hotbar and ask questions. WindowTest builds on the HUD of UiTest and
 * adds helpers for stacked windows; MessageBoxTest adds the box with yes and no and records each
 * answer. Sessions, worlds, the screen and the clock are changed directly, and a frame or a touch
 * then brings the effect. LettersWindow serves as the sample window and counts how often it is
 * bound, unbound and told of changes.
 */
#include "base/clock.h"
#include "core/game_session.h"
#include "engine/draw/pictures.h"
#include "letters_window.h"
#include "session/items/items.h"
#include "tests/base/busy_threads.h"
#include "tests/session/session_rig.h"
#include "ui/taskbar.h"
#include "ui/touch_ui.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/message_box.h"
#include "ui_rig.h"

namespace ZoMobile {

namespace {

class WindowTest : public UiTest {
protected:
    // The session in front is shared by the whole process, so it is taken back before the next
    // test.
    ~WindowTest() override { GameSession::PutInFront(nullptr); }
    static float ScaleOf(const UiRect& rect) { return rect.Owner().LocalScale().x; }
    /// From the back to the front.
    std::vector<std::string> InFront() const {
        std::vector<std::string> names;
        // Each window placed above the hotbar has a canvas of its own. The list therefore shows
        // the stacking, without the canvas that carries them all.
        for (Canvas* part : Canvas::InOrder())
            if (part != &canvas) names.push_back(part->Owner().Name());
        return names;
    }
    // The touchable back makes a tap anywhere on the window count as one on the window.
    UiRect& AddWindow(const std::string& name, int above = 0) {
        UiRect& window = AddElement(canvas, name, Place::At(Corner::Center, {0, 0}, {400, 300}));
        AddImage(window, "Back", Place::Fill(), {.touch = true});
        ZoUiCanvas::PlaceWindowAboveHotbar(window, above);
        return window;
    }
};

}  // namespace

// ---- Sessions

TEST_F(WindowTest, FollowsTheActiveSessionOfItsClient) {
    // The first call makes the window and later calls return the same one.
    auto& window = *HudParts::Current<LettersWindow>();
    EXPECT_EQ(HudParts::Current<LettersWindow>(), &window);
    Frame();
    EXPECT_EQ(window.bound, 0);

    auto first = MakeAsset<TarrowOnlineSession>(), second = MakeAsset<TarrowOnlineSession>();
    // Both sessions report a change each time, but the window should count only the one from the
    // active session.
    auto tell = [&] {
        first->Items().Inventory().NotifyChanged(false);
        second->Items().Inventory().NotifyChanged(false);
    };
    GameSession::Current().SetActiveSession(first);
    tell();
    EXPECT_EQ(window.changes, 1);
    GameSession::Current().SetActiveSession(second);
    // A second signal for the same session must not bind it again; otherwise bound would be 3 and
    // a change might count twice.
    GameSession::OnActiveSessionChanged();
    tell();
    EXPECT_EQ(window.changes, 2);
    EXPECT_EQ(window.bound, 2);
    // Going from one session to another binds the new one without a call to unbind. That call
    // comes only when no session is left.
    EXPECT_EQ(window.unbound, 0);
    GameSession::Current().SetActiveSession(nullptr);
    tell();
    EXPECT_EQ(window.changes, 2);
    EXPECT_EQ(window.unbound, 1);
}

TEST_F(WindowTest, EveryWorldsHudGetsItsOwnParts) {
    // Parts are registered first, and Boot then makes them for the HUD that is already there.
    HudParts::Add<LettersWindow>();
    HudParts::Boot();
    auto* here = World::Shared().Find<LettersWindow>();
    ASSERT_TRUE(here);
    // The other world gets its part when its own HUD appears, without another Boot.
    Scenes::Register("World_Other", [] { SceneObject::Make("HUD").Add<TestHud>(); });
    Scene& world = Scenes::Load("World_Other", LoadMode::Additive);
    EXPECT_EQ(World::Shared().FindAll<LettersWindow>().size(), 1u);
    // Within the scope, Current answers for the new world; outside it, the shared world would be
    // asked.
    World::Scope scope(world.InWorld());
    auto* there = HudParts::Current<LettersWindow>();
    EXPECT_NE(there, here);
    EXPECT_EQ(&there->InWorld(), &world.InWorld());
}

TEST_F(WindowTest, OpensByNameFromAnyButton) {
    // A name without a window shows a notice that the menu has not been added yet.
    HudActions::Run("letters");
    EXPECT_EQ(canvas.Owner().GetBelow<Label>()->Text(), "Bu menü henüz eklenmedi");
    HudParts::Add<LettersWindow>("letters");
    // Running the same name twice opens and then closes the window.
    HudActions::Run("letters");
    EXPECT_TRUE(HudParts::Current<LettersWindow>()->Visible());
    HudActions::Run("letters");
    EXPECT_FALSE(HudParts::Current<LettersWindow>()->Visible());
}

// ---- Frames

TEST_F(WindowTest, IsMadeWhenItIsFirstOpened) {
    auto& window = *HudParts::Current<LettersWindow>();
    EXPECT_FALSE(window.Visible());
    EXPECT_TRUE(window.rows.empty());
    // The letters are set before opening, while the window has no rows yet. Opening makes all
    // five, though there is only one letter.
    window.letters = {"Selam"};
    ASSERT_TRUE(window.Open());
    EXPECT_EQ(window.rows.size(), 5u);
    Tap(*UiRect::Of(*window.rows[0].part.Element("area_mail")));
    EXPECT_EQ(window.opened, 0);
    Tap(*UiRect::Of(*window.View().Element("btn_close")));
    EXPECT_FALSE(window.Visible());
}

TEST_F(WindowTest, FitsIntoTheScreenWhileItIsSeen) {
    WindowFrame frame({.size = {400, 300}, .maxScale = 1.7f});
    ASSERT_TRUE(frame.Show({10, 0}));
    UiRect& root = frame.View()->Root();
    EXPECT_EQ(root.Position(), Vec2(10, 0));
    // The screen has room for more, so maxScale decides.
    EXPECT_FLOAT_EQ(ScaleOf(root), 1.7f);
    device.screenSize = {300, 200};
    // The new size is announced here and applied to the open window in the next frame.
    device.OnScreenChanged();
    Frame();
    // With 8 kept free on each side, the height allows (200 - 16) / 300 = 0.61 and the width (300
    // - 16) / 400 = 0.71. The smaller one counts.
    EXPECT_FLOAT_EQ(ScaleOf(root), 184.0f / 300);
    // Cropped to 200, the height would allow 0.92, so the width now sets the limit with 0.71.
    frame.Crop(200);
    Frame();
    EXPECT_FLOAT_EQ(ScaleOf(root), 284.0f / 400);
    frame.Hide();
    EXPECT_FALSE(frame.Visible());
}

TEST_F(WindowTest, IsSeenOnceItsPicturesAreDecoded) {
    Files::TemporaryFolder folder;
    Files::Replace(folder.Path() / "UI/Test/late.png", WritePng(1, 1, Bytes{255, 0, 0, 255}));
    Files::Replace(folder.Path() / "UI/Test/late.json", R"({"rect":[0, 0, 90, 90], "children":[
        {"type":"button", "id":"btn", "rect":[0, 0, 90, 90], "children":[
            {"type":"image", "tex":"late", "rect":[0, 0, 90, 90], "uv":[0, 0, 1, 1]}]}]})");
    AssetStore::Mount(folder.Path());
    // The flag is static and holds for every window, so it is put back at the end of the test.
    WindowFrame::AwaitsPictures = true;
    for (const bool inTime : {true, false}) {
        // Drops the picture of the round before, so that it has to be decoded again.
        ZoUifAtlas::Reset();
        // Keeps the decoding from finishing until LetGo is called.
        BusyThreads threads;
        // Half a second passes while the window is made. It is still unseen afterwards, so this
        // time does not use up the wait for pictures.
        WindowFrame window({.resource = "UI/Test/late"}, [&](LayoutView&) { clock_.Pass(0.5); });
        ASSERT_TRUE(window.Show());
        // The atlas returns the same texture that the window draws with, so it can be looked for
        // among the drawn batches.
        const Ref<Texture> picture = ZoUifAtlas::Load("UI/Test/late");
        auto seen = [&] {
            return std::ranges::any_of(Canvas::InOrder(), [&](Canvas* part) {
                return std::ranges::count(part->Drawing().batches, picture, &OverlayBatch::texture) > 0;
            });
        };
        int clicks = 0;
        window.View()->Click("btn", [&] { ++clicks; });
        const Button& button = *window.View()->Get<Button>("btn");
        // A window that cannot be seen yet must not take a tap either.
        Tap(button);
        EXPECT_FALSE(seen() || clicks);
        if (inTime) {
            // Decoding runs on another thread, so the test waits for it to be complete before the
            // next frame.
            threads.LetGo();
            while (!picture->Complete()) std::this_thread::yield();
        }
        // With its picture ready the window appears in the next frame. Without it, half a second
        // of waiting is the limit and it appears all the same.
        Frame(inTime ? 0.01 : 0.5);
        Tap(button);
        EXPECT_TRUE(seen() && clicks);
        window.Hide();
        Frame();
        ASSERT_TRUE(window.Show());
        // Opened again, the window is seen at once only if its picture is complete; otherwise the
        // wait starts anew.
        EXPECT_EQ(seen(), inTime);
    }
    WindowFrame::AwaitsPictures = false;
}

TEST_F(WindowTest, SaysWhyItCannotBeMade) {
    Log::Capture log;
    WindowFrame frame({.resource = "UI/ZO/nothing", .tag = "ZOMOBILE_MAIL_UIF"});
    EXPECT_FALSE(frame.Show());
    // The message carries the tag and the resource, which tells apart windows that fail in the
    // same way.
    EXPECT_TRUE(log.Has("ZOMOBILE_MAIL_UIF: UI/ZO/nothing: UIF missing: UI/ZO/nothing"));
    EXPECT_FALSE(frame.Visible());
}

TEST_F(WindowTest, CheckedButtonsAndPrices) {
    WindowFrame frame({.resource = "UI/Test/letters"});
    // The view can be had and changed though the frame was never shown.
    LayoutView& view = *frame.View();
    auto& image = *view.Get<Image>("btn_inbox");
    Ref<Sprite> normal = image.GetSprite();
    // Checking twice in a row must not take the pressed picture for the normal one, or the last
    // Check with false could not bring the normal one back.
    for (bool on : {true, true, false, true}) frame.Check("btn_inbox", on);
    EXPECT_EQ(image.GetSprite(), std::get<ControlSprites>(view.Get<Button>("btn_inbox")->Look()).pressed);
    frame.Check("btn_inbox", false);
    EXPECT_EQ(image.GetSprite(), normal);

    // Below a million the digits are grouped; from there on three significant digits are kept. The
    // unit is chosen before rounding, so 999,999,999 becomes 1000M and not 1B.
    const std::pair<std::uint64_t, const char*> prices[] = {{0, "0"},
                                                            {999'999, "999,999"},
                                                            {1'000'000, "1M"},
                                                            {1'234'567, "1.23M"},
                                                            {12'345'678, "12.3M"},
                                                            {999'999'999, "1000M"},
                                                            {4'000'000'000, "4B"}};
    for (auto [price, text] : prices) {
        frame.PriceText("str_price", price);
        EXPECT_EQ(view.Get<Label>("str_price")->Text(), text);
    }
    // No price clears the text, while a price of 0 is written as "0".
    frame.PriceText("str_price", std::nullopt);
    EXPECT_EQ(view.Get<Label>("str_price")->Text(), "");
}

// ---- Stacking

TEST_F(WindowTest, WindowsStandAboveTheHotbarAndComeForwardWhenTouched) {
    canvas.SetOrder(100);
    UiRect& hotbar = AddElement(canvas, "Hotbar", Place::At(Corner::BottomLeft, {0, 0}, {100, 50}));
    AddImage(hotbar, "Back", Place::Fill(), {.touch = true});
    RaiseAbove(hotbar, ZoUiCanvas::Hotbar);
    UiRect &first = AddWindow("First"), &second = AddWindow("Second");
    // The dialog stands one step above plain windows, so a touched window comes forward only as
    // far as below it.
    AddWindow("Dialog", 1).SetPosition({0, 250});
    second.SetPosition({150, 0});
    using testing::ElementsAre;
    EXPECT_THAT(InFront(), ElementsAre("Hotbar", "First", "Second", "Dialog"));
    // First covers 440 to 840 across and Second, moved by 150, covers 590 to 990. At 460 only
    // First is hit.
    Tap(Vec2(460, 360));
    EXPECT_THAT(InFront(), ElementsAre("Hotbar", "Second", "First", "Dialog"));
    // This hits the hotbar, which stays behind the windows when touched.
    Tap(Vec2(10, 10));
    EXPECT_THAT(InFront(), ElementsAre("Hotbar", "Second", "First", "Dialog"));
    // A window that is shown again comes in front of the others of its step.
    second.Owner().SetActive(false);
    second.Owner().SetActive(true);
    EXPECT_THAT(InFront(), ElementsAre("Hotbar", "First", "Second", "Dialog"));
    // Placing a window again does not lift it higher: it stands at the canvas's 100 plus 2.
    ZoUiCanvas::PlaceWindowAboveHotbar(first);
    EXPECT_EQ(first.Owner().Get<Canvas>()->Order(), 102);
}

TEST_F(WindowTest, TheHudsCanvasIsWhereWindowsBelong) {
    Canvas& higher = Canvas::Make("Higher", 10);
    EXPECT_EQ(ZoUiCanvas::Find(), &canvas);
    // While the HUD lives, its canvas is chosen even with another at a higher order. Without a HUD
    // the higher canvas is taken.
    World::Shared().Find<TestHud>()->Owner().Destroy();
    EXPECT_EQ(ZoUiCanvas::Find(), &higher);
    // A canvas that receives no input is passed over, since a window there could not be touched.
    higher.Owner().Get<InputReceiver>()->Destroy();
    EXPECT_EQ(ZoUiCanvas::Find(), &canvas);
}

TEST_F(WindowTest, LengthsFollowTheScreensDensity) {
    EXPECT_FLOAT_EQ(ZoTouchUi::Dp(48, nullptr), 96);
    device.density = 480;
    canvas.SetScaling({.factor = 2});
    // At a density of 480 one dp is 480 / 160 = 3 pixels, so 48 give 144. The canvas draws each
    // unit as 2 pixels, which leaves 72.
    EXPECT_FLOAT_EQ(ZoTouchUi::Dp(48, &canvas), 72);
}

// ---- Questions

class MessageBoxTest : public WindowTest {
protected:
    // The name is captured by value and marks the answer, so it is clear which question was
    // answered.
    bool Ask(const std::string& name) {
        return ZoUifMessageBox::Show(
            "Başlık", "Soru?", "Evet", "Hayır", [=, this] { answers.push_back(name + " yes"); },
            [=, this] { answers.push_back(name + " no"); });
    }
    // Searched for at each call, because the box may have been made anew since the last question.
    UiRect& Box() { return *UiRect::Of(*canvas.Owner().Child("ZoUifMessageBox")->Child("NativeUIF")); }
    void TapButton(const char* id) {
        SceneObject* button = Box().Owner().FindBelow(id);
        ASSERT_TRUE(button && button->ActiveInHierarchy()) << id;
        Tap(*UiRect::Of(*button));
    }
    bool Shown() { return Box().Owner().ActiveInHierarchy(); }
    std::vector<std::string> answers;
};

TEST_F(MessageBoxTest, EachAnswerIsGivenOnce) {
    // Time stands still here except for what Pass adds, so the two taps on "btn_no" differ only in
    // the half second between them.
    Clock::Manual clock;
    ASSERT_TRUE(Ask("first"));
    // The second question takes over the open box, and the first never gets an answer.
    ASSERT_TRUE(Ask("second"));
    TapButton("btn_no");
    EXPECT_TRUE(Shown()) << "the finger meant the first";
    clock.Pass(0.5);
    TapButton("btn_no");
    EXPECT_FALSE(Shown());
    ASSERT_TRUE(Ask("third"));
    // The box was closed before this question, so no waiting is needed. Closing gives neither yes
    // nor no, which is why "third" is missing from the answers.
    TapButton("btn_close");
    EXPECT_FALSE(Shown());
    // An answer may ask the next question.
    ZoUifMessageBox::ShowOk("Başlık", "Bitti", "Tamam", [&] { Ask("fourth"); });
    EXPECT_FALSE(Box().Owner().FindBelow("btn_yes")->Active());
    // The box must be done with its own question before it calls back; otherwise it would close
    // the one that the callback has just asked.
    TapButton("btn_ok");
    TapButton("btn_yes");
    EXPECT_EQ(answers, (std::vector<std::string>{"second no", "fourth yes"}));
}

TEST_F(MessageBoxTest, OtherButtonsOfALayoutAreNoAnswer) {
    Files::TemporaryFolder theirs;
    // The name ends in .bytes but the content is JSON, which the loader accepts.
    Files::Replace(theirs.Path() / "UI/ZO/Quorlen/re_message_box.bytes",
                   R"({"rect":[0, 0, 400, 300], "children":[
        {"type":"string", "id":"Text_Message", "rect":[0, 0, 400, 100]},
        {"type":"button", "id":"btn_yes", "rect":[0, 200, 100, 250]},
        {"type":"button", "id":"btn_help", "rect":[200, 200, 300, 250]}]})");
    // Mounted last, this folder comes before the client's own box of the same name. The layout has
    // no "btn_no", and the question works without it.
    AssetStore::Mount(theirs.Path());
    Ask("first");
    TapButton("btn_help");
    ASSERT_TRUE(Shown());
    TapButton("btn_yes");
    EXPECT_EQ(answers, std::vector<std::string>{"first yes"});
}

TEST_F(MessageBoxTest, AnotherClientsQuestionStays) {
    Ask("first");
    Scenes::Register("World_Second", [] { Canvas::Make("Second", 0); });
    World& back = Scenes::Load("World_Second", LoadMode::Additive).InWorld();
    // The second world stays out of sight, so taps still go to the first one.
    back.SetShown(false);
    {
        // The scope ends with the block, so the tap below is looked up in the first world again.
        World::Scope scope(back);
        Ask("second");
    }
    TapButton("btn_yes");
    EXPECT_EQ(answers, std::vector<std::string>{"first yes"});
}

TEST_F(MessageBoxTest, ShrinksOnSmallScreensOnly) {
    Ask("a");
    EXPECT_EQ(ScaleOf(Box()), 1);
    // Taken on the large screen, where the scale is 1, as the measure for the smaller ones.
    Vec2 size = Box().Size();
    // The box leaves 12 free on each side: 300 - 24 = 276. On a screen of 30 only 6 would remain,
    // so the scale stops at 0.1.
    for (auto [screen, scale] : {std::pair(Vec2(300, 400), 276 / size.x), {Vec2(30, 30), 0.1f}}) {
        device.screenSize = screen;
        device.OnScreenChanged();
        // The scale is checked after asking again, with the box fitted to the new screen.
        Ask("b");
        EXPECT_FLOAT_EQ(ScaleOf(Box()), scale);
    }
}

TEST_F(MessageBoxTest, WithoutItsLayoutItAsksInAPlainBox) {
    AssetStore::Reset();
    Log::Capture log;
    // The missing layout is logged, but Show still succeeds. The plain box uses the same names for
    // its parts, so TapButton finds them too.
    EXPECT_TRUE(Ask("a"));
    EXPECT_TRUE(log.Has("ZOMOBILE_MSGBOX_UIF: UIF missing"));
    TapButton("btn_no");
    EXPECT_EQ(answers, std::vector<std::string>{"a no"});
}

}  // namespace ZoMobile
