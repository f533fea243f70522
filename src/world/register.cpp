#include "world/register.h"

#include "engine/scene/component_types.h"
#include "world/terrain_marker.h"

namespace ZoMobile {

void RegisterWorld() { ComponentTypes::Register<WorldTerrainMarker>("WorldTerrainMarker"); }

}  // namespace ZoMobile
