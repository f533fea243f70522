/*
 * Checks that the system bars are hidden at the start, again after about three seconds, and not
 * while the keyboard is up. A manual clock moves the time, and the FrameLoop step after it lets
 * the component act.
 */
#include "engine/platform/fullscreen.h"

#include <gtest/gtest.h>

#include "base/clock.h"
#include "engine/platform/device.h"
#include "engine/scene/frame_loop.h"
#include "engine/scene/world.h"

using namespace ZoMobile;

struct BarsDevice : Device {
    int hidden = 0;
    bool HasSystemBars() const override { return true; }
    void HideSystemBars() override { ++hidden; }
};

TEST(Fullscreen, HidesTheBarsAgainUnlessTheKeyboardIsUp) {
    BarsDevice device;
    Device::Use(&device);
    Clock::Manual clock;
    ZoFullscreen::Boot();
    auto hiddenIn = [&](double seconds) {
        int before = device.hidden;
        clock.Pass(seconds);
        FrameLoop::Step();
        return device.hidden - before;
    };
    EXPECT_GE(hiddenIn(0), 1) << "at once";
    EXPECT_EQ(hiddenIn(2.9), 0);
    // 2.9 and 0.2 make 3.1 seconds since the last hiding, past the interval that 2.9 alone did not
    // reach.
    EXPECT_EQ(hiddenIn(0.2), 1);
    device.ShowKeyboard(true);
    EXPECT_EQ(hiddenIn(3.1), 0);
    device.ShowKeyboard(false);
    EXPECT_EQ(hiddenIn(3.1), 1);
    FrameLoop::Focus(true);
    EXPECT_EQ(hiddenIn(0.1), 0);
    EXPECT_EQ(device.hidden, 5);
    FrameLoop::Reset();
    Device::Use(nullptr);
}

// The default device reports no bars, so Boot makes no object.
TEST(Fullscreen, NeedsADeviceWithBars) {
    ZoFullscreen::Boot();
    EXPECT_EQ(World::Shared().FindNamed("ZoFullscreen"), nullptr);
}
