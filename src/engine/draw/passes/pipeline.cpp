/*
 * Finds the settings held by whichever world is current at the call.
 */
#include "engine/draw/passes/pipeline.h"

#include "engine/scene/world.h"

namespace ZoMobile {
inline namespace Engine {

RenderPipeline& RenderPipeline::Current() { return World::Current().Part<RenderPipeline>(); }

}  // namespace Engine
}  // namespace ZoMobile
