#pragma once

#include <string>

#include "base/event.h"

namespace ZoMobile {

/// What the player can make larger or smaller.
enum class VisualSize {
    Camera,     ///< its distance, in metres
    Character,  ///< a factor, as the next two
    Wing,
    Pathos,
    Nameplate,  ///< metres over the head
    Count
};

/// The player's sizes, for the whole process. They are read from the stored settings on first use, and kept
/// within their limits.
class ZoVisualSizeSettings {
public:
    static float Of(VisualSize size);
    static void Set(VisualSize size, float value);
    /// By so many steps up or down.
    static void Nudge(VisualSize size, int steps);
    /// As the settings window shows it.
    static std::string Format(VisualSize size, float value);

    /// The part of the arm that wears the clan's band: 0 upper arm, 1 forearm, 2 hand.
    static int ClanArmbandPart();
    static void NudgeClanArmbandPart(int steps);
    static std::string FormatClanArmbandPart(int part);

    /// All as they were at first, and written to disk.
    static void Reset();
    static inline Event<> Changed;

    /// Reads them again at the next use; a new run of the client starts so.
    static void ResetStatics();
};

}  // namespace ZoMobile
