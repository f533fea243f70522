/*
 * Steps a manual clock through a frame, a rest of 60 seconds and a slow frame, and compares game
 * time, running time and frame times.
 */
#include "base/clock.h"

#include <gtest/gtest.h>

namespace ZoMobile {

TEST(Clock, GameTimeGoesOnWhileTheAppRests) {
    Clock::Manual clock;
    clock.Frame();
    const float before = Clock::Time();
    const double running = Clock::RunningSeconds();
    clock.Pass(60);
    Clock::EndRest();
    clock.Frame();
    EXPECT_NEAR(Clock::Time() - before, 60, 0.1) << "a cooldown of a minute is over";
    EXPECT_LT(Clock::RunningSeconds() - running, 1) << "a world that loads has lost no time";
    EXPECT_LT(Clock::FrameTime(), 0.5f) << "nobody walks for a minute at once";
    EXPECT_LT(Clock::SmoothFrameTime(), 0.1f) << "nor are the next frames thought to last";
    // These 10 seconds may add less than one to the game time, because no EndRest announced them.
    clock.Frame(10);
    EXPECT_LT(Clock::Time() - before, 61) << "a slow frame is no rest";
}

}  // namespace ZoMobile
