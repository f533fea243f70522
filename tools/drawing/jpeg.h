#pragma once

#include "tools/drawing/painting.h"

namespace ZoMobile::Tools {

/// For large pictures without transparent parts; a quality of 100 is the best.
Bytes Jpeg(Painting& picture, int quality);

}  // namespace ZoMobile::Tools
