#pragma once

#include "base/bytes.h"

namespace ZoMobile {

enum class SocialGlyph {
    People,
    Chat,
    Mail,
    Search,
    Send,
    Close,
    ChevronLeft,
    ChevronRight,
    ArrowDown,
    Block,
    Mute,
    Profile,
    Plus
};

/// The hub's shapes, worked out from distances.
namespace SocialHubGlyph {

/// A square of one byte a pixel, rows from the bottom up.
struct Coverage {
    int side = 0;
    Bytes pixels;
};

inline constexpr int Size = 64;
Coverage Render(SocialGlyph icon);
Coverage Round(int radius);
Coverage Frame(int radius, float width);
/// Round at its right end only; an outline where a width is given.
Coverage Tab(int radius, float frameWidth);
/// Its edge fades over `soft` pixels.
Coverage Disc(int size, float soft);

}  // namespace SocialHubGlyph
}  // namespace ZoMobile
