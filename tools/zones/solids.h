#pragma once

#include "base/json.h"
#include "tools/pack/pack.h"
#include "tools/zones/masonry.h"

namespace ZoMobile::Tools {

/// The colliders of a solid. What hides others has a mesh beside its box: sight asks for meshes alone.
JsonValue SolidObject(const Masonry::Solid& solid, int layer);
/// That mesh, 1 m along each edge; once for all zones.
void AddSolidBlock(Pack& pack);

}  // namespace ZoMobile::Tools
