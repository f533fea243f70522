#pragma once

#include <vector>

#include "engine/scene/scene_object.h"

namespace ZoMobile {

/// The way after somebody: over the ground's ways where a world knows them, else straight ahead.
struct Follow {
    Ref<SceneObject> target;
    bool forAttack = false;
    float stopDistance = 0;
    bool blocked = false;  ///< there is no way, or nothing moves

    struct Step {
        Vec3 direction{0};  ///< zero when it has arrived or cannot go on
        float left = 0;     ///< metres to where it stops
    };
    Step Next(const SceneObject& actor);

private:
    bool Stalls(Vec3 position);
    bool FindWay(const SceneObject& actor);

    float stalledSince_ = -1;  ///< below 0 before the first step
    Vec3 progress_{0};
    float nextSearch_ = 0;
    std::vector<Vec3> corners_;
    std::size_t corner_ = 0;
};

}  // namespace ZoMobile
