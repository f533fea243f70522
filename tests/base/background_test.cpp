/*
 * Shows that WorkAhead runs on a background thread when one is free, and otherwise on the thread
 * that calls Take, which also passes on its exceptions.
 */
#include "base/async/background.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "tests/base/busy_threads.h"

namespace ZoMobile {

TEST(WorkAhead, IsDoneByWhoeverNeedsItWhileAllThreadsAreBusy) {
    std::atomic<bool> begun = false;
    BusyThreads threads;
    {
        // Given up before a thread was free, so it must not run later either.
        WorkAhead<void> unwanted([&] { begun = true; });
    }
    WorkAhead<std::thread::id> wanted(std::this_thread::get_id);
    WorkAhead<int> failing([]() -> int { throw std::runtime_error("no"); });
    EXPECT_FALSE(wanted.Done());
    EXPECT_EQ(wanted.Take(), std::this_thread::get_id());
    EXPECT_THROW(failing.Take(), std::runtime_error);
    threads.LetGo();

    // Waits without Take, which could do the work right here and prove nothing.
    WorkAhead<std::thread::id> later(std::this_thread::get_id);
    while (!later.Done()) std::this_thread::yield();
    EXPECT_NE(later.Take(), std::this_thread::get_id());
    EXPECT_FALSE(begun);  // threads take what waits in its order
}

}  // namespace ZoMobile
