#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "base/vectors.h"

namespace ZoMobile {
inline namespace Engine {

struct WindowOptions {
    std::string title;
    int width = 1280, height = 720;
    bool fullscreen = false;
    /// Draws in memory and needs no display.
    bool offscreen = false;
};

/// The one window, with its graphics context. While it lives, it hands what the player does to Input, and
/// tells Device::Current(), which must outlive it, how large the screen is. It owns the screen's pixels;
/// engine/draw fills and reads them.
class Window {
public:
    /// Throws std::runtime_error, with a text for the player, when there is no display or no graphics.
    explicit Window(const WindowOptions& options);
    ~Window();
    Window(const Window&) = delete;

    /// Takes in what happened since the last call; false once the player closed the window.
    bool Pump();
    /// Puts what was drawn before the player's eyes.
    void Present();
    void SetVerticalSync(bool on);
    /// How many refreshes of the display a frame waits for.
    static int VerticalSync();

    /// Whether a window can be opened at all.
    static bool HasDisplay();
    /// Grows with each context that is made; 0 while there is none.
    static std::uint32_t Context();

private:
    struct Inner;
    std::unique_ptr<Inner> inner_;
};

}  // namespace Engine
}  // namespace ZoMobile
