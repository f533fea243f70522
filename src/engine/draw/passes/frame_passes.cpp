/*
 * Draws one camera's view of the world into its target picture or onto the screen. A camera with a
 * target is painted straight into it. For the screen, shadows come first; then the scene goes
 * there directly or, when scaling, several samples or post-processing call for it, into a picture
 * kept between frames. That picture is brought to the screen by the post-processing or, failing
 * that, by a plain stretch.
 */
#include "engine/draw/passes/frame_passes.h"

#include <GLES3/gl3.h>

#include "base/numbers.h"
#include "engine/draw/gpu/gpu.h"
#include "engine/draw/gpu/scene_painter.h"
#include "engine/draw/passes/pipeline.h"
#include "engine/draw/passes/post_process.h"
#include "engine/platform/device.h"
#include "engine/scene/world.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

// Rounds the edges rather than the size, so neighbours meet without a gap: halves of 101 pixels
// run from 0 to 50 and from 50 to 101.
Rect PixelsOf(const Rect& share, Vec2 whole) {
    const Vec2 low = glm::floor(share.Min() * whole), high = glm::floor(share.Max() * whole);
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

/// Says that what is in the bound target need not be kept, which spares a phone writing it to memory.
void Discard(std::initializer_list<GLenum> attachments) {
    glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, GLsizei(attachments.size()), attachments.begin());
}

/// Where the world is drawn when that is not the screen.
class Aside {
public:
    void Begin(Vec2 size, bool halfFloat, int samples) {
        samples = samples > 1 ? std::min(samples, MostSamples(halfFloat)) : 1;
        // Fit stands first so that it runs at each call; behind the other test it could be
        // skipped. The buffers with several samples must match the picture, so a new picture or
        // number of samples drops them.
        if (RenderTexture::Fit(picture_, size, {.halfFloat = halfFloat, .depth = samples <= 1}) ||
            samples != samples_)
            framebuffer_ = {}, colors_ = {}, depths_ = {};
        samples_ = samples;
        Gpu::Target(picture_.Get());
        if (samples <= 1) return;
        if (framebuffer_) return glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_.Get());
        framebuffer_ = Gpu::Make(GpuName::Kind::Framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_.Get());
        colors_ = Attach(GL_COLOR_ATTACHMENT0, FormatOf(halfFloat));
        depths_ = Attach(GL_DEPTH_STENCIL_ATTACHMENT, GL_DEPTH24_STENCIL8);
    }

    const Ref<RenderTexture>& Finish() {
        Discard({GL_DEPTH_ATTACHMENT, GL_STENCIL_ATTACHMENT});
        if (samples_ <= 1) return picture_;
        const int width = picture_->Width(), height = picture_->Height();
        // Only the draw side changes, so the blit reads the buffers with several samples and
        // resolves them into the picture. Their colours may be discarded only after that.
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, picture_->framebuffer.Get());
        glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        Discard({GL_COLOR_ATTACHMENT0});
        return picture_;
    }

private:
    static GLenum FormatOf(bool halfFloat) {
        return halfFloat && Gpu::DrawsHalfFloats() ? GL_RGBA16F : GL_RGBA8;
    }
    static int MostSamples(bool halfFloat) {
        GLint most = 1;
        // The driver lists the largest number first, so one entry is enough.
        glGetInternalformativ(GL_RENDERBUFFER, FormatOf(halfFloat), GL_SAMPLES, 1, &most);
        return most;
    }
    // Uses samples_ and picture_, which Begin must have set before.
    GpuName Attach(GLenum attachment, GLenum format) const {
        GpuName buffer = Gpu::Make(GpuName::Kind::Renderbuffer);
        glBindRenderbuffer(GL_RENDERBUFFER, buffer.Get());
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples_, format, picture_->Width(),
                                         picture_->Height());
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, buffer.Get());
        return buffer;
    }

    Ref<RenderTexture> picture_;
    GpuName framebuffer_, colors_, depths_;  ///< with several samples
    int samples_ = 1;
};

void Stretch(const RenderTexture& picture, const Rect& onto) {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, picture.framebuffer.Get());
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    const glm::ivec2 low(onto.Min()), high(onto.Max());
    glBlitFramebuffer(0, 0, picture.Width(), picture.Height(), low.x, low.y, high.x, high.y,
                      GL_COLOR_BUFFER_BIT, GL_LINEAR);
}

}  // namespace

void PaintFrame(const Camera& camera, const DrawList& list) {
    if (!Gpu::Begin()) return;
    // This way has no shadows, scaling or post-processing.
    if (RenderTexture* picture = camera.target.Get()) {
        Gpu::Target(picture);
        return PaintScene(camera, list, PixelsOf(camera.viewport, picture->Size()), {});
    }
    const auto& pipeline = camera.InWorld().Part<RenderPipeline>();
    const Rect onto = PixelsOf(camera.viewport, Device::Current().screenSize);
    const SunShadows shadows = SunShadows::Paint(camera, list.Sun(), pipeline.shadowDistance);
    const float scale = Clamp(pipeline.renderScale, RenderPipeline::LeastScale, RenderPipeline::MostScale);
    const int samples = std::min(pipeline.samples, RenderPipeline::MostSamples);
    const bool post = camera.postProcessing && RenderPipeline::PostProcessing;
    // A camera that clears nothing draws over what the screen already shows; a picture stretched
    // onto it would cover that.
    if (camera.clear == ClearTo::Nothing || (scale == 1 && samples <= 1 && !post)) {
        Gpu::Target(nullptr);
        return PaintScene(camera, list, onto, shadows);
    }

    static Aside aside;
    // At a scale of 0.75, 1080 by 1920 becomes 810 by 1440. At least one pixel is kept, even for
    // an empty viewport.
    const Vec2 size = glm::max(glm::round(Vec2(onto.width, onto.height) * scale), Vec2(1));
    aside.Begin(size, post && camera.hdr && pipeline.hdr, samples);
    PaintScene(camera, list, {0, 0, size.x, size.y}, shadows);
    const Ref<RenderTexture>& picture = aside.Finish();
    // If post-processing fails, it is switched off for later frames too, and the line below still
    // shows this one.
    if (post)
        RenderPipeline::PostProcessing = PostProcess(picture, PostVolume::LookOf(camera.InWorld()), onto);
    if (!post || !RenderPipeline::PostProcessing) Stretch(*picture, onto);
}

}  // namespace Engine
}  // namespace ZoMobile
