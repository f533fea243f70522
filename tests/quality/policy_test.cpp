/*
 * Tests the rules for distances, posing, frame rates and skill effects, which are plain functions
 * of their arguments, and the requests for a display rate. The rules are checked on both sides of
 * their borders. For the display a Phone stands in as the current device and notes each rate it is
 * asked for.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "engine/platform/device.h"
#include "quality/display_refresh.h"
#include "quality/performance_policy.h"

using namespace ZoMobile;
using Policy = ZoPerformancePolicy;

// The rule takes the squared distance but a plain limit. The cases fit a margin of 5 percent,
// though at least 5: 150 holds up to 157.5, 60 up to 65.
TEST(PerformancePolicy, WhatIsVisibleStaysALittleBeyondTheLimit) {
    auto inRange = [](float distance, float limit, bool was) {
        return Policy::InRange(distance * distance, limit, was);
    };
    EXPECT_TRUE(inRange(157, 150, true));
    EXPECT_FALSE(inRange(158, 150, true));
    EXPECT_FALSE(inRange(151, 150, false));
    EXPECT_TRUE(inRange(65, 60, true));
    EXPECT_FALSE(inRange(66, 60, true));
}

TEST(PerformancePolicy, DistanceIsAlwaysUsable) {
    EXPECT_EQ(Policy::Distance(20), 50);
    EXPECT_EQ(Policy::Distance(1000), 500);
    // NaN fails every comparison, so a clamp to 50 and 500 would let it through; it needs its own
    // answer.
    EXPECT_EQ(Policy::Distance(NAN), 150);
}

// Hidden figures at 30 are still posed without a pause, at 40 they wait 0.2 seconds. Low detail
// slows a visible one at 40 already, and with the feature disabled distance does not count.
TEST(PerformancePolicy, FarAndHiddenFiguresArePosedLessOften) {
    struct {
        float distance;
        bool visible, enabled;
        ZoDetail detail;
        float interval;
    } cases[] = {{30, false, true, ZoDetail::Low, 0},          {100, true, true, ZoDetail::High, 1 / 30.0f},
                 {170, true, true, ZoDetail::High, 1 / 15.0f}, {40, false, true, ZoDetail::High, 0.2f},
                 {40, true, true, ZoDetail::Low, 1 / 30.0f},   {400, false, false, ZoDetail::Low, 0}};
    for (const auto& c : cases)
        EXPECT_FLOAT_EQ(Policy::SampleInterval(c.distance, c.visible, c.enabled, c.detail), c.interval)
            << c.distance;
}

// On a phone, 120 hertz shows 60 frames evenly, two refreshes each. 90 hertz cannot, so the cap
// rises to 90. Without the mobile flag 75 hertz takes 60 as it is.
TEST(PerformancePolicy, FrameRatesFitTheDisplay) {
    struct {
        int fps;
        bool mobile;
        double display;
        bool supported;
        int cap;
    } cases[] = {{90, true, 60, false, 90},  {60, true, 120, true, 60}, {60, true, 90, false, 90},
                 {120, true, 0, false, 120}, {60, true, 0, true, 60},   {-1, false, 60, true, -1},
                 {60, false, 75, true, 60},  {50, false, 60, false, 50}};
    for (const auto& c : cases) {
        EXPECT_EQ(Policy::SupportsFps(c.fps, c.mobile, c.display), c.supported) << c.fps << " " << c.display;
        EXPECT_EQ(Policy::FrameCap(c.fps, c.mobile, c.display), c.cap) << c.fps << " " << c.display;
    }
}

// The third argument is a squared distance: 100 lies within 20, whose square is 400, and 500 does
// not. The budget is full at 6 of 6. The second flag lifts both limits.
TEST(PerformancePolicy, SkillsOfOthersHaveABudget) {
    EXPECT_TRUE(Policy::AllowRemoteSkillVisual(true, false, 100, 20, 5, 6));
    EXPECT_FALSE(Policy::AllowRemoteSkillVisual(true, false, 100, 20, 6, 6));
    EXPECT_FALSE(Policy::AllowRemoteSkillVisual(true, false, 500, 20, 0, 6));
    EXPECT_TRUE(Policy::AllowRemoteSkillVisual(true, true, 500, 20, 9, 6));
}

namespace {
struct Phone final : Device {
    std::vector<float> asked;
    Phone() {
        phone = true;
        refreshRates = {120, 60, 90};
        Use(this);
        ZoDisplayRefresh::ResetStatics();
    }
    ~Phone() override { Use(nullptr); }
    bool AskRefreshRate(float hertz) override {
        asked.push_back(hertz);
        return true;
    }
};
}  // namespace

TEST(DisplayRefresh, AsksForTheLowestRateThatFits) {
    Phone phone;
    // The repeated 60 is not asked again, and neither -1 nor 45 adds a request after 120.
    for (int fps : {60, 60, 90, 120, -1, 45}) ZoDisplayRefresh::Request(fps);
    EXPECT_EQ(phone.asked, (std::vector<float>{60, 90, 120}));
    EXPECT_TRUE(ZoDisplayRefresh::Supports(120, true));
    phone.refreshRates.clear();
    EXPECT_FALSE(ZoDisplayRefresh::Supports(120, true));
}
