/*
 * Moves a bar's filling down to a new share over a short time and lets a second, paler filling
 * catch up afterwards. Follow starts a fall, Tick carries it on, and gains go through Jump at
 * once.
 */
#include "hud/state/falling_fill.h"

#include <cmath>
#include <numbers>

#include "base/numbers.h"
#include "engine/scene/space.h"

namespace ZoMobile {

void FallingFill::Use(Image* fill, Image* trail) {
    fill_ = fill;
    trail_ = trail;
    falling_ = false;
}

void FallingFill::Set(float share) {
    Jump(Clamp01(share));
    if (trail_) trail_->SetAmount(to_);
}

void FallingFill::Jump(float share) {
    falling_ = false;
    to_ = share;
    if (fill_) fill_->SetAmount(share);
    // The trail is raised but not lowered here; Tick draws it down.
    if (trail_ && share >= trail_->Amount()) trail_->SetAmount(share);
}

void FallingFill::Follow(float share, bool glides) {
    share = Clamp01(share);
    if (!glides || share > to_) return Jump(share);
    if (to_ - share <= 1e-6f) return;
    // Starts from what is drawn, so a second loss during a fall does not make the bar leap.
    from_ = fill_ ? fill_->Amount() : to_;
    to_ = share;
    elapsed_ = 0;
    // Losing a quarter takes 0.18 + 0.34 * 0.5 = 0.35 seconds.
    duration_ = Clamp(0.18f + 0.34f * std::sqrt(std::max(from_ - share, 0.0f)), 0.18f, 0.52f);
    falling_ = bool(fill_);
}

void FallingFill::Tick(float seconds) {
    constexpr float Wobble = 0.08f, TrailSpeed = 0.4f;
    if (falling_ && fill_) {
        elapsed_ += seconds;
        const float t = Clamp01(elapsed_ / duration_), smooth = t * t * (3 - 2 * t);
        // The wobble is zero at both ends, so the fall starts and ends smoothly.
        const float way =
            Clamp01(smooth + (1 - t) * t * std::sin(4 * std::numbers::pi_v<float> * t) * Wobble);
        fill_->SetAmount(t < 1 ? from_ + (to_ - from_) * way : to_);
        falling_ = t < 1;
    }
    if (!falling_ && fill_ && trail_ && trail_->Amount() > fill_->Amount())
        trail_->SetAmount(MoveTowards(trail_->Amount(), fill_->Amount(), seconds * TrailSpeed));
}

}  // namespace ZoMobile
