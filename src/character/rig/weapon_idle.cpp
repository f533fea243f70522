/*
 * Loops a clip on a weapon's objects. Time runs on every frame, but posing is left out unless one
 * of the renderers found by Configure was seen last frame.
 */
#include "character/rig/weapon_idle.h"

#include <algorithm>
#include <cmath>

#include "base/clock.h"
#include "base/measuring/timing.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

void ZoCleanNativeWeaponAnimation::Configure(Ref<AnimationClip> clip) {
    idle_ = std::move(clip);
    elapsed_ = 0;
    const auto visuals = Owner().AllBelow<Renderer>(Among::All);
    visuals_.assign(visuals.begin(), visuals.end());
}

void ZoCleanNativeWeaponAnimation::OnAfterAnimation() {
    if (!idle_ || idle_->Length() <= 0) return;
    const auto measured = ZoRuntimeTiming::Measure(WorkKind::WeaponAnimation);
    // With a clip of 2 seconds, 1.9 plus 0.3 goes on at 0.2.
    elapsed_ = std::fmod(elapsed_ + std::max(Clock::FrameTime(), 0.0f), idle_->Length());
    const bool seen =
        visuals_.empty() || std::any_of(visuals_.begin(), visuals_.end(),
                                        [](const auto& visual) { return visual && visual->SeenLastFrame(); });
    if (!seen) return;
    idle_->Sample(Owner(), elapsed_);
    // The clip may move the root too, so its placement is set again after sampling.
    Owner().SetLocalPosition(Vec3(0));
    Owner().SetLocalRotation(FromEuler({0, 180, 0}));
    Owner().SetLocalScale(Vec3(1));
}

}  // namespace ZoMobile
