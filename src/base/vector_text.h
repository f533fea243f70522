/*
 * Turns two- and three-component vectors into bracketed, comma-separated text, each component
 * written with two decimals.
 */
#pragma once

#include <string>

#include "base/numbers.h"
#include "base/vectors.h"

namespace ZoMobile {

/// For the log: "(1.00, 2.50)".
inline std::string VectorText(Vec2 v) { return "(" + Fixed(v.x, 2) + ", " + Fixed(v.y, 2) + ")"; }
inline std::string VectorText(Vec3 v) {
    return "(" + Fixed(v.x, 2) + ", " + Fixed(v.y, 2) + ", " + Fixed(v.z, 2) + ")";
}

}  // namespace ZoMobile
