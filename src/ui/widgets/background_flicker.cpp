/*
 * Adds up frame time and puts the next picture on the target whenever frameDuration is reached,
 * with the first following the last.
 */
#include "ui/widgets/background_flicker.h"

#include "base/clock.h"

namespace ZoMobile {

void BackgroundFlicker::OnFrame() {
    if (!target || frames.size() < 2) return;
    timer_ += Clock::FrameTime();
    if (timer_ < frameDuration) return;
    // Time left over is dropped, so a long frame still moves on by one picture only.
    timer_ = 0;
    index_ = (index_ + 1) % frames.size();
    target->SetSprite(frames[index_]);
}

}  // namespace ZoMobile
