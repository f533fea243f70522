#pragma once

#include <functional>

#include "engine/draw/texture.h"

namespace ZoMobile {
inline namespace Engine {

/// A small picture made by a formula, which gets whole pixels from the lower left. It cannot be read back.
Ref<Texture> PaintTexture(int width, int height, const std::function<Color(Vec2 pixel)>& color);

}  // namespace Engine
}  // namespace ZoMobile
