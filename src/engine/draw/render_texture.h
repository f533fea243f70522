#pragma once

#include "engine/draw/texture.h"

namespace ZoMobile {
inline namespace Engine {

/// A picture that cameras draw into. It stays transparent where nothing was drawn.
class RenderTexture final : public Texture {
public:
    RenderTexture(int width, int height) : Texture(width, height) {}
    static Ref<RenderTexture> Make(int width, int height) { return MakeAsset<RenderTexture>(width, height); }

    GpuName framebuffer, depth;
};

}  // namespace Engine
}  // namespace ZoMobile
