#pragma once

#include <GLES3/gl3.h>

#include "engine/draw/material.h"

namespace ZoMobile {
inline namespace Engine {

/// Around a draw call: lets a material mark pixels, or keeps it to marked ones. Few do, so all others pay one
/// test.
class StencilScope {
public:
    explicit StencilScope(const Material& material) : use_(material.Look().stencil) {
        if (use_ == Stencil::None) return;
        const auto bit = GLuint(material.Number(material.Look().stencilBit));
        glEnable(GL_STENCIL_TEST);
        glStencilFunc(use_ == Stencil::Marks ? GL_ALWAYS : GL_EQUAL, GLint(bit), bit);
        glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
        glStencilMask(use_ == Stencil::Marks ? bit : 0);
    }
    ~StencilScope() {
        if (use_ == Stencil::None) return;
        glStencilMask(0xFF);  // or it could not be cleared
        glDisable(GL_STENCIL_TEST);
    }
    StencilScope(const StencilScope&) = delete;

private:
    Stencil use_;
};

}  // namespace Engine
}  // namespace ZoMobile
