/*
 * Compares the active session with the last one at the start and at each change, and ends the old
 * one's subscriptions before Bind or Unbind runs.
 */
#include "core/session_follower.h"

namespace ZoMobile {

void SessionFollower::OnStarted() {
    // Made while binding_ is false, so it stays out of bound_ and outlives each session.
    Listen(GameSession::OnActiveSessionChanged, [this] { Follow(); });
    Follow();
}

void SessionFollower::Follow() {
    const Ref<TarrowOnlineSession>& active = GameSession::Current().ActiveSession();
    if (active.Id() == session_.Id()) return;
    for (Subscription& subscription : bound_) subscription.End();
    bound_.clear();
    session_ = active;
    if (!session_) return Unbind();
    struct Binding {
        bool& flag;
        explicit Binding(bool& flag) : flag(flag) { flag = true; }
        ~Binding() { flag = false; }
    } binding(binding_);
    Bind(*session_);
}

}  // namespace ZoMobile
