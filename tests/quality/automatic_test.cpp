/*
 * Tests two controllers that trade picture quality for speed, using simulated frames instead of a
 * real device. Each fixture's Play() asks a callback what the next frame costs at the present
 * quality, hands that to the controller and notes when the quality changes, which closes the loop
 * between quality and speed. The tests then compare the noted changes and the waits between them.
 * Both controllers keep state outside the fixtures, so the constructors reset it.
 */
#include <gmock/gmock.h>
#include <functional>

#include "base/clock.h"
#include "base/settings.h"
#include "engine/platform/frame_pace.h"
#include "quality/automatic/hd_auto.h"
#include "quality/automatic/render_scale.h"

namespace ZoMobile {

namespace {

using testing::ElementsAre;
using testing::FloatNear;
using testing::Pointwise;

/// A device whose frame rate depends on the step of the ladder.
class GroundLadder : public testing::Test {
protected:
    GroundLadder() {
        Settings::Reset();
        ZoHdAuto::ResetStatics();
        FramePace::SetCap(0);
    }
    // The cap outlives the fixture; a test that leaves it at 30 would otherwise lower the target
    // of the tests after it.
    ~GroundLadder() override { FramePace::SetCap(0); }

    // Folds both settings into one number: Hd 1 with grass 0 is step 1, Hd 2 with grass 0 is 5, Hd
    // 2 with grass 3 is 8. Four steps per Hd fit a mapGrass limit of 3; under a lower limit the
    // numbering has gaps.
    int Step() const {
        return ZoHdAuto::Hd(options) == 0 ? 0 : ZoHdAuto::Hd(options) * 4 + ZoHdAuto::Grass(options) - 3;
    }
    void Play(float seconds, const std::function<float(int)>& rateAt, bool measuring = true) {
        for (const float end = Clock::UnscaledTime() + seconds; Clock::UnscaledTime() < end;) {
            const int before = Step();
            // The frame's length follows from the step before the tick, so a change of step is
            // felt from the next frame on.
            clock.Frame(1 / rateAt(before));
            ZoHdAuto::Tick(options, Clock::UnscaledTime(), measuring);
            if (Step() == before) continue;
            steps.push_back(Step());
            times.push_back(Clock::UnscaledTime());
        }
    }

