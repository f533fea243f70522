/*
 * Names the weather shaders, which must be registered before materials use them.
 */
#pragma once

namespace ZoMobile {

constexpr const char *RainShader = "ZoWeather/Rain", *OvercastSkyShader = "ZoWeather/OvercastSky",
                     *WeatherSurfaceShader = "ZoWeather/WeatherSurface";

void RegisterWeatherLooks();

}  // namespace ZoMobile
