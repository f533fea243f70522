/*
 * Implements the list of listeners behind an event by copying on change: Add and Remove build a
 * new vector under the mutex and swap it in, while Snapshot hands out the current one to share. A
 * raise thus walks its snapshot without holding the lock, and handlers can subscribe or end
 * meanwhile.
 */
#include "base/event.h"

#include <mutex>

#include "base/log.h"

namespace ZoMobile {

namespace detail {

namespace {

class SharedList final : public ListenerList {
public:
    void Add(std::shared_ptr<Listener> listener) override {
        std::lock_guard lock(guard_);
        auto next = entries_ ? std::make_shared<Entries>(*entries_) : std::make_shared<Entries>();
        next->push_back(std::move(listener));
        entries_ = std::move(next);
    }
    void Remove(const Listener* listener) override {
        std::lock_guard lock(guard_);
        if (!entries_) return;
        auto next = std::make_shared<Entries>(*entries_);
        std::erase_if(*next, [&](const auto& entry) { return entry.get() == listener; });
        // An empty list is stored as null, which is what HasListeners looks for.
        entries_ = next->empty() ? nullptr : std::move(next);
    }
    void Clear() override {
        std::lock_guard lock(guard_);
        if (!entries_) return;
        // Snapshots already handed out still hold these listeners; the flag makes a walk skip
        // them.
        for (const auto& entry : *entries_) entry->live = false;
        entries_ = nullptr;
    }
    std::shared_ptr<const Entries> Snapshot() const override {
        std::lock_guard lock(guard_);
        return entries_;
    }

private:
    mutable std::mutex guard_;
    std::shared_ptr<const Entries> entries_;
};

}  // namespace

std::shared_ptr<ListenerList> ListenerList::Make() { return std::make_shared<SharedList>(); }

void LogHandlerError() {
    try {
        // Raises the error being handled once more, to catch it here with its type. With none in
        // flight this would end the program.
        throw;
    } catch (const std::exception& error) {
        Log::Exception("ZOMOBILE_EVENT", error);
    }
}

}  // namespace detail

Subscription::Subscription(const std::shared_ptr<detail::Listener>& listener,
                           const std::shared_ptr<detail::ListenerList>& list)
    : listener_(listener), list_(list) {}

void Subscription::End() {
    auto listener = listener_.lock();
    if (!listener) return;
    // The flag goes down first, since a walk over an older snapshot sees nothing but the flag.
    // Both links are weak, so a handle keeps neither handler nor list alive.
    listener->live = false;
    if (auto list = list_.lock()) list->Remove(listener.get());
}

bool Subscription::Active() const {
    auto listener = listener_.lock();
    return listener && listener->live;
}

}  // namespace ZoMobile
