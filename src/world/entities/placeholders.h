#pragma once

#include "base/vectors.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

struct NpcSpawnInfo;

/// A plain capsule for a player whose figure is missing.
SceneObject& AddPlaceholderBody(SceneObject& actor);
/// Six plain parts in the colour of its nation, for an NPC or monster without a model.
void AddPlaceholderFigure(SceneObject& actor, const NpcSpawnInfo& info);

}  // namespace ZoMobile
