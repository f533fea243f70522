#pragma once

#include "engine/scene/scene.h"

namespace ZoMobile::Town {

inline bool Is(const Scene& scene) { return scene.Name().starts_with("World_Havelmere"); }

/// The map whose poles and ground are known by their places; other towns of that name differ.
inline bool HasKnownMap(const World& world) {
    return world.FindNamed("Ground_Farholt_Havelmere") || world.FindNamed("Farholt_Havelmere_Objects");
}

/// From now on each town that is loaded gets one object of that name with a T.
template <class T>
void Furnish(const char* name) {
    auto furnish = [name](Scene& scene, LoadMode) {
        if (Is(scene) && !scene.InWorld().Find<T>()) SceneObject::Make(name).Add<T>();
    };
    static Subscription loads;
    loads.End();
    loads = Scenes::OnLoaded.Subscribe(furnish);
    furnish(Scenes::Active(), LoadMode::Single);
}

}  // namespace ZoMobile::Town
