/*
 * Asks the driver for its renderer and version texts once Gpu::Begin() succeeds; a null answer
 * from glGetString becomes a question mark.
 */
#include "engine/draw/gpu/graphics_card.h"

#include <GLES3/gl3.h>

#include "engine/draw/gpu/gpu.h"

namespace ZoMobile {
inline namespace Engine {

GraphicsCard GraphicsCard::This() {
    if (!Gpu::Begin()) return {};
    auto text = [](GLenum what) {
        const GLubyte* answer = glGetString(what);
        return answer ? reinterpret_cast<const char*>(answer) : "?";
    };
    return {text(GL_RENDERER), text(GL_VERSION)};
}

}  // namespace Engine
}  // namespace ZoMobile
