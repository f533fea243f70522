#pragma once

#include "base/json.h"
#include "tools/pack/pack.h"
#include "tools/zones/land.h"

namespace ZoMobile::Tools {

/// Works out where one can walk on the land, between the boxes and capsules of a scene's objects, and adds
/// that as PATH.ways. Gives the object that brings it into the scene.
JsonValue AddWays(Pack& pack, const std::string& path, const Land& land, float size,
                  const JsonValue& objects);

}  // namespace ZoMobile::Tools
