#pragma once

namespace ZoMobile {

/// Phone displays offer several refresh rates. This asks for the lowest one that shows the chosen frame rate
/// evenly.
class ZoDisplayRefresh {
public:
    static double Current();
    /// Whether the display can show so many frames a second, perhaps after a change of its rate.
    static bool Supports(int fps, bool mobile);
    static void Request(int fps);
    static void ResetStatics();
};

}  // namespace ZoMobile
