#pragma once

#include "base/json.h"
#include "tools/pack/pack.h"
#include "tools/zones/land.h"

namespace ZoMobile::Tools {

/// Works out where one can walk on a zone's land, between the boxes and capsules of these objects of a scene.
/// Their templates lie in `templates`.
Bytes FindWays(const ZonePlan& plan, const JsonValue& objects, const Pack& templates);
/// Where the ways of a scene lie in the pack, and the object that brings them into it.
std::string WaysFileOf(const std::string& scene);
JsonValue WaysObject(const std::string& scene);

}  // namespace ZoMobile::Tools
