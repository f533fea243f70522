#pragma once

#include "engine/assets/asset_store.h"
#include "engine/draw/texture.h"

namespace ZoMobile {
inline namespace Engine {

/// RGBA pixels, rows from the bottom up.
struct Picture {
    int width = 0, height = 0;
    Bytes pixels;
};

/// Reads a PNG or JPEG file; throws DataError when it is neither, is broken, or would be wider or higher
/// than `mostAcross`. The size is checked before anything is decoded. From any thread.
Picture DecodePicture(ByteSpan file, int mostAcross = Texture::MostPixelsAcross);
Ref<Texture> ReadPicture(ByteSpan file);
/// For readers of the asset store. Where the main thread waits for a file that is whole, only its size is
/// read at once, and its pixels come from the background. `finish` may change them, and runs there too.
using PictureFinish = std::function<void(Texture::Decoded& picture, int width, int height)>;
std::function<Ref<Texture>()> ReadPictureAsset(const AssetFile& file, PictureFinish finish = nullptr);
/// Lets a picture from the asset store keep its pixels only on the graphics card. Should that lose them, they
/// are read from its file again.
void KeepOnCardOnly(Texture& loaded);
/// Without its folder.
std::string_view PlainName(const Texture& picture);

/// A PNG file of RGBA pixels with row 0 at the bottom.
Bytes WritePng(int width, int height, ByteSpan pixels);

}  // namespace Engine
}  // namespace ZoMobile
