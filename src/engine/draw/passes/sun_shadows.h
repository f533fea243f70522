#pragma once

#include "engine/draw/camera.h"

namespace ZoMobile {
inline namespace Engine {

class Light;

/// What the sun sees of the things in front of a camera.
struct SunShadows {
    static constexpr int Unit = 13;  ///< of the textures, where the depths are bound

    /// Of the map on this device, across and up.
    static int Size();

    float strength = 0;  ///< 0 when there are none
    Mat4 toMap{1};       ///< from the world onto the depths, each way 0 to 1
    float texel = 0;     ///< in metres
    float blur = 0;      ///< as a share of the map

    /// Draws the depths, if that sun casts shadows. It leaves another target bound.
    static SunShadows Paint(const Camera& camera, const Light* sun, float distance);
};

}  // namespace Engine
}  // namespace ZoMobile
