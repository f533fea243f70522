#pragma once

#include <vector>

#include "engine/draw/models/clip.h"
#include "engine/draw/renderers/renderer.h"
#include "quality/visual_part.h"

namespace ZoMobile {

/// Plays the motion that some weapons bring of their own, while somebody sees it.
class ZoCleanNativeWeaponAnimation final : public OnlyWhileSeen {
public:
    static constexpr int AfterAnimationOrder = HeldThingsOrder;

    void Configure(Ref<AnimationClip> clip);
    void OnAfterAnimation() override;

private:
    Ref<AnimationClip> idle_;
    std::vector<Ref<Renderer>> visuals_;
    float elapsed_ = 0;
};

}  // namespace ZoMobile
