#pragma once

#include "tools/pack/pack.h"
#include "tools/zones/daylight.h"
#include "tools/zones/land.h"

namespace ZoMobile::Tools {

constexpr float GroundCell = 4;

/// The name under which the client looks for the high-detail ground and the trees of a scene.
std::string MapKeyOf(const std::string& scene, const ZonePlan& plan);

/// The classic ground's material as FOLDER/ground with its pictures, and all that the high-detail ground
/// reads of this map. src/world/terrain/looks tells what their channels mean.
void AddGroundMaps(Pack& pack, const std::string& folder, const std::string& map, const ZonePlan& plan,
                   const Land& land, const Daylight& light);

/// The plan's objects, whose WorldLook tells the shaders where those pictures are finer.
JsonValue ObjectsWithHeart(const ZonePlan& plan);

}  // namespace ZoMobile::Tools
