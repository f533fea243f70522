#pragma once

#include "engine/draw/material.h"
#include "engine/draw/render_texture.h"

namespace ZoMobile {
inline namespace Engine {

/// Fills a picture with what a material makes of its own pictures, and renews its smaller copies. What is
/// being drawn into stays so. Nothing happens without a graphics context.
void Blit(const Material& material, RenderTexture& target);
/// The same for the viewport of what is being drawn into; false when its shader cannot be used.
bool Cover(const Material& material);
/// Nothing was drawn into it yet, or the graphics context has gone since.
inline bool IsLost(const RenderTexture& picture) { return !picture.framebuffer; }

}  // namespace Engine
}  // namespace ZoMobile
