/*
 * Builds the shader text for rain, an overcast sky and wet unlit surfaces, and registers the
 * results by name. Two shared pieces of text go before a shader's own code: the noise in Patches
 * shapes both clouds and puddles, and Wetted turns a finished colour into a wet one. The
 * _ZoWeather values are read at drawing time, so the same shader serves dry, damp and soaked
 * ground. Materials can be made with these shaders once RegisterWeatherLooks has run.
 */
#include "world/atmosphere/weather/weather_looks.h"

#include "engine/draw/passes/reflection_probe.h"
#include "quality/weather_values.h"

namespace ZoMobile {

namespace {

// Smooth noise from 0 to 1: every whole-numbered cell has its own chance, and a place between four
// corners gets a blend of theirs. At (2.5, 7) the shares are (0.5, 0), so the result is the mean
// of cells (2, 7) and (3, 7). The mod keeps the sine's argument bounded far from the origin, at
// the price of a pattern that repeats after 289 cells.
constexpr auto Patches = R"(
float WeatherChance(vec2 cell) { return fract(sin(dot(mod(cell, 289.0), vec2(127.1, 311.7))) * 43758.5453); }
float WeatherPatches(vec2 at) {
    vec2 cell = floor(at), share = smoothstep(0.0, 1.0, fract(at));
    return mix(mix(WeatherChance(cell), WeatherChance(cell + vec2(1, 0)), share.x),
               mix(WeatherChance(cell + vec2(0, 1)), WeatherChance(cell + vec2(1, 1)), share.x), share.y);
}
)";

// Puddles spread from the deepest hollows as wetness grows: at wet 0.5 a hollow of 0.65 begins to
// fill, at wet 1 one of 0.35 does. A ring's radius ends at 0.45, inside its cell's half width of
// 0.5, and its strength falls to 0 with age, so neither cell borders nor the restart show. The
// mirrored colour is the ambient one until a probe picture is ready. The player's picture goes
// over it by its alpha, only within 0.3 of the plane's height and in front of the filming camera.
constexpr auto Wetted = R"(
vec3 Wetted(vec3 lit, vec3 normal, float ground) {
    float wet = _ZoWeatherWetness;
    if (wet <= 0.0) return lit;
    float hollow = WeatherPatches(Place.xz * 0.3) * 0.7 + WeatherPatches(Place.xz * 1.3) * 0.3;
    float puddle = ground * smoothstep(0.95, 0.995, normal.y) * smoothstep(0.95, 1.2, hollow + wet * 0.6);

    // A ring from one drop in each small cell, near the player.
    vec2 cell = floor(Place.xz * 2.0), fromDrop = fract(Place.xz * 2.0) - 0.5;
    float age = fract(uTime.x * 1.3 + WeatherChance(cell)), ring = (length(fromDrop) - age * 0.45) * 22.0;
    float near = 1.0 - smoothstep(6.0, 14.0, distance(Place, _ZoWeatherOrigin.xyz));
    vec2 ripple = fromDrop * ring * exp(-ring * ring) * (1.0 - age) * _ZoWeatherAmount * near * 0.5;

    vec3 toEye = normalize(uEye - Place);
    vec3 surface = normalize(mix(normal, vec3(ripple.x, 1, ripple.y), puddle));
    vec3 mirrored = uAmbient[0];
    if (_ZoWeatherEnvironmentReady > 0.0)
        mirrored = Around(_ZoWeatherEnvironment, reflect(-toEye, surface)) * _ZoWeatherEnvironmentHDR.x;
    vec4 seen = _ZoWeatherReflectionVP * vec4(Place, 1);
    if (_ZoWeatherReflectionPlane.y > 0.0 && seen.w > 0.0 && abs(Place.y - _ZoWeatherReflectionPlane.x) < 0.3) {
        vec4 player = textureLod(_ZoWeatherReflection, seen.xy / seen.w * 0.5 + 0.5 + ripple * 0.03, 0.0);
        mirrored = mirrored * (1.0 - player.a) + player.rgb;
    }
    float glancing = pow(1.0 - max(dot(surface, toEye), 0.0), 3.0);
    float share = mix(0.08 + 0.2 * ground, 0.85, puddle) * mix(0.55, 1.0, glancing) * uReflection;
    return mix(lit * (1.0 - 0.3 * wet), mirrored, share * wet);
}
)";

