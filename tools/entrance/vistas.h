#pragma once

#include "tools/drawing/painting.h"

namespace ZoMobile::Tools {

/// Mountains after sunset with a castle at the right. It is twice as wide as high, and has nothing round in
/// it, so that it may be stretched over any screen.
Painting PaintDusk();

}  // namespace ZoMobile::Tools
