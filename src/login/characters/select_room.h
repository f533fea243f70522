#pragma once

#include "engine/scene/scene_object.h"

namespace ZoMobile {

// The small rooms of the character selection. Each is made below the selection's root.
SceneObject& FindAurenthRoom(SceneObject& root);
SceneObject& BuildDorvakRoom(SceneObject& root);

}  // namespace ZoMobile
