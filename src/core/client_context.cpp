/*
 * Looks in the current world first, and in that of the client in front only if nothing was found
 * and the shared world is current. A client's own world therefore never gets another client's
 * objects.
 */
#include "core/client_context.h"

#include "engine/draw/camera.h"

namespace ZoMobile {

World* ZoClientContext::InFront() {
    return &World::Current() == &World::Shared() ? GameSession::InFront()->InWorld() : nullptr;
}

SceneObject* ZoClientContext::FindTagged(std::string_view tag) {
    SceneObject* found = World::Current().FindTagged(tag);
    World* front = found ? nullptr : InFront();
    return front ? front->FindTagged(tag) : found;
}

SceneObject* ZoClientContext::FindNamed(std::string_view name) {
    SceneObject* found = World::Current().FindNamed(name);
    World* front = found ? nullptr : InFront();
    return front ? front->FindNamed(name) : found;
}

Camera* ZoClientContext::Camera() {
    Engine::Camera* found = Engine::Camera::Main();
    World* front = found ? nullptr : InFront();
    if (!front) return found;
    // Main() takes no world, so the front one is made current until the return.
    World::Scope scope(*front);
    return Engine::Camera::Main();
}

}  // namespace ZoMobile
