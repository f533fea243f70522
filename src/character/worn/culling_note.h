#pragma once

#include "engine/scene/scene_object.h"
#include "quality/performance_visual.h"

namespace ZoMobile {

/// What is new on a figure must be hidden with it.
inline void TellCulling(SceneObject& actor) {
    if (auto* visual = actor.Get<ZoPerformanceVisual>()) visual->Refresh();
}

}  // namespace ZoMobile
