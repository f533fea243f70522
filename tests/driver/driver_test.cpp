/*
 * Plays short scripts on one page of canvas elements and checks what reached them, or which
 * message a faulty script gives. The page, a manual clock and the frame loop stand in for the
 * client, so each frame is stepped here. Callbacks of the elements write into the fixture, where
 * the tests read the result.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

#include "base/clock.h"
#include "base/errors.h"
#include "engine/canvas/elements.h"
#include "engine/scene/frame_loop.h"
#include "tests/driver/script.h"

using namespace ZoMobile;

/// A small page that remembers what was done to it.
struct DriverTest : testing::Test {
    DriverTest() {
        FrameLoop::Reset();
        StartCanvases();
        Canvas& canvas = Canvas::Make("Page", 0);
        AddButton(canvas, "Enter", Place::At({0, 0}, {0, 0}, {100, 50}), {}, "Go in", {},
                  [this] { done += "enter "; });
        field = &AddInputField(canvas, "Name", Place::At({0, 0}, {0, 100}, {200, 50}), {}, {});
        AddSlider(canvas, "Volume", Place::At({0, 0}, {0, 200}, {200, 50}), {}, {}, 20,
                  [this](float value) { volume = value; });
        // Covers 20 by 20 pixels of the Enter button's corner and takes touches there. Taps on the
        // button must still get through beside it.
        AddImage(canvas, "Cover", Place::At({0, 0}, {0, 0}, {20, 20}), {.touch = true});
    }
    ~DriverTest() override { FrameLoop::Reset(); }

    void Play(std::string_view script) {
        Routine play = Driver::Play(Driver::ReadScript(script), "");
        // The script steps first and the frame loop after it, so input pushed by a step is handled
        // in the same round. 5,000 rounds with 1 ms of sleep are far less than the 60 real seconds
        // of the default patience, so a wait that should time out needs a short one of its own.
        for (int frame = 0; play.Step(); ++frame) {
            ASSERT_LT(frame, 5000) << "the script hangs";
            clock.Pass(1.0 / 30);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));  // patience has its real time too
            FrameLoop::Step();
        }
    }
    /// What is wrong with a script.
    std::string Fault(std::string_view script) {
        try {
            Play(script);
        } catch (const DataError& error) {
            return error.what();
        }
        return "";
    }

    Clock::Manual clock;
    std::string done;
    Ref<InputField> field;
    float volume = 0;
};

TEST_F(DriverTest, PlaysWhatAPlayerDoes) {
    Play(R"(
        # by text, name and place
        wait "Go in"
        tap "Go in"
        tap Page/Enter
        tap 50,25
        tap Name
        type "Selvora Işık"
        key Backspace
        drag Volume 80,0
        end
        tap Nowhere
    )");
    // Text, path and pixel each press the button once. The last line of the script names nothing
    // on the page, but end stops the reading before it.
    EXPECT_EQ(done, "enter enter enter ");
    // Backspace takes away one letter, not one byte.
    EXPECT_EQ(field->Text(), "Selvora Işı");
    EXPECT_GT(volume, 0.7f);
}

TEST_F(DriverTest, SaysWhereAScriptFails) {
    EXPECT_EQ(Fault("\ntap Nowhere"), "line 2: Nowhere is not on the screen");
    // The message shows only the opening quote because words are kept that way. A patience of 0.1
    // is over after 300 real milliseconds.
    EXPECT_EQ(Fault("wait 0.1 \"Lost\""), "line 1: \"Lost did not appear in time");
    EXPECT_EQ(Fault("fly"), "line 1: no step is called fly");
    EXPECT_EQ(Fault("tap"), "line 1: tap takes other words");
    EXPECT_EQ(Fault("tap \"Go"), "line 1: a text without its closing quote");
    // Made last and filling the page, it lies above the button and takes its touches.
    AddImage(*field->Owner().Parent(), "Curtain", Place::Fill(), {.touch = true});
    EXPECT_EQ(Fault("tap Enter"), "line 1: Enter lies below Curtain");
    EXPECT_EQ(done, "");
}
