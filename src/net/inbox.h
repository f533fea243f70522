#pragma once

#include <cstddef>
#include <mutex>
#include <utility>
#include <vector>

namespace ZoMobile {

/// What other threads hand to the one that takes it, in the order in which it came, whoever put it there.
template <class T>
class Inbox {
public:
    void Put(T item) {
        std::lock_guard lock(guard_);
        incoming_.push_back(std::move(item));
    }

    /// The oldest item, or none; valid until the next call.
    T* Oldest() {
        if (next_ == ready_.size()) {
            ready_.clear();
            next_ = 0;
            std::lock_guard lock(guard_);
            ready_.swap(incoming_);
        }
        return next_ < ready_.size() ? &ready_[next_] : nullptr;
    }
    /// Takes what Oldest has shown.
    T Take() { return std::move(ready_[next_++]); }

    std::size_t Size() const {
        std::lock_guard lock(guard_);
        return incoming_.size() + ready_.size() - next_;
    }

private:
    mutable std::mutex guard_;
    std::vector<T> incoming_;
    std::vector<T> ready_;
    std::size_t next_ = 0;
};

}  // namespace ZoMobile
