#pragma once

#include <string>

#include "tools/drawing/painting.h"

namespace ZoMobile::Tools {

/// What buttons of the HUD and of menus stand for, as a thing on a clear ground. Layouts paint one as
/// "sign-mail". Throws DataError for a name that is none.
Painting PaintSign(const std::string& name, int pixels);

}  // namespace ZoMobile::Tools
