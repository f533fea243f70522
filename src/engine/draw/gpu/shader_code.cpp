/*
 * Puts together the GLSL ES 3.00 text of a shader's two stages. Both begin with the same version
 * line, defines, common uniforms and declared properties; then comes the fixed part of the stage,
 * and last the shader's own code. The fixed main functions call Surface(), and Shape() where the
 * shader has vertex code, so that code has to define them. Uniform names have to match those
 * looked up in GpuProgram::Linked(), and attribute places those that the Bind() functions of Gpu
 * fill.
 */
#include "engine/draw/gpu/shader_code.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

// A fragment stage has no default precision for floats, and sampler2DArray has none in either
// stage, so they are stated here. As both stages get this text, a uniform used in both has the
// same precision, without which the program would not link.
constexpr auto Common = R"(
precision highp float;
precision highp int;
precision highp sampler2D;
precision highp sampler2DArray;
uniform vec3 uEye;
uniform vec4 uTime;  // seconds, and a 20th, twice and three times of them
)";

// A bone's matrix moves from the mesh straight into the world: three texels, its rows.
constexpr auto VertexStage = R"(
struct Vertex { vec3 place; vec3 normal; vec2 uv; vec4 tint; };

layout(location = 0) in vec3 aPlace;
layout(location = 1) in vec3 aNormal;
layout(location = 2) in vec2 aUv;
layout(location = 3) in vec4 aTint;
layout(location = 4) in vec4 aSecond;
layout(location = 5) in vec4 aThird;

out vec3 Place;
out vec3 Normal;
out vec2 Uv;
out vec4 Tint;
out vec4 Second;
out vec4 Third;

#ifdef SHAPED
void Shape(inout Vertex vertex);
#endif

#ifdef OVERLAY
uniform vec2 uScreen;
void main() {
    Uv = aUv;
    Tint = aTint;
    Second = aSecond;
    Third = vec4(0);
    Place = aPlace;
    Normal = vec3(0, 0, -1);
    gl_Position = vec4(aPlace.xy / uScreen * 2.0 - 1.0, 0, 1);
}
#else
uniform mat4 uToClip;
layout(location = 8) in vec4 aRow0;
layout(location = 9) in vec4 aRow1;
layout(location = 10) in vec4 aRow2;
#ifdef SKINNED
layout(location = 6) in vec4 aWeights;
layout(location = 7) in uvec4 aBones;
uniform sampler2D uBones;
mat4 Bone(uint number) {
    int at = (int(aRow0.x) + int(number)) * 3;
    int across = textureSize(uBones, 0).x;
    return transpose(mat4(texelFetch(uBones, ivec2(at % across, at / across), 0),
                          texelFetch(uBones, ivec2((at + 1) % across, (at + 1) / across), 0),
                          texelFetch(uBones, ivec2((at + 2) % across, (at + 2) / across), 0), vec4(0, 0, 0, 1)));
}
mat4 ToWorld() {
    return Bone(aBones.x) * aWeights.x + Bone(aBones.y) * aWeights.y + Bone(aBones.z) * aWeights.z +
           Bone(aBones.w) * aWeights.w;
}
#elif defined(SCATTERED)
mat4 ToWorld() { return mat4(vec4(1, 0, 0, 0), vec4(0, 1, 0, 0), vec4(0, 0, 1, 0), vec4(aRow0.xyz, 1)); }
#else
mat4 ToWorld() { return transpose(mat4(aRow0, aRow1, aRow2, vec4(0, 0, 0, 1))); }
#endif

void main() {
    Vertex vertex = Vertex(aPlace, aNormal, aUv, aTint);
    Second = aSecond;
    Third = aThird;
    mat4 toWorld = ToWorld();
    vertex.place = (toWorld * vec4(vertex.place, 1)).xyz;
    // Right also for uneven and mirrored scales.
    mat3 turned = mat3(toWorld);
    mat3 upright = mat3(cross(turned[1], turned[2]), cross(turned[2], turned[0]), cross(turned[0], turned[1]));
    vertex.normal = upright * vertex.normal * sign(dot(turned[0], upright[0]));
#ifdef SHAPED
    Shape(vertex);
#endif
    Place = vertex.place;
    Normal = vertex.normal;
    Uv = vertex.uv;
    Tint = vertex.tint;
    gl_Position = uToClip * vec4(vertex.place, 1);
#ifdef BEHIND_ALL
    gl_Position.z = gl_Position.w;
#endif
}
#endif
)";

// Lights are told apart by numbers: a place with w above 0 has a range, and a cone with w above -2
// is a spot. With a range of 10, a point 5 away gets 0.5 squared, or 0.25, of the light.
// SunShadow() averages four comparing lookups: with two of them lit, a strength of 0.8 and the
// point well inside the map, 0.6 of the sun arrives. textureLod is needed there because automatic
// mip levels are undefined after a return that some pixels take and others do not.
constexpr auto FragmentStage = R"(
in vec3 Place;
in vec3 Normal;
in vec2 Uv;
in vec4 Tint;
in vec4 Second;
in vec4 Third;
out vec4 Result;

