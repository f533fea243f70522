#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "tools/figures/field.h"

namespace ZoMobile::Tools {

/// The skin of a body as triangles, clockwise from outside.
struct Surface {
    std::vector<Vec3> places, normals;
    std::vector<std::array<std::uint32_t, 3>> triangles;
};

/// The part of the skin that lies in the box, in steps of about `cell` metres.
Surface SkinOf(const Body& body, Vec3 low, Vec3 high, float cell);

/// The same with far fewer triangles where the surface is flat. No point moves; the surface changes by about
/// `tolerance` metres at most, and few edges grow longer than `longest`.
Surface Simplified(const Surface& from, float tolerance, float longest);

}  // namespace ZoMobile::Tools
