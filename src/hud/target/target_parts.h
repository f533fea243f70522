#pragma once

#include "ui/layout/uif.h"

namespace ZoMobile {

inline namespace Engine {
class SceneObject;
}

/// What the target bar shows of its layout, from the back to the front. It knows its parts by their ids,
/// wherever the layout has them, and leaves out all else.
ZoUif::Node TargetBarParts(const ZoUif::Node& layout);

/// The pictures of the bar's own sheet touch each other; a rim is cut off, so that none shows its neighbour.
void CutRim(const ZoUif::Node& node, SceneObject& object);

}  // namespace ZoMobile
