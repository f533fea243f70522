#pragma once

#include <vector>

#include "core/game_session.h"
#include "engine/scene/component.h"
#include "session/session.h"

namespace ZoMobile {

/// A component that follows the active session of its client, as windows and bars do.
class SessionFollower : public Component {
public:
    /// None while there is none.
    const Ref<TarrowOnlineSession>& Session() const { return session_; }

    void OnStarted() final;

protected:
    /// There is another session now. What is subscribed here with Listen ends before the next Bind or Unbind.
    virtual void Bind(TarrowOnlineSession& session) = 0;
    /// There is none any more.
    virtual void Unbind() {}

    template <class... Args, class Handler>
    Subscription Listen(Event<Args...>& event, Handler handler) {
        Subscription subscription = Component::Listen(event, std::move(handler));
        if (binding_) bound_.push_back(subscription);
        return subscription;
    }

private:
    void Follow();

    Ref<TarrowOnlineSession> session_;
    std::vector<Subscription> bound_;
    bool binding_ = false;
};

}  // namespace ZoMobile
