/*
 * Sets how far the camera draws decor and map objects, on enabling and whenever the performance
 * settings change.
 */
#include "control/walking/layer_distances.h"

#include <algorithm>

#include "engine/draw/camera.h"
#include "engine/scene/scene_object.h"
#include "quality/layers.h"
#include "quality/performance_settings.h"

namespace ZoMobile {

void ZoLayerCullDistances::OnCreated() {
    Listen(ZoPerformanceSettings::Changed, [this] { Apply(); });
}

void ZoLayerCullDistances::Apply() {
    auto* camera = Owner().Get<Camera>();
    if (!camera) return;
    const ZoPerformanceOptions& options = ZoPerformanceSettings::Current();
    // Decor ends sooner than map objects at lower levels: with a view distance of 200, level 1
    // draws it up to 120. Levels out of range use the nearest share.
    constexpr float shares[] = {0.35f, 0.6f, 1};
    const float share = shares[std::clamp(options.environment, 0, 2)];
    camera->layerFarthest[DecorLayer] = options.enabled ? options.viewDistance * share : 75;
    camera->layerFarthest[MapObjectLayer] = options.enabled ? options.viewDistance : 300;
}

}  // namespace ZoMobile
