#pragma once

#include "engine/draw/renderer.h"

namespace ZoMobile {

// Why a part of a character is not drawn, beside the reasons of quality/hidden_by.h. Everyone sets and clears
// only the bit of their own.
constexpr HiddenBy NotPosed{1u << 16};    ///< a skin that no motion fits, or that only lends its skeleton
constexpr HiddenBy UnderArmor{1u << 17};  ///< a bare body part below a piece of armour

}  // namespace ZoMobile
