#pragma once

#include <vector>

#include "engine/canvas/place.h"

namespace ZoMobile {
inline namespace Engine {

class Canvas;

/// A canvas with an order of its own, and the part of the screen in which something of it can be seen, in
/// pixels; empty for none. What only takes touches does not count.
struct CanvasInSight {
    const Canvas* canvas;
    Rect area;
};
/// From the back to the front.
std::vector<CanvasInSight> CanvasesInSight();

}  // namespace Engine
}  // namespace ZoMobile
