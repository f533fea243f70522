#pragma once

#include <string>

#include "engine/draw/gpu/gpu.h"

namespace ZoMobile {
inline namespace Engine {

/// The whole source of a shader's two stages: the engine's share, the keywords, the properties, its own code.
struct ShaderSources {
    std::string vertex, fragment;
};
ShaderSources SourcesOf(const Shader& shader, std::uint32_t keywords, GpuVariant variant);

}  // namespace Engine
}  // namespace ZoMobile
