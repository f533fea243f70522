#pragma once

#include "engine/draw/renderer.h"

namespace ZoMobile {

// Why a part of a character is not drawn, beside the engine's own reason. Everyone sets and clears only the
// bit of their own.
constexpr HiddenBy NotPosed{1u << 1};    ///< a skin that no motion fits, or that only lends its skeleton
constexpr HiddenBy UnderArmor{1u << 2};  ///< a bare body part below a piece of armour

}  // namespace ZoMobile
