/*
 * Moves a bar's filling steadily towards target_, after a pause when something was lost.
 */
#include "hud/state/sliding_fill.h"

#include "base/numbers.h"
#include "engine/scene/space.h"

namespace ZoMobile {

// Needs fill_; both callers check it first.
bool SlidingFill::AtRest() const { return std::abs(fill_->Amount() - target_) <= 1e-6f; }

void SlidingFill::Set(float share) {
    target_ = Clamp01(share);
    pause_ = 0;
    if (fill_) fill_->SetAmount(target_);
}

void SlidingFill::Slide(float share, float pause) {
    target_ = Clamp01(share);
    pause_ = pause;
}

void SlidingFill::Follow(float share) {
    if (!fill_) return;
    const bool loses = Clamp01(share) < fill_->Amount();
    // A further loss keeps the pause that is left, so quick hits cannot hold the bar up forever.
    Slide(share, !loses ? 0 : AtRest() ? Pause : pause_);
}

void SlidingFill::Tick(float seconds) {
    if (!fill_ || AtRest()) return;
    if (pause_ > 0)
        pause_ -= seconds;
    else
        fill_->SetAmount(MoveTowards(fill_->Amount(), target_, seconds));
}

}  // namespace ZoMobile
