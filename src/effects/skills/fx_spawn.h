#pragma once

#include <optional>
#include <vector>

#include "effects/skills/fx_pools.h"

namespace ZoMobile {

/// Where and for whom an effect is played. Whatever is not there is null.
struct FxSpawn {
    Vec3 origin{0};
    SceneObject* anchor = nullptr;    ///< what its parts stay with
    std::optional<Vec3> destination;  ///< of one that flies
    // The same two for the parts that lie on the ground.
    std::optional<Vec3> ground;
    SceneObject* groundAnchor = nullptr;
    SceneObject* owner = nullptr;
    SceneObject* persistentRoot = nullptr;     ///< its parts become children of this
    bool targeting = false;                    ///< the player's own mark on the ground
    bool objectEffect = false;                 ///< of a thing in the world
    std::vector<FxHandle>* collect = nullptr;  ///< gets its parts
};

/// Makes the parts of an effect, unless the player does without it or would not see it.
void SpawnEffect(int effect, const FxSpawn& spawn);

}  // namespace ZoMobile
