#pragma once

#include <functional>

namespace ZoMobile {
inline namespace Engine {

/// Points of a frame where other rooms do their work for all worlds.
enum class FramePhase {
    Input,      ///< after posted work, before the frame callbacks
    Animation,  ///< after routines, before the after-animation callbacks
    Draw        ///< last
};

class FrameLoop {
public:
    /// Posted work, input, frame callbacks, routines, animation, after-animation callbacks, drawing; then
    /// what was destroyed goes.
    static void Step();
    static void Hook(FramePhase phase, std::function<void()> work);

    // What the device tells; reaches the callbacks of all components.
    static void Pause(bool paused);
    static void Focus(bool focused);
    static void Quit();
    static void LowMemory();

    /// Ends every world and forgets all hooks; tests start afresh with it.
    static void Reset();
};

}  // namespace Engine
}  // namespace ZoMobile
