/*
 * Moves a figure towards a target object at a steady speed until its time is up, it is near enough
 * or the target is gone. Begin may be called again on the same actor: it reuses the component and
 * restarts the time.
 */
#include "login/characters/walk_in.h"

#include <glm/geometric.hpp>

#include "base/clock.h"
#include "character/rig/character_rig.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

void ZoChrSelectWalkIn::Begin(SceneObject& actor, SceneObject& camera) {
    auto& walk = actor.GetOrAdd<ZoChrSelectWalkIn>();
    walk.target_ = &camera;
    walk.endAt_ = Clock::UnscaledTime() + Duration;
    walk.SetEnabled(true);
    walk.Play(1, "walk");
}

void ZoChrSelectWalkIn::Play(int actionId, const char* name) {
    if (auto* rig = Owner().GetBelow<ZoCleanCharacterRig>())
        if (!rig->TryPlayActionId(actionId, true)) rig->TryPlayAction(name, true);
}

void ZoChrSelectWalkIn::OnFrame() {
    // In 1.8 seconds the figure covers about 2.43 units at most.
    constexpr float Speed = 1.35f, StopDistance = 2.2f;
    if (!target_) return SetEnabled(false);
    const Vec3 place = Owner().Position();
    Vec3 way = target_->Position() - place;
    // Without the height, the figure stays on its level and StopDistance is measured along the
    // ground.
    way.y = 0;
    if (Clock::UnscaledTime() >= endAt_ || glm::length(way) <= StopDistance) {
        Play(0, "breath");
        return SetEnabled(false);
    }
    Owner().SetPosition(place + Normalized(way) * Speed * Clock::UnscaledFrameTime());
}

}  // namespace ZoMobile
