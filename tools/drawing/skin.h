#pragma once

#include <string>

#include "tools/drawing/painting.h"

namespace ZoMobile::Tools {

/// How many pixels a unit of a window gets, so that it stays sharp on a phone.
inline constexpr int SkinPixels = 2;

/// As layouts number them.
enum class SkinState { Normal, Pressed, Highlighted, Disabled };

// clang-format off
/// Paints a part of a window in the style of the house: warm gold on deep slate, in the colours of
/// FarholtTheme. The size is in units of the window.
///
/// Frames:  window, panel, list, field, tooltip, of which corners keep their size (SkinBorder)
/// Buttons: button, primary, tab, tab-calling, channel, row, close, left, right, up, down, plus, minus,
///          check, lock, funnel, look, people
/// Lists:   choice, choice-row (a button), ticked, unticked, light-green, -red and -grey
/// Others:  title, slot, line, bar, barfill, shade, corner
/// The HUD: fill-red, -blue, -green, -violet, -teal, -grey, -ember, -gold and -white for bars; haze;
///          nameplate; lens; plaque-iron, -bronze, -silver, -gold, -red and -blue; the same as plate-iron …,
///          and plate-ember
/// Things:  sign-mail and all others of signs.h, on square places
///
/// Throws DataError for a name that is none of them.
// clang-format on
Painting PaintSkin(const std::string& name, int width, int height, SkinState state = SkinState::Normal);

/// How much of a frame's corners is never stretched, in units; 0 for what is painted in its full size.
int SkinBorder(const std::string& name);

}  // namespace ZoMobile::Tools
