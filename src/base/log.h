#pragma once

#include <fmt/core.h>

#include <exception>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace ZoMobile {

enum class LogLevel { Info, Warning, Error };

/// The engine log. Each line begins with the upper-case tag of its area: "ZOMOBILE_SESSION: …".
namespace Log {

void Write(LogLevel level, std::string_view line);

template <class... Args>
void Info(fmt::format_string<Args...> format, Args&&... args) {
    Write(LogLevel::Info, fmt::format(format, std::forward<Args>(args)...));
}
template <class... Args>
void Warn(fmt::format_string<Args...> format, Args&&... args) {
    Write(LogLevel::Warning, fmt::format(format, std::forward<Args>(args)...));
}
template <class... Args>
void Error(fmt::format_string<Args...> format, Args&&... args) {
    Write(LogLevel::Error, fmt::format(format, std::forward<Args>(args)...));
}
/// A warning that is written only the first time in a process.
void WarnOnce(const std::string& line);
/// Logs what left a callback, handler or routine step.
void Exception(std::string_view area, const std::exception& error);

/// Lines below this level are dropped: a release build keeps warnings and errors only.
void SetLowestLevel(LogLevel level);

/// Collects the lines of its life time; for tests and for the support report.
class Capture {
public:
    Capture();
    ~Capture();
    Capture(const Capture&) = delete;
    std::vector<std::string> Lines() const;
    bool Has(std::string_view part) const;

private:
    struct State;
    State* state_;
};

}  // namespace Log
}  // namespace ZoMobile
