#pragma once

#include "ui/layout/layout_view.h"

namespace ZoMobile {

/// Three buttons below the target bar, for whichever player is selected when they are tapped. `scale` is that
/// of the bar's layout. They begin hidden.
SceneObject& BuildPlayerActions(const LayoutView& bar, float scale);

}  // namespace ZoMobile
