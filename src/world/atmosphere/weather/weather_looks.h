#pragma once

#include "engine/draw/shader.h"

namespace ZoMobile {

constexpr const char *RainShader = "ZoWeather/Rain", *OvercastSkyShader = "ZoWeather/OvercastSky",
                     *WeatherSurfaceShader = "ZoWeather/WeatherSurface";

void RegisterWeatherLooks();

/// Lets a shader's code call `vec3 Wetted(vec3 lit, vec3 normal, float ground)` before its fog: in rain that
/// darkens a colour and, where `ground` is 1, lays puddles on it that mirror the player and the surroundings.
Shader WeatherAware(Shader shader);

}  // namespace ZoMobile
