#pragma once

#include "tools/pack/pack.h"

namespace ZoMobile::Tools {

/// The pictures that all zones share, below Zones/Pictures. They are nearly grey: their colours come from the
/// materials.
void AddZonePictures(Pack& pack);

}  // namespace ZoMobile::Tools
