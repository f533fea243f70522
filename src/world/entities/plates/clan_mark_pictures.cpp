/*
 * Decodes clan marks from several picture formats into pixels of red, green, blue and alpha with
 * the bottom row first, and resizes such pictures. DecodeClanMark chooses the decoder; the
 * decoders throw when the data does not fit, and it turns that into no picture. PictureWriter is
 * common to the decoders here and that of the container: it checks the size, puts the rows in
 * order and stores the channels.
 */
#include "world/entities/plates/clan_mark_pictures.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdlib>

namespace ZoMobile {

namespace {

using Pixel = PictureWriter::Pixel;

void Require(bool holds) {
    if (!holds) throw DataError("no clan mark");
}

unsigned Channel(std::uint32_t value, std::uint32_t mask) {
    // Has to come first: without a set bit the shift would be 32, which is undefined for this
    // type.
    if (mask == 0) return 0;
    const int shift = std::countr_zero(mask);
    const std::uint64_t most = mask >> shift;
    // Scales with rounding: five bits holding 16 give (16 * 255 + 15) / 31 = 132. It takes 64
    // bits, because a wide mask times 255 would overflow 32.
    return static_cast<unsigned>((((value >> shift) & most) * 255 + most / 2) / most);
}

Picture DecodeBmp(ByteSpan file) {
    constexpr int Plain = 0, BitFields = 3;
    // Widened to 64 bits, so that sums with these numbers and the absolute height cannot overflow.
    auto number = [&](std::size_t at) -> std::int64_t { return ReadAt<std::int32_t>(file, at); };
    const std::int64_t start = number(10), header = number(14), height = number(22), compression = number(30);
    const int bits = ReadAt<std::int16_t>(file, 28);
    Require(header >= 40 && start >= header + 14 && (bits == 8 || bits == 16 || bits == 24 || bits == 32));
    Require(compression == Plain || (compression == BitFields && (bits == 16 || bits == 32)));
    // A negative height means that the rows start at the top.
    PictureWriter out(number(18), std::abs(height), height < 0);
    // Rows are filled up to four bytes: 5 pixels of 24 bits are 15 bytes and take 16.
    const std::int64_t rowSize = (out.picture.width * bits + 31) / 32 * 4;
    // Checks all rows at once, since the pixel reads below index the file directly.
    Require(start + out.picture.height * rowSize <= std::ssize(file));

    // For 16 bits without masks of their own: five bits a channel and no alpha.
    std::array<std::uint32_t, 4> masks{0x7C00, 0x03E0, 0x001F, 0};
    if (compression == BitFields) {
        // Longer headers contain the masks at 54; after shorter ones they follow directly. Three
        // must fit before the pixels, while the fourth stays 0 if there is no room, which makes
        // the picture opaque.
        const std::int64_t at = header > 51 ? 54 : header + 14;
        Require(at + 12 <= start);
        for (std::size_t i = 0; i < masks.size(); ++i)
            if (at + 4 * std::int64_t(i + 1) <= start) masks[i] = ReadAt<std::uint32_t>(file, at + 4 * i);
    }
    auto read = [&](std::size_t at) -> Pixel {
        if (bits == 8) {
            const std::int64_t entry = header + 14 + 4 * file[at];
            // The index comes from the file, so its palette entry must end before the pixels
            // start.
            Require(entry + 3 < start);
            return {file[entry + 2], file[entry + 1], file[entry]};
        }
        if (bits != 16 && compression == Plain)
            return {file[at + 2], file[at + 1], file[at], bits == 32 ? file[at + 3] : 255u};
        const std::uint32_t value =
            bits == 16 ? ReadAt<std::uint16_t>(file, at) : ReadAt<std::uint32_t>(file, at);
        return {Channel(value, masks[0]), Channel(value, masks[1]), Channel(value, masks[2]),
                masks[3] ? Channel(value, masks[3]) : 255};
    };
    // With 32 bits the fourth byte may be unused. If it is 0 in every pixel, the picture is made
    // opaque instead of invisible; other depths skip this.
    bool anyAlpha = bits != 32;
    for (int row = 0; row < out.picture.height; ++row)
        for (int x = 0; x < out.picture.width; ++x) {
            const Pixel pixel = read(start + row * rowSize + x * (bits / 8));
            anyAlpha |= pixel.a != 0;
            out.Set(x, row, pixel);
        }
    if (!anyAlpha)
        for (std::size_t i = 3; i < out.picture.pixels.size(); i += 4) out.picture.pixels[i] = 255;
    return std::move(out.picture);
}

Picture DecodeTga(ByteSpan file) {
    constexpr int TrueColor = 2, RunLength = 10, AlphaDepth = 0x0F, FromRight = 0x10, FromTop = 0x20;
    Require(file.size() >= 18 && file[1] == 0 && (file[2] == TrueColor || file[2] == RunLength));
    const int bits = file[16], descriptor = file[17];
    Require(bits == 16 || bits == 24 || bits == 32);
    PictureWriter out(ReadAt<std::uint16_t>(file, 12), ReadAt<std::uint16_t>(file, 14), descriptor & FromTop);
    const bool alpha = bits != 24 && (descriptor & AlphaDepth);
    ByteReader in(file);
    // The header is followed by an id text, whose length is in the first byte.
    in.Skip(18 + file[0]);
    auto read = [&]() -> Pixel {
        if (bits == 16) return PictureWriter::From1555(in.U16(), alpha);
        const ByteSpan bytes = in.Take(bits / 8);
        return {bytes[2], bytes[1], bytes[0], alpha ? bytes[3] : 255u};
    };
    const int width = out.picture.width, all = width * out.picture.height;
    for (int k = 0; k < all;) {
        // The low seven bits hold the count less one, and the high bit marks a repeat: 0x83 is one
        // pixel used four times. Without run lengths, each pixel is a packet of its own.
        const int head = file[2] == RunLength ? in.U8() : 0, end = k + (head & 0x7F) + 1;
        Require(end <= all);
        Pixel pixel;
        // Counts through the whole picture, so a packet may go on into the next row.
        for (const int first = k; k < end; ++k) {
            if (k == first || !(head & 0x80)) pixel = read();
            out.Set(descriptor & FromRight ? width - 1 - k % width : k % width, k / width, pixel);
        }
    }
    return std::move(out.picture);
}

}  // namespace

PictureWriter::PictureWriter(std::int64_t width, std::int64_t height, bool fromTop) : fromTop_(fromTop) {
    Require(std::min(width, height) >= 1 && std::max(width, height) <= LargestClanMark);
    picture = {int(width), int(height), Bytes(width * height * 4)};
}

void PictureWriter::Set(int x, int row, Pixel pixel) {
    // Row 0 of a picture from the top lands in the last row: with a height of 16, in row 15.
    auto* to = &picture.pixels[4 * ((fromTop_ ? picture.height - 1 - row : row) * picture.width + x)];
    for (unsigned channel : {pixel.r, pixel.g, pixel.b, pixel.a}) *to++ = static_cast<std::uint8_t>(channel);
}

Pixel PictureWriter::From1555(unsigned value, bool alpha) {
    auto channel = [&](int shift) { return (value >> shift & 31) * 255 / 31; };
    return {channel(10), channel(5), channel(0), !alpha || (value & 0x8000) ? 255u : 0u};
}

std::optional<Picture> DecodeClanMark(ByteSpan file) try {
    // The container goes first, then the formats with a signature. TGA has none at its start, so
    // it is left for whatever remains.
    if (auto picture = ZoClanTextureDecoder::Decode(file)) return picture;
    if (file.size() >= 8 && AsText(file).starts_with("\x89PNG")) return DecodePicture(file, LargestClanMark);
    if (file.size() >= 54 && AsText(file).starts_with("BM")) return DecodeBmp(file);
    return DecodeTga(file);
} catch (const std::exception&) {
    return {};
}

Picture Resampled(const Picture& source, int width, int height) {
    // The source already has its bottom row first, so rows are not turned. A target size outside
    // the writer's limits throws, and this function does not catch it.
    PictureWriter out(width, height, false);
    auto covered = [](int at, int from, int to) {
        const int first = at * from / to;
        // At least one source pixel is covered, also when enlarging: from 2 to 4, pixel 0 would
        // end at 1 * 2 / 4 = 0 and is raised to 1.
        return std::pair(first, std::max(first + 1, (at + 1) * from / to));
    };
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const auto [left, right] = covered(x, source.width, width);
            const auto [bottom, top] = covered(y, source.height, height);
            std::uint64_t sums[3] = {}, alpha = 0;
            for (int row = bottom; row < top; ++row)
                for (int column = left; column < right; ++column) {
                    const std::uint8_t* pixel =
                        &source.pixels[4 * (std::size_t(row) * source.width + column)];
                    // Weighted by alpha, so that invisible pixels do not tint the result: a red of
                    // 200 at alpha 255 beside a pixel at alpha 0 stays 200, with alpha 127.
                    for (int i = 0; i < 3; ++i) sums[i] += pixel[i] * pixel[3];
                    alpha += pixel[3];
                }
            // Nothing visible is covered, and the division below would be by zero.
            if (alpha == 0) continue;
            out.Set(x, y,
                    {unsigned(sums[0] / alpha), unsigned(sums[1] / alpha), unsigned(sums[2] / alpha),
                     unsigned(alpha / ((right - left) * (top - bottom)))});
        }
    return std::move(out.picture);
}

}  // namespace ZoMobile
