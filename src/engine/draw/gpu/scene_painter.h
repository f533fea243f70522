#pragma once

#include "engine/draw/gpu/draw_list.h"

namespace ZoMobile {
inline namespace Engine {

/// Draws what a camera sees, onto the screen or into its picture.
void PaintScene(const Camera& camera, const DrawList& list);

}  // namespace Engine
}  // namespace ZoMobile