    Clock::Manual clock;
    ZoPerformanceOptions options{.mapGroundHd = 2, .mapGrass = 3, .hdFpsFloor = 30};
    std::vector<int> steps;
    std::vector<float> times;
};

// The record holds the floor, both limits and the step. Step 99 is cut to 8, while a record made
// under floor 25 or with an unreadable step falls back to 1.
TEST_F(GroundLadder, StartsWhereTheLastRunEndedAndKeepsItsPlaceUnderNewLimits) {
    for (const auto& [stored, step] : {std::pair("", 1),
                                       {"30|2|3|99", 8},
                                       {"30|2|3|0", 0},
                                       {"25|2|3|7", 1},
                                       {"30|2|3|x", 1},
                                       {"30|2|3|7", 7}}) {
        // The record is read at the first use after a reset, so the text set below still counts.
        ZoHdAuto::ResetStatics();
        Settings::SetText("ZO.HdAuto.v1", stored);
        EXPECT_EQ(Step(), step) << stored;
    }
    // Step 7 is Hd 2 with grass 2. With grass limited to 1 there are two steps per Hd, which makes
    // Hd 2 with grass 1 the fourth and last.
    options.mapGrass = 1;
    EXPECT_EQ(std::pair(ZoHdAuto::Hd(options), ZoHdAuto::Grass(options)), std::pair(2, 1));
    EXPECT_EQ(ZoHdAuto::Last(), 4);
}

TEST_F(GroundLadder, StandsStillWithoutAFloorAndWhileNothingIsMeasured) {
    Play(
        30, [](int) { return 5; }, false);
    EXPECT_EQ(Step(), 1);
    // Without a floor there is nothing to defend, so the limits apply in full even at 5 frames a
    // second.
    options.hdFpsFloor = 0;
    Play(30, [](int) { return 5; });
    EXPECT_EQ(Step(), 8);
}

// 25 is a little below the floor of 30: three seconds change nothing, two more lead from 8 to 7.
// 15 is half the floor and halves the step, 7 to 3. There 31 holds the floor but is not enough to
// climb.
TEST_F(GroundLadder, HalvesWhenVerySlowAndOtherwiseWaitsForASecondWindow) {
    Settings::SetText("ZO.HdAuto.v1", "30|2|3|8");
    int told = 0;
    Subscription listening = ZoHdAuto::Changed.Subscribe([&] { ++told; });
    Play(3, [](int) { return 25; });
    EXPECT_THAT(steps, ElementsAre());
    Play(2, [](int) { return 25; });
    Play(30, [](int step) { return step > 3 ? 15 : 31; });
    EXPECT_THAT(steps, ElementsAre(7, 3));
    EXPECT_EQ(told, 2);
    EXPECT_EQ(Settings::GetText("ZO.HdAuto.v1"), "30|2|3|3");
}

TEST_F(GroundLadder, TriesAFailedStepAgainEverLater) {
    Play(2800, [](int step) { return step > 2 ? 25 : 40; });
    std::vector<float> waits;
    // The steps run 2, 3, 2, 3 and so on, since step 3 is too slow. From index 2 each pair is a
    // fall back to 2 and the next try; the wait doubles from 60 seconds and ends at 900.
    for (std::size_t i = 2; i + 1 < steps.size(); i += 2) {
        ASSERT_EQ(std::pair(steps[i], steps[i + 1]), std::pair(2, 3));
        waits.push_back(times[i + 1] - times[i]);
    }
    EXPECT_THAT(waits, Pointwise(FloatNear(2.2f), {60.f, 120.f, 240.f, 480.f, 900.f, 900.f}));
}

// 29 misses the floor of 60 but nearly fills the cap of 30, so the ladder is climbed to its top.
TEST_F(GroundLadder, AsksForNoMoreThanTheFrameCap) {
    options.hdFpsFloor = 60;
    FramePace::SetCap(30);
    Play(150, [](int) { return 29; });
    EXPECT_THAT(steps, ElementsAre(2, 3, 4, 5, 6, 7, 8));
}

/// A device whose frames depend on what it is asked to draw.
class RenderScale : public testing::Test {
protected:
    struct Cost {
        float frame, gpu = 0;
    };
    RenderScale() { RenderScaleControl::ResetSmooth(); }
    void Apply() { control.ApplyResolutionSettings(options, frame); }
    void Smooth(bool msaa = false) {
        options.smoothMode = true;
        options.msaaOff = !msaa;
        Apply();
    }
    void Play(float seconds, const std::function<Cost()>& device) {
        for (const double end = now + seconds; now < end;) {
            const Cost cost = device();
            frame.now = float(now += cost.frame / 1000);
            frame.milliseconds = cost.frame;
            // The stamp marks a new measurement. Without a gpu cost the old timing stays in the
            // frame under its old stamp.
            if (cost.gpu > 0) frame.graphics = {cost.gpu, ++stamp};
            const float before = pipeline.renderScale;
            control.UpdateResolution(options, frame);
            if (pipeline.renderScale == before) continue;
            scales.push_back(pipeline.renderScale);
            times.push_back(frame.now);
        }
    }
    static auto Scales(std::vector<float> expected) {
        return Pointwise(FloatNear(0.001f), std::move(expected));
    }

