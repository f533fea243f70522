#pragma once

#include "engine/scene/world.h"

namespace ZoMobile {

/// What is never taken from the player's eyes: the own character, and whom it has selected. Whoever controls
/// the player keeps it up to date; everybody else only reads.
struct PlayerFocus {
    Ref<SceneObject> self, target;

    static PlayerFocus& Of(World& world) { return world.Part<PlayerFocus>(); }
};

}  // namespace ZoMobile
