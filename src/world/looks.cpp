#include "world/looks.h"

#include "engine/draw/shader.h"

namespace ZoMobile {

namespace {

const Ref<Texture> NoPicture;

/// A colour where only a share of the sun's light arrives.
constexpr auto Shaded = R"(
vec3 Shaded(vec3 color, vec3 normal, float sun) {
    vec3 dark = color * AmbientLight(normal);
    return dark + (Lit(color, normal, 0.0, 0.0) - dark) * sun;
}
)";

// Houses, walls and whatever else never moves. The vertices' opacity is how much of the sun they see.
Shader Built() {
    return {.name = "World/Built",
            .properties = {{"_BaseMap", NoPicture}, {"_BaseColor", Vec4(1)}, {"_Cull", 2.0f}},
            .code = std::string(Shaded) + R"(
vec4 Surface() {
    vec3 color = texture(_BaseMap, Uv * _BaseMap_ST.xy + _BaseMap_ST.zw, uMipBias - 0.5).rgb * _BaseColor.rgb * Tint.rgb;
    return Fogged(vec4(Shaded(color, Facing(), Tint.a), 1));
}
)"};
}

// _Map covers the whole zone and _NearMap, in finer steps, its heart: earth, paving, open sky and sun.
Shader Ground() {
    return {.name = "World/Ground",
            .properties = {{"_BaseMap", NoPicture},
                           {"_Earth", NoPicture},
                           {"_Paving", NoPicture},
                           {"_Rock", NoPicture},
                           {"_Spots", NoPicture},
                           {"_Map", NoPicture},
                           {"_NearMap", NoPicture},
                           {"_MapRect", Vec4(0, 0, 1024, 1024)},
                           {"_NearRect", Vec4(0, 0, 1, 1)},
                           {"_FreshGrass", Vec4(1)},
                           {"_DryGrass", Vec4(1)},
                           {"_EarthColor", Vec4(1)},
                           {"_PavingColor", Vec4(1)},
                           {"_Shore", -1000.0f}},
            .code = std::string(Shaded) + R"(
vec4 Surface() {
    vec2 at = Place.xz;
    vec4 map = texture(_Map, (at - _MapRect.xy) / _MapRect.zw);
    vec2 near = (at - _NearRect.xy) / _NearRect.zw;
    vec2 border = min(near, 1.0 - near);
    map = mix(map, texture(_NearMap, near), clamp(min(border.x, border.y) * 30.0, 0.0, 1.0));

    vec3 normal = normalize(Normal);
    float spots = texture(_Spots, at / 61.0).r;
    vec3 grass = texture(_BaseMap, at / 4.7, -0.5).rgb * (0.6 + 0.8 * texture(_BaseMap, at / 23.0).g);
    grass *= mix(_DryGrass.rgb, _FreshGrass.rgb, smoothstep(0.3, 0.7, spots)) * 1.1;
    vec3 earth = texture(_Earth, at / 4.1, -0.5).rgb;
    vec3 paving = texture(_Paving, at / 3.8, -0.7).rgb * (0.8 + 0.4 * texture(_Spots, at / 19.0).r);
    vec3 rock = texture(_Rock, at / 9.0 + Place.y / 13.0).rgb;

    // Borders follow the grain of what meets there.
    float grain = earth.g - 0.5 + (spots - 0.5) * 0.6;
    float shore = 1.0 - smoothstep(_Shore, _Shore + 0.9, Place.y + grain);
    float bare = smoothstep(0.3, 0.7, map.r + grain * 0.5);
    vec3 color = mix(grass, earth * _EarthColor.rgb, max(bare, shore));
    color = mix(color, rock, smoothstep(0.86, 0.74, normal.y + grain * 0.1));
    color = mix(color, paving * _PavingColor.rgb, smoothstep(0.4, 0.6, map.g + (paving.g - 0.5) * 0.5));
    return Fogged(vec4(Shaded(color * mix(0.45, 1.0, map.b), normal, map.a), 1));
}
)"};
}

// Leaves and blades on cards, lit as the round crown that they belong to. The vertices' opacity is how far
// the wind moves them.
Shader Leaves() {
    return {.name = "World/Leaves",
            .properties = {{"_BaseMap", NoPicture}, {"_BaseColor", Vec4(1)}, {"_Cull", 0.0f}},
            .code = R"(
vec4 Surface() {
    vec4 leaf = texture(_BaseMap, Uv);
    // Keeps its cover in the smaller pictures of the distance.
    float alpha = (leaf.a - 0.4) / max(fwidth(leaf.a), 0.0001) + 0.5;
    // Cards that are seen from their edge would show as stripes.
    vec3 card = normalize(cross(dFdx(Place), dFdy(Place)));
    alpha *= smoothstep(0.05, 0.3, abs(dot(card, normalize(uEye - Place))));
    if (alpha < 0.5) discard;
    vec3 normal = normalize(Normal);
    vec3 color = leaf.rgb * _BaseColor.rgb * Tint.rgb;
    float facing = dot(normal, -uSunDirection);
    float through = pow(max(dot(normalize(Place - uEye), -uSunDirection), 0.0), 4.0);
    vec3 sun = uSunColor * (max(facing * 0.75 + 0.25, 0.0) + through * 0.5);
    return Fogged(vec4(color * (AmbientLight(normal) + sun), 1));
}
)",
            .vertexCode = R"(
void Shape(inout Vertex vertex) {
    float phase = uTime.x * 1.4 + vertex.place.x * 0.35 + vertex.place.z * 0.21;
    vertex.place.xz += vec2(sin(phase), cos(phase * 0.83)) * vertex.tint.a * 0.12;
}
)",
            .order = CutOutOrder,
            .cull = Cull::None};
}

