#include "ui/widgets/icon_sharpen.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "base/numbers.h"

namespace ZoMobile::ZoIconSharpen {

namespace {

constexpr std::size_t Channels = 4;

/// Plain rows of numbers, which the compiler turns into a few wide instructions.
struct Pixels {
    int width, height;
    std::vector<float> values = std::vector<float>(std::size_t(width * height) * Channels);

    int RowSize() const { return width * int(Channels); }
    float* Row(int y) { return &values[std::size_t(y * RowSize())]; }
    const float* Row(int y) const { return &values[std::size_t(y * RowSize())]; }
};

/// With a margin, so that nobody needs to ask for the edge: beyond it the last pixel goes on.
Pixels Read(const Texture& picture, int x0, int y0, int width, int height, int margin) {
    Pixels part{width + 2 * margin, height + 2 * margin};
    float* to = part.Row(0);
    for (int y = 0; y < part.height; ++y)
        for (int x = 0; x < part.width; ++x) {
            const Color color = picture.Pixel(
                std::clamp(x0 + std::clamp(x - margin, 0, width - 1), 0, picture.Width() - 1),
                std::clamp(y0 + std::clamp(y - margin, 0, height - 1), 0, picture.Height() - 1));
            for (int i = 0; i < 4; ++i) *to++ = color[i];
        }
    return part;
}

/// Cubic convolution.
float Kernel(float distance) {
    const float u = std::abs(distance);
    if (u <= 1) return (1.5f * u - 2.5f) * u * u + 1;
    if (u < 2) return ((-0.5f * u + 2.5f) * u - 4) * u + 2;
    return 0;
}

constexpr int Margin = 2;  ///< how far the kernel reaches

/// What the four nearest old pixels give to a new one; this repeats with every old pixel.
struct Taps {
    int first;
    std::array<float, 4> weights;

    /// For `count` numbers; `step` leads from one old pixel to the next.
    void Sum(const float* from, int step, float* to, int count) const {
        const float *a = from + first * step, *b = a + step, *c = b + step, *d = c + step;
        for (int i = 0; i < count; ++i)
            to[i] = a[i] * weights[0] + b[i] * weights[1] + c[i] * weights[2] + d[i] * weights[3];
    }
};
std::vector<Taps> TapsFor(int factor) {
    std::vector<Taps> taps;
    for (int i = 0; i < factor; ++i) {
        const float place = (float(i) + 0.5f) / float(factor) - 0.5f, whole = std::floor(place);
        Taps tap{int(whole) - 1, {}};
        for (int m = 0; m < 4; ++m) tap.weights[std::size_t(m)] = Kernel(whole - place + float(m - 1));
        taps.push_back(tap);
    }
    return taps;
}

using Row = std::vector<float>;

/// Each new pixel of a row moves away from the mean of its neighbourhood by that much; opacity stays.
void Sharpen(const Row& below, const Row& here, const Row& above, float amount, Row& column,
             std::uint8_t* to) {
    // Sums of three pixels one above the other, with one more at both ends.
    const std::size_t size = here.size();
    for (std::size_t i = 0; i < size; ++i) column[i + Channels] = below[i] + here[i] + above[i];
    for (std::size_t i = 0; i < Channels; ++i) {
        column[i] = column[i + Channels];
        column[size + Channels + i] = column[size + i];
    }
    const std::array<float, Channels> amounts{amount, amount, amount, 0};
    for (std::size_t x = 0; x < size; x += Channels)
        for (std::size_t i = 0; i < Channels; ++i) {
            const float* sum = &column[x + i];
            const float mean = (sum[0] + sum[Channels] + sum[2 * Channels]) * (1.0f / 9);
            const float value = Clamp01(here[x + i] + (here[x + i] - mean) * amounts[i]);
            to[x + i] = static_cast<std::uint8_t>(static_cast<int>(value * 255 + 0.5f));
        }
}

/// Across first, then upwards, row by row: far less work than all sixteen neighbours of each pixel, and
/// hardly any memory.
Bytes Enlarged(const Pixels& small, int factor, float sharpen) {
    const std::vector<Taps> taps = TapsFor(factor);
    Pixels wide{(small.width - 2 * Margin) * factor, small.height};
    for (int y = 0; y < wide.height; ++y) {
        float* to = wide.Row(y);
        for (int x = Margin; x < small.width - Margin; ++x)
            for (const Taps& tap : taps) {
                tap.Sum(small.Row(y) + x * int(Channels), int(Channels), to, int(Channels));
                to += Channels;
            }
    }

    const int height = (small.height - 2 * Margin) * factor;
    const std::size_t size = std::size_t(wide.RowSize());
    std::array<Row, 3> rows{Row(size), Row(size), Row(size)};  // the one being written and its neighbours
    auto row = [&](int y) -> Row& { return rows[std::size_t(Clamp(y, 0, height - 1) % 3)]; };
    auto make = [&](int y) {
        taps[std::size_t(y % factor)].Sum(wide.Row(y / factor + Margin), wide.RowSize(), row(y).data(),
                                          wide.RowSize());
        for (float& value : row(y)) value = Clamp01(value);
    };
    Bytes bytes(size * std::size_t(height));
    Row column(size + 2 * Channels);
    make(0);
    for (int y = 0; y < height; ++y) {
        if (y + 1 < height) make(y + 1);
        Sharpen(row(y - 1), row(y), row(y + 1), sharpen, column, &bytes[std::size_t(y) * size]);
    }
    return bytes;
}

}  // namespace

Ref<Texture> Upscale(const Ref<Texture>& picture, const Rect& part, int factor, float sharpen) {
    if (!picture || !picture->Readable() || part.width < 2 || part.height < 2 || factor < 1) return nullptr;
    const int width = RoundToInt(part.width), height = RoundToInt(part.height);
    Pixels small = Read(*picture, RoundToInt(part.x), RoundToInt(part.y), width, height, Margin);
    // A whole page of skills comes at once: that is work for the background.
    auto texture =
        MakeAsset<Texture>(width * factor, height * factor, [small = std::move(small), factor, sharpen] {
            return Texture::Decoded{Enlarged(small, factor, sharpen)};
        });
    texture->name = picture->name + "_sharp";
    return texture;
}

}  // namespace ZoMobile::ZoIconSharpen
