/*
 * Checks that a window has its device measured again when the display's orientation changes, even
 * if its size stays the same.
 */
#include "engine/platform/window.h"

#include <SDL2/SDL_events.h>
#include <gtest/gtest.h>

#include "engine/platform/device.h"

using namespace ZoMobile;

/// Its notch is at the side that was the left one at first.
struct NotchedPhone : Device {
    void Measured() override { safeArea = {upsideDown ? 0.0f : 60, 0, screenSize.x - 60, screenSize.y}; }
    bool upsideDown = false;
};

TEST(Window, APhoneThatIsTurnedUpsideDownHasItsNotchElsewhere) {
    NotchedPhone phone;
    Device::Use(&phone);
    {
        // The inner scope ends the window while the phone is still in use.
        Window window({.width = 640, .height = 360, .offscreen = true});
        EXPECT_EQ(phone.SafeArea(), (Rect{60, 0, 580, 360}));
        phone.upsideDown = true;
        SDL_Event turned{.display = {.type = SDL_DISPLAYEVENT, .event = SDL_DISPLAYEVENT_ORIENTATION}};
        // The event goes through SDL's queue; Pump takes it out, which leads to Measured.
        SDL_PushEvent(&turned);
        EXPECT_TRUE(window.Pump());
        EXPECT_EQ(phone.SafeArea(), (Rect{0, 0, 580, 360}));
    }
    Device::Use(nullptr);
}
