/*
 * Turns a shader into a linked OpenGL program and looks up its uniform locations once, so that
 * drawing needs no names. SourcesOf() gives the text, Compiled() makes the two stages, and
 * Linked() fills slots for the shader's own properties and places for the values common to all
 * shaders. If linking fails, the program comes back without a name.
 */
#include <GLES3/gl3.h>

#include "base/log.h"
#include "engine/draw/gpu/gpu.h"
#include "engine/draw/gpu/shader_code.h"
#include "engine/draw/passes/sun_shadows.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

// Looked up by the number of a GpuValue, so the order has to be the same; the assertion below
// checks the count alone.
constexpr const char* ValueNames[] = {
    "uEye",        "uTime",     "uScreen",      "uToClip",        "uLeastAlpha", "uPremultiplied",
    "uFilmed",     "uMipBias",  "uAmbient",     "uLightCount",    "uLightPlace", "uLightColor",
    "uLightCone",  "uFogColor", "uFogShape",    "uSunDirection",  "uSunColor",   "uHeightFog",
    "uReflection", "uToShadow", "uShadowShape", "uShadowStrength"};
static_assert(std::size(ValueNames) == std::size_t(GpuValue::Count));

// Gives the shader's name back even after an error; linking then fails, and Linked() deals with
// it.
GLuint Compiled(GLenum stage, const std::string& source, const std::string& shader) {
    const GLuint name = glCreateShader(stage);
    const char* text = source.c_str();
    glShaderSource(name, 1, &text, nullptr);
    glCompileShader(name);
    GLint done = 0;
    glGetShaderiv(name, GL_COMPILE_STATUS, &done);
    if (!done) {
        char message[2000] = "";
        glGetShaderInfoLog(name, sizeof message, nullptr, message);
        Log::Error("ZOMOBILE_DRAW: shader '{}' does not compile: {}", shader, message);
    }
    return name;
}

}  // namespace

GpuProgram GpuProgram::Linked(const Shader& shader, std::uint32_t keywords, GpuVariant variant) {
    const ShaderSources sources = SourcesOf(shader, keywords, variant);
    const GLuint vertex = Compiled(GL_VERTEX_SHADER, sources.vertex, shader.name);
    const GLuint fragment = Compiled(GL_FRAGMENT_SHADER, sources.fragment, shader.name);
    const GLuint name = glCreateProgram();
    glAttachShader(name, vertex);
    glAttachShader(name, fragment);
    glLinkProgram(name);
    // Attached shaders are merely marked here and go away with the program.
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    GpuProgram program;
    GLint done = 0;
    glGetProgramiv(name, GL_LINK_STATUS, &done);
    if (!done) {
        // Kept without a name, so that it is reported once and its things stay undrawn.
        Log::Error("ZOMOBILE_DRAW: shader '{}' cannot be used", shader.name);
        glDeleteProgram(name);
        return program;
    }
    program.name = GpuName(GpuName::Kind::Program, name);
    // glUniform1i writes to the program in use, and the units stay stored in it.
    glUseProgram(name);
    int unit = 0;
    for (const Shader::Value& value : shader.properties) {
        const std::string& property = value.property.Name();
        Slot slot{value.property, value.start, glGetUniformLocation(name, property.c_str()), -1};
        if (std::holds_alternative<Ref<Texture>>(value.start)) {
            // A texture the shader does not use takes no unit: of three with locations 4, -1 and
            // 6, the first gets unit 0 and the third unit 1.
            if (slot.location < 0) continue;
            slot.unit = unit++;
            glUniform1i(slot.location, slot.unit);
            const int tiling = glGetUniformLocation(name, (property + "_ST").c_str());
            if (tiling >= 0) program.slots.push_back({property + "_ST", Vec4(1, 1, 0, 0), tiling, -1});
        }
        if (slot.location >= 0) program.slots.push_back(std::move(slot));
    }
    // A name the program lacks gives -1, which the glUniform calls ignore.
    for (std::size_t i = 0; i < program.places.size(); ++i)
        program.places[i] = glGetUniformLocation(name, ValueNames[i]);
    glUniform1i(glGetUniformLocation(name, "uMask"), Gpu::MaskUnit);
    glUniform1i(glGetUniformLocation(name, "uBones"), Gpu::BonesUnit);
    glUniform1i(glGetUniformLocation(name, "uShadowMap"), SunShadows::Unit);
    return program;
}

}  // namespace Engine
}  // namespace ZoMobile
