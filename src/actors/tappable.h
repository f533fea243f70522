#pragma once

namespace ZoMobile {

/// A thing of the world that does something when the user taps it, such as a box to open.
struct Tappable {
    virtual ~Tappable() = default;
    /// False when it does nothing right now: then the tap means what lies behind.
    virtual bool OnWorldTap() = 0;
};

}  // namespace ZoMobile
