/*
 * Builds the engine's own shaders on first use and keeps them in one list together with those
 * registered later. A shader's number is its index in that list, and its address stays the same,
 * so entries are added at the end and not removed. Lookup by name runs from the newest to the
 * oldest, which lets a registered shader stand in for an earlier one.
 */
#include "engine/draw/shader.h"

#include <deque>

namespace ZoMobile {
inline namespace Engine {

namespace {

const Ref<Texture> NoPicture;

// Put in front of the code of the solid shaders, because GLSL wants a function declared before
// Surface() calls it. It reads _BaseMap, _BaseColor and _Cutoff, which SolidValues() declares.
constexpr auto MainColor = R"(
vec4 MainColor() {
    vec4 color = texture(_BaseMap, Uv * _BaseMap_ST.xy + _BaseMap_ST.zw, uMipBias) * _BaseColor * Tint;
#ifdef _ALPHATEST_ON
    if (color.a < _Cutoff) discard;
#endif
    return color;
}
)";

/// The values that all shaders of solid things share.
std::vector<Shader::Value> SolidValues(std::vector<Shader::Value> more = {}) {
    // The blend and cull values are the numbers of the enums: 1 and 0 are Blend::One and
    // Blend::Zero, 2 is Cull::Back. They agree with the defaults of Shader, so a change to one
    // belongs in the other as well.
    std::vector<Shader::Value> values = {
        {"_BaseMap", NoPicture}, {"_BaseColor", Vec4(1)}, {"_Cutoff", 0.5f},   {"_AlphaClip", 0.0f},
        {"_Surface", 0.0f},      {"_Blend", 0.0f},        {"_SrcBlend", 1.0f}, {"_DstBlend", 0.0f},
        {"_ZWrite", 1.0f},       {"_Cull", 2.0f},
    };
    values.insert(values.end(), more.begin(), more.end());
    return values;
}

std::vector<Shader> BuiltInShaders() {
    std::vector<Shader> shaders;
    const std::vector<std::string> keywords = {"_ALPHATEST_ON"};
    // The position of a keyword in this list is what KeywordNumber() returns: 0 for _ALPHATEST_ON
    // and 1 for _EMISSION here.
    shaders.push_back({.name = "Lit",
                       .properties = SolidValues({{"_Smoothness", 0.5f},
                                                  {"_Metallic", 0.0f},
                                                  {"_EmissionMap", NoPicture},
                                                  {"_EmissionColor", Vec4(0)}}),
                       .keywords = {"_ALPHATEST_ON", "_EMISSION"},
                       .code = std::string(MainColor) + R"(
vec4 Surface() {
    vec4 color = MainColor();
    vec3 light = Lit(color.rgb, Facing(), _Smoothness, _Metallic);
#ifdef _EMISSION
    light += texture(_EmissionMap, Uv * _BaseMap_ST.xy + _BaseMap_ST.zw).rgb * _EmissionColor.rgb * Tint.rgb;
#endif
    return Fogged(vec4(light, color.a));
}
)"});
    shaders.push_back({.name = "SimpleLit",
                       .properties = SolidValues(),
                       .keywords = keywords,
                       .code = std::string(MainColor) + R"(
vec4 Surface() {
    vec4 color = MainColor();
    return Fogged(vec4(Lit(color.rgb, Facing(), 0.0, 0.0), color.a));
}
)"});
    shaders.push_back({.name = "Unlit",
                       .properties = SolidValues(),
                       .keywords = keywords,
                       .code = std::string(MainColor) + "vec4 Surface() { return Fogged(MainColor()); }\n"});
    // Fades in fog instead of taking its colour, which added light must not.
    shaders.push_back({.name = "Effect",
                       .properties = {{"_BaseMap", NoPicture},
                                      {"_BaseColor", Vec4(1)},
                                      {"_SrcBlend", float(Blend::SourceAlpha)},
                                      {"_DstBlend", float(Blend::One)},
                                      {"_ZWrite", 0.0f},
                                      {"_Cull", 0.0f}},
                       .keywords = keywords,
                       .code = R"(
vec4 Surface() {
    vec4 color = texture(_BaseMap, Uv * _BaseMap_ST.xy + _BaseMap_ST.zw) * _BaseColor * Tint;
    float seen = 1.0 - FogShare();
    return vec4(color.rgb * mix(1.0, seen, uPremultiplied), color.a * seen);
}
)",
                       .order = EffectOrder,
                       .source = Blend::SourceAlpha,
                       .target = Blend::One,
                       .cull = Cull::None,
                       .writesDepth = false});
    // The blending expects colour that is already multiplied by alpha. With uFilmed at 0 the
    // shader does that itself; at 1 the texture's colour is taken as multiplied before. The tint's
    // alpha then scales colour and alpha alike: a red of 0.8 with alpha 0.5, under a white tint of
    // alpha 0.5, gives red 0.2 and alpha 0.25.
    shaders.push_back({.name = "Sprites/Default",
                       .properties = {{"_BaseMap", NoPicture}, {"_BaseColor", Vec4(1)}},
                       .code = R"(
vec4 Surface() {
    vec4 color = texture(_BaseMap, Uv);
    vec4 tint = Tint * _BaseColor;
    color.rgb = mix(min(color.rgb * tint.rgb, 1.0) * color.a, color.rgb * tint.rgb, uFilmed);
    return vec4(color.rgb, color.a) * tint.a;
}
)",
                       .order = EffectOrder,
                       .source = Blend::One,
                       .target = Blend::OneMinusSourceAlpha,
                       .cull = Cull::None,
                       .writesDepth = false});
    // Its order is 2460, after opaque and cut-out things and before transparent ones, so what is
    // solid has filled the depth by then and what is transparent blends over the sky. Below the
    // horizon the ground colour is reached at a height of -0.125, where -height * 8 is 1. The test
    // for a positive height also keeps pow() away from negative numbers.
    shaders.push_back({.name = "Skybox/Procedural",
                       .properties = {{"_SkyTint", Vec4(0.36f, 0.55f, 0.82f, 1)},
                                      {"_HorizonColor", Vec4(0.76f, 0.84f, 0.9f, 1)},
                                      {"_GroundColor", Vec4(0.37f, 0.35f, 0.34f, 1)},
                                      {"_Exposure", 1.0f},
                                      {"_SunDisk", 1.0f},
                                      {"_SunSize", 0.04f}},
                       .code = R"(
vec4 Surface() {
    vec3 direction = normalize(Place - uEye);
    float height = direction.y;
    vec3 color = height > 0.0 ? mix(_HorizonColor.rgb, _SkyTint.rgb, pow(height, 0.6))
                              : mix(_HorizonColor.rgb, _GroundColor.rgb, min(-height * 8.0, 1.0));
    float sun = distance(direction, -uSunDirection);
    if (_SunDisk > 0.0 && height > 0.0)
        color += uSunColor * (smoothstep(_SunSize, _SunSize * 0.7, sun) + 0.2 * exp(-sun * 8.0));
    return vec4(color * _Exposure, 1);
}
)",
                       .order = CutOutOrder + 10,
                       .cull = Cull::None,
                       .writesDepth = false,
                       .behindAll = true});
    return shaders;
}

/// Shaders never move: materials point to them.
std::deque<Shader>& KnownShaders() {
    // A deque leaves its elements where they are when more are added at the end; a vector would
    // move them and break the pointers of materials. The built-in shaders get the numbers 0 to 5,
    // so the first registered one gets 6.
    static std::deque<Shader> shaders = [] {
        std::deque<Shader> known;
        for (Shader& shader : BuiltInShaders()) {
            shader.number = int(known.size());
            known.push_back(std::move(shader));
        }
        return known;
    }();
    return shaders;
}

}  // namespace

const Shader::Value* Shader::Find(Property property) const {
    // A plain search through the list, with null for a property that the shader does not declare.
    // The result points into `properties`, so it holds only while that vector is unchanged.
    for (const Value& value : properties)
        if (value.property == property) return &value;
    return nullptr;
}

int Shader::KeywordNumber(std::string_view keyword) const {
    for (std::size_t i = 0; i < keywords.size(); ++i)
        if (keywords[i] == keyword) return static_cast<int>(i);
    return -1;
}

const Shader& Shader::Register(Shader shader) {
    // Taken before the shader is added, so that the number equals its index.
    shader.number = int(KnownShaders().size());
    return KnownShaders().emplace_back(std::move(shader));
}

const Shader* Shader::Named(std::string_view nameOrPath) {
    auto& shaders = KnownShaders();
    // Name and paths are compared shader by shader, from the newest on. A path of a later shader
    // therefore wins over the name of an earlier one.
    for (auto shader = shaders.rbegin(); shader != shaders.rend(); ++shader) {
        if (shader->name == nameOrPath) return &*shader;
        for (const std::string& path : shader->paths)
            if (path == nameOrPath) return &*shader;
    }
    return nullptr;
}

}  // namespace Engine
}  // namespace ZoMobile
