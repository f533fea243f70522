#pragma once

#include "engine/scene/component.h"

namespace ZoMobile {

/// What moves a picture of the map's decor; it runs only at the highest detail, and never on a phone.
class MapDecorAnimator : public Component {};

/// Puts the map options into effect in all loaded scenes: water, reflections, the sharpness of the war zone's
/// pictures, moving decor, and a cheaper sun. The scenes are searched only after they have changed.
class ZoMapQuality {
public:
    /// The performance manager calls it twice a second, and when the options change.
    static void Apply();
    static void MarkDirty();
    static void ResetStatics();
};

}  // namespace ZoMobile
