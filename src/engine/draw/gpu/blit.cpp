/*
 * Draws one triangle over the whole viewport with a given material. Blit wraps this for a picture,
 * and puts the earlier framebuffer and viewport back.
 */
#include "engine/draw/gpu/blit.h"

#include <GLES3/gl3.h>
#include <glm/gtc/type_ptr.hpp>

#include "engine/draw/gpu/gpu.h"
#include "engine/draw/mesh.h"

namespace ZoMobile {
inline namespace Engine {

bool Cover(const Material& material) {
    // Reaches past the viewport on two sides, so one triangle covers it without a diagonal seam.
    // At the right edge, x = 1, u is exactly 1.
    static const Ref<Mesh> all = Mesh::Make({.vertices = {{-1, -1, 0}, {3, -1, 0}, {-1, 3, 0}},
                                             .uvs = {{0, 0}, {2, 0}, {0, 2}},
                                             .indices = {0, 2, 1}});
    const GpuProgram& program = Gpu::Use(material.Look(), material.KeywordBits(), GpuVariant::Plain);
    if (!program.name) return false;
    glUniformMatrix4fv(program.Place(GpuValue::ToClip), 1, GL_FALSE, glm::value_ptr(Mat4(1)));
    Gpu::Apply(program, {.material = &material});
    Gpu::SetBlending(Blend::One, Blend::Zero);
    Gpu::SetDepth(false, false);
    Gpu::SetCulling(Cull::None);
    // The three rows of a transform that changes nothing.
    const Instance unmoved{Vec4(1, 0, 0, 0), Vec4(0, 1, 0, 0), Vec4(0, 0, 1, 0)};
    Gpu::SetInstances({&unmoved, 1});
    Gpu::Draw(*all, all->Parts()[0], 0, 1);
    return true;
}

void Blit(const Material& material, RenderTexture& target) {
    if (!Gpu::Begin()) return;
    GLint before = 0, view[4];
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
    glGetIntegerv(GL_VIEWPORT, view);
    Gpu::Target(&target);
    glViewport(0, 0, target.Width(), target.Height());
    Cover(material);
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(before));
    glViewport(view[0], view[1], view[2], view[3]);
    if (!target.mipmaps) return;
    Gpu::Bind(&target, 0);
    // Bind may have returned without choosing the unit, and mipmaps are made for whatever the
    // active one holds.
    glActiveTexture(GL_TEXTURE0);
    glGenerateMipmap(GL_TEXTURE_2D);
}

}  // namespace Engine
}  // namespace ZoMobile