// A streak, or with _Splash a ring.
Shader Rain() {
    // The streak fades out between 2.5 and 0.6 from the eye, so that a drop close by does not
    // cover the view. The ring peaks at radius 0.72 and ends at 0.97, just inside the quad. Fog
    // lowers the alpha here, because the colour is blended over a background that has its own fog.
    return {.name = RainShader,
            .properties = {{"_Splash", 0.0f}},
            .code = R"(
vec4 Surface() {
    vec2 at = Uv * 2.0 - 1.0;
    float streak = (1.0 - at.x * at.x) * (1.0 - at.y * at.y) * smoothstep(0.6, 2.5, distance(uEye, Place));
    float ring = 1.0 - smoothstep(0.0, 0.25, abs(length(at) - 0.72));
    return vec4(Tint.rgb, Tint.a * 1.6 * mix(streak, ring, _Splash) * (1.0 - FogShare()));
}
)",
            .order = EffectOrder,
            .source = Blend::SourceAlpha,
            .target = Blend::OneMinusSourceAlpha,
            .cull = Cull::None,
            .writesDepth = false};
}

Shader OvercastSky() {
    return {.name = OvercastSkyShader,
            .properties = {{"_DayColor", Vec4(0.6f, 0.7f, 0.8f, 1)}, {WeatherValue::Amount, 0.0f}},
            .code = std::string(Patches) + R"(
vec4 Surface() {
    vec3 way = normalize(Place - uEye);
    vec2 at = way.xz / (max(way.y, 0.0) + 0.25) * 1.6 + uTime.x * vec2(0.03, 0.012);
    float thick = WeatherPatches(at) * 0.55 + WeatherPatches(at * 2.3) * 0.3 + WeatherPatches(at * 5.1) * 0.15;
    vec3 clouds = mix(vec3(0.4, 0.46, 0.56), vec3(0.17, 0.21, 0.29), thick);
    vec3 color = mix(_DayColor.rgb, clouds, _ZoWeatherAmount);
    return vec4(mix(uFogColor.rgb, color, smoothstep(0.0, 0.2, way.y)), 1);
}
)",
            .order = CutOutOrder + 10,
            .cull = Cull::None,
            .writesDepth = false,
            .behindAll = true};
}

/// Lets a shader call Wetted() before its fog: in rain that darkens a colour and, where `ground` is 1, lays
/// puddles on it that mirror the player and the surroundings.
Shader WeatherAware(Shader shader) {
    using namespace WeatherValue;
    // With these defaults a surface looks dry: at wetness 0 Wetted returns its colour unchanged,
    // and the zeros in EnvironmentReady and ReflectionPlane keep both pictures unread until
    // something sets them.
    shader.properties.insert(shader.properties.end(), {{Amount, 0.0f},
                                                       {Wetness, 0.0f},
                                                       {Origin, Vec4(0)},
                                                       {ReflectionPlane, Vec4(0)},
                                                       {Reflection, Ref<Texture>()},
                                                       {ReflectionVP, std::vector<Vec4>(4, Vec4(0))},
                                                       {Environment, Ref<Texture>()},
                                                       {EnvironmentHDR, Vec4(1)},
                                                       {EnvironmentReady, 0.0f}});
    // Wetted calls WeatherPatches and Around, so it has to follow the text that it builds on, and
    // come before the shader that calls it.
    shader.code = std::string(Patches) + ReflectionProbe::Code + Wetted + shader.code;
    return shader;
}

// Takes the place of "Unlit", with its values. No light reaches such a surface, so the evening is painted on.
Shader WeatherSurface() {
    // A copy, so "Unlit" itself stays as it was. It must be registered before this runs.
    Shader shader = *Shader::Named("Unlit");
    shader.name = WeatherSurfaceShader;
    shader.paths.clear();
    shader.properties.push_back({"_WeatherGround", 0.0f});
    // Wetted comes before Fogged, so that distance hides the mirrored picture along with the
    // ground.
    shader.code = R"(
vec4 Surface() {
    vec4 color = texture(_BaseMap, Uv * _BaseMap_ST.xy + _BaseMap_ST.zw, uMipBias) * _BaseColor * Tint;
#ifdef _ALPHATEST_ON
    if (color.a < _Cutoff) discard;
#endif
    color.rgb *= mix(vec3(1), vec3(0.42, 0.5, 0.64), _ZoWeatherAmount);
    return Fogged(vec4(Wetted(color.rgb, Facing(), _WeatherGround), color.a));
}
)";
    return WeatherAware(std::move(shader));
}

}  // namespace

void RegisterWeatherLooks() {
    // All three are built before any name is looked up, so even a repeated call needs "Unlit".
    // Names already registered keep their shader.
    for (const Shader& shader : {Rain(), OvercastSky(), WeatherSurface()})
        if (!Shader::Named(shader.name)) Shader::Register(shader);
}

}  // namespace ZoMobile
