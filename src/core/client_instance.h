#pragma once

#include "core/game_session.h"

namespace ZoMobile {

/// The one object of its type that each client has, such as a window or a manager. It registers itself when
/// it is created:
///
///   void ZoTaskbar::OnCreated() { ZoClientInstance<ZoTaskbar>::Set(this); }
template <class T>
class ZoClientInstance {
public:
    /// The current client's, or null. What belongs to no client gets that of the client in front.
    static T* Current() {
        if (T* own = In(World::Current())) return own;
        World* front = &World::Current() == &World::Shared() ? GameSession::InFront()->InWorld() : nullptr;
        return front ? In(*front) : nullptr;
    }
    static void Set(T* instance) { World::Current().Part<Place>().instance = instance; }

private:
    struct Place {
        Ref<T> instance;
    };
    static T* In(World& world) { return world.Part<Place>().instance.Get(); }
};

}  // namespace ZoMobile
