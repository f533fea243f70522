#pragma once

#include <cstdint>
#include <string>

#include "engine/scene/scene_object.h"

namespace ZoMobile {

/// Where the effects of items meet the figures that wear them.
struct WornEffects {
    /// From now on weapons, armour and all other worn things get their effects as they are put on.
    static void Wire();
    /// A blow has landed, so high over the target's feet; it shows what the attacker's weapon has for it.
    static void PlayHit(SceneObject& attacker, SceneObject& target, float height);
};

}  // namespace ZoMobile
