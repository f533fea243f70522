/*
 * Clears the screen, paints overlays on it and reads pictures back. Clear begins a frame and moves
 * the counts on, and Draw then goes through the batches in list order, setting program, blending,
 * textures, uniforms and clip anew for each. Reading copies pixels into a new texture, which
 * SaveScreen writes as a PNG. When Gpu::Begin returns false, nothing is painted or read, and
 * SaveScreen throws.
 */
#include "engine/draw/graphics.h"

#include <GLES3/gl3.h>

#include <cmath>
#include <stdexcept>

#include "base/clock.h"
#include "base/files.h"
#include "engine/draw/gpu/gpu.h"
#include "engine/draw/passes/graphics_time.h"
#include "engine/draw/pictures.h"
#include "engine/draw/render_texture.h"
#include "engine/platform/device.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

Vec2 ScreenSize() { return Device::Current().screenSize; }

void SetClip(const Rect& clip) {
    // An empty rectangle stands for no clipping, not for drawing nothing.
    if (clip.width <= 0 || clip.height <= 0) return glDisable(GL_SCISSOR_TEST);
    // Both edges are rounded, not the size, so that neighbours meet without a gap: from 10.4 with
    // a width of 5.2, the clip runs from 10 to 16.
    const Vec2 low = glm::round(clip.Min()), high = glm::round(clip.Max());
    glEnable(GL_SCISSOR_TEST);
    glScissor(int(low.x), int(low.y), int(std::max(high.x - low.x, 0.0f)),
              int(std::max(high.y - low.y, 0.0f)));
}

/// Draws as pictures are drawn, from the texture that each vertex names.
const Shader& SeveralPictures() {
    // A copy, so the registered shader stays as it is.
    Shader shader = *Shader::Named("Sprites/Default");
    shader.name = "Sprites/Several";
    // The picture's number comes in Second.z, and adding 0.5 guards against interpolation leaving
    // 2 at 1.9999. Number 2 reads _Other2; 0 matches no line and falls through to _BaseMap.
    shader.code = "vec4 Picked() {\n    int picture = int(Second.z + 0.5);\n";
    for (std::size_t i = 1; i <= OverlayBatch::MostOthers; ++i) {
        shader.properties.push_back({fmt::format("_Other{}", i), Ref<Texture>()});
        shader.code += fmt::format("    if (picture == {0}) return texture(_Other{0}, Uv);\n", i);
    }
    shader.code += R"(    return texture(_BaseMap, Uv);
}
vec4 Surface() {
    vec4 color = Picked();
    return vec4(min(color.rgb * Tint.rgb, 1.0), 1) * color.a * Tint.a;
}
)";
    return Shader::Register(std::move(shader));
}

Ref<Texture> ReadPixels(int width, int height) {
    // Beginning with a size_t keeps the product from overflowing an int. Rows of four-byte pixels
    // also need no padding under OpenGL's default alignment.
    Bytes pixels(std::size_t(4) * width * height);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    return Texture::Make(width, height, std::move(pixels));
}

}  // namespace

void Graphics::Prepare(const Texture& picture) {
    if (Watched && Gpu::Begin()) Gpu::Bind(&picture, 0);
}

void Graphics::Prepare(const Material& material) {
    if (Watched && Gpu::Begin()) Gpu::Use(material.Look(), material.KeywordBits(), GpuVariant::Plain);
}

void Graphics::Clear(Color color) {
    if (!Gpu::Begin()) return;
    Gpu::BeginFrame();
    // Counts move on even while nobody watches, so Drawn covers a single frame.
    LastFrame = std::exchange(Drawn, {});
    if (!Watched) return;
    GraphicsTime::BeginFrame();
    Gpu::Target(nullptr);
    // glClear obeys the scissor test, so a leftover clip would keep old pixels outside it.
    glDisable(GL_SCISSOR_TEST);
    Gpu::SetDepth(false, true);
    glClearColor(color.r, color.g, color.b, color.a);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

void Graphics::Draw(const OverlayList& list) {
    if (!Watched || list.batches.empty() || !Gpu::Begin()) return;
    const Vec2 screen = ScreenSize();
    // Looked up at the first draw and kept, so the shader has to be registered by then.
    static const Shader& pictures = *Shader::Named("Sprites/Default");
    static const Shader& several = SeveralPictures();
    Gpu::Target(nullptr);
    glViewport(0, 0, int(screen.x), int(screen.y));
    Gpu::Bind(list);
    Gpu::SetDepth(false, false);
    Gpu::SetCulling(Cull::None);
    for (const OverlayBatch& batch : list.batches) {
        const Material* material = batch.material.Get();
        // A material's own shader goes first; only without one do further pictures decide.
        const Shader& shader = material ? material->Look() : batch.others.empty() ? pictures : several;
        const GpuProgram& program =
            Gpu::Use(shader, material ? material->KeywordBits() : 0, GpuVariant::Overlay);
        // Without a program this batch is left out, and the rest still draw.
        if (!program.name) continue;
        const BlendPair blending = material ? material->Blending() : BlendPair{shader.source, shader.target};
        Gpu::SetBlending(blending.source, blending.target);
        Gpu::Apply(program, {.mainPicture = batch.texture.Get(), .material = material});
        // The textures of a shader have their units in the order of its properties.
        for (std::size_t i = 0; i < batch.others.size(); ++i) Gpu::Bind(batch.others[i].Get(), int(i + 1));
        Gpu::Bind(batch.mask.Get(), Gpu::MaskUnit);
        glUniform2f(program.Place(GpuValue::Screen), screen.x, screen.y);
        glUniform1f(program.Place(GpuValue::LeastAlpha), 0);
        // Blend::One adds the colour without scaling it by alpha, so the shader has to know.
        glUniform1f(program.Place(GpuValue::Premultiplied), blending.source == Blend::One ? 1.0f : 0.0f);
        const float time = Clock::UnscaledTime();
        // After 40 seconds this is (40, 2, 80, 120).
        glUniform4f(program.Place(GpuValue::Time), time, time / 20, time * 2, time * 3);
        SetClip(batch.clip);
        Gpu::Draw(batch);
    }
    // Otherwise the last batch's clip would cut whatever is drawn next.
    glDisable(GL_SCISSOR_TEST);
}

Ref<Texture> Graphics::ReadScreen() {
    if (!Gpu::Begin()) return nullptr;
    Gpu::Target(nullptr);
    return ReadPixels(int(ScreenSize().x), int(ScreenSize().y));
}

Ref<Texture> Graphics::Read(const RenderTexture& picture) {
    // Binding 0 would select the default framebuffer, not this picture.
    if (!Gpu::Begin() || !picture.framebuffer) return nullptr;
    glBindFramebuffer(GL_FRAMEBUFFER, picture.framebuffer.Get());
    return ReadPixels(picture.Width(), picture.Height());
}

void Graphics::SaveScreen(const std::filesystem::path& file) {
    Ref<Texture> screen = ReadScreen();
    if (!screen) throw std::runtime_error("there is no screen to save");
    Files::Replace(file, WritePng(screen->Width(), screen->Height(), screen->Pixels()));
}

}  // namespace Engine
}  // namespace ZoMobile
