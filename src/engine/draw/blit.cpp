/*
 * Draws a material over the whole of a render texture with a single large triangle. The caller's
 * framebuffer and viewport are noted first and put back after drawing; mipmaps come last, once the
 * picture is complete.
 */
#include "engine/draw/blit.h"

#include <GLES3/gl3.h>
#include <glm/gtc/type_ptr.hpp>

#include "engine/draw/gpu.h"
#include "engine/draw/mesh.h"

namespace ZoMobile {
inline namespace Engine {

void Blit(const Material& material, RenderTexture& target) {
    if (!Gpu::Begin()) return;
    // The corners at 3 reach beyond the clip square, so that the triangle covers all of it without
    // a seam. Coordinates grow along with them: at the right edge, x = 1, halfway from -1 to 3, u
    // is 1.
    static const Ref<Mesh> all = Mesh::Make({.vertices = {{-1, -1, 0}, {3, -1, 0}, {-1, 3, 0}},
                                             .uvs = {{0, 0}, {2, 0}, {0, 2}},
                                             .indices = {0, 2, 1}});
    const GpuProgram& program = Gpu::Use(material.Look(), material.KeywordBits(), GpuVariant::Plain);
    // Leaves before the target is bound, so there is nothing to put back.
    if (!program.name) return;
    GLint before = 0, view[4];
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
    glGetIntegerv(GL_VIEWPORT, view);
    Gpu::Target(&target);
    glViewport(0, 0, target.Width(), target.Height());
    // The corners are given in clip space already, so both matrices are the identity.
    for (GpuValue matrix : {GpuValue::ToClip, GpuValue::ToWorld})
        glUniformMatrix4fv(program.Place(matrix), 1, GL_FALSE, glm::value_ptr(Mat4(1)));
    Gpu::Apply(program, {.material = &material});
    // One and Zero let the result replace what the target held, also where it is transparent.
    Gpu::SetBlending(Blend::One, Blend::Zero);
    Gpu::SetDepth(false, false);
    Gpu::SetCulling(Cull::None);
    Gpu::Bind(*all);
    glDrawElements(GL_TRIANGLES, 3, GL_UNSIGNED_SHORT, nullptr);
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(before));
    glViewport(view[0], view[1], view[2], view[3]);
    if (!target.mipmaps) return;
    Gpu::Bind(&target, 0);
    // glGenerateMipmap works on the texture of the active unit, so unit 0, where the target was
    // just bound, has to be the active one.
    glActiveTexture(GL_TEXTURE0);
    glGenerateMipmap(GL_TEXTURE_2D);
}

}  // namespace Engine
}  // namespace ZoMobile
