#pragma once

#include "engine/draw/gpu/draw_list.h"

namespace ZoMobile {
inline namespace Engine {

/// Draws what a camera sees. Into a picture that is one pass. For the screen the world's RenderPipeline may
/// ask for more: the sun's shadows, then the world in another size, with more samples or more than white, and
/// last the way from there to the screen.
void PaintFrame(const Camera& camera, const DrawList& list);

}  // namespace Engine
}  // namespace ZoMobile
