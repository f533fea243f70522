#pragma once

#include <atomic>
#include <exception>
#include <functional>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

#include "base/log.h"

namespace ZoMobile {

namespace detail {
struct Listener {
    std::atomic<bool> live{true};
    virtual ~Listener() = default;
};
struct ListenerList {
    virtual ~ListenerList() = default;
    virtual void Remove(Listener* listener) = 0;
};
}  // namespace detail

/// One handler of one event. End() may be called at any time, also from inside the handler, and any
/// number of times; letting go of the handle does not end the subscription.
class Subscription {
public:
    Subscription() = default;
    Subscription(std::weak_ptr<detail::Listener> listener, std::weak_ptr<detail::ListenerList> list)
        : listener_(std::move(listener)), list_(std::move(list)) {}

    void End() {
        auto listener = listener_.lock();
        if (!listener) return;
        listener->live = false;
        if (auto list = list_.lock()) list->Remove(listener.get());
    }
    bool Active() const {
        auto listener = listener_.lock();
        return listener && listener->live;
    }

private:
    std::weak_ptr<detail::Listener> listener_;
    std::weak_ptr<detail::ListenerList> list_;
};

/// A list of handlers, called in the order in which they were added. Raising walks a snapshot: handlers
/// may add or end others or themselves, and an ended one is not called any more. An error that leaves a
/// handler is logged, and the others go on. Subscribing and ending are safe from any thread.
///
/// Components subscribe with Component::Listen, which ends the subscription with the component.
template <class... Args>
class Event {
public:
    using Handler = std::function<void(Args...)>;

    Event() : list_(std::make_shared<List>()) {}
    Event(const Event&) = delete;
    Event& operator=(const Event&) = delete;

    Subscription Subscribe(Handler handler) {
        auto entry = std::make_shared<Entry>();
        entry->handler = std::move(handler);
        std::lock_guard lock(list_->guard);
        auto next = std::make_shared<Entries>();
        if (list_->entries) *next = *list_->entries;
        next->push_back(entry);
        list_->entries = std::move(next);
        return Subscription(entry, list_);
    }

    void Raise(Args... args) const {
        std::shared_ptr<const Entries> snapshot;
        {
            std::lock_guard lock(list_->guard);
            snapshot = list_->entries;
        }
        if (!snapshot) return;
        for (const auto& entry : *snapshot) {
            if (!entry->live) continue;
            try {
                entry->handler(args...);
            } catch (const std::exception& error) {
                Log::Exception("ZOMOBILE_EVENT", error);
            }
        }
    }
    void operator()(Args... args) const { Raise(args...); }

    /// Ends every subscription.
    void Clear() {
        std::lock_guard lock(list_->guard);
        if (list_->entries)
            for (const auto& entry : *list_->entries) entry->live = false;
        list_->entries = nullptr;
    }

    bool HasListeners() const {
        std::lock_guard lock(list_->guard);
        return list_->entries && !list_->entries->empty();
    }

private:
    struct Entry : detail::Listener {
        Handler handler;
    };
    using Entries = std::vector<std::shared_ptr<Entry>>;
    struct List : detail::ListenerList {
        void Remove(detail::Listener* listener) override {
            std::lock_guard lock(guard);
            if (!entries) return;
            auto next = std::make_shared<Entries>();
            next->reserve(entries->size());
            for (const auto& entry : *entries)
                if (entry.get() != listener) next->push_back(entry);
            entries = next->empty() ? nullptr : std::move(next);
        }
        std::mutex guard;
        std::shared_ptr<const Entries> entries;
    };
    std::shared_ptr<List> list_;
};

}  // namespace ZoMobile
