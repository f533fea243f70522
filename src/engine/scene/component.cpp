/*
 * Runs a component's life, from creation through enabling and disabling to its end. Settle
 * compares what the component should be with what it was last told, and sends the callbacks for
 * the difference; SetEnabled and Destroy go through it. Callbacks and routines run with the
 * component's own world entered, and a std::exception from a callback is logged instead of passed
 * on.
 */
#include "engine/scene/component.h"

#include "base/log.h"
#include "engine/scene/inner.h"

namespace ZoMobile {
inline namespace Engine {

int ComponentKind::NextIndex() {
    static int next = 0;
    return next++;
}

World& Component::InWorld() const { return owner_->InWorld(); }

// Remembers the world entered before and returns to it at the end, so calls between worlds can
// nest.
Component::Entered::Entered(const Component& component)
    : previous(World::Inner::Enter(&component.InWorld())) {}
Component::Entered::~Entered() { World::Inner::Enter(previous); }

template <class... Args>
void Component::Call(void (Component::*callback)(Args...), Args... args) {
    Entered entered(*this);
    CallHere(callback, args...);
}
template <class... Args>
void Component::CallHere(void (Component::*callback)(Args...), Args... args) {
    // Does not enter the world itself, so the caller must have done so.
    try {
        (this->*callback)(args...);
    } catch (const std::exception& error) {
        Log::Exception("ZOMOBILE_ENGINE", error);
    }
}
// The templates are defined only here, so a callback with other arguments needs its own line.
template void Component::Call(void (Component::*)());
template void Component::CallHere(void (Component::*)());
template void Component::Call(void (Component::*)(bool), bool);

void Component::SetEnabled(bool enabled) {
    enabled_ = enabled;
    if (owner_) Settle();
}

bool Component::Running() const { return enabled_ && !ending_ && owner_ && owner_->activeInHierarchy_; }

void Component::Settle() {
    // Presence ignores enabled_, so a disabled component on an active object still gets OnCreated.
    bool present = owner_->activeInHierarchy_ && !ending_;
    if (present != present_) {
        present_ = present;
        InWorld().inner_->CountPresent(*this, present ? 1 : -1);
    }
    if (!present) StopRoutines();
    if (present && !created_) {
        created_ = true;
        Call(&Component::OnCreated);
    }
    // The callbacks may have changed everything, so each step looks afresh.
    if (Running() && !running_) {
        // running_ is set before the callback, so a Settle from within OnEnabled does not enable
        // twice.
        BeginRunning();
        Call(&Component::OnEnabled);
    } else if (!Running() && running_) {
        EndRunning();
        Call(&Component::OnDisabled);
    }
}

void Component::BeginRunning() {
    static std::uint32_t enablings = 0;
    // 0 means not running, so the count skips it when it wraps around.
    running_ = ++enablings ? enablings : ++enablings;
    World::Inner& world = *InWorld().inner_;
    if (kind_->frame) world.frame.Add(*this, running_);
    if (kind_->afterAnimation) world.afterAnimation[kind_->order].Add(*this, running_);
    if (kind_->started && !started_) world.starting.push_back(this);
}

void Component::EndRunning() {
    running_ = 0;
    InWorld().inner_->stale = true;
}

void Component::Destroy() {
    if (ending_ || !owner_) return;
    ending_ = true;
    // With ending_ set, Settle finds it no longer running, so OnDisabled comes before OnDestroyed.
    std::erase(owner_->components_, this);
    Settle();
    End();
}

void Component::End() {
    ending_ = true;
    StopRoutines();
    // A component that never had OnCreated gets no OnDestroyed either.
    if (created_) Call(&Component::OnDestroyed);
    for (Subscription& subscription : subscriptions_) subscription.End();
    subscriptions_.clear();
    InWorld().inner_->stale = true;
    EndLife();
    World::Inner::Bury(this);
}

Subscription Component::Keep(Subscription subscription) {
    // It would miss the clearing in End, so it is ended at once.
    if (ending_) {
        subscription.End();
        return subscription;
    }
    // Dead entries are cleared only when the vector is full, which spares a search on each call.
    if (subscriptions_.size() == subscriptions_.capacity())
        std::erase_if(subscriptions_, [](const Subscription& old) { return !old.Active(); });
    subscriptions_.push_back(subscription);
    return subscription;
}

RoutineRunner::Handle Component::Start(Routine routine) {
    if (!owner_ || !owner_->activeInHierarchy_ || ending_) {
        Log::Warn("ZOMOBILE_ENGINE: a routine was started on an inactive object and does not run");
        return {};
    }
    Entered entered(*this);
    RoutineRunner::Handle handle = routines_.Start(std::move(routine));
    // hasRoutines_ keeps the component from being listed twice.
    if (!hasRoutines_ && !routines_.Empty()) {
        hasRoutines_ = true;
        InWorld().inner_->withRoutines.push_back(this);
    }
    return handle;
}

void Component::StopRoutines() {
    if (routines_.Empty()) return;
    Entered entered(*this);
    routines_.StopAll();
}

}  // namespace Engine
}  // namespace ZoMobile
