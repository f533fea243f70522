#include "world/register.h"

#include "engine/scene/component_types.h"
#include "world/atmosphere/haze.h"
#include "world/looks.h"
#include "world/terrain/terrain_marker.h"

namespace ZoMobile {

void RegisterWorld() {
    RegisterWorldLooks();
    ComponentTypes::Register<WorldTerrainMarker>("WorldTerrainMarker");
    ComponentTypes::Register<ZoneHaze>("ZoneHaze");
}

}  // namespace ZoMobile
