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
/// For readers of the asset store: the size of a picture that the main thread waits for, if its pixels may
/// come from the background. Then it is a PNG whose sums all fit, so that decoding it will not fail.
std::optional<std::pair<int, int>> SizeAhead(const AssetFile& file);
/// All of such a reader. `finish` may change the pixels, and runs where they are decoded.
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
