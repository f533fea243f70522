#pragma once

#include <vector>

#include "engine/canvas/image.h"

namespace ZoMobile {

/// Shows one picture after the other, over and over.
class BackgroundFlicker final : public Component {
public:
    Ref<Image> target;
    std::vector<Ref<Sprite>> frames;
    float frameDuration = 0.18f;  ///< in seconds of the game

    void OnFrame() override;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("target", target);
        field("frames", frames);
        field("frameDuration", frameDuration);
    }

private:
    float timer_ = 0;
    std::size_t index_ = 0;
};

}  // namespace ZoMobile
