#pragma once

#include <string_view>

#include "tools/drawing/painting.h"

namespace ZoMobile::Tools {

/// The signs and colours of the two nations, as banners, floors and screens show them.
struct Nation {
    std::string_view name;  ///< in the paths of assets
    bool horned;            ///< a spear between horns; else a star in a ring
    Color cloth, clothDark, metal;
};
inline constexpr Nation Dorvak{"dorvak", true, Rgb(0x96201E), Rgb(0x4E0D10), Rgb(0xB98A4A)};
inline constexpr Nation Aurenth{"aurenth", false, Rgb(0x27468F), Rgb(0x14275A), Rgb(0xE2B457)};

Shape Crest(const Nation& nation, Vec2 middle, float size);

}  // namespace ZoMobile::Tools
