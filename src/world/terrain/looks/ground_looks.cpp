/*
 * Describes three shaders for the ground, two of which share most of their text. Classic and Fast
 * join MapUv and Daylit, then their own TileColor, then Tiled, which calls it; GLSL wants a
 * function declared before its use, so that order has to stay. They differ in where a pixel finds
 * its tiles: Classic looks them up in a picture of the cells, Fast gets them from its vertices.
 * HighDetail stands apart and blends four layers by height, with tiles over them.
 */
#include "engine/draw/texture_array.h"
#include "world/terrain/looks/terrain_looks.h"

namespace ZoMobile {

namespace TerrainLooks {

namespace {

// A cell has a tile and perhaps a second one over it. The light map tells at each place how worn the first is
// (red), how much of the second lies there (green), and how much sky (blue) and sun (opacity) it sees. A
// tile's flags: 1, it and the next three are the quarters of one picture; 2, its worn form follows it; 4, it
// grows, fresh here and dry there.
constexpr auto Tiled = R"(
float Lot(vec2 at) {
    vec3 mixed = fract(at.xyx * 0.1031);
    mixed += dot(mixed, mixed.yzx + 33.33);
    return fract((mixed.x + mixed.y) * mixed.z);
}
float Spots(vec2 at) {
    vec2 cell = floor(at), share = smoothstep(0.0, 1.0, at - cell);
    return mix(mix(Lot(cell), Lot(cell + vec2(1, 0)), share.x), mix(Lot(cell + vec2(0, 1)), Lot(cell + 1.0), share.x), share.y);
}

vec3 Tile(int tile, int flags, vec2 at, float lod) {
    if ((flags & 1) != 0) {
        vec2 quarter = step(0.5, at);
        tile += int(quarter.x + 2.0 * quarter.y);
        at = at * 2.0 - quarter;
        lod += 1.0;
    }
    return TileColor(tile, at, clamp(lod, 0.0, _TileMipLimit));
}

vec4 TiledGround(ivec2 tiles, ivec2 flags, vec2 at, vec2 pixels) {
    vec4 map = texture(_LightMap, MapUv(Uv));
    vec2 across = dFdx(Uv) * _Cells * pixels, along = dFdy(Uv) * _Cells * pixels;
    float lod = 0.5 * log2(max(dot(across, across), dot(along, along))) - 0.7;
    float spots = Spots(Place.xz * 0.19);
    bool covered = float(tiles.y) < _ValidTileCount && map.g > 0.05;

    vec3 color = vec3(0);
    if (!covered || map.g < 0.95) {
        color = Tile(tiles.x, flags.x, at, lod);
        if ((flags.x & 4) != 0)
            color *= mix(vec3(1.17, 1.03, 1.04), vec3(0.83, 0.97, 0.92), Spots(Place.xz * 0.045)) * (0.86 + 0.28 * spots);
        if ((flags.x & 2) != 0 && map.r > 0.05) {
            vec3 worn = Tile(tiles.x + ((flags.x & 1) != 0 ? 4 : 1), flags.x, at, lod);
            color = mix(color, worn, smoothstep(0.3, 0.7, map.r + (worn.r - color.g) * 0.5 + (spots - 0.5) * 0.2));
        }
    }
    if (covered) {
        vec3 cover = Tile(tiles.y, flags.y, at, lod) * (0.9 + 0.2 * spots);
        color = mix(color, cover, smoothstep(0.5 - _SeamBlend, 0.5 + _SeamBlend, map.g + (cover.g - 0.6) * 0.5));
    }
    return Fogged(vec4(Daylit(color * mix(0.58, 1.0, map.b), normalize(Normal), _Ambient, _SunStrength * map.a), 1));
}
)";

/// A light map of ground that is nowhere worn or shaded.
Ref<Texture> Unshaded() { return Plain(0, 255, 255); }

// Adds what Tiled reads to a shader's own properties. Tiled takes the mip level from Uv, which
// runs on across cells, and not from the place in the tile, which leaps back to 0 at each border.
// A tile in quarters doubles that place and so needs one level more: (0.75, 0.25) falls into
// quarter 1, at (0.5, 0.5).
std::vector<Shader::Value> TiledValues(std::vector<Shader::Value> values) {
    // With a _ValidTileCount of 16, a second tile numbered 15 shows and 16 does not. _SeamBlend is
    // half the width of a seam and has to stay above 0, as smoothstep is undefined between equal
    // edges. At 0.1 the share climbs from 0.4 to 0.6: where the light map's green is 0.5, a spot
    // of the cover with green 0.8 reaches 0.6 and shows in full, one with 0.4 falls to 0.4 and
    // stays hidden.
    values.insert(values.end(), {{"_TileIndex", NoPicture},
                                 {"_LightMap", Unshaded()},
                                 {"_Cells", 256.0f},
                                 {"_TileMipLimit", 5.0f},
                                 {"_ValidTileCount", 16.0f},
                                 {"_SeamBlend", 0.1f},
                                 {"_Ambient", 1.0f},
                                 {"_SunStrength", 1.0f}});
    return WithHeart(std::move(values));
}

// Each cell is one texel of _TileIndex, fetched unfiltered, since a blend of two numbers would
// name a third tile. Red and green are the low bytes of the two tile numbers; blue and opacity
// hold flags in their lowest three bits and 256s above them. Blue 13 is 8 + 5, so the first tile
// is red + 256, with flags 1 and 4. The clamp keeps a Uv of exactly 1 in the last cell.
Shader Classic() {
    // Rows of 16 tiles count down from the highest v: tile 37 is column 5, two rows below the
    // first. At lod 2.3 the rim is half of 2^3, or 4 pixels, half a texel of the coarser level
    // that filtering reaches.
    return {.name = "ZoMobile/FarholtGrestanTerrain",
            .properties = TiledValues({{"_Tiles", NoPicture}, {"_TileRows", 1.0f}}),
            .code = std::string(MapUv) + Daylit + R"(
vec2 TilePixels() { return vec2(textureSize(_Tiles, 0)) / vec2(16, _TileRows); }
vec3 TileColor(int tile, vec2 at, float lod) {
    vec2 rim = 0.5 * exp2(ceil(lod)) / TilePixels();  // keeps the neighbours out
    vec2 corner = vec2(tile & 15, _TileRows - 1.0 - float(tile >> 4));
    return textureLod(_Tiles, (corner + clamp(at, rim, 1.0 - rim)) / vec2(16, _TileRows), lod).rgb;
}
)" + Tiled + R"(
vec4 Surface() {
    vec2 cell = clamp(floor(Uv * _Cells), 0.0, _Cells - 1.0);
    ivec4 index = ivec4(texelFetch(_TileIndex, ivec2(cell), 0) * 255.0 + 0.5);
    return TiledGround(index.rg + 256 * (index.ba >> 3), index.ba & 7, Uv * _Cells - cell, TilePixels());
}
)"};
}

// The vertex colour is no tint here but four bytes. Red and blue are the low bytes of the tile
// numbers; green and opacity hold two more bits of them, then three of flags, and green's top two
// bits are the corner in the tile. Green 85 adds 256 and gives flags 5 and corner (1, 0). Tiles
// and flags arrive interpolated, so all corners of a triangle have to agree on them.
Shader Fast() {
    // A slice has no neighbours beside it, so TileColor needs no rim. The mip level is right only
    // once _TilePixels holds the size of a slice.
    return {.name = "ZoGroundFast/ZoGroundFast",
            .properties =
                TiledValues({{"_TileArray", Ref<Texture>(TextureArray::White())}, {"_TilePixels", Vec4(1)}}),
            .code = std::string(MapUv) + Daylit + R"(
vec3 TileColor(int tile, vec2 at, float lod) { return textureLod(_TileArray, vec3(at, tile), lod).rgb; }
)" + Tiled + R"(
vec4 Surface() { return TiledGround(ivec2(Second.xy + 0.5), ivec2(Second.zw + 0.5), Third.xy, _TilePixels.xy); }
)",
            .vertexCode = R"(
void Shape(inout Vertex vertex) {
    ivec4 bytes = ivec4(aTint * 255.0 + 0.5);
    Second = vec4(bytes.xz + 256 * (bytes.yw & 3), bytes.yw >> 2 & 7);
    Third = vec4(bytes.y >> 6 & 1, bytes.y >> 7, 0, 0);
}
)"};
}

// The splat weighs four layers: fresh grass, dry grass, earth and rock. Over them lies the tile whose number,
// plus 1, is the red of its cell. The opacity of layers and tiles is their height: where two meet, the higher
// one shows.
Shader HighDetail() {
    // Four properties that are sampled by slice share this white array at first.
    const Ref<Texture> slices = TextureArray::White();
    // AddLayer sums up in globals, and Surface divides by the weights at the end. Weights are
    // cubed: at a share of 0.519, opacities of 0.65 and 0.15 give 0.5 and 0.25 before cubing, so 8
    // to 1 after it. Taking off 0.019 lets a layer start from almost nothing at the cut of 0.02. A
    // _TileLod of 9 less log2(1024 / 256) adds 7 to lod, which suits tiles of 512 pixels on cells
    // 4 metres wide. Without _ZOHD_HIGH the slope stays zero and the mesh's own normal is lit.
    return {.name = "ZoMobile/TerrainHD",
            .paths = {"ZoTerrainHD/ZoTerrainHD"},
            .properties = WithHeart({{"_Splat", NoPicture},
                                     {"_LightMap", Unshaded()},
                                     {"_Macro", EvenMeadow()},
                                     {"_Detail", NoPicture},
                                     {"_TileCells", NoPicture},
                                     {"_Layers", slices},
                                     {"_LayersN", slices},
                                     {"_TileHd", slices},
                                     {"_TileHdN", slices},
                                     {"_Cells", 256.0f},
                                     {"_MapSize", 1024.0f},
                                     {"_Ambient", 1.0f},
                                     {"_SunStrength", 1.0f},
                                     {"_HdAmbient", 1.0f},
                                     {"_HdSun", 1.0f},
                                     {"_TileLod", 9.0f},
                                     {"_LayerScale", Vec4(1)},
                                     {"_LayerLod", Vec4(7)},
                                     {"_LayerTint0", Vec4(1)},
                                     {"_LayerTint1", Vec4(1)},
                                     {"_LayerTint2", Vec4(1)},
                                     {"_LayerTint3", Vec4(1)},
                                     {"_LightMapStrength", 1.0f},
                                     {"_GrassDarken", 1.0f},
                                     {"_GrassFar", 1.0f},
                                     {"_GrassFade", Vec4(0, 0, 1000000, 0)}}),
            .keywords = {"_ZOHD_HIGH"},
            .code = std::string(MapUv) + Daylit + R"(
vec3 colors = vec3(0);
vec2 slopes = vec2(0);
float weights = 0.0;

void AddLayer(int layer, float share, vec3 tint, float lod) {
    if (share < 0.02) return;
    vec3 at = vec3(Place.xz * _LayerScale[layer], layer);
    vec4 color = textureLod(_Layers, at, lod + _LayerLod[layer]);
    float weight = (share - 0.019) * (0.35 + color.a);
    weight *= weight * weight;
    colors += color.rgb * tint * weight;
    weights += weight;
#ifdef _ZOHD_HIGH
    slopes += (textureLod(_LayersN, at, lod + _LayerLod[layer]).xy * 2.0 - 1.0) * weight;
#endif
}

vec4 Surface() {
    vec2 mapUv = MapUv(Uv);
    vec4 map = texture(_LightMap, mapUv), splat = texture(_Splat, mapUv), macro = texture(_Macro, mapUv);
    vec2 across = dFdx(Place.xz), along = dFdy(Place.xz);
    float lod = 0.5 * log2(max(dot(across, across), dot(along, along))) - 0.8;  // of a picture with one pixel a metre
    float tile = texelFetch(_TileCells, ivec2(clamp(Uv * _Cells, 0.0, _Cells - 1.0)), 0).r * 255.0 - 1.0;
    float covered = tile > -0.5 ? map.g : 0.0;
    vec3 toEye = normalize(uEye - Place);

    vec3 color = vec3(0);
    vec2 slope = vec2(0);
    if (covered < 0.95) {
        splat = mix(splat, vec4(0, 0, 1, 0), map.r);
        // Blades shade the ground that they stand on, and where they end it takes on their light.
        float far = clamp((distance(Place.xz, _GrassFade.xy) - _GrassFade.z) * _GrassFade.w, 0.0, 1.0);
        float grown = mix(1.0, _GrassDarken * mix(1.0, _GrassFar, far), textureLod(_Detail, mapUv, 0.0).r);
        AddLayer(0, splat.r, _LayerTint0.rgb * grown, lod);
        AddLayer(1, splat.g, _LayerTint1.rgb * grown, lod);
        AddLayer(2, splat.b, _LayerTint2.rgb, lod);
        AddLayer(3, splat.a, _LayerTint3.rgb, lod);
        color = colors / max(weights, 1e-12);
        slope = slopes / max(weights, 1e-12);
    }
    float polished = 0.0;
    if (covered > 0.05) {
        vec3 at = vec3(Uv * _Cells, floor(tile + 0.5));
        float tileLod = lod + _TileLod - log2(_MapSize / _Cells);
#ifdef _ZOHD_HIGH
        // Stones hide the joints behind them.
        at.xy += toEye.xz / (toEye.y + 0.4) * (textureLod(_TileHd, at, max(tileLod, 2.0)).a - 0.6) * 0.011;
#endif
        vec4 cover = textureLod(_TileHd, at, tileLod);
        float share = smoothstep(0.44, 0.56, covered + (cover.a - 0.55) * 0.6);
        // Moss creeps along the joints, in patches and wherever the sky is narrow.
        float moss = smoothstep(0.45, 0.1, cover.a) * clamp(macro.a * 2.4 - 1.0 + (1.0 - map.b), 0.0, 0.85);
        color = mix(color, mix(cover.rgb, macro.rgb * 0.6, moss), share);
        polished = share * cover.a;
#ifdef _ZOHD_HIGH
        slope = mix(slope, textureLod(_TileHdN, at, tileLod).xy * 2.0 - 1.0, share);
#endif
    }
    color *= (1.1 - 0.28 * macro.a) * mix(0.58, 1.0, map.b);
    vec3 normal = normalize(normalize(Normal) + vec3(slope.x, 0, slope.y) * 1.3);
    float sun = mix(1.0, map.a, _LightMapStrength) * _SunStrength * _HdSun;
#ifdef _ZOHD_HIGH
    // Even in the shade the sky is brighter towards the sun.
    color *= 1.0 - 0.3 * dot(slope, uSunDirection.xz);
    sun *= 1.0 + pow(max(dot(normal, normalize(toEye - uSunDirection)), 0.0), 26.0) * polished * 0.3;
#endif
    return Fogged(vec4(Daylit(color, normal, _Ambient * _HdAmbient, sun), 1));
}
)"};
}

}  // namespace

// Hands out the three that the unnamed namespace hides, built anew at each call.
std::vector<Shader> Grounds() { return {Classic(), Fast(), HighDetail()}; }

}  // namespace TerrainLooks

}  // namespace ZoMobile
