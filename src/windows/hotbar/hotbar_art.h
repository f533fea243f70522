#pragma once

#include "base/object.h"

namespace ZoMobile {

inline namespace Engine {
class Sprite;
}

/// Shapes of the hotbar: painted once for the whole process, or taken from the content where it has them.
class HotbarArt {
public:
    // Of slots: 0 round, 1 with rounded corners, 2 square.
    static Ref<Sprite> Frame(int shape);
    /// White where the slot is.
    static Ref<Sprite> Mask(int shape);
    /// A rim with a clear middle; none where the content has none.
    static Ref<Sprite> PremiumFrame(int shape);

    static Ref<Sprite> Ring() { return Frame(0); }
    static Ref<Sprite> Disc();
    /// Points to the left; none where the content has none.
    static Ref<Sprite> PageArrow();
};

}  // namespace ZoMobile
