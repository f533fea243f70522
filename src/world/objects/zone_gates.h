#pragma once

#include "engine/scene/scene.h"

namespace ZoMobile {

/// Puts up what a zone has beyond its scene: gates that can be tapped, and the map's effects.
void FurnishZone(const Scene& scene);

}  // namespace ZoMobile
