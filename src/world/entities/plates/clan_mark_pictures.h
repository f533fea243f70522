#pragma once

#include <optional>

#include "engine/draw/pictures.h"

namespace ZoMobile {

/// Clan marks are other players' bytes: each reader takes the size from the header first, and gives nothing
/// for what is broken or larger than this.
constexpr int LargestClanMark = 256;

/// The texture container in which older clients register marks.
struct ZoClanTextureDecoder {
    static std::optional<Picture> Decode(ByteSpan file);
};

/// That container, PNG, BMP or TGA.
std::optional<Picture> DecodeClanMark(ByteSpan file);
/// Each pixel is the mean of those that it covers, weighted by their opacity.
Picture Resampled(const Picture& source, int width, int height);

/// Fills a picture from the pixels of a file, in whatever order it has them.
class PictureWriter {
public:
    struct Pixel {
        unsigned r = 0, g = 0, b = 0, a = 255;
    };
    /// Throws DataError for a size that no mark has.
    PictureWriter(std::int64_t width, std::int64_t height, bool fromTop);
    void Set(int x, int row, Pixel pixel);
    /// Five bits a colour; the highest bit is the opacity, where there is one.
    static Pixel From1555(unsigned value, bool alpha);

    Picture picture;

private:
    bool fromTop_;
};

}  // namespace ZoMobile
