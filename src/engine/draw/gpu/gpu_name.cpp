/*
 * Queues names that are let go in Gpu::ReleasedNames(), without calling OpenGL here.
 */
#include "engine/draw/gpu/gpu_name.h"

#include "engine/draw/gpu/gpu.h"

namespace ZoMobile {
inline namespace Engine {

void GpuName::Release(Kind kind, std::uint32_t name) { Gpu::ReleasedNames().push_back({kind, name}); }

}  // namespace Engine
}  // namespace ZoMobile
