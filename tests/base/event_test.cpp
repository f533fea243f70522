/*
 * Pins down how an event calls its handlers: which ones a running Raise still reaches, what an
 * exception in one does to the next, and when somebody counts as listening. Handlers leave letters
 * in a string, so one comparison checks both who was called and in what order.
 */
#include "base/event.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

#include "base/log.h"

namespace ZoMobile {

TEST(Event, CallsASnapshotInOrderWithoutTheEndedOnes) {
    Event<int> event;
    std::string calls;
    Subscription second;
    event.Subscribe([&](int) {
        calls += "a";
        second.End();
        event.Subscribe([&](int) { calls += "d"; });
    });
    second = event.Subscribe([&](int) { calls += "b"; });
    event.Subscribe([&](int) { calls += "c"; });
    event.Raise(1);
    EXPECT_EQ(calls, "ac");
    event.Raise(1);
    // The second Raise appends "acd": the d from the first round now has its turn, while the one a
    // has just subscribed must wait for a third.
    EXPECT_EQ(calls, "acacd");
}

TEST(Event, AnErrorInOneHandlerLeavesTheOthersAlone) {
    Log::Capture log;
    Event<> event;
    bool reached = false;
    event.Subscribe([] { throw std::runtime_error("torn page"); });
    event.Subscribe([&] { reached = true; });
    event.Raise();
    EXPECT_TRUE(reached);
    EXPECT_TRUE(log.Has("torn page"));
}

TEST(Event, KnowsWhetherSomebodyListens) {
    Event<> event;
    EXPECT_FALSE(event.HasListeners());
    Subscription one = event.Subscribe([] {});
    EXPECT_TRUE(event.HasListeners());
    one.End();
    one.End();
    EXPECT_FALSE(event.HasListeners());
}

}  // namespace ZoMobile
