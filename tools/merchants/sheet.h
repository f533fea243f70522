#pragma once

#include "tools/drawing/lettering.h"
#include "tools/drawing/skin.h"

namespace ZoMobile::Tools {

/// A picture put together of the house's parts, in units of a window from its upper left corner.
struct Sheet {
    Sheet(int width, int height) : art(width * SkinPixels, height * SkinPixels) {}

    Sheet& Lay(const char* part, int x, int y, int width, int height, SkinState state = SkinState::Normal) {
        art.Lay(PaintSkin(part, width, height, state), x * SkinPixels,
                art.Height() - (y + height) * SkinPixels);
        return *this;
    }
    /// In the middle of that place.
    Sheet& Write(const Bytes& font, std::string_view text, float size, Color color, int x, int y, int width,
                 int height) {
        Painting words(width * SkinPixels, height * SkinPixels);
        const Lettering letters(font, text, size * SkinPixels, 0, words.Width(),
                                (float(height) - 0.7f * size) * SkinPixels / 2);
        for (int row = 0; row < words.Height(); ++row)
            for (int column = 0; column < words.Width(); ++column)
                words.At(column, row) = Color(Vec3(color), letters.At(Vec2(column, row)));
        art.Lay(words, x * SkinPixels, art.Height() - (y + height) * SkinPixels);
        return *this;
    }

    Painting art;
};

}  // namespace ZoMobile::Tools
