/*
 * Makes an enlarged, optionally sharpened copy of a part of a picture. Upscale reads the part into
 * floating-point colours, enlarges it by a whole factor in two passes, sharpens it if asked, and
 * turns the result into bytes for a new texture. The given picture is only read.
 */
#include "ui/icon_sharpen.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <glm/common.hpp>

#include "base/numbers.h"

namespace ZoMobile::ZoIconSharpen {

namespace {

// Rows follow one another. The size must stay declared before colors, whose initial value is
// computed from it.
struct Pixels {
    int width, height;
    std::vector<Vec4> colors = std::vector<Vec4>(std::size_t(width * height));

    Vec4& At(int x, int y) { return colors[std::size_t(y * width + x)]; }
    /// Beyond the edge the last pixel goes on.
    const Vec4& Near(int x, int y) const {
        return colors[std::size_t(std::clamp(y, 0, height - 1) * width + std::clamp(x, 0, width - 1))];
    }
};

// A part that reaches past the picture repeats its edge pixel. Later steps see only this copy, so
// what lies beside the part cannot bleed in.
Pixels Read(const Texture& picture, int x0, int y0, int width, int height) {
    Pixels part{width, height};
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            part.At(x, y) = picture.Pixel(std::clamp(x0 + x, 0, picture.Width() - 1),
                                          std::clamp(y0 + y, 0, picture.Height() - 1));
    return part;
}

/// Cubic convolution.
float Kernel(float distance) {
    // The weight is 1 at distance 0 and 0 at 1 and 2, so a new pixel that falls on an old one
    // takes exactly its colour. Between 1 and 2 it is negative.
    const float u = std::abs(distance);
    if (u <= 1) return (1.5f * u - 2.5f) * u * u + 1;
    if (u < 2) return ((-0.5f * u + 2.5f) * u - 4) * u + 2;
    return 0;
}

/// What the four nearest old pixels give to a new one; this repeats with every old pixel.
struct Taps {
    int first;
    std::array<float, 4> weights;
};
std::vector<Taps> TapsFor(int factor) {
    std::vector<Taps> taps;
    for (int i = 0; i < factor; ++i) {
        // Pixel centres are matched: with factor 2 and i = 0, place is -0.25 and whole is -1, so
        // the taps start at -2, at distances 1.75, 0.75, 0.25 and 1.25.
        const float place = (float(i) + 0.5f) / float(factor) - 0.5f, whole = std::floor(place);
        Taps tap{int(whole) - 1, {}};
        for (int m = 0; m < 4; ++m) tap.weights[std::size_t(m)] = Kernel(whole - place + float(m - 1));
        taps.push_back(tap);
    }
    return taps;
}

/// Across first, then upwards: far less work than all sixteen neighbours of each pixel.
Pixels Enlarged(const Pixels& small, int factor) {
    const std::vector<Taps> taps = TapsFor(factor);
    Pixels wide{small.width * factor, small.height}, large{wide.width, small.height * factor};
    auto sum = [](const Taps& tap, auto&& at) {
        Vec4 color(0);
        for (int m = 0; m < 4; ++m) color += tap.weights[std::size_t(m)] * at(tap.first + m);
        return color;
    };
    for (int y = 0; y < wide.height; ++y)
        for (int x = 0; x < wide.width; ++x)
            wide.At(x, y) = sum(taps[std::size_t(x % factor)],
                                [&, from = x / factor](int step) { return small.Near(from + step, y); });
    // Negative weights can push a sum outside 0 to 1, so the final one is clamped.
    for (int y = 0; y < large.height; ++y)
        for (int x = 0; x < large.width; ++x)
            large.At(x, y) =
                glm::clamp(sum(taps[std::size_t(y % factor)],
                               [&, from = y / factor](int step) { return wide.Near(x, from + step); }),
                           0.0f, 1.0f);
    return large;
}

/// Moves each colour away from the mean of its neighbourhood; opacity stays.
void Unsharp(Pixels& picture, float amount) {
    // The row sums are taken before any colour changes, since the second pass writes into the
    // picture itself. With amount 0.5, a value of 0.6 over a mean of 0.4 becomes 0.7.
    Pixels rows{picture.width, picture.height};
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x)
            rows.At(x, y) = picture.Near(x - 1, y) + picture.Near(x, y) + picture.Near(x + 1, y);
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x) {
            const Vec4 mean = (rows.Near(x, y - 1) + rows.Near(x, y) + rows.Near(x, y + 1)) / 9.0f;
            Vec4& color = picture.At(x, y);
            color = Vec4(glm::clamp(Vec3(color) + (Vec3(color) - Vec3(mean)) * amount, 0.0f, 1.0f), color.a);
        }
}

Bytes ToBytes(const Pixels& picture) {
    Bytes bytes;
    bytes.reserve(picture.colors.size() * 4);
    // Relies on values from 0 to 1; adding 0.5 rounds to the nearest, so 0.5 gives 128.
    for (const Vec4& color : picture.colors)
        for (int i = 0; i < 4; ++i) bytes.push_back(static_cast<std::uint8_t>(color[i] * 255 + 0.5f));
    return bytes;
}

}  // namespace

Ref<Texture> Upscale(const Ref<Texture>& picture, const Rect& part, int factor, float sharpen) {
    // With factor 1 the weights are 0, 1, 0, 0, so only sharpening alters the part.
    if (!picture || !picture->Readable() || part.width < 2 || part.height < 2 || factor < 1) return nullptr;
    Pixels large = Enlarged(Read(*picture, RoundToInt(part.x), RoundToInt(part.y), RoundToInt(part.width),
                                 RoundToInt(part.height)),
                            factor);
    if (sharpen > 0) Unsharp(large, sharpen);
    auto texture = Texture::Make(large.width, large.height, ToBytes(large));
    texture->name = picture->name + "_sharp";
    texture->ReleasePixels();
    return texture;
}

}  // namespace ZoMobile::ZoIconSharpen
