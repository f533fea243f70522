/*
 * Builds textures of several slices, either from ready pixels whose size is checked against all
 * their levels, or from square ones decoded in the background; White gives one shared white pixel.
 */
#include "engine/draw/texture_array.h"

#include <algorithm>
#include <bit>

#include "base/errors.h"

namespace ZoMobile {
inline namespace Engine {

TextureArray::TextureArray(int width, int height, int slices, Bytes pixels, int levels)
    : Texture(width, height) {
    if (slices < 1 || slices > MostSlices || levels < 1 ||
        levels > int(std::bit_width(unsigned(std::max(width, height)))))
        throw ArgumentError("a texture of " + std::to_string(slices) + " slices and " +
                            std::to_string(levels) + " levels");
    // Sides halve per level but stop at 1: 4 by 2 pixels with 3 slices and 3 levels need (8 + 2 +
    // 1) * 3 = 33 pixels.
    std::size_t size = 0;
    for (int level = 0; level < levels; ++level)
        size += PixelSize() * std::max(width >> level, 1) * std::max(height >> level, 1) * slices;
    if (pixels.size() != size) throw ArgumentError("pixels of a texture do not fit its size");
    pixels_ = std::move(pixels);
    slices_ = slices;
    levels_ = levels;
    mipmaps = levels > 1;
    // The base constructor used here is for pictures that are drawn into, so the flags are set for
    // one with pixels.
    readable_ = true;
    filmed_ = false;
}

TextureArray::TextureArray(int size, int slices, std::function<Decoded()> decode)
    : Texture(size, size, std::move(decode)) {
    if (slices < 1 || slices > MostSlices)
        throw ArgumentError("a texture of " + std::to_string(slices) + " slices");
    slices_ = slices;
}

Ref<TextureArray> TextureArray::White() {
    static const auto white = MakeAsset<TextureArray>(1, 1, 1, Bytes(4, 255));
    return white;
}

}  // namespace Engine
}  // namespace ZoMobile
