#pragma once

#include "base/vectors.h"

namespace ZoMobile {

/// A way over the ground, without its rise.
inline Vec3 Planar(Vec3 way) { return {way.x, 0, way.z}; }

}  // namespace ZoMobile
