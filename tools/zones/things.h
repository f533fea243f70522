#pragma once

#include "tools/zones/land.h"
#include "tools/zones/masonry.h"

namespace ZoMobile::Tools {

/// Builds a thing of a plan. Throws DataError for a kind that nobody knows how to build.
void BuildThing(const ZonePlan::Thing& thing, const Land& land, Masonry& masonry);

// The kinds, by the file that builds them; false when it is none of theirs.
bool BuildHouse(const ZonePlan::Thing& thing, const Land& land, Masonry& masonry);
bool BuildCastle(const ZonePlan::Thing& thing, const Land& land, Masonry& masonry);
bool BuildProp(const ZonePlan::Thing& thing, const Land& land, Masonry& masonry);

/// A number from 0 to 1 that goes with a place, for things that should not all look alike.
float LotOf(Vec2 place, int number = 0);

}  // namespace ZoMobile::Tools
