/*
 * Registers component types under the names by which scene files refer to them, together with the
 * looks of world and weather and the reader for zone profiles.
 */
#include "world/register.h"

#include "actors/world_object_event.h"
#include "engine/scene/component_types.h"
#include "world/atmosphere/gate_fx_motion.h"
#include "world/atmosphere/haze.h"
#include "world/atmosphere/weather/weather_looks.h"
#include "world/atmosphere/weather/weather_preview.h"
#include "world/atmosphere/zone_profile.h"
#include "world/looks.h"
#include "world/streaming/chunk_streamer.h"
#include "world/streaming/prop_culling.h"
#include "world/streaming/texture_animator.h"
#include "world/terrain/terrain_marker.h"

namespace ZoMobile {

// Must run before files that use these types are loaded. The strings belong to the file format, so
// they have to stay as they are even if a class is renamed.
void RegisterWorld() {
    RegisterWorldLooks();
    ComponentTypes::Register<WorldTerrainMarker>("WorldTerrainMarker");
    ComponentTypes::Register<ZoneHaze>("ZoneHaze");
    ComponentTypes::Register<WorldObjectEvent>("WorldObjectEvent");
    ComponentTypes::Register<FarholtGateFxMotion>("FarholtGateFxMotion");
    ComponentTypes::Register<ZoWeatherPreview>("ZoWeatherPreview");
    RegisterWeatherLooks();
    ZoneVisualProfile::RegisterReader();
    ComponentTypes::Register<GrestanChunkStreamer>("GrestanChunkStreamer");
    ComponentTypes::Register<GrestanPropCulling>("GrestanPropCulling");
    ComponentTypes::Register<GrestanTextureAnimator>("GrestanTextureAnimator");
}

}  // namespace ZoMobile
