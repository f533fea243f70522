#pragma once

#include <filesystem>

#include "engine/draw/overlay.h"

namespace ZoMobile {
inline namespace Engine {

class RenderTexture;

/// What reaches the screen, or the picture in memory that stands for it. Without a window nothing happens.
class Graphics {
public:
    /// While nobody looks at the screen, all is done but the painting: lists are built, and a camera that
    /// films into a picture frame after frame paints the first of them only.
    static inline bool Watched = true;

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
