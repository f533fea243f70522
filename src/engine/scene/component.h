#pragma once

#include <concepts>
#include <functional>
#include <vector>

#include "base/event.h"
#include "base/object.h"
#include "base/routine.h"

namespace ZoMobile {
inline namespace Engine {

class SceneObject;
class World;

/// A behaviour of a scene object. Only callbacks that a class overrides are called for it, and each runs
/// in the component's own world. An error that leaves one is logged, and the others go on.
class Component : public Object {
public:
    SceneObject& Owner() const { return *owner_; }
    World& InWorld() const;

    bool Enabled() const { return enabled_; }
    void SetEnabled(bool enabled);
    /// Enabled, and its object is active in the hierarchy.
    bool Running() const;
    /// Takes this component off its object; the object stays.
    void Destroy();

    // Life: created and enabled run inside Add on an active object, else when it first becomes active;
    // started once, before the first frame callback; disabled before destroyed.
    virtual void OnCreated() {}
    virtual void OnEnabled() {}
    virtual void OnStarted() {}
    virtual void OnDisabled() {}
    virtual void OnDestroyed() {}
    // Each frame. Classes may declare `static constexpr int AfterAnimationOrder` (AnimationOrder).
    virtual void OnFrame() {}
    virtual void OnAfterAnimation() {}
    // The application.
    virtual void OnPause(bool /*paused*/) {}
    virtual void OnFocus(bool /*focused*/) {}
    virtual void OnQuit() {}
    virtual void OnLowMemory() {}
    /// A direct child came, went or changed its place.
    virtual void OnChildrenChanged() {}

    /// Subscribes until the component is destroyed; the handler runs in the component's world.
    template <class... Args, class Handler>
    Subscription Listen(Event<Args...>& event, Handler handler) {
        return Keep(
            event.Subscribe([this, self = Ref<Component>(this), handler = std::move(handler)](Args... args) {
                if (self) InOwnWorld([&] { handler(args...); });
            }));
    }
    /// Runs a routine until it ends, its component is destroyed or its object becomes inactive. Its first
    /// step runs inside the call.
    RoutineRunner::Handle Start(Routine routine);
    void StopRoutines();

protected:
    Component() = default;
    void InOwnWorld(const std::function<void()>& work) const;

private:
    friend class SceneObject;
    friend class World;
    Subscription Keep(Subscription subscription);

    SceneObject* owner_ = nullptr;
    bool enabled_ = true;
    std::vector<Subscription> subscriptions_;
    RoutineRunner routines_;
};

/// The order of after-animation callbacks that the game needs; equal ones run in the order of enabling.
enum AnimationOrder : int {
    CameraOrder = -400,
    PoseOrder = -300,
    HeldThingsOrder = -200,
    WornThingsOrder = -100,
    DefaultOrder = 0,
    StateVisualsOrder = 100,
    TargetMarkerOrder = 200,
    NameplatesOrder = 300,
    CullingOrder = 400
};

}  // namespace Engine
}  // namespace ZoMobile
