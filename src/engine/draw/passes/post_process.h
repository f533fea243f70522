#pragma once

#include "engine/draw/passes/post_volume.h"
#include "engine/draw/render_texture.h"

namespace ZoMobile {
inline namespace Engine {

/// Puts a finished picture onto that part of the screen, in pixels, with bloom, colour adjustment, tone
/// mapping and vignette. False when the device cannot.
bool PostProcess(const Ref<RenderTexture>& picture, const PostLook& look, const Rect& onto);

}  // namespace Engine
}  // namespace ZoMobile
