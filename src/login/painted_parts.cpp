/*
 * Computes small pictures pixel by pixel for bars and spinners, and prepares capitals for the
 * title font.
 */
#include "login/painted_parts.h"

#include <cmath>
#include <numbers>

#include "base/numbers.h"
#include "base/text.h"
#include "engine/draw/painted_texture.h"

namespace ZoMobile {

Ref<Texture> PaintGradient(const Color& bottom, const Color& top) {
    // Row 0 is the bottom and row 63 the top, so dividing by 63 reaches both colours exactly.
    return PaintTexture(1, 64, [=](Vec2 pixel) { return bottom + (top - bottom) * (pixel.y / 63); });
}

std::string TitleLetters(const std::string& text) {
    // Both letters are replaced before the general conversion, which does not know the Turkish
    // pairs: "silah" becomes "SİLAH".
    return UpperInvariant(Replaced(Replaced(text, "i", "İ"), "ı", "I"));
}

Ref<Texture> PaintSheen() {
    return PaintTexture(64, 1, [](Vec2 pixel) {
        float middle = 1 - std::abs(2 * pixel.x / 63 - 1);
        return Color(1, 0.97f, 0.86f, 0.6f * middle * middle);
    });
}

Ref<Texture> PaintSpinner() {
    return PaintTexture(64, 64, [](Vec2 pixel) {
        float x = pixel.x - 31.5f, y = pixel.y - 31.5f;
        float edge = Clamp01(std::abs(std::hypot(x, y) - 24) - 1.5f);
        // Goes from 0 to 1 around the ring, with the jump on the left.
        float turn = Clamp01(0.5f + std::atan2(y, x) / (2 * std::numbers::pi_v<float>));
        return Color(1, 1, 1, (1 - edge) * 0.75f * turn * turn * (3 - 2 * turn));
    });
}

}  // namespace ZoMobile
