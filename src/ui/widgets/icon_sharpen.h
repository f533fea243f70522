#pragma once

#include "engine/draw/texture.h"

namespace ZoMobile::ZoIconSharpen {

/// An enlarged copy of a part of a picture that stays crisp: large buttons would show a small one blurred.
/// None when the part is smaller than 2 pixels or cannot be read.
Ref<Texture> Upscale(const Ref<Texture>& picture, const Rect& part, int factor, float sharpen);

}  // namespace ZoMobile::ZoIconSharpen
