#pragma once

#include <algorithm>
#include <thread>
#include <vector>

#include "base/async/background.h"

namespace ZoMobile {

/// All background threads have something to do until they are let go.
class BusyThreads {
public:
    BusyThreads() {
        const std::shared_future<void> gone = go_.get_future().share();
        for (unsigned i = 0; i < std::max(2u, std::thread::hardware_concurrency()); ++i)
            tasks_.push_back(InBackground([gone] { gone.wait(); }));
    }
    ~BusyThreads() { LetGo(); }
    void LetGo() {
        if (tasks_.empty()) return;
        go_.set_value();
        for (const auto& task : tasks_) task.Wait();
        tasks_.clear();
    }

private:
    std::promise<void> go_;
    std::vector<BackgroundTask<void>> tasks_;
};

}  // namespace ZoMobile
