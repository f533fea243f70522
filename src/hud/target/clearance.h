#pragma once

#include <optional>

#include "engine/canvas/ui_rect.h"

namespace ZoMobile {

/// What is really drawn on an element and below it, in the units of `space`; nothing where nothing is.
std::optional<Rect> DrawnArea(const UiRect& space, const SceneObject& element);

/// The shortest way for a panel out from under the target bar that keeps it on the HUD: right, left or down.
/// Nothing where they do not overlap, or there is no room.
std::optional<Vec2> WayClearOf(const Rect& bar, const Rect& panel, const Rect& hud);

}  // namespace ZoMobile
