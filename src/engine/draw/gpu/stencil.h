#pragma once

#include "engine/draw/material.h"

namespace ZoMobile {
inline namespace Engine {

/// Around a draw call: lets a material mark pixels, or keeps it to marked ones. Few do, so all others pay one
/// test.
class StencilScope {
public:
    explicit StencilScope(const Material& material) : used_(material.Look().stencil != Stencil::None) {
        if (used_) Begin(material);
    }
    ~StencilScope() {
        if (used_) End();
    }
    StencilScope(const StencilScope&) = delete;

private:
    static void Begin(const Material& material);
    static void End();
    bool used_;
};

}  // namespace Engine
}  // namespace ZoMobile
