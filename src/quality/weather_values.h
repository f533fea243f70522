#pragma once

#include "engine/draw/surroundings.h"
#include "engine/scene/world.h"

namespace ZoMobile {

/// The values of a world by which the weather speaks to its shaders.
namespace WeatherValue {

inline const Property Amount("_ZoWeatherAmount"), Wetness("_ZoWeatherWetness");
inline const Property Origin("_ZoWeatherOrigin");  ///< the ground below the player
/// Its height and 1, while the picture of the mirrored player is valid.
inline const Property ReflectionPlane("_ZoWeatherReflectionPlane");
inline const Property Reflection("_ZoWeatherReflection"), ReflectionVP("_ZoWeatherReflectionVP");
inline const Property Environment("_ZoWeatherEnvironment"), EnvironmentHDR("_ZoWeatherEnvironmentHDR"),
    EnvironmentReady("_ZoWeatherEnvironmentReady");

inline PropertySet& Of(World& world) { return world.Part<Surroundings>().shaderValues; }
inline void ClearReflection(World& world) {
    static const Ref<Texture> black = Texture::Make(1, 1, Bytes(4));
    Of(world).Set(ReflectionPlane, Vec4(0));
    Of(world).Set(Reflection, black);
}

}  // namespace WeatherValue

}  // namespace ZoMobile
