#pragma once

#include "base/vectors.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

inline namespace Engine {
class Material;
}
struct NpcSpawnInfo;

/// What the placeholders of that nation's NPCs are painted with.
Ref<Material> NpcMaterial(std::uint8_t nation);

/// A plain capsule for a player whose figure is missing.
SceneObject& AddPlaceholderBody(SceneObject& actor);
/// Six plain parts in the colour of its nation, for an NPC or monster without a model.
void AddPlaceholderFigure(SceneObject& actor, const NpcSpawnInfo& info);

}  // namespace ZoMobile
