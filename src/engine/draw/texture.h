#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/bytes.h"
#include "base/object.h"
#include "base/vectors.h"

namespace ZoMobile {
inline namespace Engine {

enum class TextureFormat : std::uint8_t {
    Rgba8,
    Alpha8  ///< reads as white with that opacity
};
enum class TextureWrap : std::uint8_t { Clamp, Repeat };
enum class TextureFilter : std::uint8_t { Point, Linear };

/// A picture. Pixels are rows from the bottom up, and stay readable until ReleasePixels; the copy for the
/// graphics card is made when it is first drawn.
class Texture : public Object {
public:
    Texture(int width, int height, Bytes pixels, TextureFormat format = TextureFormat::Rgba8);
    ~Texture() override;
    static Ref<Texture> Make(int width, int height, Bytes pixels,
                             TextureFormat format = TextureFormat::Rgba8);
    /// One colour; for fills and tests.
    static Ref<Texture> White();

    int Width() const { return width_; }
    int Height() const { return height_; }
    Vec2 Size() const { return {width_, height_}; }
    TextureFormat Format() const { return format_; }

    std::string name;
    TextureWrap wrap = TextureWrap::Clamp;
    TextureFilter filter = TextureFilter::Linear;
    bool mipmaps = false;

    bool Readable() const { return !pixels_.empty(); }
    /// Throws ArgumentError once the pixels were released.
    const Bytes& Pixels() const;
    Color Pixel(int x, int y) const;
    void ReleasePixels() { pixels_ = {}; }
    /// Writes a part; rows from the bottom up.
    void Update(int x, int y, int width, int height, ByteSpan pixels);

    /// Changes since the last upload; the renderer reads and clears it.
    struct Dirty {
        bool all = true;
        int x0 = 0, y0 = 0, x1 = 0, y1 = 0;
    };
    Dirty dirty;
    /// The renderer's own number for it, 0 before the first drawing.
    std::uint32_t handle = 0;

protected:
    int width_, height_;
    TextureFormat format_;
    Bytes pixels_;
};

}  // namespace Engine
}  // namespace ZoMobile
