/*
 * Drives coroutines by hand: a step asks whether what the routine waits for has come, and only
 * then resumes it. RoutineRunner holds its routines in shared Running objects, so a routine may
 * start or stop others, or itself, while the list is being stepped.
 */
#include "base/async/routine.h"

#include "base/clock.h"
#include "base/log.h"

namespace ZoMobile {

static bool atEndOfFrame = false;

bool Routine::Step() {
    if (Done()) return false;
    promise_type& promise = handle_.promise();
    if (promise.inner) {
        try {
            if (promise.inner->Step()) return true;
        } catch (...) {
            // Kept for the outer routine, which is resumed below in the same step and rethrows it
            // from its co_await.
            promise.innerError = std::current_exception();
        }
        promise.inner = nullptr;
    } else if (promise.wait.over) {
        // A wait for the end of the frame passes only in that pass, other waits only outside it.
        if (promise.wait.endOfFrame != atEndOfFrame || !promise.wait.over()) return true;
        promise.wait = {};
    }
    handle_.resume();
    if (promise.error) std::rethrow_exception(std::exchange(promise.error, nullptr));
    return !handle_.done();
}

Wait NextFrame() {
    return {[frame = Clock::FrameNumber()] { return Clock::FrameNumber() != frame; }};
}
Wait EndOfFrame() {
    // The test always holds; the flag does the waiting.
    return {[] { return true; }, true};
}
Wait Seconds(float seconds) {
    return {[end = Clock::Time() + seconds] { return Clock::Time() >= end; }};
}
Wait RealSeconds(double seconds) {
    return {[end = Clock::RealSeconds() + seconds] { return Clock::RealSeconds() >= end; }};
}
Wait Until(std::function<bool()> condition) { return {std::move(condition)}; }

class RoutineRunner::Running {
public:
    explicit Running(Routine routine) : routine(std::move(routine)) {}

    void Step() {
        if (stepping || stopped) return;
        stepping = true;
        bool more = false;
        try {
            more = routine.Step();
        } catch (const std::exception& error) {
            Log::Exception("ZOMOBILE_ROUTINE", error);
        }
        stepping = false;
        if (!more || stopped) End();
    }
    void End() {
        stopped = true;
        // A coroutine must not be destroyed while it runs, so a stop from inside only marks it,
        // and Step calls End again afterwards.
        if (!stepping) Routine ended = std::move(routine);
    }

    Routine routine;
    bool stepping = false;
    bool stopped = false;
};

bool RoutineRunner::Handle::Active() const {
    auto routine = routine_.lock();
    return routine && !routine->stopped;
}

void RoutineRunner::Handle::Stop() {
    if (auto routine = routine_.lock()) routine->End();
}

RoutineRunner::RoutineRunner() = default;
RoutineRunner::RoutineRunner(RoutineRunner&&) noexcept = default;
RoutineRunner& RoutineRunner::operator=(RoutineRunner&&) noexcept = default;
RoutineRunner::~RoutineRunner() { StopAll(); }

RoutineRunner::Handle RoutineRunner::Start(Routine routine) {
    auto running = std::make_shared<Running>(std::move(routine));
    Handle handle;
    handle.routine_ = running;
    // Listed before its first step, so a StopAll called in that step reaches it.
    running_.push_back(running);
    running->Step();
    return handle;
}

void RoutineRunner::StepAll() {
    // Routines started by a step took their first step already.
    std::size_t count = running_.size();
    for (std::size_t i = 0; i < count && i < running_.size(); ++i) {
        // The copy keeps the routine alive if its step stops all or makes the list reallocate.
        auto routine = running_[i];
        routine->Step();
    }
    std::erase_if(running_, [](const auto& routine) { return routine->stopped && !routine->stepping; });
}

void RoutineRunner::StopAll() {
    // Taken out first, since destructors run by End may start or stop routines.
    auto ending = std::move(running_);
    running_.clear();
    for (auto& routine : ending) routine->End();
}

void RoutineRunner::SetAtEndOfFrame(bool atEnd) { atEndOfFrame = atEnd; }

}  // namespace ZoMobile
