#pragma once

#include <string>
#include <vector>

#include "base/errors.h"
#include "tools/drawing/painting.h"

namespace ZoMobile::Tools {

// Icons by the name of their brush, in one or two colours. Throws DataError for a name that is none.

/// A thing on a clear ground.
Painting PaintItemIcon(const std::string& name, const std::vector<std::string>& colors, int pixels);
/// A deed on a plate of its own.
Painting PaintSkillIcon(const std::string& name, const std::vector<std::string>& colors, int pixels);

}  // namespace ZoMobile::Tools
