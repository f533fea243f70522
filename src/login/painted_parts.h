#pragma once

#include "base/object.h"
#include "base/vectors.h"

namespace ZoMobile {

inline namespace Engine {
class Texture;
}

// What the bars of the patch and loading screens are made of.

Ref<Texture> PaintGradient(const Color& bottom, const Color& top);
/// For the title font, whose small letters are capitals: its i has no dot, which in Turkish is another
/// letter.
std::string TitleLetters(const std::string& text);

/// A band of light that runs over a bar.
Ref<Texture> PaintSheen();
/// A ring that grows brighter on its way around; it turns while something is under way.
Ref<Texture> PaintSpinner();

}  // namespace ZoMobile
