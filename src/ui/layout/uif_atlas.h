#pragma once

#include <string>

#include "base/bytes.h"
#include "base/object.h"

namespace ZoMobile {

inline namespace Engine {
class Texture;
}

/// Pictures of classic layouts, whose magenta parts are transparent. Everybody who asks for the same one
/// shares it.
class ZoUifAtlas {
public:
    /// None when there is no such texture. Smooth ones are blended when scaled; so are pictures that have
    /// soft edges of their own.
    static Ref<Texture> Load(const std::string& path, bool smooth = false);
    /// Ends all of them; a new run of the client starts so.
    static void Reset();

    // On pixels of four bytes, rows in any order.
    static void KeyMagenta(Bytes& pixels);
    /// Gives transparent pixels the colour of a neighbour, so that no dark rim shows between them.
    static void BleedEdges(Bytes& pixels, int width, int height);
};

}  // namespace ZoMobile
