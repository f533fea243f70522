/*
 * Loads pictures for layouts through the asset store, makes their magenta pixels transparent and
 * keeps one texture for each path and smoothness. Load looks in the cache first; on a miss
 * LoadKeyed sees to it that the reader is registered and asks the store for a KeyedPicture. Key
 * does the work on the pixels, both at the first reading and when released pixels are wanted
 * again, so the two results agree.
 */
#include "ui/layout/uif_atlas.h"

#include <cstdlib>
#include <unordered_map>

#include "content/content_resources.h"
#include "engine/draw/pictures.h"

namespace ZoMobile {

static std::unordered_map<std::string, Ref<Texture>> cache;

// Looks at every fourth byte from the third on, the alpha of each pixel. Any value between 0 and
// 255 makes the edges soft.
static bool HasSoftEdges(const Bytes& pixels) {
    for (std::size_t i = 3; i < pixels.size(); i += 4)
        if (pixels[i] != 0 && pixels[i] != 255) return true;
    return false;
}

static void Key(Texture::Decoded& picture, int width, int height, bool smooth) {
    // Comes before the keying, which sets the alpha of magenta pixels to 0: a magenta pixel with
    // alpha 128 counts as soft only here.
    smooth = smooth || HasSoftEdges(picture.pixels);
    ZoUifAtlas::KeyMagenta(picture.pixels);
    // After the keying, which makes the holes to be filled. Point filtering mixes no neighbours
    // in, so other pictures do without it.
    if (smooth) ZoUifAtlas::BleedEdges(picture.pixels, width, height);
    picture.filter = smooth ? TextureFilter::Linear : TextureFilter::Point;
}

namespace {

/// What the asset store makes of a picture file for layouts.
template <bool Smooth>
struct KeyedPicture final : Object {
    explicit KeyedPicture(Ref<Texture> texture) : texture(std::move(texture)) {}
    Ref<Texture> texture;

    static std::function<Ref<KeyedPicture>()> Read(const AssetFile& file) {
        auto key = [](Texture::Decoded& picture, int width, int height) {
            Key(picture, width, height, Smooth);
        };
        return [make = ReadPictureAsset(file, key), path = file.path] {
            auto keyed = make();
            keyed->name += "_UIKeyed";
            // Captures only the path, and reads, decodes and keys the file afresh. A file that
            // can't be read by then gives no pixels.
            keyed->ReleasePixels([path] {
                const auto file = AssetStore::ReadFile(path);
                if (!file) return Bytes();
                Picture again = DecodePicture(*file);
                Texture::Decoded decoded{std::move(again.pixels)};
                Key(decoded, again.width, again.height, Smooth);
                return std::move(decoded.pixels);
            });
            return MakeAsset<KeyedPicture>(keyed);
        };
    }
};

template <bool Smooth>
Ref<Texture> LoadKeyed(const std::string& path) {
    // One for each value of Smooth, so each reader is registered once, before its first load.
    static const bool registered = [] {
        AssetStore::Register<KeyedPicture<Smooth>>({".png", ".jpg", ".jpeg"}, KeyedPicture<Smooth>::Read);
        return true;
    }();
    const auto picture = registered ? ZoContentResources::Load<KeyedPicture<Smooth>>(path) : nullptr;
    if (!picture) return nullptr;
    AssetStore::Forget(picture.Get());  // it is kept here
    return picture->texture;
}

}  // namespace

Ref<Texture> ZoUifAtlas::Load(const std::string& path, bool smooth) {
    // Both forms of a picture can be kept side by side. A failed load leaves an empty entry, so
    // the next call tries again.
    Ref<Texture>& kept = cache[smooth ? path + "#smooth" : path];
    if (!kept) kept = smooth ? LoadKeyed<true>(path) : LoadKeyed<false>(path);
    return kept;
}

void ZoUifAtlas::Reset() {
    for (auto& [path, texture] : cache) DestroyAsset(texture);
    cache.clear();
}

void ZoUifAtlas::KeyMagenta(Bytes& pixels) {
    for (std::size_t i = 0; i + 3 < pixels.size(); i += 4) {
        int red = pixels[i], green = pixels[i + 1], blue = pixels[i + 2];
        // (200, 90, 200) is keyed, with differences of 110; (160, 90, 160) stays, since 70 is too
        // little, and so does (255, 100, 255), whose green is too high.
        bool magenta = green <= 99 && red - green > 80 && blue - green > 80;
        if (red > 150 && blue > 150 && magenta) std::fill_n(&pixels[i], 4, std::uint8_t{0});
    }
}

void ZoUifAtlas::BleedEdges(Bytes& pixels, int width, int height) {
    // In place: only transparent pixels change, and none of them gives its colour.
    auto at = [&](int x, int y) { return &pixels[static_cast<std::size_t>(y * width + x) * 4]; };
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            std::uint8_t* pixel = at(x, y);
            if (pixel[3] != 0) continue;
            // The first neighbour that isn't transparent wins, in the order left, right, row
            // before, row after. Only its three colour bytes are copied; alpha stays 0, so the
            // colour spreads by one pixel and no further.
            const std::uint8_t* neighbour = x > 0 && at(x - 1, y)[3] != 0            ? at(x - 1, y)
                                            : x + 1 < width && at(x + 1, y)[3] != 0  ? at(x + 1, y)
                                            : y > 0 && at(x, y - 1)[3] != 0          ? at(x, y - 1)
                                            : y + 1 < height && at(x, y + 1)[3] != 0 ? at(x, y + 1)
                                                                                     : nullptr;
            if (neighbour) std::copy_n(neighbour, 3, pixel);
        }
}

}  // namespace ZoMobile
