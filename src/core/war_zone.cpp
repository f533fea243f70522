/*
 * Picks the streamed scene when it can be loaded or has a bundle, and otherwise the whole one,
 * except on phones, which get the streamed name regardless.
 */
#include "core/war_zone.h"

#include "base/log.h"
#include "content/content_resources.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"

namespace ZoMobile {

std::string WarZoneScenes::ResolveSceneName() {
    if (Scenes::CanLoad(StreamedSceneName) || ZoContentResources::FindSceneBundle(StreamedSceneName))
        return StreamedSceneName;
    if (!Device::Current().phone) return OriginalSceneName;
    Log::Error("ZOMOBILE_GRESTAN_STREAMED_SCENE_MISSING: add {} to mobile content bundles",
               StreamedSceneName);
    return StreamedSceneName;
}

}  // namespace ZoMobile
