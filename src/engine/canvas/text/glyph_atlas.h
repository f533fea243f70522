#pragma once

#include "engine/canvas/text/font.h"
#include "engine/draw/texture.h"

namespace ZoMobile {
inline namespace Engine {

/// All glyphs in use, each drawn at the size that it has on the screen, on one sheet. When the sheet is full
/// a larger one begins, or an empty one: then the generation grows, and every text must be drawn anew.
class GlyphAtlas {
public:
    struct Picture {
        Vec2 corner{0};  ///< lower left, in pixels from the pen
        Vec2 size{0};    ///< in pixels; none for a blank
        Rect uv;
    };
    /// `shift` is the pen's part of a pixel, 0 to 1.
    static Picture Get(const Font::Glyph& glyph, float pixels, float shift);

    static const Ref<Texture>& Sheet();
    /// A place that is all white, so that plain colours and texts can be drawn together.
    static Vec2 White();
    static std::uint32_t Generation();
};

}  // namespace Engine
}  // namespace ZoMobile
