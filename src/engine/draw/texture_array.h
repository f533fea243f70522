#pragma once

#include "engine/draw/texture.h"

namespace ZoMobile {
inline namespace Engine {

/// Pictures of one size that a shader picks by number; none bleeds into another. A shader asks for one by
/// starting its value with White(). As a file, NAME.slices.png, its square slices lie one above the other,
/// the first at the bottom.
class TextureArray final : public Texture {
public:
    static constexpr int MostSlices = 256;

    /// RGBA pixels: all slices of the first level, then all of the next, which is half as wide and high. With
    /// one level and `mipmaps`, the others are made from it. Throws ArgumentError when they do not fit.
    TextureArray(int width, int height, int slices, Bytes pixels, int levels = 1);
    /// One whose pixels, those of one level, come from the background.
    TextureArray(int size, int slices, std::function<Decoded()> decode);
    static Ref<TextureArray> White();

    int Levels() const { return levels_; }
};

}  // namespace Engine
}  // namespace ZoMobile
