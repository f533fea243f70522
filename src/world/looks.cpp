/*
 * Describes the shaders for buildings, leaves and sky as data with embedded shader code, and
 * registers them together with the families from TerrainLooks. RegisterWorldLooks is the only
 * entry point; materials can find the shaders by name after it has run.
 */
#include "world/looks.h"

#include "world/terrain/looks/terrain_looks.h"

namespace ZoMobile {

namespace {

using TerrainLooks::NoPicture;

// Houses, walls and whatever else never moves. The vertices' opacity is how much of the sun they see.
Shader Built() {
    // A tint shines only if red exceeds 1.05 and blue is at most half of red. Tint (1.3, 1, 0.5)
    // gives shines = 1, so the result is the tint times 1.5, without picture or daylight; (1.3,
    // 1.3, 1.3) gives 0 and is lit as usual. Vertex colours must therefore keep values above 1.
    return {.name = "World/Built",
            .properties = {{"_BaseMap", NoPicture}, {"_BaseColor", Vec4(1)}, {"_Cull", 2.0f}},
            .code = std::string(TerrainLooks::Daylit) + R"(
vec4 Surface() {
    vec3 color = texture(_BaseMap, Uv * _BaseMap_ST.xy + _BaseMap_ST.zw, uMipBias - 0.5).rgb * _BaseColor.rgb * Tint.rgb;
    // What is tinted brighter than white is a lamp or a lit window, and shines by itself.
    float shines = smoothstep(1.05, 1.25, Tint.r) * step(Tint.b, Tint.r * 0.5);
    return Fogged(vec4(mix(Daylit(color, Facing(), 1.0, Tint.a), Tint.rgb * 1.5, shines), 1));
}
)"};
}

// Leaves on cards, lit as the round crown that they belong to. The vertices' opacity is how far
// the wind moves them.
Shader Leaves() {
    // Dividing by fwidth puts the cut at an opacity of 0.4 at any distance, since 0.4 always maps
    // to the 0.5 of the discard test; the lower limit of 0.0001 prevents division by zero.
    // Sunlight wraps around the crown until facing falls to -1/3, and through brightens leaves
    // seen against the sun. Shape takes its phase from the place, so neighbouring leaves sway out
    // of step, by at most 0.12 per axis at full opacity.
    return {.name = "World/Leaves",
            .properties = {{"_BaseMap", NoPicture},
                           {"_BaseColor", Vec4(1)},
                           {"_Cull", 0.0f},
                           {TerrainLooks::InSight, Vec4(0)}},
            .code = std::string(TerrainLooks::LeafStays) + R"(
vec4 Surface() {
    vec4 leaf = texture(_BaseMap, Uv);
    leaf.a *= LeafStays(leaf.g);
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

// Clouds that drift, and two chains of mountains at the horizon, where the land itself ends in haze.
Shader Sky() {
    // Layers are painted from back to front: gradient, glow, sun, clouds, far ridge, near ridge,
    // then fog, which is full at way.y = 0 and gone at 0.055. With _Cover at 0.5, clouds begin at
    // a thickness of 0.5 and are full at 0.72. A ridge value of 0.5 times the height of 0.16 puts
    // its crest at way.y = 0.08. The fixed level 0 for _Ridges avoids a seam where atan jumps from
    // one end of its range to the other.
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

// A name that is already registered is skipped, so calling this again changes nothing and the
// first shader of a name stays.
void RegisterWorldLooks() {
    for (const Shader& shader : {Built(), Leaves(), Sky()})
        if (!Shader::Named(shader.name)) Shader::Register(shader);
    // The names are checked one at a time, so this also holds for a name that occurs in two
    // families.
    for (auto family :
         {TerrainLooks::Grounds, TerrainLooks::Scattered, TerrainLooks::Dressings, TerrainLooks::Waters})
        for (const Shader& shader : family())
            if (!Shader::Named(shader.name)) Shader::Register(shader);
}

}  // namespace ZoMobile
