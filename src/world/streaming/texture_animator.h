#pragma once

#include <vector>

#include "engine/draw/renderers/renderer.h"
#include "quality/map_quality.h"

namespace ZoMobile {

/// Flips a renderer's main picture through frames while it is seen. A phone shows only the first.
class GrestanTextureAnimator final : public MapDecorAnimator {
public:
    void Configure(Renderer* target, std::vector<Ref<Texture>> frames, float framesPerSecond);

    template <class Visitor>
    void Fields(Visitor& field) {
        field("target", target_);
        field("frames", frames_);
        field("framesPerSecond", framesPerSecond_);
    }
    void OnCreated() override;
    void OnFrame() override;

private:
    void Show(std::size_t frame);

    Ref<Renderer> target_;
    std::vector<Ref<Texture>> frames_;
    float framesPerSecond_ = 10;
    std::optional<std::size_t> previousFrame_;
};

}  // namespace ZoMobile