    RenderPipeline pipeline;
    RenderScaleControl control{pipeline, {.samples = 4}};
    ZoPerformanceOptions options{.preserveVisualQuality = false};
    ScaleFrame frame{.screen = {2400, 1080}, .frameCap = 60};
    double now = 0;
    std::int64_t stamp = 0;
    std::vector<float> scales, times;
};
constexpr float Fluent = 16.7f;

// The results fit the largest of height / side, 0.75 and 720 / side, cut to 1: 540 of 800 gives
// 720 / 800 = 0.9. Height 0 sets no limit.
TEST_F(RenderScale, TheChosenHeightLimitsIt) {
    for (const auto& [height, side, most] : {std::tuple(720, 1080, 0.75f),
                                             {540, 1080, 0.75f},
                                             {900, 1080, 0.8333f},
                                             {1080, 720, 1},
                                             {540, 800, 0.9f},
                                             {0, 1440, 1}}) {
        options.renderHeight = height;
        frame.screen.y = float(side);
        Play(0.01f, [] { return Cost{Fluent}; });
        Apply();
        EXPECT_NEAR(pipeline.renderScale, most, 0.001f) << height << " of " << side;
    }
    EXPECT_EQ(pipeline.samples, 4);
    options.msaaOff = true;
    Apply();
    EXPECT_EQ(pipeline.samples, 1);
}

// Missing, repeated and loading-time measurements change nothing, however slow the frames. Falls
// go by 0.05, raises by 0.025.
TEST_F(RenderScale, DynamicResolutionFollowsTheGraphicsTimeAlone) {
    options.dynamicResolution = true;
    Apply();
    Play(10, [] { return Cost{50}; });
    frame.loading = true;
    Play(10, [] { return Cost{50, 20}; });
    frame.loading = false;
    Play(10, [] { return Cost{50}; });  // the same timing again and again
    Play(10, [] { return Cost{50, 19}; });
    EXPECT_THAT(scales, ElementsAre());
    Play(10, [] { return Cost{Fluent, 20}; });
    Play(4.5f, [] { return Cost{Fluent, 13}; });
    EXPECT_THAT(scales, Scales({0.95f, 0.9f, 0.85f, 0.875f, 0.9f}));
}

TEST_F(RenderScale, SmoothModeIgnoresOneSlowSecondAndGivesUpSamplesBeforeManyPixels) {
    Smooth(true);
    Play(5, [] { return Cost{Fluent}; });
    Play(0.7f, [] { return Cost{20}; });
    Play(5, [] { return Cost{Fluent}; });
    EXPECT_THAT(scales, ElementsAre());
    Play(20, [&] { return Cost{pipeline.renderScale > 0.86f ? 20 : Fluent}; });
    EXPECT_THAT(scales, Scales({0.95f, 0.9f, 0.85f}));
    EXPECT_EQ(pipeline.samples, 1);

    // Assigning the empty pipeline keeps its address, so both controls work on the same one. The
    // new control starts at 0.85 because the smooth state is shared.
    RenderScaleControl nextWorld(pipeline = {}, {.samples = 4});
    nextWorld.ApplyResolutionSettings(options, frame);
    EXPECT_NEAR(pipeline.renderScale, 0.85f, 0.001f);
    Play(200, [] { return Cost{Fluent}; });
    EXPECT_EQ(std::pair(pipeline.renderScale, pipeline.samples), std::pair(1.0f, 4));
}

TEST_F(RenderScale, AFailedRaiseIsTriedAgainEverLater) {
    Smooth();
    // 25 ms costs a step of 0.1 where 20 ms costs 0.05. The waits double from 20 seconds and end
    // at 180.
    Play(560, [&] { return Cost{pipeline.renderScale > 0.91f ? 25 : Fluent}; });
    // One large step down; each try from then on lasts a second.
    std::vector<float> waits;
    for (std::size_t i = 2; i + 1 < scales.size(); i += 2) {
        EXPECT_THAT((std::vector{scales[i], scales[i + 1]}), Scales({0.9f, 0.95f}));
        waits.push_back(times[i + 1] - times[i]);
    }
    EXPECT_THAT(waits, Pointwise(FloatNear(1.1f), {20.f, 40.f, 80.f, 160.f, 180.f}));
}

// At 0.85 the load of 22 takes 15.9 ms, at 0.9 it takes 17.8, more than a frame has. After one
// failed raise the measured time tells this in advance.
TEST_F(RenderScale, GraphicsTimesSpareARaiseThatMustFail) {
    Smooth();
    float load = 22;
    auto device = [&] {
        const float gpu = load * pipeline.renderScale * pipeline.renderScale;
        return Cost{gpu > Fluent ? 20 : Fluent, gpu};
    };
    Play(300, device);
    EXPECT_THAT(scales, Scales({0.95f, 0.9f, 0.85f, 0.9f, 0.85f}));
    load = 10;
    Play(30, device);
    EXPECT_EQ(pipeline.renderScale, 1);
}

TEST_F(RenderScale, WhereFewerPixelsDoNotHelpItComesBackAndStays) {
    Smooth();
    Play(200, [] { return Cost{30}; });
    EXPECT_THAT(scales, Scales({0.9f, 0.8f, 0.7f, 0.6f, 0.5f, 1}));
}

TEST_F(RenderScale, SamplesThatFailTheirTrialRestForTenMinutes) {
    Smooth(true);
    std::vector<double> trials;
    int before = pipeline.samples;
    Play(1000, [&] {
        // The exchange returns the count of the frame before, so a trial is noted in the frame
        // where samples rise.
        if (std::exchange(before, pipeline.samples) < pipeline.samples) trials.push_back(now);
        return Cost{pipeline.samples > 1 ? 20 : Fluent};
    });
    ASSERT_EQ(trials.size(), 2u);
    EXPECT_NEAR(trials[1] - trials[0], 601, 2);
}

}  // namespace

}  // namespace ZoMobile