// The vertices' opacity is how deep it is.
Shader Water() {
    return {.name = "World/Water",
            .properties = {{"_Waves", NoPicture},
                           {"_Shallow", Vec4(0.25f, 0.45f, 0.42f, 1)},
                           {"_Deep", Vec4(0.05f, 0.16f, 0.22f, 1)},
                           {"_Horizon", Vec4(0.9f, 0.75f, 0.55f, 1)},
                           {"_Zenith", Vec4(0.35f, 0.5f, 0.7f, 1)},
                           {"_SrcBlend", float(Blend::SourceAlpha)},
                           {"_DstBlend", float(Blend::OneMinusSourceAlpha)},
                           {"_ZWrite", 0.0f}},
            .code = R"(
vec4 Surface() {
    vec2 waves = texture(_Waves, Place.xz * 0.045 + uTime.x * vec2(0.011, 0.007)).rg +
                 texture(_Waves, Place.xz * 0.13 - uTime.x * vec2(0.013, 0.017)).rg - 1.0;
    vec3 toEye = normalize(uEye - Place);
    vec3 normal = normalize(vec3(waves.x * 0.3, 1.0, waves.y * 0.3));
    float mirror = 0.04 + 0.96 * pow(1.0 - max(dot(normal, toEye), 0.0), 5.0);
    vec3 way = reflect(-toEye, normal);
    vec3 sky = mix(_Horizon.rgb, _Zenith.rgb, pow(clamp(way.y, 0.0, 1.0), 0.6));
    vec3 water = mix(_Shallow.rgb, _Deep.rgb, smoothstep(0.0, 0.8, Tint.a)) * (AmbientLight(normal) + uSunColor * 0.4);
    vec3 color = mix(water, sky, mirror);
    color += uSunColor * pow(max(dot(way, -uSunDirection), 0.0), 180.0) * 1.5;
    float foam = smoothstep(0.10, 0.02, Tint.a + waves.x * 0.05) * 0.35;
    float cover = clamp(Tint.a * 2.5 + mirror, 0.0, 1.0) * smoothstep(0.0, 0.03, Tint.a);
    return Fogged(vec4(mix(color, vec3(0.95), foam), max(cover, foam * smoothstep(0.0, 0.02, Tint.a))));
}
)",
            .order = TransparentOrder,
            .source = Blend::SourceAlpha,
            .target = Blend::OneMinusSourceAlpha,
            .writesDepth = false};
}

// Clouds that drift, and two chains of mountains at the horizon, where the land itself ends in haze.
Shader Sky() {
    return {.name = "World/Sky",
            .properties = {{"_Clouds", NoPicture},
                           {"_Ridges", NoPicture},
                           {"_Zenith", Vec4(0.35f, 0.5f, 0.7f, 1)},
                           {"_Horizon", Vec4(0.9f, 0.75f, 0.55f, 1)},
                           {"_Glow", Vec4(1, 0.75f, 0.45f, 1)},
                           {"_CloudLight", Vec4(1, 0.9f, 0.78f, 1)},
                           {"_CloudShade", Vec4(0.6f, 0.58f, 0.62f, 1)},
                           {"_Cover", 0.5f},
                           {"_FarRidge", Vec4(0.72f, 0.68f, 0.66f, 1)},
                           {"_NearRidge", Vec4(0.55f, 0.55f, 0.56f, 1)},
                           {"_RidgeHeight", 0.16f}},
            .code = R"(
vec4 Surface() {
    vec3 way = normalize(Place - uEye);
    float up = max(way.y, 0.0);
    float toSun = max(dot(way, -uSunDirection), 0.0);
    vec3 color = mix(_Horizon.rgb, _Zenith.rgb, pow(up, 0.55));
    color += _Glow.rgb * (0.28 * pow(toSun, 6.0) * (1.0 - up) + 0.4 * pow(toSun, 160.0));
    color += uSunColor * smoothstep(0.9993, 0.9997, toSun) * 1.2;

    if (way.y > 0.01) {
        vec2 at = way.xz / (way.y + 0.18);
        float drift = uTime.x * 0.0012;
        float thick = texture(_Clouds, at * 0.10 + drift).r * 0.65 + texture(_Clouds, at * 0.27 - drift).r * 0.35;
        float behind = texture(_Clouds, (at - uSunDirection.xz * 0.25) * 0.10 + drift).r;
        float cloud = smoothstep(_Cover, _Cover + 0.22, thick) * smoothstep(0.03, 0.25, way.y);
        vec3 lit = mix(_CloudLight.rgb, _CloudShade.rgb, clamp((thick - _Cover) * 2.0 + (behind - _Cover), 0.0, 1.0));
        color = mix(color, lit + _Glow.rgb * 0.3 * pow(toSun, 8.0), cloud * 0.9);
    }

    float around = atan(way.x, way.z) / 6.2831853;
    vec2 ridges = textureLod(_Ridges, vec2(around, 0.5), 0.0).rg * _RidgeHeight;
    vec3 haze = _Glow.rgb * 0.18 * pow(toSun, 4.0);
    color = mix(_FarRidge.rgb + haze, color, smoothstep(ridges.x - 0.001, ridges.x + 0.001, way.y));
    color = mix(_NearRidge.rgb + haze, color, smoothstep(ridges.y - 0.001, ridges.y + 0.001, way.y));
    return vec4(mix(uFogColor.rgb, color, smoothstep(0.0, 0.055, way.y)), 1);
}
)",
            .order = CutOutOrder + 10,
            .cull = Cull::None,
            .writesDepth = false,
            .behindAll = true};
}

}  // namespace

void RegisterWorldLooks() {
    for (const Shader& shader : {Built(), Ground(), Leaves(), Water(), Sky()})
        if (!Shader::Named(shader.name)) Shader::Register(shader);
}

}  // namespace ZoMobile
