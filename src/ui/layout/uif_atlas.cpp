#include "ui/layout/uif_atlas.h"

#include <cstdlib>
#include <unordered_map>

#include "content/content_resources.h"
#include "engine/draw/texture.h"

namespace ZoMobile {

static std::unordered_map<std::string, Ref<Texture>> cache;

static bool HasSoftEdges(const Bytes& pixels) {
    for (std::size_t i = 3; i < pixels.size(); i += 4)
        if (pixels[i] != 0 && pixels[i] != 255) return true;
    return false;
}

static Bytes Keyed(const Texture& source, bool smooth) {
    Bytes pixels = source.Pixels();
    ZoUifAtlas::KeyMagenta(pixels);
    if (smooth) ZoUifAtlas::BleedEdges(pixels, source.Width(), source.Height());
    return pixels;
}

Ref<Texture> ZoUifAtlas::Load(const std::string& path, bool smooth) {
    Ref<Texture>& kept = cache[smooth ? path + "#smooth" : path];
    if (kept) return kept;
    auto source = ZoContentResources::Load<Texture>(path);
    if (!source) return nullptr;

    smooth = smooth || HasSoftEdges(source->Pixels());
    auto keyed = Texture::Make(source->Width(), source->Height(), Keyed(*source, smooth));
    keyed->name = source->name + "_UIKeyed";
    keyed->filter = smooth ? TextureFilter::Linear : TextureFilter::Point;
    // Where it comes from depends on the scope that it was asked for in.
    const bool classic = ZoClientProfile::OverridePath(path).has_value();
    keyed->ReleasePixels([path, smooth, classic] {
        std::optional<ZoClientProfile::ClassicScope> scope;
        if (classic) scope.emplace();
        auto again = ZoContentResources::Load<Texture>(path);
        return again ? Keyed(*again, smooth) : Bytes();
    });
    return kept = keyed;
}

void ZoUifAtlas::Reset() {
    for (auto& [path, texture] : cache) DestroyAsset(texture);
    cache.clear();
}

void ZoUifAtlas::KeyMagenta(Bytes& pixels) {
    for (std::size_t i = 0; i + 3 < pixels.size(); i += 4) {
        int red = pixels[i], green = pixels[i + 1], blue = pixels[i + 2];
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
            const std::uint8_t* neighbour = x > 0 && at(x - 1, y)[3] != 0            ? at(x - 1, y)
                                            : x + 1 < width && at(x + 1, y)[3] != 0  ? at(x + 1, y)
                                            : y > 0 && at(x, y - 1)[3] != 0          ? at(x, y - 1)
                                            : y + 1 < height && at(x, y + 1)[3] != 0 ? at(x, y + 1)
                                                                                     : nullptr;
            if (neighbour) std::copy_n(neighbour, 3, pixel);
        }
}

}  // namespace ZoMobile
