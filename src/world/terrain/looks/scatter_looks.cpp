/*
 * Builds the shaders that strew grass, flowers and stones over the land, cell by cell. The vertex
 * stage decides what stands: OnCell puts a root on the cell's ground, the maps are read there, and
 * what should not stand shrinks to a single point. It leaves the colour, dimmed by the baked sky,
 * in the tint's rgb and the baked sun in its opacity, for the pixel stage to light. MapUv has to
 * be pasted in front of OnCell, which calls it.
 */
#include "engine/draw/texture_array.h"
#include "world/terrain/looks/terrain_looks.h"

namespace ZoMobile {

namespace TerrainLooks {

namespace {

// The detail map has the density of grass (red) and stones (green), and the sky (blue) and sun (opacity) that
// a place sees; the macro map the colour of the grass and how tall it grows; the floor map is red where
// something is laid over the ground.
std::vector<Shader::Value> ScatterValues(std::vector<Shader::Value> values) {
    // With _FloorOn at 0 the floor map has no say, whatever it holds. _CellSize must stay above 0,
    // as OnCell divides by it.
    values.insert(values.end(), {{"_DetailMap", NoPicture},
                                 {"_MacroMap", EvenMeadow()},
                                 {"_FloorMap", NoPicture},
                                 {"_MapRect", Vec4(0)},
                                 {"_CellSize", 4.0f},
                                 {"_FloorOn", 0.0f},
                                 {"_Ambient", 1.0f},
                                 {"_Sun", 1.0f}});
    return WithHeart(std::move(values));
}

// The swap comes first, then each bit of _CellInfo.y (0 to 3) mirrors one axis. With a size of 4,
// _CellInfo.xy of (1, 1) and place (1, 3), at goes from (0.25, 0.75) over (0.75, 0.25) to (0.25,
// 0.25). Heights are blended after that, since they belong to the corners of the cell, not of the
// patch. Near falls to 0 at the distance origin.z, and origin.w is one over the width of that
// fall, so an origin of zeros hides everything.
constexpr auto OnCell = R"(
#define _CellHeights aRow1
#define _CellInfo aRow2

// The ground below a place of the patch, which is mirrored and turned from cell to cell so that nobody sees it repeat.
vec3 OnCell(vec2 place) {
    vec2 at = place / _CellSize;
    if (_CellInfo.x > 0.5) at = at.yx;
    at = abs(vec2(int(_CellInfo.y) & 1, int(_CellInfo.y) >> 1) - at);
    vec4 h = _CellHeights;
    return aRow0.xyz + vec3(at.x * _CellSize, mix(mix(h.x, h.y, at.x), mix(h.z, h.w, at.x), at.y), at.y * _CellSize);
}
vec2 MapUvAt(vec3 place) { return MapUv((place.xz - _MapRect.xy) * _MapRect.z); }
float Unpaved(vec2 uv) { return 1.0 - smoothstep(0.1, 0.4, textureLod(_FloorMap, uv, 0.0).r) * _FloorOn; }
float Near(vec3 place, vec4 origin) { return clamp((origin.z - distance(place.xz, origin.xy)) * origin.w, 0.0, 1.0); }
)";

// Only the high variant asks for SunShadow. Both variants still have the baked sun, which Surface
// multiplies in from Tint.a.
constexpr auto Sunlit = R"(
float Sunlit() {
#ifdef _ZOHD_HIGH
    return SunShadow();
#else
    return 1.0;
#endif
}
)";

// A blade grows once the density passes its own lot: with lot 0.5 it starts at 0.4 and is full at
// 0.65, so thinning grass loses its blades one by one. Its own bend, the wind and the push of
// _Bender all go into lean, which is multiplied by up and so leaves the root in place. The push is
// full within a quarter of _Bender.w and gone at _Bender.w.
Shader Grass() {
    // The default _Bender lies too far below to push anything, and a _FlowerRegion of zeros holds
    // no place. At a drift of -1, flowers bloom for lots under 0.85 inside the region and under
    // 0.4 outside. vertex.uv takes aPlace.y rather than up, which flowers raise above 1.
    return {.name = "ZoMobile/TerrainGrass",
            .paths = {"ZoTerrainHD/ZoTerrainGrass"},
            .properties = ScatterValues({{"_GrassOrigin", Vec4(0)},
                                         {"_Bender", Vec4(0, -99999, 0, 1)},
                                         {"_MapTint", Vec4(1)},
                                         {"_FlowerRegion", Vec4(0)}}),
            .keywords = {"_ZOHD_HIGH"},
            .code = std::string(Sunlit) + R"(
vec4 Surface() {
    float through = max(dot(normalize(Place - uEye), -uSunDirection) * 0.6 + 0.4, 0.0);
    vec3 sun = uSunColor * (max(dot(Normal, -uSunDirection), 0.15) + through * through * Uv.y * 0.55);
    return Fogged(vec4(Tint.rgb * (uAmbient[0] * _Ambient + sun * Tint.a * _Sun * Sunlit()), 1));
}
)",
            .vertexCode = std::string(MapUv) + OnCell + R"(
void Shape(inout Vertex vertex) {
    vec3 root = OnCell(aPlace.xz);
    vec2 uv = MapUvAt(root);
    vec4 detail = textureLod(_DetailMap, uv, 0.0), macro = textureLod(_MacroMap, uv, 0.0);
    float up = aPlace.y, phase = aSecond.y, lot = aThird.x, tone = aThird.z;
    float grown = smoothstep(lot * 0.8, lot * 0.8 + 0.25, detail.r * Unpaved(uv)) * Near(root, _GrassOrigin);
    float height = aSecond.z * grown * mix(0.42, 1.0, macro.a);
    float width = aSecond.w * min(grown * 3.0, 1.0) * (1.0 - up * up * 0.55) * 0.7;

    vec3 color = macro.rgb * mix(vec3(1), _MapTint.rgb, _MapTint.a) * mix(vec3(0.78, 0.92, 0.85), vec3(1.2, 1.12, 0.9), tone);
    color *= mix(0.55, 1.28, up);
    if (aThird.w > 2.5) {
        // Flowers stand in drifts of one colour, and thicker in their region.
        bool region = all(greaterThan(root.xz, _FlowerRegion.xy)) && all(lessThan(root.xz, _FlowerRegion.zw));
        float drift = sin(root.x * 0.23 + sin(root.z * 0.17) * 2.0) + sin(root.z * 0.29);
        if (lot + drift * 0.3 < (region ? 0.55 : 0.1) && up > 0.6) {
            float kind = sin(root.x * 0.11 - root.z * 0.07) + tone * 0.7;
            color = kind < -0.2 ? vec3(0.62, 0.5, 0.98) : kind < 0.5 ? vec3(1.0, 0.97, 0.9) : kind < 1.1 ? vec3(1.0, 0.8, 0.16) : vec3(0.92, 0.2, 0.14);
            width = 0.04 * grown;
            up = 1.1 + up * 0.45;
        } else if (up > 0.3 && up < 0.4) {
            up = 1.25;
        }
    } else if (aThird.w > 1.5) {
        color = mix(color, vec3(0.8, 0.72, 0.42), up * up * 0.8);  // stalks ripen
    }

    float gust = sin(uTime.x * 1.3 - root.x * 0.32 - root.z * 0.2 + sin(root.z * 0.13) * 2.0) * 0.5 + 0.5;
    vec2 own = vec2(cos(phase), sin(phase));
    vec2 lean = own * aThird.y * (aThird.w > 2.5 ? 0.15 : 0.7) + vec2(0.85, 0.53) * (gust * gust * 0.32 + sin(uTime.x * 3.1 + phase) * 0.05);
    vec3 away = root - _Bender.xyz;
    float pushed = 1.0 - smoothstep(_Bender.w * 0.25, _Bender.w, length(away * vec3(1, 0.5, 1)));
    lean += normalize(away.xz + 0.001) * pushed * 1.6;
    vec3 along = normalize(vec3(lean.x * up, 1, lean.y * up));

    // Half turned to the viewer, so that none is seen from its edge.
    vec2 toEye = normalize(uEye.xz - root.xz + 0.001);
    vec2 side = normalize(vec2(toEye.y, -toEye.x) + own * 0.7);
    vertex.place = root + along * height * up + vec3(side.x, 0, side.y) * aSecond.x * width - vec3(0, 0.02, 0);
    vertex.normal = normalize(vec3(own.x * 0.3, 1, own.y * 0.3));
    vertex.uv = vec2(0, aPlace.y);
    vertex.tint = vec4(color * mix(0.58, 1.0, detail.b) * (1.0 + gust * gust * 0.1 * up), detail.a);
}
)",
            .cull = Cull::None,
            .scattered = true};
}

