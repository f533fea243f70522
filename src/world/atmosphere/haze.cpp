/*
 * Derives the fog's distances from the main camera each frame: a view of 1000 with a start of 0.3
 * gives fog from 291 to 970.
 */
#include "world/atmosphere/haze.h"

#include "engine/draw/camera.h"
#include "engine/draw/surroundings.h"
#include "engine/scene/world.h"

namespace ZoMobile {

void ZoneHaze::OnAfterAnimation() {
    const Camera* camera = Camera::Main();
    if (!camera) return;
    auto& look = InWorld().Part<Surroundings>();
    look.fogEnd = camera->farthest * 0.97f;
    look.hazeEnd = look.fogEnd;
    look.fogStart = look.fogEnd * start;
}

}  // namespace ZoMobile
