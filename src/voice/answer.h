#pragma once

#include <atomic>
#include <memory>

#include "base/async/routine.h"

namespace ZoMobile {

/// A value that comes later, once; copies share it. Whoever waits goes on in a step of its own, never inside
/// Complete. It may be read from another thread.
template <class T>
class Answer {
public:
    static Answer Of(T value) {
        Answer answer;
        answer.Complete(std::move(value));
        return answer;
    }

    void Complete(T value) const {
        if (Done()) return;
        state_->value = std::move(value);
        state_->done = true;
    }
    bool Done() const { return state_->done; }
    /// Once it is done.
    const T& Value() const { return state_->value; }
    Wait Arrival() const {
        return Until([state = state_] { return state->done.load(); });
    }

private:
    struct State {
        T value{};
        std::atomic<bool> done{false};
    };
    std::shared_ptr<State> state_ = std::make_shared<State>();
};

}  // namespace ZoMobile
