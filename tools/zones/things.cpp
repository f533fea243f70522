/*
 * Offers a thing to one group of builders after another until one takes it, and draws repeatable
 * numbers from places.
 */
#include "tools/zones/things.h"

#include <cmath>
#include <glm/common.hpp>

#include "tools/drawing/painting.h"

namespace ZoMobile::Tools {

void BuildThing(const ZonePlan::Thing& thing, const Land& land, Masonry& masonry) {
    if (!BuildHouse(thing, land, masonry) && !BuildCastle(thing, land, masonry) &&
        !BuildProp(thing, land, masonry))
        throw DataError("nobody can build '" + thing.kind + "'");
}

float LotOf(Vec2 place, int number) {
    // Places in one cell share a number: 1.0 and 1.3 both become 3.
    return Noise(glm::floor(place * 3.0f), 1 << 20, 900u + static_cast<std::uint32_t>(number));
}

}  // namespace ZoMobile::Tools
