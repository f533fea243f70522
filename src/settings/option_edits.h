#pragma once

#include <functional>

#include "quality/performance_settings.h"

namespace ZoMobile {

using OptionEdit = std::function<void(ZoPerformanceOptions&)>;

/// Stores the edited options as the player's own mix.
inline void ChangeOptions(const OptionEdit& edit) {
    ZoPerformanceOptions options = ZoPerformanceSettings::Current();
    edit(options);
    ZoPerformanceSettings::Set(options, true);
}

inline OptionEdit Flip(bool ZoPerformanceOptions::*flag) {
    return [flag](ZoPerformanceOptions& options) { options.*flag = !(options.*flag); };
}

/// Of the picture of the world, in pixels; 0 is the screen's own.
inline constexpr int RenderHeights[] = {0, 540, 720, 900, 1080};

}  // namespace ZoMobile
