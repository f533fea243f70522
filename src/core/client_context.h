#pragma once

#include <string_view>
#include <vector>

#include "core/game_session.h"

namespace ZoMobile {

inline namespace Engine {
class Camera;
}

/// Look-ups in the current client's world. What belongs to no client (login, panels over everything) finds
/// its own neighbours first, then those of the client in front.
class ZoClientContext {
public:
    template <class T>
    static T* Find(Among among = Among::Active) {  ///< cheap enough for each frame
        T* found = World::Current().Find<T>(among);
        if (World* front = found ? nullptr : InFront()) return front->Find<T>(among);
        return found;
    }
    template <class T>
    static std::vector<T*> FindAll(Among among = Among::Active) {
        auto found = World::Current().FindAll<T>(among);
        if (World* front = found.empty() ? InFront() : nullptr) return front->FindAll<T>(among);
        return found;
    }
    static SceneObject* FindTagged(std::string_view tag);
    static SceneObject* FindNamed(std::string_view name);
    /// The one that shows the client's world, or null.
    static Engine::Camera* Camera();
    /// Whether touches and keys are meant for this client now.
    static bool HasManualInput() { return World::Current().TakesInput(); }

private:
    /// The world of the client in front when the shared world is the current one, else null.
    static World* InFront();
};

}  // namespace ZoMobile