// A stone stands whole or not at all: step keeps it while its lot, say 0.3, is no more than the
// density, say 0.5. All its vertices must carry the same aSecond and aThird, since each works out
// foot, size and angle for itself. Only the foot is mirrored with the cell; the stone is merely
// turned, which keeps the winding of its triangles.
Shader Stones() {
    return {
        .name = "ZoMobile/TerrainStones",
        .paths = {"ZoTerrainHD/ZoTerrainStones"},
        .properties = ScatterValues(
            {{"_Layers", Ref<Texture>(TextureArray::White())}, {"_Slice", 3.0f}, {"_StoneOrigin", Vec4(0)}}),
        .keywords = {"_ZOHD_HIGH"},
        .code = std::string(Sunlit) + R"(
vec4 Surface() {
    vec3 normal = normalize(Normal);
    vec3 color = texture(_Layers, vec3(Place.xz * 0.7 + Place.y * 0.5, _Slice)).rgb * Tint.rgb;
    vec3 sun = uSunColor * max(dot(normal, -uSunDirection), 0.0) * Tint.a * _Sun * Sunlit();
    return Fogged(vec4(color * (AmbientLight(normal) * _Ambient + sun), 1));
}
)",
        .vertexCode = std::string(MapUv) + OnCell + R"(
void Shape(inout Vertex vertex) {
    vec3 foot = OnCell(aSecond.xy);
    vec2 uv = MapUvAt(foot);
    vec4 detail = textureLod(_DetailMap, uv, 0.0);
    float size = aSecond.z * step(aThird.x, detail.g * Unpaved(uv)) * Near(foot, _StoneOrigin);
    float angle = aSecond.w + _CellInfo.y * 1.7;
    mat3 turn = mat3(cos(angle), 0, sin(angle), 0, 1, 0, -sin(angle), 0, cos(angle));
    vertex.place = foot + (turn * aPlace + vec3(0, 0.4 - aThird.z, 0)) * size;
    vertex.normal = turn * aNormal;
    vec3 color = mix(vec3(1.15, 1.0, 0.82), vec3(1.2, 1.2, 1.2), aThird.y) * mix(0.6, 1.0, smoothstep(-0.3, 0.3, aPlace.y));
    vertex.tint = vec4(color * mix(0.58, 1.0, detail.b), detail.a);
}
)",
        .scattered = true};
}

}  // namespace

std::vector<Shader> Scattered() { return {Grass(), Stones()}; }

}  // namespace TerrainLooks

}  // namespace ZoMobile
