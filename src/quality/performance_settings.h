#pragma once

#include <string>

#include "base/event.h"
#include "quality/performance_options.h"

namespace ZoMobile {

/// The player's choice, for the whole process. It is read from the stored settings on first use.
class ZoPerformanceSettings {
public:
    static const ZoPerformanceOptions& Current();
    /// After every change, once it is stored.
    static inline Event<> Changed;

    /// Keeps a valid copy. `custom` marks it as the player's own mix.
    static void Set(const ZoPerformanceOptions& options, bool custom);
    static void ApplyPreset(ZoPerformancePreset preset);
    static void RestoreDefaults();

    static ZoPerformanceOptions PresetValues(ZoPerformancePreset preset);
    static ZoPerformanceOptions Defaults();
    /// What a new player starts with.
    static ZoPerformanceOptions StartDefaults();
    static void Validate(ZoPerformanceOptions& options);

    // Frame rates: -1 is unlimited.
    static int LowestFps();
    static bool FpsSupported(int fps);
    static int FrameCap(int fps);
    static std::string FpsLabel(int fps);

    static void ResetStatics();
};

}  // namespace ZoMobile
