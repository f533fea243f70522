#pragma once

#include <optional>

#include "engine/scene/scene_object.h"

namespace ZoMobile {

// Where on their casters and targets the effects of skills are played. A part is a joint of the rig.

/// The actor itself for a negative part, and where it has no such joint.
SceneObject& SourcePart(SceneObject& actor, int part);
/// For an actor without that joint it is guessed from its height.
Vec3 PartPosition(SceneObject& actor, int part);
/// A skill's row names two parts of its caster in one number: the first and a thousand times the second.
inline int FirstPart(int packed) { return packed < 1 ? packed : packed % 1000; }

/// It takes the place of the same effect of an earlier cast.
void SpawnCaster(int effect, int packedPart, SceneObject& caster);
/// In the area, else on the target, else on the caster.
void SpawnTarget(int effect, int part, SceneObject& caster, SceneObject* target, std::optional<Vec3> area);

}  // namespace ZoMobile
