#pragma once

#include <atomic>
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

/// Work that is begun before it is needed. Whoever needs the result does the work where no thread has come to
/// it yet, and is never held up by what else waits for one. What nobody wants any more is not begun.
template <class T>
class WorkAhead {
public:
    explicit WorkAhead(std::function<T()> work) : state_(std::make_shared<State>(std::move(work))) {
        detail::RunOnPool([state = state_] { state->Run(); });
    }
    ~WorkAhead() { state_->begun.test_and_set(); }
    WorkAhead(const WorkAhead&) = delete;
    bool Done() const {
        return state_->result.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    }
    /// The result, or the work's error; once.
    T Take() {
        state_->Run();
        return state_->result.get();
    }

private:
    struct State {
        explicit State(std::function<T()> work) : task(std::move(work)), result(task.get_future()) {}
        void Run() {
            if (!begun.test_and_set()) task();
        }
        std::packaged_task<T()> task;
        std::future<T> result;
        std::atomic_flag begun;
    };
    std::shared_ptr<State> state_;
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
