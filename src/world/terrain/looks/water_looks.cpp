/*
 * Makes the two shaders for water surfaces, a plain one and a detailed one. Both add up moving
 * samples of wave pictures into a slope, hand over to FromBelow when the eye is lower than the
 * surface, and otherwise mix lit water with a mirrored sky, which gains at flat angles, before the
 * sun's glitter and the foam. They differ in where the depth comes from: the plain one has it from
 * the vertices, the detailed one can read a height map at each pixel. FromBelow has to be pasted
 * in front of Surface, which calls it.
 */
#include "world/terrain/looks/terrain_looks.h"

namespace ZoMobile {

namespace TerrainLooks {

namespace {

// From below one looks out through a round window overhead. Around it the surface mirrors the deep, without an
// edge where the two meet.
constexpr auto FromBelow = R"(
vec4 FromBelow(vec3 normal, vec3 sky) {
    vec3 way = normalize(Place - uEye);
    float window = smoothstep(0.6, 0.85, dot(normal, way));
    vec3 mirrored = uFogColor.rgb * (1.0 + 0.25 * smoothstep(0.0, 0.4, way.y));
    return Fogged(vec4(mix(mirrored, sky, window), 1.0 - 0.4 * window));
}
)";

// The vertices' opacity is how deep it is.
Shader Classic() {
    // Two samples that average 0.5 add up to 1, hence the 1.0 taken off; the grey default picture
    // so gives almost still water, and the black _Caust adds no light. With _ZoMapReflections at
    // 1, mirror runs from 0.04 seen from straight above to 1 at a grazing angle; with 0 it ends at
    // 0.44. A Tint.a of 0.2 already brings cover to 1, while towards 0 both cover and foam fade
    // out, so that the water meets the shore without an edge. As no depth is written, the surface
    // does not block what is drawn behind it later.
    return {.name = "ZoMobile/FarholtGrestanWater",
            .properties = {{"_Wave", Plain(128, 128, 128)},
                           {"_Caust", Plain(0, 0, 0)},
                           {"_ZoMapWaterQuality", 2.0f},
                           {"_ZoMapReflections", 1.0f},
                           {"_Shallow", Vec4(0.25f, 0.45f, 0.42f, 1)},
                           {"_Deep", Vec4(0.05f, 0.16f, 0.22f, 1)},
                           {"_Horizon", Vec4(0.9f, 0.75f, 0.55f, 1)},
                           {"_Zenith", Vec4(0.35f, 0.5f, 0.7f, 1)},
                           {"_SrcBlend", float(Blend::SourceAlpha)},
                           {"_DstBlend", float(Blend::OneMinusSourceAlpha)},
                           {"_ZWrite", 0.0f}},
            .code = std::string(FromBelow) + R"(
vec4 Surface() {
    vec2 waves = texture(_Wave, Place.xz * 0.045 + uTime.x * vec2(0.011, 0.007)).rg +
                 texture(_Wave, Place.xz * 0.13 - uTime.x * vec2(0.013, 0.017)).rg - 1.0;
    vec3 toEye = normalize(uEye - Place);
    vec3 normal = normalize(vec3(waves.x * 0.3, 1.0, waves.y * 0.3));
    if (uEye.y < Place.y) return FromBelow(normal, _Zenith.rgb);
    float mirror = 0.04 + mix(0.4, 0.96, _ZoMapReflections) * pow(1.0 - max(dot(normal, toEye), 0.0), 5.0);
    vec3 way = reflect(-toEye, normal);
    vec3 sky = mix(_Horizon.rgb, _Zenith.rgb, pow(clamp(way.y, 0.0, 1.0), 0.6));
    vec3 water = mix(_Shallow.rgb, _Deep.rgb, smoothstep(0.0, 0.8, Tint.a)) * (AmbientLight(normal) + uSunColor * 0.4);
    if (_ZoMapWaterQuality > 1.5) water += texture(_Caust, Place.xz * 0.2 + waves * 0.2).r * uSunColor * 0.25 * smoothstep(0.5, 0.0, Tint.a);
    vec3 color = mix(water, sky, mirror);
    color += uSunColor * pow(max(dot(way, -uSunDirection), 0.0), 180.0) * 1.5 * _ZoMapReflections;
    float foam = smoothstep(0.10, 0.02, Tint.a + waves.x * 0.05) * 0.35;
    float cover = clamp(0.3 + Tint.a * 3.5 + mirror, 0.0, 1.0) * smoothstep(0.0, 0.03, Tint.a);
    return Fogged(vec4(mix(color, vec3(0.95), foam), max(cover, foam * smoothstep(0.0, 0.02, Tint.a))));
}
)",
            .order = TransparentOrder,
            .source = Blend::SourceAlpha,
            .target = Blend::OneMinusSourceAlpha,
            .cull = Cull::None,
            .writesDepth = false};
}

// _Wind: its way, the waves' speed and their height. _Depth: the metres from which the ground is not seen,
// those that have foam, and how strong the lights on the ground and the foam are.
Shader HighDetail() {
    // deep is the surface less the ground, or _Depth.x without a height map. murk is 0.67 at half
    // of _Depth.x and 0.89 at all of it. _Depth.x and _Depth.y are divisors and must not be 0,
    // hence the default of 1. Foam fills the shallows where lapping is under 0.55 and draws a
    // fainter second line around 1.1. The lights on the ground need both the keyword _ZOWATER_HIGH
    // and a _ZoMapWaterQuality above 1.5; that step also refines slope, so it has to come before
    // normal is worked out.
    return {.name = "ZoMobile/WaterHD",
            .paths = {"ZoTerrainHD/ZoWaterHD"},
            .properties = {{"_Caust", Plain(0, 0, 0)},
                           {"_Wave", Plain(128, 128, 128)},
                           {"_WaterNormal", NoPicture},
                           {"_HeightMap", NoPicture},
                           {"_HeightRect", Vec4(0)},
                           {"_HasHeight", 0.0f},
                           {"_Shallow", Vec4(0)},
                           {"_Deep", Vec4(0)},
                           {"_SkyZenith", Vec4(0)},
                           {"_SkyHorizon", Vec4(0)},
                           {"_Wind", Vec4(0)},
                           {"_Depth", Vec4(1)},
                           {"_Spec", 1.0f},
                           {"_ZoMapWaterQuality", 2.0f},
                           {"_ZoMapReflections", 1.0f}},
            .keywords = {"_ZOWATER_HIGH"},
            .code = std::string(FromBelow) + R"(
vec4 Surface() {
    vec2 at = Place.xz, drift = _Wind.xy * _Wind.z * uTime.x;
    vec2 slope = texture(_WaterNormal, (at - drift * 0.5) * 0.06).xy + texture(_WaterNormal, (at.yx + drift * 0.3) * 0.17).yx - 1.0;
    vec3 swell = texture(_Wave, (at - drift * 0.25) * 0.021).rgb;
    slope = slope * (0.4 + swell.b) + (swell.xy - 0.5) * 0.5;
    if (uEye.y < Place.y) return FromBelow(normalize(vec3(slope.x, 4.0, slope.y)), _SkyZenith.rgb);
    float deep = _HasHeight > 0.5 ? Place.y - texture(_HeightMap, (at - _HeightRect.xy) * _HeightRect.z + _HeightRect.w).r : _Depth.x;
    float murk = 1.0 - exp(-2.2 * max(deep, 0.0) / _Depth.x);
    vec3 light = uAmbient[0] + uSunColor * 0.55;
    vec3 water = mix(_Shallow.rgb, _Deep.rgb, murk * murk * 0.85) * light;
#ifdef _ZOWATER_HIGH
    if (_ZoMapWaterQuality > 1.5) {
        slope += (texture(_WaterNormal, (at - drift * 0.6) * 0.47).xy - 0.5) * 0.6;
        float net = min(texture(_Caust, at * 0.19 + slope * 0.1 + drift * 0.02).r, texture(_Caust, at.yx * 0.23 + slope * 0.1 - drift * 0.025).r);
        water += uSunColor * net * _Depth.z * 2.4 * (1.0 - murk);
    }
#endif
    vec3 toEye = normalize(uEye - Place), normal = normalize(vec3(slope.x, 2.6 / max(_Wind.w, 0.01), slope.y));
    vec3 way = reflect(-toEye, normal);
    float mirror = 0.05 + mix(0.35, 0.85, _ZoMapReflections) * pow(1.0 - max(dot(normal, toEye), 0.0), 5.0);
    vec3 sky = mix(_SkyHorizon.rgb, _SkyZenith.rgb, pow(min(abs(way.y) * 1.6, 1.0), 0.6));
    float toSun = max(dot(way, -uSunDirection), 0.0);
    vec3 color = mix(water, sky, mirror) + uSunColor * _Spec * (pow(toSun, 260.0) * 2.5 * _ZoMapReflections + pow(toSun, 14.0) * 0.12);

    float lapping = deep / _Depth.y + sin(uTime.x * 0.9 + swell.b * 9.0) * 0.25 + slope.x * 0.9;
    float foam = (smoothstep(0.55, 0.2, lapping) + 0.5 * smoothstep(0.22, 0.0, abs(lapping - 1.1))) * _Depth.w * 0.55;
    float cover = clamp(0.2 + murk + mirror + foam, 0.0, 1.0) * smoothstep(0.0, 0.07, deep);
    return Fogged(vec4(mix(color, light * 0.9, foam), cover));
}
)",
            .order = TransparentOrder,
            .source = Blend::SourceAlpha,
            .target = Blend::OneMinusSourceAlpha,
            .cull = Cull::None,
            .writesDepth = false};
}

}  // namespace

// Each call builds both shaders anew, with new one-pixel textures from Plain for their defaults.
std::vector<Shader> Waters() { return {Classic(), HighDetail()}; }

}  // namespace TerrainLooks

}  // namespace ZoMobile
