/*
 * Describes four shaders as plain values: a name, the properties with what they hold at first, and
 * GLSL text. Surface gives the colour of a pixel and ends in Fogged; Leaf and Tree also have
 * Shape, which moves a vertex beforehand, and both can drop pixels and show their two sides. Floor
 * and Rock pass Tint.a to Daylit, Leaf goes through Lit, and Tree adds up its light by itself. In
 * Tree, Shape hands the slice of the atlas on to Surface in Second.
 */
#include "engine/draw/texture_array.h"
#include "world/terrain/looks/terrain_looks.h"

namespace ZoMobile {

namespace TerrainLooks {

namespace {

// As on all that is built, the vertices' opacity is how much of the sun they see.
Shader Floor() {
    // The directions in which the picture runs, right and up, come from how Place and uv change
    // across the screen. They are not divided by the determinant, so turned puts its sign back,
    // which matters where a picture is mirrored. The 1e-20 guards against a length of zero. An
    // upward tilt of 0.2 brightens by 0.11 before the sun's part is taken off.
    return {.name = "ZoMobile/FloorHD",
            .paths = {"ZoTerrainHD/ZoFloorHD"},
            .properties = {{"_BaseMap", NoPicture},
                           {"_BumpMap", NoPicture},
                           {"_BaseColor", Vec4(1)},
                           {"_Cull", 2.0f}},
            .code = std::string(Daylit) + R"(
vec4 Surface() {
    vec2 uv = Uv * _BaseMap_ST.xy + _BaseMap_ST.zw;
    vec3 color = texture(_BaseMap, uv, uMipBias - 0.5).rgb * _BaseColor.rgb * Tint.rgb;
    vec2 slope = texture(_BumpMap, uv).xy * 2.0 - 1.0;
    // Which way the picture runs on the surface.
    vec3 plain = Facing(), x = dFdx(Place), y = dFdy(Place);
    vec2 uvX = dFdx(uv), uvY = dFdy(uv);
    float turned = sign(uvX.x * uvY.y - uvX.y * uvY.x);
    vec3 right = x * uvY.y - y * uvX.y, up = y * uvX.x - x * uvY.x;
    vec3 tilt = (right * slope.x / max(length(right), 1e-20) + up * slope.y / max(length(up), 1e-20)) * turned;
    // Ledges catch the sky also in the shade.
    color *= 1.0 + 0.55 * tilt.y - 0.25 * dot(tilt, uSunDirection);
    return Fogged(vec4(Daylit(color, normalize(plain + tilt), 1.0, Tint.a), 1));
}
)"};
}

Shader Rock() {
    // Both _Layers and _LayersN are sampled by slice, so they start as a white array and not as
    // NoPicture.
    const Ref<Texture> slices = TextureArray::White();
    // The slice is laid on along three axes, weighed by the fourth power of the normal to keep the
    // blend narrow: (0.6, 0.8, 0) gives shares of 0.24, 0.76 and 0. Of the mesh's own picture only
    // green counts, as a brightness from 0.6 to 1.3. Moss on top follows plain.y less the opacity
    // of the rock, so hollows get it first: 0.9 less 0.4 reaches the full 0.8. Its colour is slice
    // 0, tinted by _DetailMap at level 4, where single pixels no longer show.
    return {.name = "ZoMobile/RockHD",
            .paths = {"ZoTerrainHD/ZoRockHD"},
            .properties = WithHeart({{"_BaseMap", NoPicture},
                                     {"_HeightMap", NoPicture},
                                     {"_DetailMap", NoPicture},
                                     {"_Layers", slices},
                                     {"_LayersN", slices},
                                     {"_Slice", 3.0f},
                                     {"_HeightRect", Vec4(0)},
                                     {"_MapRect", Vec4(0)},
                                     {"_BaseColor", Vec4(1)},
                                     {"_Cull", 2.0f}}),
            .code = std::string(MapUv) + Daylit + R"(
vec4 Surface() {
    vec3 plain = Facing(), at = Place * 0.3;
    vec3 share = pow(abs(plain), vec3(4));
    share /= share.x + share.y + share.z;
    vec4 rock = texture(_Layers, vec3(at.zy, _Slice)) * share.x + texture(_Layers, vec3(at.xz, _Slice)) * share.y +
                texture(_Layers, vec3(at.xy, _Slice)) * share.z;
    vec2 x = texture(_LayersN, vec3(at.zy, _Slice)).xy * 2.0 - 1.0, y = texture(_LayersN, vec3(at.xz, _Slice)).xy * 2.0 - 1.0,
         z = texture(_LayersN, vec3(at.xy, _Slice)).xy * 2.0 - 1.0;
    vec3 normal = normalize(plain + vec3(0, x.y, x.x) * share.x + vec3(y.x, 0, y.y) * share.y + vec3(z, 0) * share.z);
    vec3 color = rock.rgb * (0.6 + 0.7 * texture(_BaseMap, Uv * _BaseMap_ST.xy + _BaseMap_ST.zw).g) * _BaseColor.rgb * Tint.rgb;
    color *= 1.0 + 0.5 * (normal.y - plain.y);

    // Moss at its foot and in the hollows of its top, where grass grows around.
    float above = Place.y - texture(_HeightMap, (Place.xz - _HeightRect.xy) * _HeightRect.z + _HeightRect.w).r;
    vec2 around = textureLod(_DetailMap, MapUv((Place.xz - _MapRect.xy) * _MapRect.z), 4.0).rg;
    float moss = max(smoothstep(0.55, 0.1, above + rock.a - 0.5), smoothstep(0.25, 0.5, plain.y - rock.a) * 0.8);
    vec3 mossColor = texture(_Layers, vec3(at.xz + at.y, 0)).rgb * mix(vec3(1.27, 0.8, 0.98), vec3(0.91, 0.91, 0.65), min(around.r * 3.0, 1.0));
    return Fogged(vec4(Daylit(mix(color, mossColor, moss), normal, 1.0, Tint.a), 1));
}
)"};
}

// _LeafShape: how far the top of a card sways, how fast, how much light comes through it, and within how many
// metres of the viewer it sinks away, where the instanced grass takes over.
Shader Leaf() {
    // No card sways or lets light through until _LeafShape and _LeafWind are set, as both start at
    // zero. Sway is multiplied by uv.y, so the end of a card where that is 0 stays put, and the
    // phase lags along the wind, so gusts travel with it. Light comes through where the eye looks
    // towards the sun: a cosine of 0.8 gives 0.8 cubed, about 0.51, times _LeafShape.z.
    return {.name = "ZoMobile/LeafHD",
            .paths = {"ZoTerrainHD/ZoLeafHD"},
            .properties = {{"_BaseMap", NoPicture},
                           {"_BaseColor", Vec4(1)},
                           {"_Cull", 0.0f},
                           {"_Cutoff", 0.5f},
                           {"_LeafShape", Vec4(0)},
                           {"_LeafWind", Vec4(0)}},
            .code = R"(
vec4 Surface() {
    vec4 leaf = texture(_BaseMap, Uv * _BaseMap_ST.xy + _BaseMap_ST.zw) * _BaseColor * Tint;
    if (leaf.a < _Cutoff) discard;
    vec3 normal = normalize(Normal);
    float through = pow(max(dot(normalize(Place - uEye), -uSunDirection), 0.0), 3.0) * _LeafShape.z;
    return Fogged(vec4(Lit(leaf.rgb, normal, 0.0, 0.0) + leaf.rgb * uSunColor * through, 1));
}
)",
            .vertexCode = R"(
void Shape(inout Vertex vertex) {
    float phase = uTime.x * _LeafShape.y * _LeafWind.z - dot(vertex.place.xz, _LeafWind.xy) * 0.4;
    vertex.place.xz += _LeafWind.xy * (sin(phase) + 0.4 * sin(phase * 2.3)) * _LeafShape.x * _LeafWind.w * vertex.uv.y;
    if (_LeafShape.w > 0.0) vertex.place.y -= 1.5 * smoothstep(_LeafShape.w, _LeafShape.w * 0.8, distance(vertex.place, uEye));
}
)",
            .order = CutOutOrder,
            .cull = Cull::None};
}

// Second: two thirds of the tint, and as a byte the slice of the atlas plus 16 times the part. Third: the
// middle of the card from its sub-cell's origin, and its height in the tree. Cards shrink away before their
// part is left out, while those that stay grow.
Shader Tree() {
    // Byte 35 is part 2 and slice 3, which leaves room for 16 slices; Surface rounds the slice, as
    // it arrives interpolated. Cards change size about their middle: with the lods given here, at
    // a distance of 87.5 far is 0.5, so part 0 stands at 1.15 and part 1 at 0.75, to be gone at
    // 110. Opacity is measured from cut in units of its change over one pixel, which makes an edge
    // about a pixel wide with _ZOTREE_A2C and a hard one without. Where _Leafy is 0, no pixel is
    // dropped and no card resized.
    return {.name = "ZoMobile/TreeHD",
            .paths = {"ZoTrees/ZoTreeHD"},
            .properties = {{"_TreeMap", Ref<Texture>(TextureArray::White())},
                           {"_TreeLod", Vec4(30, 65, 110, 300)},
                           {"_TreeSize", Vec4(0)},
                           {"_TreeLight", Vec4(1, 1, 0, 0)},
                           {"_TreeCut", Vec4(0.5f, 0.3f, 15, 70)},
                           {"_TreeWind", Vec4(0)},
                           {"_TreeSway", Vec4(0)},
                           {"_TreeTint", Vec4(1, 1, 1, 0)},
                           {"_Cull", 0.0f},
                           {"_Leafy", 1.0f},
                           {"_AlphaToMask", 0.0f},
                           {InSight, Vec4(0)}},
            .keywords = {"_ZOTREE_A2C"},
            .code = std::string(LeafStays) + R"(
vec4 Surface() {
    vec4 color = texture(_TreeMap, vec3(Uv, floor(Second.x + 0.5)));
    vec3 normal = normalize(Normal), toEye = normalize(uEye - Place);
    vec3 card = normalize(cross(dFdx(Place), dFdy(Place)));
    float edge = max(fwidth(color.a), 0.0001);
    float facing = dot(normal, -uSunDirection), alpha = 1.0;
    vec3 sun = vec3(max(facing, 0.0) * 0.6);
    if (_Leafy > 0.5) {
        // The smaller pictures of the distance are cut lower, or crowns would thin out. Cards that are seen from their edge would
        // show as stripes.
        float cut = mix(_TreeCut.x, _TreeCut.y, smoothstep(_TreeCut.z, _TreeCut.w, distance(uEye, Place)));
        alpha = (color.a * LeafStays(color.g) * smoothstep(0.05, 0.3, abs(dot(card, toEye))) - cut) / edge + 0.5;
#ifdef _ZOTREE_A2C
        if (alpha <= 0.0) discard;
#else
        if (alpha < 0.5) discard;
#endif
        float through = max(dot(-toEye, -uSunDirection) * 0.7 + 0.3, 0.0);
        float shine = pow(max(dot(normal, normalize(toEye - uSunDirection)), 0.0), 12.0) * _TreeLight.w * 3.0;
        sun = max(facing * 0.75 + 0.25, 0.0) + shine + through * through * _TreeLight.z * vec3(1.0, 1.1, 0.4);
    }
    return Fogged(vec4(color.rgb * Tint.rgb * (AmbientLight(normal) * _TreeLight.x + uSunColor * sun * _TreeLight.y), alpha));
}
)",
            .vertexCode = R"(
void Shape(inout Vertex vertex) {
    int packed8 = int(aSecond.a * 255.0 + 0.5), part = packed8 >> 4;
    vec3 middle = (ToWorld() * vec4(aThird.xyz, 1)).xyz;
    float away = distance(uEye, middle);
    if (_Leafy > 0.5) {
        float far = smoothstep(_TreeLod.y, _TreeLod.z, away);
        float size = part == 0 ? 1.0 + 0.3 * far : part == 1 ? 1.0 - far * far : smoothstep(_TreeLod.y, _TreeLod.x, away);
        vertex.place = mix(middle, vertex.place, size);
    }
    float phase = uTime.x * _TreeWind.z - dot(middle.xz, _TreeWind.xy) * 0.12;
    float near = 1.0 - smoothstep(0.0, max(_TreeSway.w, 0.01), away);
    float bent = _TreeSway.x * aThird.w * (1.0 + 2.0 * sin(phase)) + _Leafy * near * _TreeSway.y * 2.0 * sin(phase * 2.7 + middle.y);
    vertex.place.xz += _TreeWind.xy * bent * _TreeWind.w;
    vertex.place.y += _Leafy * near * _TreeSway.z * _TreeWind.w * 2.0 * sin(phase * 4.3 + dot(aPlace, vec3(3.1, 1.7, 2.3)));
    vertex.tint = vec4(aSecond.rgb * 1.5 * _TreeTint.rgb * (1.0 + _TreeTint.a * sin(middle.x * 0.37 + middle.z * 0.23)), 1);
    Second = vec4(packed8 & 15);
}
)",
            .order = CutOutOrder,
            .cull = Cull::None};
}

}  // namespace

// Puts the four together anew at each call.
std::vector<Shader> Dressings() { return {Floor(), Rock(), Leaf(), Tree()}; }

}  // namespace TerrainLooks

}  // namespace ZoMobile
