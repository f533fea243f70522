#pragma once

#include "tools/figures/looks.h"
#include "tools/figures/piece.h"

namespace ZoMobile::Tools {

/// What figures wear below armour: shirt, trousers, shoes, bare arms.
Paint BodyPaint(const RaceLook& race, const FigureLook& figure);
Paint FacePaint(const RaceLook& race, const FigureLook& figure);
Paint HairPaint(Vec3 color);

// For all painters.

/// 1 inside of the border, 0 beyond it, soft over `edge`.
float Inside(float away, float edge);
/// The folds and threads of cloth or leather, as a factor for its colour.
float Weave(const Spot& spot);

}  // namespace ZoMobile::Tools
