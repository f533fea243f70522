/*
 * Sets the stencil state around a draw call: a marking material writes its bit, another passes
 * only where that bit is set.
 */
#include "engine/draw/gpu/stencil.h"

#include <GLES3/gl3.h>

namespace ZoMobile {
inline namespace Engine {

void StencilScope::Begin(const Material& material) {
    const bool marks = material.Look().stencil == Stencil::Marks;
    const auto bit = GLuint(material.Number(material.Look().stencilBit));
    glEnable(GL_STENCIL_TEST);
    glStencilFunc(marks ? GL_ALWAYS : GL_EQUAL, GLint(bit), bit);
    glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
    // With a mask of 0, GL_REPLACE changes nothing.
    glStencilMask(marks ? bit : 0);
}

void StencilScope::End() {
    glStencilMask(0xFF);  // or it could not be cleared
    glDisable(GL_STENCIL_TEST);
}

}  // namespace Engine
}  // namespace ZoMobile
