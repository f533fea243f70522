/*
 * Keeps one queue of work and a fixed set of threads that take from its front, so work is taken in
 * the order it was added but may end in any.
 */
#include "base/async/background.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

#include "base/async/threads.h"

namespace ZoMobile::detail {

namespace {

class Pool {
public:
    Pool() {
        // hardware_concurrency may return 0 when the number is unknown.
        unsigned count = std::max(2u, std::thread::hardware_concurrency());
        for (unsigned i = 0; i < count; ++i)
            threads_.push_back(StartThread("ZoBackground", [this] { Serve(); }));
    }
    ~Pool() {
        {
            std::lock_guard lock(guard_);
            ending_ = true;
            // Work not yet begun is dropped; work under way is finished before join returns.
            waiting_.clear();
        }
        wake_.notify_all();
        for (auto& thread : threads_) thread.join();
    }
    void Add(std::function<void()> work) {
        {
            std::lock_guard lock(guard_);
            waiting_.push_back(std::move(work));
        }
        wake_.notify_one();
    }

private:
    void Serve() {
        std::unique_lock lock(guard_);
        for (;;) {
            wake_.wait(lock, [this] { return ending_ || !waiting_.empty(); });
            if (ending_) return;
            auto work = std::move(waiting_.front());
            waiting_.pop_front();
            // Unlocked, so other threads go on and the work may add more. An exception leaving it
            // would end the process.
            lock.unlock();
            work();
            // Frees the captures before locking; a destructor that adds work would otherwise block
            // on guard_.
            work = nullptr;
            lock.lock();
        }
    }

    std::mutex guard_;
    std::condition_variable wake_;
    std::deque<std::function<void()>> waiting_;
    std::vector<std::thread> threads_;
    bool ending_ = false;
};

}  // namespace

void RunOnPool(std::function<void()> work) {
    static Pool pool;
    pool.Add(std::move(work));
}

}  // namespace ZoMobile::detail
