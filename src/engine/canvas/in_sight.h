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
/// Whether nothing of the second can be seen beside the first: what is scaled to fill the screen may end a
/// part of a pixel before its edge.
bool Covers(const Rect& area, const Rect& whole);

}  // namespace Engine
}  // namespace ZoMobile
