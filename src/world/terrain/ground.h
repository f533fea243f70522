#pragma once

#include <optional>

#include "base/vectors.h"

namespace ZoMobile {

inline namespace Engine {
class Collider;
}

/// How high the ground is below a point of the current client's world. Heights from the server don't match
/// the terrain exactly, so everything that stands somewhere asks here.
class WorldGround {
public:
    /// The surface under (x, z); false, and a height of 0, where there is none.
    static bool TryGetHeight(float x, float z, float& height);
    /// How something flat, so many metres to each side, lies there.
    struct Rest {
        float height = 0;  ///< of the surface under its middle
        float lift = 0;    ///< to keep its rim out of a hollow's sides
        Vec3 up{0, 1, 0};  ///< straight up at steps, too
    };
    static std::optional<Rest> TryRest(float x, float z, float reach);
    /// A floor or bridge near the server's height, above the terrain; else false, and the terrain's height.
    static bool TryGetStructureHeight(float x, float z, float serverY, float terrainY, float& height);
    /// Where to show what the server placed there.
    static Vec3 PlaceOnTerrain(Vec3 serverPosition);

    /// Players, monsters and all that belongs to them are no floors.
    static bool IsActor(const Collider& collider);

    /// One more surface to walk on, above the terrain; the last one added counts first.
    static void AddOverlay(Collider& collider);
    /// The terrain has changed: the next query looks for it again.
    static void Invalidate();
};

}  // namespace ZoMobile
