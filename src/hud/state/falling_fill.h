#pragma once

#include "engine/canvas/image.h"

namespace ZoMobile {

/// The life of a target: it falls with a small wobble, and a pale trail shows for a moment what it lost.
class FallingFill {
public:
    /// Either may be missing.
    void Use(Image* fill, Image* trail);
    void Set(float share);
    /// `glides` lets it fall smoothly; what is won is there at once.
    void Follow(float share, bool glides);
    void Tick(float seconds);

private:
    void Jump(float share);

    Ref<Image> fill_, trail_;
    float from_ = 1, to_ = 1, elapsed_ = 0, duration_ = 0;
    bool falling_ = false;
};

}  // namespace ZoMobile
