#pragma once

namespace ZoMobile {
inline namespace Engine {

/// How many frames a second the game asks for; the display's own rate may limit them further.
class FramePace {
public:
    /// 0 or less for as many as the display shows.
    static void SetCap(int framesPerSecond);
    static int Cap();
    /// Waits until the next frame is due.
    static void Wait();
};

}  // namespace Engine
}  // namespace ZoMobile
