/*
 * Paints a small button picture on first use and hands out the same sprite afterwards.
 */
#include "ui/widgets/skin_style.h"

#include <algorithm>

#include "engine/draw/painted_texture.h"
#include "engine/draw/renderers/sprite.h"

namespace ZoMobile {

Ref<Sprite> ZoSkinStyle::ActionButton() {
    constexpr int Width = 16, Height = 24;
    constexpr Color Outer = Rgb(0x121416), Inner = Rgb(0xB0B6A8);
    constexpr Color Bottom = Rgb(0x222C34), Rise = Color(50, 58, 60, 0) / 255.0f;
    static Ref<Sprite> sprite;
    if (!sprite)
        sprite = Sprite::Make(
            PaintTexture(
                Width, Height,
                [=](Vec2 pixel) {
                    // The distance to the nearest border: 0 gives the outer line, 1 the inner one,
                    // and from 2 on the fill. The fill blends along y, from (34, 44, 52) towards
                    // (84, 102, 112).
                    float edge = std::min({pixel.x, pixel.y, Width - 1 - pixel.x, Height - 1 - pixel.y});
                    if (edge < 2) return edge == 0 ? Outer : Inner;
                    return Bottom + Rise * (pixel.y / (Height - 1));
                }),
            {0, 0, Width, Height}, Vec4(3));
    // The slice border of 3 covers both lines and one pixel of fill, so stretching leaves the
    // rim's thickness alone.
    return sprite;
}

}  // namespace ZoMobile
