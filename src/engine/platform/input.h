#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "base/vectors.h"

namespace ZoMobile {
inline namespace Engine {

enum class Key : std::uint8_t {
    None,
    Return,
    KeypadEnter,
    Escape,
    Backspace,
    Delete,
    Tab,
    Left,
    Right,
    Up,
    Down,
    Home,
    End,
    PageUp,
    PageDown,
    Space,
    Shift,
    Control,
    Alt,
    A,
    B,
    C,
    D,
    E,
    F,
    G,
    H,
    I,
    J,
    K,
    L,
    M,
    N,
    O,
    P,
    Q,
    R,
    S,
    T,
    U,
    V,
    W,
    X,
    Y,
    Z,
    Digit0,
    Digit1,
    Digit2,
    Digit3,
    Digit4,
    Digit5,
    Digit6,
    Digit7,
    Digit8,
    Digit9,
    F1,
    F2,
    F3,
    F4,
    F5,
    F6,
    F7,
    F8,
    F9,
    F10,
    F11,
    F12,
    Count
};

enum class PointerButton : std::uint8_t { Left, Right, Middle };

/// What a finger, a mouse or a keyboard did. Positions are in pixels from the lower left corner.
struct InputEvent {
    enum class Kind : std::uint8_t {
        PointerDown,
        PointerMove,
        PointerUp,
        PointerCancel,
        Wheel,
        KeyDown,
        KeyUp,
        Text
    };
    Kind kind = Kind::PointerMove;
    int pointer = -1;  ///< a finger's number from 0; the mouse is -1
    PointerButton button = PointerButton::Left;
    Vec2 position{0};
    Vec2 wheel{0};
    Key key = Key::None;
    bool repeated = false;
    std::string text;
};

struct Touch {
    int pointer = -1;
    Vec2 position{0};
    Vec2 moved{0};  ///< since the last frame
    bool began = false, ended = false, cancelled = false;
};

/// The input of this frame. The window, and tests in its place, push events; they count from the next frame.
class Input {
public:
    static void Push(InputEvent event);
    /// Called each frame by the canvases, before they take their input.
    static void BeginFrame();
    static void Reset();

    static std::span<const InputEvent> Events();
    static std::span<const Touch> Touches();  ///< pressed pointers, and those that ended in this frame
    static Vec2 PointerPosition();
    static bool KeyPressed(Key key);  ///< went down in this frame
    static bool KeyHeld(Key key);
};

}  // namespace Engine
}  // namespace ZoMobile
