/*
 * Fits a flat picture to the slope: Follow asks for the ground again only after a move of 0.2 seen
 * from above, and a failed query keeps the old lean until the next call.
 */
#include "effects/on_slope.h"

#include <cmath>
#include <glm/geometric.hpp>

#include "effects/fx_numbers.h"
#include "world/terrain/ground.h"

namespace ZoMobile {

void OnSlope::Follow(Vec3 place, float reach) {
    constexpr float moved = 0.2f, highest = 0.6f;
    const Vec2 at(place.x, place.z);
    if (laidAt_ && glm::distance(*laidAt_, at) < moved) return;
    const auto rest = WorldGround::TryRest(at.x, at.y, reach);
    if (!rest) return;
    laidAt_ = at;
    const bool lies = std::abs(place.y - rest->height) < highest;
    lean_ = lies ? FromTo(UpAxis, rest->up) : NoTurn;
    lift_ = lies ? rest->lift : 0;
}

}  // namespace ZoMobile
