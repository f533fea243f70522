/*
 * Checks how Input turns queued events into the state of a frame. Push stores events and
 * BeginFrame applies them, so the tests push, begin a frame and then look. Pressed, began, ended
 * and moved describe one frame, while held keys and resting fingers last beyond it.
 */
#include "engine/platform/input.h"

#include <gtest/gtest.h>

using namespace ZoMobile;
using Kind = InputEvent::Kind;

struct InputTest : testing::Test {
    // Input's state is static and would otherwise leak from one test into the next.
    InputTest() { Input::Reset(); }
    ~InputTest() override { Input::Reset(); }
    static void Finger(Kind kind, int pointer, Vec2 position) {
        Input::Push({.kind = kind, .pointer = pointer, .position = position});
    }
};

TEST_F(InputTest, EventsCountFromTheNextFrameAndForThatFrameOnly) {
    Input::Push({.kind = Kind::KeyDown, .key = Key::Return});
    EXPECT_FALSE(Input::KeyPressed(Key::Return));
    Input::BeginFrame();
    EXPECT_TRUE(Input::KeyPressed(Key::Return));
    // A repeat from a key kept down is not a new press, though the key still counts as held.
    Input::Push({.kind = Kind::KeyDown, .key = Key::Return, .repeated = true});
    Input::BeginFrame();
    EXPECT_FALSE(Input::KeyPressed(Key::Return));
    EXPECT_TRUE(Input::KeyHeld(Key::Return));
    Input::Push({.kind = Kind::KeyUp, .key = Key::Return});
    Input::BeginFrame();
    EXPECT_FALSE(Input::KeyHeld(Key::Return));
}

TEST_F(InputTest, TouchesFollowTheirFingers) {
    Finger(Kind::PointerDown, 0, {10, 10});
    Finger(Kind::PointerDown, 1, {50, 50});
    Finger(Kind::PointerMove, 1, {53, 54});
    Input::BeginFrame();
    ASSERT_EQ(Input::Touches().size(), 2u);
    EXPECT_TRUE(Input::Touches()[1].began);
    EXPECT_EQ(Input::Touches()[1].moved, Vec2(3, 4));

    Finger(Kind::PointerUp, 0, {10, 12});
    Input::BeginFrame();
    // A lifted finger stays listed for the frame of its lifting, so that its end can be seen, and
    // is gone in the next.
    ASSERT_EQ(Input::Touches().size(), 2u);
    EXPECT_TRUE(Input::Touches()[0].ended);
    EXPECT_EQ(Input::Touches()[0].moved, Vec2(0, 2));
    EXPECT_EQ(Input::Touches()[1].moved, Vec2(0));

    Input::BeginFrame();
    ASSERT_EQ(Input::Touches().size(), 1u);
    EXPECT_EQ(Input::Touches()[0].pointer, 1);
}

TEST_F(InputTest, ATapWithinOneFrameIsNotLost) {
    Finger(Kind::PointerDown, 0, {10, 10});
    Finger(Kind::PointerUp, 0, {10, 10});
    Finger(Kind::PointerDown, 0, {90, 10});
    Input::BeginFrame();
    // The second press with pointer 0 opens a new touch, so a pointer number can appear twice in a
    // frame.
    ASSERT_EQ(Input::Touches().size(), 2u);
    EXPECT_TRUE(Input::Touches()[0].began && Input::Touches()[0].ended);
    EXPECT_TRUE(Input::Touches()[1].began && !Input::Touches()[1].ended);
}
