/*
 * Decodes a clan mark in a texture container into a picture with four channels. Decode reads the
 * header field by field, settles the format and the size, and hands the same reader to one of two
 * pixel decoders, which write through PictureWriter. The reader only moves forward, so the order
 * of the reads is the layout of the file. A file that does not fit gives no picture, which lets
 * DecodeClanMark go on to other formats.
 */
#include <array>

#include "world/entities/plates/clan_mark_pictures.h"

// A name, "NTF", width, height and format, then rows from the top: plain, or in blocks of 4 by 4.

namespace ZoMobile {

namespace {

using Pixel = PictureWriter::Pixel;

// The order matters: comparisons take everything up to Xrgb8888 as four bytes a pixel, and
// Argb8888 to Argb4444 as the range of plain formats.
enum Format : std::uint32_t {
    Argb8888 = 21,
    Xrgb8888 = 22,
    Rgb565 = 23,
    Xrgb1555 = 24,
    Argb1555 = 25,
    Argb4444 = 26,
    Blocks1 = 0x31545844,  // "DXT1"
    Blocks3 = 0x33545844,
    Blocks5 = 0x35545844
};

// The top bits are added again at the bottom, so that full stays full: 31 gives 248 + 7 = 255, and
// 63 gives 252 + 3 = 255.
Pixel Unpack565(unsigned value) {
    const unsigned r = value >> 11, g = value >> 5 & 63, b = value & 31;
    return {r * 8 + r / 4, g * 4 + g / 16, b * 8 + b / 4};
}

Pixel Mix(Pixel a, unsigned ofA, Pixel b, unsigned ofB) {
    auto mix = [&](unsigned first, unsigned second) { return (ofA * first + ofB * second) / (ofA + ofB); };
    return {mix(a.r, b.r), mix(a.g, b.g), mix(a.b, b.b)};
}

void DecodeUncompressed(ByteReader& in, Format format, PictureWriter& out) {
    auto read = [&]() -> Pixel {
        if (format <= Xrgb8888) {
            // Stored as blue, green, red, alpha.
            const ByteSpan bytes = in.Take(4);
            return {bytes[2], bytes[1], bytes[0], format == Argb8888 ? bytes[3] : 255u};
        }
        const unsigned value = in.U16();
        if (format == Rgb565) return Unpack565(value);
        if (format != Argb4444) return PictureWriter::From1555(value, format == Argb1555);
        // Times 17 stretches four bits to eight: 15 gives 255.
        return {(value >> 8 & 15) * 17, (value >> 4 & 15) * 17, (value & 15) * 17, (value >> 12) * 17};
    };
    for (int row = 0; row < out.picture.height; ++row)
        for (int x = 0; x < out.picture.width; ++x) out.Set(x, row, read());
}

std::array<Pixel, 4> ColorPalette(ByteReader& in, Format format) {
    const unsigned first = in.U16(), second = in.U16();
    const Pixel a = Unpack565(first), b = Unpack565(second);
    // In Blocks1 the order of the two colours chooses the mode: if the first is not greater, the
    // third entry is their mean and the fourth is transparent.
    if (first > second || format != Blocks1) return {a, b, Mix(a, 2, b, 1), Mix(a, 1, b, 2)};
    return {a, b, Mix(a, 1, b, 1), Pixel{0, 0, 0, 0}};
}

unsigned AlphaOf(std::uint64_t block, Format format, int pixel) {
    if (format == Blocks3) return (block >> 4 * pixel & 15) * 17;
    const unsigned first = block & 255, second = block >> 8 & 255, index = block >> (16 + 3 * pixel) & 7;
    if (index < 2) return index == 0 ? first : second;
    // With 200 and 60 there are 7 steps, and index 2 gives (6 * 200 + 1 * 60) / 7 = 180. If the
    // first is not greater there are 5 steps, and indices 6 and 7 mean 0 and 255.
    const unsigned steps = first > second ? 7 : 5, step = index - 1;
    if (step >= steps) return index == 6 ? 0 : 255;
    return ((steps - step) * first + step * second) / steps;
}

void DecodeBlocks(ByteReader& in, Format format, PictureWriter& out) {
    for (int top = 0; top < out.picture.height; top += 4)
        for (int left = 0; left < out.picture.width; left += 4) {
            // The alpha half comes before the colours, and Blocks1 has none to read.
            const std::uint64_t alphas = format == Blocks1 ? 0 : in.U64();
            const auto palette = ColorPalette(in, format);
            const std::uint32_t indices = in.U32();
            for (int k = 0; k < 16; ++k) {
                const int x = left + k % 4, row = top + k / 4;
                // Blocks at the edge are stored whole: a picture 5 wide has two in a row, and the
                // second gives only one column.
                if (x >= out.picture.width || row >= out.picture.height) continue;
                Pixel pixel = palette[indices >> 2 * k & 3];
                if (format != Blocks1) pixel.a = AlphaOf(alphas, format, k);
                out.Set(x, row, pixel);
            }
        }
}

}  // namespace

std::optional<Picture> ZoClanTextureDecoder::Decode(ByteSpan file) try {
    constexpr std::size_t LongestName = 260, LongerHeader = 8;
    ByteReader in(file);
    const std::size_t name = in.U32();
    if (name > LongestName) return {};
    in.Skip(name);
    if (!AsText(in.Take(4)).starts_with("NTF")) return {};
    const int width = in.I32(), height = in.I32();
    // Throws for a size out of range, so the sums below work with small positive numbers only.
    PictureWriter out(width, height, true);
    const auto format = Format{in.U32()};
    in.Skip(4);

    const bool blocks = format == Blocks1 || format == Blocks3 || format == Blocks5;
    if (!blocks && (format < Argb8888 || format > Argb4444)) return {};
    // Partial blocks count as whole: 5 by 5 in Blocks1 takes 2 * 2 * 8 = 32 bytes.
    const std::size_t size = blocks ? (width + 3) / 4 * ((height + 3) / 4) * (format == Blocks1 ? 8 : 16)
                                    : width * height * (format <= Xrgb8888 ? 4 : 2);
    // The longer header shows only in the length: exactly 8 bytes more than the pixels need.
    if (in.Remaining() == size + LongerHeader) in.Skip(LongerHeader);
    (blocks ? DecodeBlocks : DecodeUncompressed)(in, format, out);
    return std::move(out.picture);
} catch (const std::exception&) {
    return {};
}

}  // namespace ZoMobile
