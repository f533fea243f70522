/*
 * Paints the picture of a button in code and keeps the sprite from the first call on. Paint asks a
 * function for the colour of each pixel, row by row, and makes a texture of the bytes.
 */
#include "ui/skin_style.h"

#include <algorithm>
#include <functional>

#include "base/numbers.h"
#include "engine/draw/sprite.h"

namespace ZoMobile {

static Ref<Sprite> Paint(int width, int height, float border,
                         const std::function<Color(int x, int y)>& color) {
    Bytes pixels;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            for (int channel = 0; channel < 4; ++channel)
                pixels.push_back(static_cast<std::uint8_t>(RoundEven(Clamp01(color(x, y)[channel]) * 255)));
    auto texture = Texture::Make(width, height, std::move(pixels));
    texture->ReleasePixels();
    return Sprite::Make(texture, {0, 0, float(width), float(height)}, Vec4(border));
}

Ref<Sprite> ZoSkinStyle::ActionButton() {
    constexpr int Width = 16, Height = 24;
    constexpr Color Outer = Rgb(0x121416), Inner = Rgb(0xB0B6A8);
    constexpr Color Bottom = Rgb(0x222C34), Rise = Color(50, 58, 60, 0) / 255.0f;
    static Ref<Sprite> sprite;
    if (!sprite)
        sprite = Paint(Width, Height, 3, [=](int x, int y) {
            // The distance to the nearest side: 0 is the outer line, 1 the inner one, the rest is
            // filled. Pixel (1, 10) has 1, so it is Inner.
            int edge = std::min({x, y, Width - 1 - x, Height - 1 - y});
            if (edge < 2) return edge == 0 ? Outer : Inner;
            // Rise has no alpha, so only the colour changes with y.
            return Bottom + Rise * (static_cast<float>(y) / (Height - 1));
        });
    return sprite;
}

}  // namespace ZoMobile
