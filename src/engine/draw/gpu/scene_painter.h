#pragma once

#include "engine/draw/gpu/draw_list.h"
#include "engine/draw/passes/sun_shadows.h"

namespace ZoMobile {
inline namespace Engine {

/// Clears those pixels of the bound target, and draws there what a camera sees.
void PaintScene(const Camera& camera, const DrawList& list, const Rect& pixels, const SunShadows& shadows);
/// Only how far away things are, in another view than the camera's.
void PaintDepths(const Camera& camera, const DrawList& list, const Mat4& toClip);

}  // namespace Engine
}  // namespace ZoMobile
