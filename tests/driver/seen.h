#pragma once

#include <string>

#include "base/vectors.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile::Driver {

/// The topmost element that a player can see: by a part of its text when the target begins with a quote,
/// otherwise by its name or path.
SceneObject* FindSeen(const std::string& target);
/// Where a finger would go for a target, "x,y" included. Throws DataError when it is not there or something
/// lies over it.
Vec2 PlaceOf(const std::string& target);

}  // namespace ZoMobile::Driver
