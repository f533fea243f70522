#pragma once

#include <string>

#include "engine/draw/texture.h"

namespace ZoMobile {
inline namespace Engine {

/// A rectangle of a texture, in pixels from the lower left; fractions are allowed, and what lies outside the
/// texture is cut off. The border (left, bottom,
/// right, top) stays unstretched in a nine-slice.
class Sprite final : public Object {
public:
    Sprite(Ref<Texture> texture, Rect pixels, Vec4 border = Vec4(0), float pixelsPerUnit = 100);
    static Ref<Sprite> Make(Ref<Texture> texture, Rect pixels, Vec4 border = Vec4(0),
                            float pixelsPerUnit = 100);
    static Ref<Sprite> Whole(Ref<Texture> texture);

    const Ref<Texture>& Picture() const { return texture_; }
    const Rect& Pixels() const { return pixels_; }
    /// The same as shares of the texture.
    Rect Uv() const;
    const Vec4& Border() const { return border_; }
    float PixelsPerUnit() const { return pixelsPerUnit_; }

    std::string name;

private:
    Ref<Texture> texture_;
    Rect pixels_;
    Vec4 border_;
    float pixelsPerUnit_;
};

}  // namespace Engine
}  // namespace ZoMobile
