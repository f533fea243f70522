/*
 * Picks a frame from the clock instead of counting, so a renderer that was hidden or out of sight
 * resumes where the time stands, and sets the picture only when the frame changes.
 */
#include "world/streaming/texture_animator.h"

#include <cmath>

#include "base/clock.h"
#include "engine/platform/device.h"

namespace ZoMobile {

void GrestanTextureAnimator::Configure(Renderer* target, std::vector<Ref<Texture>> frames,
                                       float framesPerSecond) {
    target_ = target;
    frames_ = std::move(frames);
    framesPerSecond_ = std::max(0.1f, framesPerSecond);
    // Forgets the old frame, so that the same number in the new list is set again.
    previousFrame_.reset();
}

void GrestanTextureAnimator::OnCreated() {
    if (!Device::Current().phone || !target_ || frames_.empty()) return;
    Show(0);
    SetEnabled(false);
}

void GrestanTextureAnimator::OnFrame() {
    if (!target_ || frames_.empty() || target_->Hidden() || !target_->SeenLastFrame()) return;
    // The rate is the template's: it may be negative, or no number at all.
    const double count = double(frames_.size());
    // At 10 a second with 4 frames, time 1.27 gives 12 and so frame 0; at -10 it gives -13, whose
    // remainder of -1 becomes 3 below.
    const double frame = std::fmod(std::floor(double(Clock::Time()) * framesPerSecond_), count);
    Show(std::isfinite(frame) ? std::size_t(frame < 0 ? frame + count : frame) : 0);
}

void GrestanTextureAnimator::Show(std::size_t frame) {
    static const Property BaseMap = "_BaseMap";
    if (std::exchange(previousFrame_, frame) != frame) target_->overrides.Set(BaseMap, frames_[frame]);
}

}  // namespace ZoMobile
