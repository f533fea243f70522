#pragma once

#include <array>

namespace ZoMobile {
inline namespace Engine {

/// The files of the built-in typeface, below the folder of the system's fonts; the packer puts copies below
/// "Fonts/". A row each for plain, bold, italic and both, in the order in which a sign is looked for.
inline constexpr std::array<std::array<const char*, 4>, 3> BuiltInFaces{
    {{"opentype/inter/Inter-Regular.otf", "opentype/inter/Inter-Bold.otf", "opentype/inter/Inter-Italic.otf",
      "opentype/inter/Inter-BoldItalic.otf"},
     {"truetype/dejavu/DejaVuSans.ttf", "truetype/dejavu/DejaVuSans-Bold.ttf",
      "truetype/dejavu/DejaVuSans.ttf", "truetype/dejavu/DejaVuSans-Bold.ttf"},
     {"truetype/dejavu/DejaVuSansMono.ttf", "truetype/dejavu/DejaVuSansMono-Bold.ttf",
      "truetype/dejavu/DejaVuSansMono.ttf", "truetype/dejavu/DejaVuSansMono-Bold.ttf"}}};

inline constexpr const char* SystemFonts = "/usr/share/fonts/";

}  // namespace Engine
}  // namespace ZoMobile
