#pragma once

#include <functional>
#include <future>
#include <memory>
#include <type_traits>

namespace ZoMobile {

namespace detail {
void RunOnPool(std::function<void()> work);
}

/// Work on one of the process's background threads, one a core. A routine waits for it with
/// `co_await Until([&] { return task.Done(); })`; Take then gives the result or throws the work's error.
/// Dropping the task does not stop the work: what it touches must belong to it.
template <class T>
class BackgroundTask {
public:
    BackgroundTask() = default;
    explicit BackgroundTask(std::future<T> result) : result_(std::move(result)) {}
    bool Running() const { return result_.valid(); }
    bool Done() const {
        return result_.valid() && result_.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    }
    /// Holds up whoever calls it; for what is needed at once.
    void Wait() const { result_.wait(); }
    T Take() { return result_.get(); }

private:
    std::future<T> result_;
};

template <class Work>
auto InBackground(Work work) -> BackgroundTask<std::invoke_result_t<Work>> {
    using T = std::invoke_result_t<Work>;
    auto task = std::make_shared<std::packaged_task<T()>>(std::move(work));
    BackgroundTask<T> result(task->get_future());
    detail::RunOnPool([task] { (*task)(); });
    return result;
}

}  // namespace ZoMobile
