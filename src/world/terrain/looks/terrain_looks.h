#pragma once

#include <string>

#include "engine/draw/shader.h"
#include "engine/draw/texture.h"

namespace ZoMobile {

/// The shaders of the land.
namespace TerrainLooks {

std::vector<Shader> Grounds();    ///< classic, fast and high-detail
std::vector<Shader> Scattered();  ///< grass and stones
std::vector<Shader> Dressings();  ///< floors, rocks, leaves and trees
std::vector<Shader> Waters();

/// The pictures that lie over a whole map spend most of their pixels on its heart. Its place, as shares of
/// the map, and its share of the pixels are shader values of the world; without them the pixels are spread
/// evenly.
inline std::vector<Shader::Value> WithHeart(std::vector<Shader::Value> values) {
    values.push_back({"_ZoHeart", Vec4(0, 0, 1, 1)});
    values.push_back({"_ZoHeartShare", 0.0f});
    return values;
}
constexpr auto MapUv = R"(
vec2 MapUv(vec2 share) { return mix(share, clamp((share - _ZoHeart.xy) / _ZoHeart.zw, 0.0, 1.0), _ZoHeartShare); }
)";

/// A colour under a share of the ambient light and of the sun. Other lights reach into its baked shadows.
constexpr auto Daylit = R"(
vec3 Daylit(vec3 color, vec3 normal, float ambient, float sun) { return Lit(color, normal, 0.0, 0.0, ambient, sun); }
)";

/// Leaves thin out between the eye and who is played, the darker ones first; right before the eye all do, as
/// they would hide everybody else. That place is a shader value of the world, with 1 when there is one.
constexpr const char* InSight = "_ZoInSight";
constexpr auto LeafStays = R"(
float LeafStays(float brightness) {
    vec3 way = _ZoInSight.xyz - uEye, here = Place - uEye;
    float share = dot(here, way) / max(dot(way, way), 0.01);
    float aside = distance(here, way * share) / max(share, 0.05);
    float covers = smoothstep(3.2, 1.0, aside) * smoothstep(1.0, 0.8, share) * step(0.0, share);
    covers = _ZoInSight.w * max(covers, smoothstep(6.0, 3.0, length(here)));
    return clamp(1.0 - 10.0 * (1.1 * covers - brightness), 0.0, 1.0);
}
)";

inline const Ref<Texture> NoPicture;
/// In place of a picture that a map may lack and that would be wrong in white.
inline Ref<Texture> Plain(std::uint8_t red, std::uint8_t green, std::uint8_t blue,
                          std::uint8_t opacity = 255) {
    return Texture::Make(1, 1, {red, green, blue, opacity});
}
/// Grass of one green, of middle height.
inline Ref<Texture> EvenMeadow() { return Plain(105, 127, 64, 128); }

}  // namespace TerrainLooks

}  // namespace ZoMobile
