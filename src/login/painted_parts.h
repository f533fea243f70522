#pragma once

#include "base/object.h"
#include "base/vectors.h"

namespace ZoMobile {

inline namespace Engine {
class Texture;
}

// What the bars of the patch and loading screens are made of.

Ref<Texture> PaintGradient(const Color& bottom, const Color& top);
/// A band of light that runs over a bar.
Ref<Texture> PaintSheen();
/// A ring that grows brighter on its way around; it turns while something is under way.
Ref<Texture> PaintSpinner();

}  // namespace ZoMobile
