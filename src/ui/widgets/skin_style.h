#pragma once

#include "base/object.h"

namespace ZoMobile {

inline namespace Engine {
class Sprite;
}

/// Pictures that are painted at run time, for windows without a layout.
class ZoSkinStyle {
public:
    /// A nine-slice.
    static Ref<Sprite> ActionButton();
};

}  // namespace ZoMobile
