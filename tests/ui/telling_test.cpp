/*
 * Follows a notice from ZoTaskbar to the place where it can be read: the line above the hotbar, or
 * the toast found as ACS_SocialStatus. The fixture adds a small taskbar with a real label and
 * makes it the one that the static calls reach. Tests send a notice, run frames and then read both
 * places, because texts come and go with the frames.
 */
#include "ui/taskbar.h"
#include "ui/ui_canvas.h"
#include "ui_rig.h"

namespace ZoMobile {

namespace {

/// A HUD of 1280 by 720 with a line for notices at its foot.
class WhatIsTold : public UiTest {
protected:
    struct Taskbar final : ZoTaskbar {
        // The label goes on the canvas above this object, so the taskbar must already stand in the
        // scene when it is created.
        void OnCreated() override {
            ZoClientInstance<ZoTaskbar>::Set(this);
            auto& around = *Owner().GetAbove<Canvas>();
            line_ = &AddLabel(around, "Line", Place::At(Corner::Bottom, {0, 0}, {300, 20}), "", {.size = 14});
            ZoUiCanvas::PlaceWindowAboveHotbar(line_->Rectangle());
        }
        void Bind(TarrowOnlineSession&) override {}
        void OnFrame() override {
            // A text that has run out stays on the label until this frame step empties it.
            if (!LineTaken()) line_->SetText("");
        }
        std::string Line() const { return line_->Text(); }
    };

    std::string Toast() const {
        const SceneObject* toast = canvas.Owner().FindBelow("ACS_SocialStatus");
        return toast && toast->Active() ? toast->GetBelow<Label>()->Text() : "";
    }
    // The reference has the shape of a 1920 by 1080 screen, so there one unit is 1.2 pixels.
    Canvas& Cover(int order) {
        Canvas& cover = Canvas::Make("Cover", order, {.reference = {1600, 900}, .match = 1});
        AddImage(cover, "Ground", Place::Fill(), {.color = Rgb(0x102030)});
        return cover;
    }

    Taskbar& bar = AddElement(canvas, "Taskbar", Place::Fill()).Owner().Add<Taskbar>();
};

}  // namespace

TEST_F(WhatIsTold, StandsInTheLineOnlyWhereItCanBeRead) {
    device.keyboardShare = 0.5f;
    Image& window = AddImage(canvas, "Window", Place::At(Corner::Bottom, {0, 0}, {600, 500}));
    ZoUiCanvas::PlaceWindowAboveHotbar(window.Rectangle());
    // The cases below hold references, so both strings need names that outlive the loop.
    const std::string shortText = "Klan dolu.", longText(90, 'a');
    const struct {
        bool window, keyboard;
        const std::string& text;
        bool inLine;
    } cases[] = {{false, false, shortText, true},
                 {false, false, longText, false},
                 {true, false, shortText, false},
                 {false, true, shortText, false}};
    for (const auto& [covered, keyboard, text, inLine] : cases) {
        window.Owner().SetActive(covered);
        device.ShowKeyboard(keyboard);
        Frame();
        ZoTaskbar::Notify(text);
        Frame();
        EXPECT_EQ(bar.Line(), inLine ? text : "");
        EXPECT_EQ(Toast(), inLine ? "" : text);
        // Twelve seconds end the notice and the next frame clears it, so the following case starts
        // with both places empty.
        Frame(12);
        Frame();
        EXPECT_EQ(bar.Line() + Toast(), "");
    }
}

TEST_F(WhatIsTold, GoesOnInAToastWhenTheLineIsLost) {
    ZoTaskbar::Notify("Parti daveti gönderildi: Marisk");
    Frame();
    // Report takes the line over, and the notice that stood there moves on to the toast.
    ZoTaskbar::Report("Ateş Topu gönderildi");
    Frame();
    EXPECT_EQ(bar.Line(), "Ateş Topu gönderildi");
    EXPECT_EQ(Toast(), "Parti daveti gönderildi: Marisk");
}

TEST_F(WhatIsTold, WaitsBehindALoadingScreen) {
    device.screenSize = {1920, 1080};  // where a scaled picture ends a part of a pixel before the edge
    Canvas& loading = Cover(32000);
    // The second "bir" replaces the first and waits at the end, which puts "iki" before it.
    for (const char* text : {"bir", "iki", "bir"}) ZoTaskbar::Notify(text);
    // Twenty seconds are more than a shown notice lasts, so time spent behind the cover does not
    // count.
    Frame(20);
    EXPECT_EQ(bar.Line() + Toast(), "");
    loading.Owner().SetActive(false);
    Frame();
    EXPECT_EQ(bar.Line(), "iki");
    ZoTaskbar::Notify("üç");
    ZoTaskbar::Notify("dört");
    std::vector<std::string> lines;
    // Only changes of the text are kept. "üç" never reaches the line, because "dört" was sent
    // while it still waited.
    for (int i = 0; i < 100; ++i) {
        Frame();
        if (lines.empty() || lines.back() != bar.Line()) lines.push_back(bar.Line());
    }
    EXPECT_THAT(lines, testing::ElementsAre("iki", "bir", "dört", ""));
}

}  // namespace ZoMobile
