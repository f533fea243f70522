/*
 * Checks how routines run, nest, fail and end, with and without a RoutineRunner. Outer waits for
 * Inner, and both append a mark to one string at each step, with "!" from a Guard when a routine's
 * locals are destroyed. The expected strings therefore show the order of steps and of cleaning up
 * together. Time comes from a manual clock, so nothing moves on unless a test begins a frame.
 */
#include "base/async/routine.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

#include "base/clock.h"

namespace ZoMobile {

namespace {
struct Guard {
    std::string& calls;
    ~Guard() { calls += "!"; }
};

Routine Inner(std::string& calls, bool fail) {
    Guard guard{calls};
    calls += "1";
    co_await NextFrame();
    calls += "2";
    if (fail) throw std::runtime_error("inner");
}

Routine Outer(std::string& calls, bool fail) {
    Guard guard{calls};
    calls += "a";
    try {
        co_await Inner(calls, fail);
        calls += "b";
    } catch (const std::runtime_error& error) {
        calls += error.what();
    }
    co_await Seconds(1);
    calls += "c";
}
}  // namespace

TEST(Routine, RunsItsFirstStepAtOnceAndOthersToTheirEnd) {
    Clock::Manual clock;
    RoutineRunner runner;
    std::string calls;
    auto handle = runner.Start(Outer(calls, false));
    EXPECT_EQ(calls, "a1");
    runner.StepAll();
    EXPECT_EQ(calls, "a1") << "no new frame has begun";
    clock.Frame(0.1);
    runner.StepAll();
    EXPECT_EQ(calls, "a12!b");
    // Four frames of 0.3 make 1.2 seconds, past the wait of one second, yet the routine stays
    // active until StepAll resumes it.
    for (int frame = 0; frame < 4; ++frame) clock.Frame(0.3);
    EXPECT_TRUE(handle.Active());
    runner.StepAll();
    EXPECT_EQ(calls, "a12!bc!");
    EXPECT_FALSE(handle.Active());
    EXPECT_TRUE(runner.Empty());
}

TEST(Routine, HandsErrorsToWhoeverWaits) {
    Clock::Manual clock;
    std::string calls;
    Routine routine = Outer(calls, true);
    routine.Step();
    clock.Frame();
    routine.Step();
    EXPECT_EQ(calls, "a12!inner");
}

TEST(Routine, RunsItsGuardsWhenDroppedEarlyInnermostFirst) {
    std::string calls;
    {
        RoutineRunner runner;
        runner.Start(Outer(calls, false));
    }
    EXPECT_EQ(calls, "a1!!");
}

TEST(Routine, MayStopItselfThroughItsOwnHandle) {
    Clock::Manual clock;
    RoutineRunner runner;
    RoutineRunner::Handle handle;
    int steps = 0;
    auto stopsItself = [](RoutineRunner::Handle& own, int& steps) -> Routine {
        for (;;) {
            // This wait must come before own is used: Start runs the first step at once, and
            // handle is assigned only after Start has returned.
            co_await NextFrame();
            ++steps;
            own.Stop();
        }
    };
    handle = runner.Start(stopsItself(handle, steps));
    for (int frame = 0; frame < 3; ++frame) {
        clock.Frame();
        runner.StepAll();
    }
    EXPECT_EQ(steps, 1);
    EXPECT_FALSE(handle.Active());
}

}  // namespace ZoMobile
