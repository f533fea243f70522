#pragma once

#include "engine/draw/texture.h"

namespace ZoMobile {
inline namespace Engine {

/// Reads a PNG or JPEG file; throws DataError when it is neither, is broken, or would be larger than a
/// texture may be. The size is checked before anything is decoded.
Ref<Texture> ReadPicture(ByteSpan file);

/// A PNG file of RGBA pixels with row 0 at the bottom.
Bytes WritePng(int width, int height, ByteSpan pixels);

}  // namespace Engine
}  // namespace ZoMobile
