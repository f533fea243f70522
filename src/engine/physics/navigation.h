#pragma once

#include <optional>
#include <vector>

#include "engine/scene/world.h"

namespace ZoMobile {
inline namespace Engine {

/// Ways over the ground of a world. "None" is an answer that callers must live with: it is the only one until
/// a scene brings data for its ground.
class Navigation {
public:
    static Navigation& Of(World& world) { return world.Part<Navigation>(); }

    struct Way {
        std::vector<Vec3> corners;  ///< with both ends
        bool complete = false;      ///< else it ends where one can get nearest
    };
    std::optional<Vec3> NearestPoint(Vec3 /*point*/, float /*within*/) const { return {}; }
    std::optional<Way> FindWay(Vec3 /*from*/, Vec3 /*to*/) const { return {}; }
};

}  // namespace Engine
}  // namespace ZoMobile
