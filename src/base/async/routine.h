#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace ZoMobile {

/// Work that runs a step a frame:
///
///   Routine Fade(Ref<Panel> panel) {
///       while (panel && panel->Alpha() > 0) {
///           panel->SetAlpha(panel->Alpha() - Clock::FrameTime());
///           co_await NextFrame();
///       }
///   }
///
/// Components start routines with Component::Start; a plain Routine can also be stepped by hand. Dropping
/// it leaves its scopes as an early return would. Awaiting another Routine runs that to its end, and an
/// error in it arrives where it was awaited. Take arguments by value: the caller's are gone after the
/// first step.
class Routine {
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    Routine() = default;
    Routine(Routine&& other) noexcept : handle_(std::exchange(other.handle_, nullptr)) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(handle_, other.handle_);
        return *this;
    }
    ~Routine() {
        if (handle_) handle_.destroy();
    }

    /// Goes on if what it waits for has come; true while there is more to do. Errors come out here.
    bool Step();
    bool Done() const { return !handle_ || handle_.done(); }

private:
    explicit Routine(Handle handle) : handle_(handle) {}
    Handle handle_ = nullptr;
};

/// What a routine can wait for: a test that is asked each frame.
struct Wait {
    std::function<bool()> over;
    bool endOfFrame = false;
};

Wait NextFrame();
/// After everything of this frame is drawn.
Wait EndOfFrame();
Wait Seconds(float gameSeconds);
Wait RealSeconds(double seconds);
Wait Until(std::function<bool()> condition);

struct Routine::promise_type {
    Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { error = std::current_exception(); }

    struct ForWait {
        promise_type& promise;
        Wait wait;
        bool await_ready() { return false; }
        void await_suspend(Handle) { promise.wait = std::move(wait); }
        void await_resume() {}
    };
    struct ForRoutine {
        promise_type& promise;
        Routine inner;
        bool await_ready() { return !inner.Step(); }
        void await_suspend(Handle) { promise.inner = &inner; }
        void await_resume() {
            if (promise.innerError) std::rethrow_exception(std::exchange(promise.innerError, nullptr));
        }
    };
    ForWait await_transform(Wait wait) { return {*this, std::move(wait)}; }
    ForRoutine await_transform(Routine inner) { return {*this, std::move(inner)}; }

    Wait wait;
    Routine* inner = nullptr;
    std::exception_ptr innerError;
    std::exception_ptr error;
};

/// Routines that are stepped together. Starting one runs its first step inside the call.
class RoutineRunner {
public:
    class Running;
    /// Reads as not running after the end. Stop() may be called from inside the routine itself.
    class Handle {
    public:
        Handle() = default;
        bool Active() const;
        void Stop();

    private:
        friend class RoutineRunner;
        std::weak_ptr<Running> routine_;
    };

    RoutineRunner();
    ~RoutineRunner();
    RoutineRunner(RoutineRunner&&) noexcept;
    RoutineRunner& operator=(RoutineRunner&&) noexcept;

    Handle Start(Routine routine);
    /// Steps each once. An error ends its routine and is logged; the others go on.
    void StepAll();
    void StopAll();
    bool Empty() const { return running_.empty(); }

    /// True while the routines are stepped that wait for the end of the frame.
    static void SetAtEndOfFrame(bool atEnd);

private:
    std::vector<std::shared_ptr<Running>> running_;
};

}  // namespace ZoMobile
