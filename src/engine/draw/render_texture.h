#pragma once

#include "engine/draw/texture.h"

namespace ZoMobile {
inline namespace Engine {

struct TargetKind {
    bool halfFloat = false;  ///< holds more than white, where the device can draw so
    bool depth = true;       ///< not needed for flat passes
    friend bool operator==(const TargetKind&, const TargetKind&) = default;
};

/// A picture that cameras draw into. It stays transparent where nothing was drawn.
class RenderTexture final : public Texture {
public:
    RenderTexture(int width, int height) : Texture(width, height) {}
    static Ref<RenderTexture> Make(int width, int height) { return MakeAsset<RenderTexture>(width, height); }
    /// Makes a new one unless it has that size and kind already; true when it did.
    static bool Fit(Ref<RenderTexture>& picture, Vec2 size, TargetKind kind) {
        if (picture && picture->Size() == size && picture->kind == kind) return false;
        picture = Make(int(size.x), int(size.y));
        picture->kind = kind;
        return true;
    }

    TargetKind kind;  ///< set before it is first drawn into
    GpuName framebuffer, depth;
};

}  // namespace Engine
}  // namespace ZoMobile
