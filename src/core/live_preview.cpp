/*
 * Films a scene with a second camera that copies the main one. Arm switches it on for a frame when
 * the interval has passed, Follow then aligns it with the main camera's final position, and Rest
 * switches it off while the texture keeps the last picture.
 */
#include "core/live_preview.h"

#include "base/clock.h"
#include "engine/draw/camera.h"
#include "engine/scene/scene.h"

namespace ZoMobile {

static constexpr int Width = 480, Height = 270;
static constexpr float Interval = 0.2f;

void LivePreview::Arm(Scene& scene) {
    Rest();
    // With 0.2 seconds between pictures, at most five a second are filmed.
    if (Clock::UnscaledTime() < next_) return;
    World::Scope scope(scene.InWorld());
    filmed_ = Camera::Main();
    if (!filmed_) return;
    next_ = Clock::UnscaledTime() + Interval;
    if (!picture_) picture_ = RenderTexture::Make(Width, Height);
    if (!camera_) camera_ = &SceneObject::Make("AccountPreviewCamera").Add<Camera>();
    camera_->target = picture_;
    camera_->SetEnabled(true);
}

void LivePreview::Follow() {
    if (!camera_ || !camera_->Enabled() || !filmed_) return;
    camera_->Use(*filmed_);
    // Set again after Use, so that the preview never draws to the main camera's target or
    // viewport.
    camera_->target = picture_;
    camera_->viewport = {0, 0, 1, 1};
    camera_->Owner().SetPosition(filmed_->Owner().Position());
    camera_->Owner().SetRotation(filmed_->Owner().Rotation());
}

void LivePreview::Rest() {
    if (camera_) camera_->SetEnabled(false);
}

void LivePreview::Drop() {
    if (camera_) camera_->Owner().Destroy();
    picture_ = nullptr;
    // Lets the next Arm film without waiting.
    next_ = 0;
}

}  // namespace ZoMobile
