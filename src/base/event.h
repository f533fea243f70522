#pragma once

#include <atomic>
#include <exception>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "base/log.h"

namespace ZoMobile {

namespace detail {

/// One handler, whatever its arguments are.
struct Listener {
    virtual ~Listener() = default;
    std::atomic<bool> live{true};
};

/// The handlers of one event. Each change makes a new list, so that a walk over the old one goes on.
class ListenerList {
public:
    using Entries = std::vector<std::shared_ptr<Listener>>;
    static std::shared_ptr<ListenerList> Make();
    virtual ~ListenerList() = default;
    virtual void Add(std::shared_ptr<Listener> listener) = 0;
    virtual void Remove(const Listener* listener) = 0;
    virtual void Clear() = 0;
    /// Null when nobody listens.
    virtual std::shared_ptr<const Entries> Snapshot() const = 0;
};

/// Called in the catch block of a handler's error.
void LogHandlerError();

}  // namespace detail

/// One handler of one event. End() may be called at any time, also from inside the handler, and any
/// number of times; letting go of the handle does not end the subscription.
class Subscription {
public:
    Subscription() = default;
    Subscription(const std::shared_ptr<detail::Listener>& listener,
                 const std::shared_ptr<detail::ListenerList>& list);
    void End();
    bool Active() const;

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

    Event() : list_(detail::ListenerList::Make()) {}
    Event(const Event&) = delete;
    Event& operator=(const Event&) = delete;

    Subscription Subscribe(Handler handler) {
        std::shared_ptr<detail::Listener> entry(
            static_cast<detail::Listener*>(new Entry(std::move(handler))));
        list_->Add(entry);
        return Subscription(entry, list_);
    }

    void Raise(Args... args) const {
        auto snapshot = list_->Snapshot();
        if (!snapshot) return;
        for (const auto& entry : *snapshot) {
            if (!entry->live) continue;
            try {
                static_cast<Entry&>(*entry).handler(args...);
            } catch (const std::exception&) {
                detail::LogHandlerError();
            }
        }
    }
    void operator()(Args... args) const { Raise(args...); }

    /// Ends every subscription.
    void Clear() { list_->Clear(); }

    bool HasListeners() const { return list_->Snapshot() != nullptr; }

private:
    struct Entry final : detail::Listener {
        explicit Entry(Handler handler) : handler(std::move(handler)) {}
        Handler handler;
    };
    std::shared_ptr<detail::ListenerList> list_;
};

}  // namespace ZoMobile