uniform float uLeastAlpha;    // 1 for opaque things, so that they are opaque in filmed pictures too
uniform float uPremultiplied;  // 1 when the colour comes already weighted with its opacity
uniform float uFilmed;        // 1 when the main picture was filmed by a camera: its colours are weighted so
uniform float uMipBias;       // of the main picture
uniform sampler2D uMask;

uniform vec3 uAmbient[3];  // from above, from the sides, from below
uniform int uLightCount;
uniform vec4 uLightPlace[8];  // direction it shines in and 0, or place and 1 / range
uniform vec4 uLightColor[8];  // and the cosine of a spot's inner angle
uniform vec4 uLightCone[8];   // a spot's direction and the cosine of its outer angle; -3 for the sun, else -2
uniform vec4 uFogColor;       // and 0 for none, 1 for a straight and 2 for a squared exponential growth
uniform vec4 uFogShape;       // start, end, density, and where thin fog hides all
uniform vec3 uSunDirection;   // it shines in
uniform vec3 uSunColor;
uniform vec3 uHeightFog;      // base, fall-off, strength
uniform float uReflection;    // how much of the surroundings shows in what shines

uniform highp sampler2DShadow uShadowMap;
uniform mat4 uToShadow;
uniform vec2 uShadowShape;  // a texel in metres, and the blur as a share of the map
uniform float uShadowStrength;

// The share of the sun's light that the things in between let through to this point. Lit() counts it in; who
// lights with uSunColor by hand multiplies with it.
float SunShadow() {
    if (uShadowStrength <= 0.0) return 1.0;
    vec3 lifted = Place + (normalize(Normal) - uSunDirection) * uShadowShape.x * 1.5;
    vec3 at = (uToShadow * vec4(lifted, 1)).xyz;
    float within = at.z < 1.0 ? 1.0 - smoothstep(0.4, 0.5, length(at.xy - 0.5)) : 0.0;
    if (within <= 0.0) return 1.0;
    vec3 blur = vec3(uShadowShape.y, -uShadowShape.y, 0);
    float lit = textureLod(uShadowMap, at + blur.xxz, 0.0) + textureLod(uShadowMap, at + blur.xyz, 0.0) +
                textureLod(uShadowMap, at + blur.yxz, 0.0) + textureLod(uShadowMap, at + blur.yyz, 0.0);
    return mix(1.0, lit * 0.25, uShadowStrength * within);
}

vec3 Facing() {
    vec3 normal = normalize(Normal);
    return gl_FrontFacing ? normal : -normal;
}

vec3 AmbientLight(vec3 normal) {
    return normal.y > 0.0 ? mix(uAmbient[1], uAmbient[0], normal.y) : mix(uAmbient[1], uAmbient[2], -normal.y);
}

// What the ambient light and the lights make of a colour; a smoothness of 0 has no highlights. Of the ambient light
// and of the sun only a share arrives.
vec3 Lit(vec3 color, vec3 normal, float smoothness, float metallic, float ambient, float sun) {
    vec3 dull = color * (1.0 - metallic * 0.6);
    vec3 result = dull * AmbientLight(normal) * ambient;
    vec3 toEye = normalize(uEye - Place);
    float sharpness = exp2(10.0 * smoothness + 1.0);
    vec3 shine = mix(vec3(0.04), color, metallic) * smoothness * smoothness * (sharpness + 8.0) / 25.0;
    float shadow = SunShadow() * sun;
    for (int i = 0; i < uLightCount; ++i) {
        vec3 toLight = -uLightPlace[i].xyz;
        float strength = uLightCone[i].w == -3.0 ? shadow : 1.0;
        if (uLightPlace[i].w > 0.0) {
            toLight = uLightPlace[i].xyz - Place;
            float away = length(toLight);
            toLight /= max(away, 0.0001);
            float near = clamp(1.0 - away * uLightPlace[i].w, 0.0, 1.0);
            strength = near * near;
            if (uLightCone[i].w > -2.0)
                strength *= smoothstep(uLightCone[i].w, uLightColor[i].w, dot(-toLight, uLightCone[i].xyz));
        }
        float facing = max(dot(normal, toLight), 0.0) * strength;
        result += uLightColor[i].rgb * facing * dull;
        if (smoothness > 0.0)
            result += uLightColor[i].rgb * facing * shine * pow(max(dot(normal, normalize(toLight + toEye)), 0.0), sharpness);
    }
    return result;
}
vec3 Lit(vec3 color, vec3 normal, float smoothness, float metallic) { return Lit(color, normal, smoothness, metallic, 1.0, 1.0); }

