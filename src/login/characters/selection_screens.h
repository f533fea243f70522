#pragma once

#include "login/characters/selection_parts.h"

namespace ZoMobile {

/// The screens and the stage of the character selection, as players see them:
///
///   selection.Use(SelectionScreens());
SelectionParts SelectionScreens();

}  // namespace ZoMobile
