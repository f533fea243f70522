#pragma once

#include "engine/scene/scene_object.h"

namespace ZoMobile {

/// From now on every world that is loaded gets what its client needs there: the bridge to the session, the
/// HUD, and a camera and an own character that follow the user. A start-up hook; HUD parts come after it.
void FurnishWorlds();
/// Gives the own character what moves it and fights for it, as far as it has not got that yet.
void LetWalk(SceneObject& actor);

}  // namespace ZoMobile
