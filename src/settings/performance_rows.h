#pragma once

#include <functional>
#include <string>
#include <vector>

#include "quality/performance_options.h"

namespace ZoMobile {

/// A line of the performance window.
struct PerformanceRow {
    enum Kind {
        Choice,    ///< a button that shows the value, and changes it
        Adaptive,  ///< the same, where the resolution can adapt
        FontSize,  ///< the value between a minus and a plus
        Distance,  ///< the slider
        Heading,
        Help,
        Note  ///< help in larger letters
    };
    Kind kind;
    const char* text = "";
    std::function<std::string(const ZoPerformanceOptions&)> value{};
    std::function<void()> change{}, changeBack{};
};

/// From the top down.
const std::vector<PerformanceRow>& PerformanceRows();

}  // namespace ZoMobile
