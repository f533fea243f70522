#pragma once

#include <string>

#include "tools/drawing/painting.h"

namespace ZoMobile::Tools {

// A picture of an effect is a brush, which says how much light is where, in a palette, which colours that
// from its faint rim to its hot core. Both throw DataError for a name that they do not know.

int FrameCount(const std::string& brush);
Painting PaintFrame(const std::string& brush, const std::string& palette, int frame);

}  // namespace ZoMobile::Tools
