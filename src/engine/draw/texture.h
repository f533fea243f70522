#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/async/background.h"
#include "base/bytes.h"
#include "base/object.h"
#include "base/vectors.h"
#include "engine/draw/gpu/gpu_name.h"

namespace ZoMobile {
inline namespace Engine {

enum class TextureFormat : std::uint8_t {
    Rgba8,
    Alpha8,  ///< reads as white with that opacity
    Half     ///< one 16-bit float, read as red
};
enum class TextureWrap : std::uint8_t { Clamp, Repeat };
enum class TextureFilter : std::uint8_t { Point, Linear };

/// A picture. Pixels are rows from the bottom up, and stay readable until ReleasePixels; the copy for the
/// graphics card is made when it is first drawn.
class Texture : public Object {
public:
    static constexpr int MostPixelsAcross = 8192;

    Texture(int width, int height, Bytes pixels, TextureFormat format = TextureFormat::Rgba8);
    /// What is decoded while others go on. Some pictures tell only then how they are blended.
    struct Decoded {
        Bytes pixels;
        std::optional<TextureFilter> filter{};
    };
    /// One whose pixels come from the background. Whoever reads or draws it earlier waits for them; when they
    /// cannot be made, that is logged and it stays blank.
    Texture(int width, int height, std::function<Decoded()> decode);
    ~Texture() override;
    static Ref<Texture> Make(int width, int height, Bytes pixels,
                             TextureFormat format = TextureFormat::Rgba8);
    /// Whether it can be drawn without waiting.
    bool Complete() const { return !ahead_ || ahead_->Done(); }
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
    float mipBias = 0;   ///< above 0 it is blurred sooner, where it is a material's main picture
    int anisotropy = 1;  ///< above 1 it stays sharp at flat angles, where the device can do that
    /// Of a TextureArray; 0 for a plain picture.
    int Slices() const { return slices_; }

    bool Readable() const { return readable_; }
    /// Throws ArgumentError once the pixels were released.
    const Bytes& Pixels() const;
    Color Pixel(int x, int y) const;
    /// No more reading from now on. With `again`, which makes the same pixels once more, their memory goes as
    /// soon as the picture is on the graphics card; a phone may lose what is there whenever the game rests.
    void ReleasePixels(std::function<Bytes()> again = nullptr);
    /// Writes a part; rows from the bottom up.
    void Update(int x, int y, int width, int height, ByteSpan pixels);

    /// Changes since the last upload; the renderer reads and clears it.
    struct Dirty {
        bool all = true;
        int x0 = 0, y0 = 0, x1 = 0, y1 = 0;
    };
    Dirty dirty;
    /// The renderer's own name for it, none before the first drawing.
    GpuName handle;
    /// True for what a camera filmed: its colours are weighted with their opacity already.
    bool Filmed() const { return filmed_; }

protected:
    friend class Gpu;
    /// Without pixels of its own: something draws into it.
    Texture(int width, int height);
    void BringBackPixels();
    /// Takes up what was decoded in the background.
    void Arrive();
    std::size_t PixelSize() const;

    int width_, height_;
    int slices_ = 0, levels_ = 1;  ///< its pixels hold all slices of a level, then the next level
    TextureFormat format_;
    Bytes pixels_;
    std::function<Bytes()> again_;
    std::unique_ptr<WorkAhead<Decoded>> ahead_;
    bool readable_ = true, filmed_ = false;
    int look_ = -1;  ///< wrap, filter, mipmaps and anisotropy as last told to the graphics card
};

}  // namespace Engine
}  // namespace ZoMobile
