/*
 * Keeps the scenes of one client in order of entry and applies session, visibility, sound and
 * input to them together. EnterWorld appends a scene, RetireWorlds cuts them off from the session,
 * and UnloadWorlds removes them from the oldest on. The references can become null, so the loops
 * skip scenes that are gone.
 */
#include "core/client_slot.h"

#include "session/self/self.h"
#include "session/session.h"

namespace ZoMobile {

std::string ClientSlot::Name() const {
    const SelfFamily& self = Session->Self();
    return self.HasSelfInfo() ? self.SelfInfo().Name : Identity->CharacterName;
}

bool ClientSlot::Owns(const World& world) const {
    for (const auto& scene : worlds_)
        if (scene && &scene->InWorld() == &world) return true;
    return false;
}

void ClientSlot::EnterWorld(WorldBridge& bridge) {
    Scene& scene = bridge.Owner().InScene();
    // A scene that enters again moves to the end instead of being listed twice.
    std::erase_if(worlds_, [&](const auto& known) { return !known || known == &scene; });
    worlds_.push_back(&scene);
    worldName_ = scene.Name();
    Bridge = &bridge;
    GameSession::Enter(scene, Identity);
}

void ClientSlot::RetireWorlds() {
    if (Bridge) Bridge->PrepareRetainedZoneUnload();
    for (const auto& scene : worlds_) {
        if (!scene) continue;
        // Whoever follows the session of this world has none any more.
        GameSession::Enter(*scene, std::make_shared<GameSession>());
        // A copy, in case deactivating a root changes the scene's list.
        auto roots = std::vector(scene->Roots().begin(), scene->Roots().end());
        for (SceneObject* root : roots) root->SetActive(false);
    }
}

void ClientSlot::UnloadWorlds(std::size_t butTheLast) {
    // With three worlds and butTheLast 1, the two oldest go and the current one stays.
    while (worlds_.size() > butTheLast) {
        Ref<Scene> old = worlds_.front();
        worlds_.erase(worlds_.begin());
        if (old) Scenes::Unload(*old);
    }
}

void ClientSlot::Present(bool shown, bool takesInput) const {
    for (const auto& scene : worlds_) {
        if (!scene) continue;
        scene->InWorld().SetShown(shown);
        scene->InWorld().SetHeard(shown);
        scene->InWorld().SetTakesInput(takesInput);
    }
}

}  // namespace ZoMobile
