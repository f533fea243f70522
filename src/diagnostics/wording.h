#pragma once

#include <fmt/format.h>

#include <string>

#include "base/numbers.h"

namespace ZoMobile {

/// A text of one item a line.
struct ReportText {
    template <class... Args>
    void Line(fmt::format_string<Args...> format, Args&&... args) {
        fmt::format_to(std::back_inserter(text), format, std::forward<Args>(args)...);
        text += '\n';
    }
    std::string text;
};

inline const char* OnOff(bool on) { return on ? "açık" : "kapalı"; }
/// What a device cannot tell is below zero.
inline std::string Figure(double value, int decimals, const char* missing) {
    return value < 0 ? missing : Fixed(value, decimals);
}

}  // namespace ZoMobile
