#pragma once

#include <string>

namespace ZoMobile {
inline namespace Engine {

/// What the driver calls itself, for reports; question marks without a window.
struct GraphicsCard {
    static constexpr const char* Api = "OpenGLES3";
    std::string name = "?", driver = "?";

    static GraphicsCard This();
};

}  // namespace Engine
}  // namespace ZoMobile
