#pragma once

#include <filesystem>

#include "engine/draw/overlay.h"

namespace ZoMobile {
inline namespace Engine {

class RenderTexture;

struct DrawCounts {
    std::int64_t calls = 0, triangles = 0;
    std::int64_t looks = 0;  ///< how often a material was set
};

/// What reaches the screen, or the picture in memory that stands for it. Without a window nothing happens.
class Graphics {
public:
    /// While nobody looks at the screen, all is done but the painting: lists are built, and a camera that
    /// films into a picture frame after frame paints the first of them only.
    static inline bool Watched = true;
    /// Draw calls are issued without their triangles, to measure all but the graphics card.
    static inline bool DrawsEmpty = false;
    /// Above 1, coarser levels of meshes begin farther away.
    static inline float DetailBias = 1;
    /// In this frame so far, and in the one before.
    static inline DrawCounts Drawn, LastFrame;

    /// Hands it to the graphics card now, so that the frame that first draws it does not have to.
    static void Prepare(const Texture& picture);
    static void Prepare(const Material& material);

    static void Clear(Color color = {0, 0, 0, 1});
    /// Lays a canvas's triangles over what is there.
    static void Draw(const OverlayList& list);

    /// What was drawn since the window was last presented; none without a window.
    static Ref<Texture> ReadScreen();
    static Ref<Texture> Read(const RenderTexture& picture);
    /// As a PNG file. Throws when it cannot be written.
    static void SaveScreen(const std::filesystem::path& file);
};

}  // namespace Engine
}  // namespace ZoMobile