float FogShare() {
    float away = distance(uEye, Place);
    if (uFogColor.a == 1.0) return clamp((away - uFogShape.x) / max(uFogShape.y - uFogShape.x, 0.0001), 0.0, 1.0);
    float clear = uFogColor.a == 2.0 ? exp(-uFogShape.z * uFogShape.z * away * away) : 1.0;
    if (uFogShape.w > 0.0) clear *= 1.0 - smoothstep(uFogShape.w * 0.55, uFogShape.w, away);
    float low = exp(-max(Place.y - uHeightFog.x, 0.0) * uHeightFog.y);
    return 1.0 - clear * (1.0 - uHeightFog.z * low * (1.0 - exp(-away * 0.015)));
}
vec4 Fogged(vec4 color) { return vec4(mix(color.rgb, uFogColor.rgb, FogShare()), color.a); }

vec4 Surface();
void main() {
    vec4 color = Surface();
#ifdef OVERLAY
    float mask = texture(uMask, Second.xy).a;
    color *= mix(vec4(1, 1, 1, mask), vec4(mask), uPremultiplied);
#endif
#ifndef CASTER
    // A target of half floats would blend with whatever it is given.
    Result = vec4(max(color.rgb, 0.0), clamp(color.a, uLeastAlpha, 1.0));
#endif
}
)";

std::string Declared(const Shader::Value& value) {
    const std::string& name = value.property.Name();
    // The numbers are the places of the types in the variant, so a change of their order there has
    // to be followed here.
    switch (value.start.index()) {
        case 0:
            return "uniform float " + name + ";\n";
        case 1:
            return "uniform vec4 " + name + ";\n";
        case 2: {
            // Four vectors become a matrix, so a plain array of exactly four cannot be declared.
            // An empty list would give an array of size 0, which GLSL refuses.
            std::size_t count = std::get<std::vector<Vec4>>(value.start).size();
            return count == 4 ? "uniform mat4 " + name + ";\n"
                              : "uniform vec4 " + name + "[" + std::to_string(count) + "];\n";
        }
        default:
            // The start texture decides the sampler's type for good; without one it is a flat
            // sampler2D. An array texture gets no _ST, and Linked() then finds no location for it.
            if (const auto& start = std::get<Ref<Texture>>(value.start); start && start->Slices() > 0)
                return "uniform sampler2DArray " + name + ";\n";
            return "uniform sampler2D " + name + ";\nuniform vec4 " + name + "_ST;\n";
    }
}

}  // namespace

ShaderSources SourcesOf(const Shader& shader, std::uint32_t keywords, GpuVariant variant) {
    std::string start = "#version 300 es\n";
    // The vertex stage then takes aRow0.x as the first bone and reads three texels for each
    // matrix. With first bone 10, bone 2 of the mesh starts at texel 36, which in a texture 16
    // wide is column 4 of row 2.
    if (variant == GpuVariant::Skinned) start += "#define SKINNED\n";
    // Positions are then in units of uScreen: at a width of 1280, an x of 320 becomes -0.5 in clip
    // space.
    if (variant == GpuVariant::Overlay) start += "#define OVERLAY\n";
    // Surface() still runs for casters, so that a discard in it leaves holes in the depths too,
    // but no colour is written.
    if (keywords & Gpu::CasterBit) start += "#define CASTER\n";
    // Sets z to w, which is the farthest depth after the division.
    if (shader.behindAll) start += "#define BEHIND_ALL\n";
    // Takes just a shift from the instance's first row, so turning and scale have no effect.
    if (shader.scattered) start += "#define SCATTERED\n";
    // The overlay's main function never calls Shape(), so its code is left out along with the
    // define.
    const bool shaped = !shader.vertexCode.empty() && variant != GpuVariant::Overlay;
    if (shaped) start += "#define SHAPED\n";
    // Bit i stands for the keyword at i: a value of 5 defines the first and the third.
    // Gpu::CasterBit shares this number, so it has to lie above the bits of the keywords.
    for (std::size_t i = 0; i < shader.keywords.size(); ++i)
        if (keywords >> i & 1) start += "#define " + shader.keywords[i] + "\n";
    // The version has to be the first line, and the defines have to stand before the stages, whose
    // #ifdef lines test them.
    start += Common;
    for (const Shader::Value& value : shader.properties) start += Declared(value);
    // The shader's code comes last because it uses what the stage declares, such as Vertex or
    // Lit(). Shape() and Surface() are declared ahead of the main functions, so they may be
    // defined after them.
    return {start + VertexStage + (shaped ? shader.vertexCode : ""), start + FragmentStage + shader.code};
}

}  // namespace Engine
}  // namespace ZoMobile
