#pragma once

#include <cstdint>
#include <optional>

namespace ZoMobile {
inline namespace Engine {

/// How long the graphics card worked on a frame. The answer comes some frames later, and never where the
/// driver has no timers.
class GraphicsTime {
public:
    struct Timing {
        double milliseconds = 0;
        std::int64_t start = 0;  ///< the frame's number: tells a new timing from one that was read before
    };

    /// Measures the next frame that is drawn; call it in each frame while times are wanted.
    static void Capture();
    static std::optional<Timing> Latest();

    // Around all drawing of a frame.
    static void BeginFrame();
    static void EndFrame();
};

}  // namespace Engine
}  // namespace ZoMobile
