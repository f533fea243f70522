#pragma once

#include "tools/pack/pack.h"

namespace ZoMobile::Tools {

/// Makes a scene, with all that it shows, of each plan in the pack: plans/zones/NAME.zone.json.
void AddZones(Pack& pack);

}  // namespace ZoMobile::Tools
