#pragma once

#include "engine/canvas/image.h"

namespace ZoMobile {

/// The filling of a bar that moves to its share, one whole bar a second.
class SlidingFill {
public:
    static constexpr float Pause = 0.3f;

    SlidingFill(Image* fill = nullptr) : fill_(fill) {}

    void Set(float share);
    /// Sets off after so many seconds.
    void Slide(float share, float pause);
    /// What is lost goes after a pause, and what is won comes at once. A bar that moves already moves on.
    void Follow(float share);
    void Tick(float seconds);

    Image* Fill() const { return fill_.Get(); }
    float Target() const { return target_; }

private:
    bool AtRest() const;

    Ref<Image> fill_;
    float target_ = 1, pause_ = 0;
};

}  // namespace ZoMobile
