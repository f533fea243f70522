#pragma once

#include <cstdint>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

namespace ZoMobile {

// Space is left-handed: x right and east, y up, z forward and north; metres.
using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;

/// Red, green, blue and opacity, each 1 when full; tints above 1 brighten.
using Color = glm::vec4;

constexpr Color Rgb(std::uint32_t rgb, float alpha = 1) {
    return {static_cast<float>(rgb >> 16 & 0xFF) / 255, static_cast<float>(rgb >> 8 & 0xFF) / 255,
            static_cast<float>(rgb & 0xFF) / 255, alpha};
}

/// A rectangle by its lower corner and size.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;

    Vec2 Min() const { return {x, y}; }
    Vec2 Max() const { return {x + width, y + height}; }
    Vec2 Size() const { return {width, height}; }
    Vec2 Center() const { return {x + width / 2, y + height / 2}; }
    bool Contains(Vec2 p) const { return p.x >= x && p.x < x + width && p.y >= y && p.y < y + height; }
    friend bool operator==(const Rect&, const Rect&) = default;
};

}  // namespace ZoMobile
