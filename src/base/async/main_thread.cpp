/*
 * Collects work from any thread under a lock and runs it in batches.
 */
#include "base/async/main_thread.h"

#include <mutex>
#include <vector>

#include "base/log.h"

namespace ZoMobile::MainThread {

static std::mutex guard;
static std::vector<std::function<void()>> waiting;
static std::vector<std::function<void()>> running;

void Post(std::function<void()> work) {
    std::lock_guard lock(guard);
    waiting.push_back(std::move(work));
}

void RunPosted() {
    {
        std::lock_guard lock(guard);
        if (waiting.empty()) return;
        // The batch runs outside the lock, so work may itself call Post; what it posts waits for
        // the next call.
        running.swap(waiting);
    }
    for (auto& work : running) {
        try {
            work();
        } catch (const std::exception& error) {
            Log::Exception("ZOMOBILE_POSTED", error);
        }
    }
    running.clear();
}

}  // namespace ZoMobile::MainThread
