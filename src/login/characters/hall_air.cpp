/*
 * Registers three additive effects, flames, drifting specks and light beams, whose look is worked
 * out in shader code from surface coordinates, time and tint. RegisterHallAir hands each piece of
 * code to the local Register, which puts the shared noise in front and fixes the blending. The
 * tint shifts time and noise, so pieces with different tints do not move in step.
 */
#include "login/characters/hall_air.h"

#include "engine/draw/shader.h"

namespace ZoMobile {

// Blends four corner values of a cell, so the result stays between 0 and 1. The 3 - 2t curve
// flattens the blend at the cell's borders, where seams would show otherwise.
static constexpr auto Noise = R"(
float Random(vec2 p) { return fract(sin(dot(p, vec2(127.1, 311.7))) * 43758.5453); }
float Noise(vec2 p) {
    vec2 cell = floor(p), at = fract(p);
    at = at * at * (3.0 - 2.0 * at);
    return mix(mix(Random(cell), Random(cell + vec2(1, 0)), at.x),
               mix(Random(cell + vec2(0, 1)), Random(cell + vec2(1, 1)), at.x), at.y);
}
)";

/// Light that is added to what is behind it.
static void Register(std::string name, std::string code, std::string vertexCode = "") {
    // One plus One only adds: black leaves the background as it is, and the order among these
    // effects does not change the sum. Depth stays unwritten, or overlapping pieces would cut
    // holes into each other.
    Shader::Register({.name = std::move(name),
                      .properties = {{"_BaseColor", Vec4(1)}},
                      .code = Noise + std::move(code),
                      .vertexCode = std::move(vertexCode),
                      .order = EffectOrder,
                      .source = Blend::One,
                      .target = Blend::One,
                      .cull = Cull::None,
                      .writesDepth = false});
}

// The flame's noise weights, 0.6 and 0.4, sum to 1, so lick - 0.5 can bend it to both sides. A
// speck strays at most 0.45 sideways and 0.7 * 0.45 = 0.315 in height, and its blink stays between
// 0.1 and 1.
void RegisterHallAir() {
    // Red tells flames apart; green is 1 on the glow around one.
    Register("Login/Fire", R"(
vec4 Surface() {
    float time = uTime.x + Tint.r * 40.0;
    if (Tint.g > 0.5) {
        float near = 1.0 - clamp(length(Uv - 0.5) * 2.0, 0.0, 1.0);
        return vec4(_BaseColor.rgb * near * near * (0.26 + 0.05 * Noise(vec2(time * 5.0, 1))), 0);
    }
    float up = Uv.y;
    float lick = Noise(vec2(Uv.x * 3.0 + Tint.r * 9.0, up * 2.4 - time * 2.1)) * 0.6 +
                 Noise(vec2(Uv.x * 7.0, up * 5.0 - time * 3.7)) * 0.4;
    float across = abs((Uv.x - 0.5) * 2.0 + (lick - 0.5) * up * 1.1);
    float body = smoothstep(0.0, 0.75, 1.0 - across / mix(0.66, 0.12, up) + (lick - 0.5) * up) *
                 smoothstep(1.0, 0.45, up + (lick - 0.5) * 0.7) * smoothstep(0.0, 0.1, up);
    vec3 hot = mix(_BaseColor.rgb * vec3(1, 0.55, 0.3), vec3(1, 0.9, 0.62), body * body);
    return vec4(hot * body, 0);
}
)");
    // Each speck has its own way through the air and its own brightness.
    Register("Login/Dust", R"(
vec4 Surface() {
    float near = 1.0 - clamp(length(Uv - 0.5) * 2.0, 0.0, 1.0);
    float blink = 0.55 + 0.45 * sin(uTime.x * (0.4 + Tint.g) + Tint.r * 40.0);
    return vec4(_BaseColor.rgb * near * near * blink * Tint.b, 0);
}
)",
             R"(
void Shape(inout Vertex vertex) {
    float time = uTime.x * (0.12 + vertex.tint.g * 0.12) + vertex.tint.r * 60.0;
    vertex.place += vec3(sin(time), 0.7 * sin(time * 0.73 + 2.0), cos(time * 0.81)) * 0.45;
}
)");
    // They fan out from the middle of the upper edge.
    Register("Login/Beams", R"(
vec4 Surface() {
    vec2 way = vec2(Uv.x - 0.5, 1.02 - Uv.y);
    float turn = atan(way.x, way.y), away = length(way);
    float beams = Noise(vec2(turn * 9.0 + Tint.r * 20.0, uTime.x * 0.07)) * 0.65 +
                  Noise(vec2(turn * 23.0, 7.0 - uTime.x * 0.11)) * 0.35;
    float edge = smoothstep(1.05, 0.5, abs(turn)) * smoothstep(0.5, 0.32, abs(way.x));
    return vec4(_BaseColor.rgb * pow(beams, 2.2) * edge * smoothstep(1.0, 0.1, away) * smoothstep(0.0, 0.12, away), 0);
}
)");
}

}  // namespace ZoMobile
