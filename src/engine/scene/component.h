#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <vector>

#include "base/async/routine.h"
#include "base/event.h"
#include "base/object.h"

namespace ZoMobile {
inline namespace Engine {

class SceneObject;
class World;
struct ComponentKind;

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
    /// The object's place in the world has changed, by itself or with a parent. Called inside that change,
    /// and not again until somebody has read the new place: only take note of it here.
    virtual void OnPlaceChanged() {}
    /// Its object's own position, turn or scale was changed; called at once.
    virtual void OnMoved() {}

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

    const ComponentKind& Kind() const { return *kind_; }

protected:
    Component() = default;
    template <class Work>
    void InOwnWorld(Work&& work) const {
        Entered entered(*this);
        work();
    }

private:
    friend class SceneObject;
    friend class World;
    friend class ObjectBuilder;
    struct Entered {  // a World::Scope that needs no world.h
        explicit Entered(const Component& component);
        ~Entered();
        World* previous;
    };

    Subscription Keep(Subscription subscription);
    /// Calls it in the component's world; an error is logged.
    template <class... Args>
    void Call(void (Component::*callback)(Args...), Args... args);
    /// The same where its world is the current one already.
    template <class... Args>
    void CallHere(void (Component::*callback)(Args...), Args... args);
    /// Runs the callbacks that its flags and its object's activity ask for.
    void Settle();
    void BeginRunning();
    void EndRunning();
    void End();

    const ComponentKind* kind_ = nullptr;
    SceneObject* owner_ = nullptr;
    std::uint32_t running_ = 0;  ///< the number of this enabling; 0 while it does not run
    bool enabled_ = true, created_ = false, started_ = false, ending_ = false;
    bool present_ = false;  ///< counted in its world: its object is active
    bool hasRoutines_ = false;
    std::vector<Subscription> subscriptions_;
    RoutineRunner routines_;
};

/// What the frame loop knows of a component's class. It is decided at compile time, so that callbacks which a
/// class does not override cost nothing.
struct ComponentKind {
    int index;  ///< dense, for caches
    bool started, frame, afterAnimation, application, childrenChanged, placeChanged, moved;
    int order;

    static int NextIndex();
    template <std::derived_from<Component> T>
    static const ComponentKind& Of();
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

// The type of &T::OnFrame names the class that the callback comes from. A private override cannot be named
// from here, which tells as much.
template <std::derived_from<Component> T>
const ComponentKind& ComponentKind::Of() {
    using Plain = void (Component::*)();
    using WithFlag = void (Component::*)(bool);
    constexpr bool inheritsStarted = requires { requires std::same_as<decltype(&T::OnStarted), Plain>; };
    constexpr bool inheritsFrame = requires { requires std::same_as<decltype(&T::OnFrame), Plain>; };
    constexpr bool inheritsAfter = requires { requires std::same_as<decltype(&T::OnAfterAnimation), Plain>; };
    constexpr bool inheritsChildren =
        requires { requires std::same_as<decltype(&T::OnChildrenChanged), Plain>; };
    constexpr bool inheritsMoved = requires { requires std::same_as<decltype(&T::OnMoved), Plain>; };
    constexpr bool inheritsPlace = requires { requires std::same_as<decltype(&T::OnPlaceChanged), Plain>; };
    constexpr bool inheritsApplication = requires {
        requires std::same_as<decltype(&T::OnPause), WithFlag>;
        requires std::same_as<decltype(&T::OnFocus), WithFlag>;
        requires std::same_as<decltype(&T::OnQuit), Plain>;
        requires std::same_as<decltype(&T::OnLowMemory), Plain>;
    };
    constexpr int order = [] {
        if constexpr (requires { T::AfterAnimationOrder; })
            return static_cast<int>(T::AfterAnimationOrder);
        else
            return static_cast<int>(DefaultOrder);
    }();
    static const ComponentKind kind{NextIndex(),    !inheritsStarted,     !inheritsFrame,
                                    !inheritsAfter, !inheritsApplication, !inheritsChildren,
                                    !inheritsPlace, !inheritsMoved,       order};
    return kind;
}

namespace kinds {

// Where a T begins within components of each kind.
inline constexpr std::ptrdiff_t Unknown = PTRDIFF_MIN, None = PTRDIFF_MAX;
template <class T>
std::vector<std::ptrdiff_t>& OffsetsOf() {
    static std::vector<std::ptrdiff_t> offsets;
    return offsets;
}

/// dynamic_cast, asked once for each pair of types.
template <class T>
T* CastComponent(const Component* component) {
    if (!component) return nullptr;
    auto& offsets = OffsetsOf<T>();
    auto kind = static_cast<std::size_t>(component->Kind().index);
    if (kind >= offsets.size()) offsets.resize(kind + 1, Unknown);
    auto* start = reinterpret_cast<char*>(const_cast<Component*>(component));
    std::ptrdiff_t& offset = offsets[kind];
    if (offset == Unknown) {
        auto* found = dynamic_cast<T*>(const_cast<Component*>(component));
        offset = found ? reinterpret_cast<char*>(found) - start : None;
    }
    return offset == None ? nullptr : reinterpret_cast<T*>(start + offset);
}

template <class T>
bool IsA(const Component& component) {
    return CastComponent<T>(&component) != nullptr;
}
/// False when components of this kind are known to be no T.
template <class T>
bool MayBeA(std::size_t kind) {
    auto& offsets = OffsetsOf<T>();
    return kind >= offsets.size() || offsets[kind] != None;
}

}  // namespace kinds

}  // namespace Engine
}  // namespace ZoMobile
