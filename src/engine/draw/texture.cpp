/*
 * Holds the pixels of a texture in memory, given at once or decoded ahead and fetched when first
 * needed. Reading and updating go through Pixels(), which refuses when they are not readable and
 * otherwise takes in a pending decode first. Updates also widen the `dirty` rectangle, which tells
 * what has changed. Pixels that were released can be restored through the function handed over at
 * the release.
 */
#include "engine/draw/texture.h"

#include <algorithm>
#include <cstring>
#include <glm/gtc/packing.hpp>

#include "base/errors.h"
#include "base/log.h"

namespace ZoMobile {
inline namespace Engine {

std::size_t Texture::PixelSize() const {
    return format_ == TextureFormat::Rgba8 ? 4 : format_ == TextureFormat::Half ? 2 : 1;
}

Texture::Texture(int width, int height, Bytes pixels, TextureFormat format)
    : width_(width), height_(height), format_(format), pixels_(std::move(pixels)) {
    if (width <= 0 || height <= 0 || width > MostPixelsAcross || height > MostPixelsAcross)
        throw ArgumentError("a texture of " + std::to_string(width) + " x " + std::to_string(height));
    // PixelSize() comes first so that the product is computed in std::size_t rather than int.
    if (pixels_.size() != PixelSize() * width * height)
        throw ArgumentError("pixels of a texture do not fit its size");
}

Texture::Texture(int width, int height)
    : width_(width), height_(height), format_(TextureFormat::Rgba8), readable_(false), filmed_(true) {
    if (width <= 0 || height <= 0 || width > MostPixelsAcross || height > MostPixelsAcross)
        throw ArgumentError("a texture of " + std::to_string(width) + " x " + std::to_string(height));
}

Texture::~Texture() = default;

Texture::Texture(int width, int height, std::function<Decoded()> decode) : Texture(width, height) {
    // The constructor it delegates to sets up a texture without readable pixels, so both flags are
    // turned round here.
    readable_ = true;
    filmed_ = false;
    ahead_ = std::make_unique<WorkAhead<Decoded>>(std::move(decode));
}

void Texture::Arrive() {
    if (!ahead_) return;
    // Moved out first, so that a later call returns at once, also after a failure.
    const auto ahead = std::move(ahead_);
    const std::size_t size = PixelSize() * width_ * height_ * std::max(slices_, 1);
    try {
        Decoded decoded = ahead->Take();
        if (decoded.pixels.size() != size) throw DataError("a picture of another size");
        pixels_ = std::move(decoded.pixels);
        filter = decoded.filter.value_or(filter);
    } catch (const std::exception& error) {
        Log::Warn("ZOMOBILE_ASSETS: {}: {}", name, error.what());
        // Blank pixels of the expected size, so that indexing by width and height still stays
        // within them.
        pixels_.assign(size, 0);
    }
}

Ref<Texture> Texture::Make(int width, int height, Bytes pixels, TextureFormat format) {
    return MakeAsset<Texture>(width, height, std::move(pixels), format);
}

Ref<Texture> Texture::White() {
    static Ref<Texture> white;
    if (!white) {
        white = Make(4, 4, Bytes(4 * 4 * 4, 255));
        white->name = "White";
    }
    return white;
}

const Bytes& Texture::Pixels() const {
    if (!Readable()) throw ArgumentError("the pixels of texture '" + name + "' were released");
    // Const for callers, though the first call may have to store the decoded pixels.
    const_cast<Texture*>(this)->Arrive();
    return pixels_;
}

void Texture::ReleasePixels(std::function<Bytes()> again) {
    readable_ = false;
    again_ = std::move(again);
}

void Texture::BringBackPixels() {
    // Does nothing while pixels are still held, so changes made to them are not overwritten.
    if (!again_ || !pixels_.empty()) return;
    try {
        Bytes pixels = again_();
        // Pixels of another size, or for a texture with more than one level, are dropped without a
        // warning.
        if (pixels.size() == PixelSize() * width_ * height_ * std::max(slices_, 1) && levels_ == 1)
            pixels_ = std::move(pixels);
    } catch (const DataError& error) {
        // A patch has broken its file since; it stays blank.
        Log::Warn("ZOMOBILE_ASSETS: {}: {}", name, error.what());
    }
}

Color Texture::Pixel(int x, int y) const {
    const Bytes& pixels = Pixels();
    if (x < 0 || y < 0 || x >= width_ || y >= height_) throw ArgumentError("pixel outside its texture");
    // Row by row: in an Rgba8 texture 4 wide, pixel (1, 2) starts at byte (2 * 4 + 1) * 4 = 36.
    const std::uint8_t* at = &pixels[(std::size_t(y) * width_ + x) * PixelSize()];
    if (format_ == TextureFormat::Alpha8) return Color(1, 1, 1, at[0] / 255.0f);
    // The low byte comes first: 0x00, 0x3C is 0x3C00, which is 1.0.
    if (format_ == TextureFormat::Half)
        return Color(glm::unpackHalf1x16(std::uint16_t(at[0] | at[1] << 8)), 0, 0, 1);
    return Color(at[0], at[1], at[2], at[3]) / 255.0f;
}

void Texture::Update(int x, int y, int width, int height, ByteSpan pixels) {
    // Called for its effects: it throws if the pixels are not readable, and lets a pending decode
    // arrive before it could overwrite this update.
    Pixels();
    const std::size_t size = PixelSize();
    // Subtracting from the texture's size avoids the overflow that x + width could have.
    if (width < 0 || height < 0 || x < 0 || y < 0 || x > width_ - width || y > height_ - height ||
        pixels.size() != size * width * height)
        throw ArgumentError("a texture update that does not fit");
    if (width == 0 || height == 0) return;
    for (int row = 0; row < height; ++row)
        std::memcpy(&pixels_[(std::size_t(y + row) * width_ + x) * size], &pixels[size * row * width],
                    size * width);
    // An x1 of 0 means that nothing is marked, as an update that gets here ends at 1 or more.
    // Without this case the lower corner would stick at 0. Columns 10 to 20 and then 5 to 8 give 5
    // to 20.
    const bool clean = dirty.x1 == 0;
    dirty.x0 = clean ? x : std::min(dirty.x0, x);
    dirty.y0 = clean ? y : std::min(dirty.y0, y);
    dirty.x1 = std::max(dirty.x1, x + width);
    dirty.y1 = std::max(dirty.y1, y + height);
}

}  // namespace Engine
}  // namespace ZoMobile
