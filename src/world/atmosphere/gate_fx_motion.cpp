/*
 * Computes the turn and the texture offset from the time since creation, so no error adds up from
 * frame to frame.
 */
#include "world/atmosphere/gate_fx_motion.h"

#include <cmath>

#include "base/clock.h"

namespace ZoMobile {

void FarholtGateFxMotion::OnCreated() {
    renderer_ = Owner().Get<Renderer>();
    start_ = Clock::Time();
}

Quat FarholtGateFxMotion::KeyedRotation(float seconds) const {
    const std::size_t count = RotationKeys.size();
    if (count == 0 || !(KeyRate > 0)) return BaseRotation;
    // With 4 keys at 2 a second, 3.75 seconds give 7.5, and 3.5 after the remainder: halfway from
    // key 3 back to key 0.
    const float place = std::fmod(seconds * KeyRate, float(count));
    // An endless rate makes fmod return NaN, which fails this comparison too and must not reach
    // the cast to an index.
    if (!(place >= 0)) return RotationKeys[0];  // the rate comes from a file, and may be endless
    const std::size_t key = std::size_t(place) % count;
    return Between(RotationKeys[key], RotationKeys[(key + 1) % count], place - std::floor(place));
}

void FarholtGateFxMotion::OnFrame() {
    static const Property tiling("_MainTex_ST");
    const float seconds = Clock::Time() - start_;
    // The spin stands on the left, so it is applied after the keyed turn, about the parent's axes.
    Owner().SetLocalRotation(FromEuler(glm::degrees(RotationVelocityRadians * seconds)) *
                             KeyedRotation(seconds));
    if (renderer_ && TextureVelocity != Vec2(0))
        renderer_->overrides.Set(tiling, Vec4(1, 1, TextureVelocity * seconds));
}

}  // namespace ZoMobile
