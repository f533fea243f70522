#pragma once

#include <span>

#include "engine/draw/renderers/renderer.h"

namespace ZoMobile {

inline namespace Engine {
class Camera;
class RenderTexture;
}  // namespace Engine

/// Draws figures see-through as a whole, so that nothing of their inside shows. A second camera films all
/// ghosts of a frame; in the player's picture they only mark their pixels, and the film is blended over
/// those.
class ZoGhostRenderer {
public:
    static constexpr float StealthAlpha = 0.5f, IdleSeconds = 20;
    static constexpr int CaptureLayer = 31, StealthBit = 128, BlinkBit = 64;

    /// For this frame. Any alpha but StealthAlpha blinks, and all who blink share the last one. False when
    /// they will be drawn as always: one camera a frame has ghosts, and none of a world that is not shown.
    static bool Submit(Camera* camera, std::span<const Ref<Renderer>> look, float alpha);
    /// Undoes and forgets everything.
    static void Shutdown();
    static void ResetStatics() { Shutdown(); }

    static Camera* CaptureCamera();
    /// Null while there were no ghosts for IdleSeconds.
    static RenderTexture* Texture();
    /// How many renderers were filmed, and veiled, when a camera last drew.
    static int LastCaptured();
    static int LastVeiled();
};

}  // namespace ZoMobile
