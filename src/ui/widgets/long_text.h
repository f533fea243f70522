#pragma once

#include <string>

#include "engine/canvas/label.h"

namespace ZoMobile {

/// A text that has to be read whole. The label's place scrolls where it is too small, and begins at the top
/// with each new text. No label is no error.
void ShowLongText(Label* label, std::string text);

}  // namespace ZoMobile
