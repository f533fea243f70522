#pragma once

namespace ZoMobile {

inline namespace Engine {
class Canvas;
}

/// Windows and texts are larger where fingers have to hit them.
class ZoTouchUi {
public:
    static bool Active();
    static float ScaleBoost() { return Active() ? 1.4f : 1; }
    static float FontBoost() { return Active() ? 1.3f : 1; }
    /// Units of a canvas, or pixels without one, for a length that looks the same on every screen: 160 are an
    /// inch.
    static float Dp(float dp, const Canvas* canvas);
};

}  // namespace ZoMobile
