/*
 * Asks a function for the colour of each pixel, row by row, packs the answers into bytes and makes
 * a texture that lets go of its pixels.
 */
#include "engine/draw/painted_texture.h"

#include "base/numbers.h"

namespace ZoMobile {
inline namespace Engine {

Ref<Texture> PaintTexture(int width, int height, const std::function<Color(Vec2 pixel)>& color) {
    Bytes pixels;
    pixels.reserve(static_cast<std::size_t>(width * height) * 4);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            Color pixel = color(Vec2(x, y));
            // Clamping comes first: 1.2 gives 255 and -0.1 gives 0.
            for (int i = 0; i < 4; ++i)
                pixels.push_back(static_cast<std::uint8_t>(RoundToInt(Clamp01(pixel[i]) * 255)));
        }
    auto texture = Texture::Make(width, height, std::move(pixels));
    texture->ReleasePixels();
    return texture;
}

}  // namespace Engine
}  // namespace ZoMobile
