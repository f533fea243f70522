/*
 * Sends each log line that passes the level filter to stderr, to the running totals and to every
 * live Capture, all under one mutex. A Capture keeps a pointer to its own line list in a shared
 * list for its life time, so Write can fill it without knowing the object. The level is atomic
 * because Write reads it before taking the lock.
 */
#include "base/log.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <mutex>
#include <set>

#include "base/log_counts.h"

namespace ZoMobile::Log {

struct Capture::State {
    std::vector<std::string> lines;
};

static std::mutex guard;
static Counts written;
static std::vector<std::vector<std::string>*> captures;
static std::atomic<LogLevel> lowest{LogLevel::Info};

void Write(LogLevel level, std::string_view line) {
    if (level < lowest) return;
    std::lock_guard lock(guard);
    ++(level == LogLevel::Error     ? written.errors
       : level == LogLevel::Warning ? written.warnings
                                    : written.infos);
    for (auto* lines : captures) lines->emplace_back(line);
    const char* mark = level == LogLevel::Error ? "E " : level == LogLevel::Warning ? "W " : "  ";
    std::fprintf(stderr, "%s%.*s\n", mark, static_cast<int>(line.size()), line.data());
}

Counts Written() {
    std::lock_guard lock(guard);
    return written;
}

void WarnOnce(const std::string& line) {
    static std::set<std::string> written;
    {
        // The lock ends with this block because Write takes the same mutex, which is not
        // recursive. The set remembers a line even when Write then drops it for its level.
        std::lock_guard lock(guard);
        if (!written.insert(line).second) return;
    }
    Write(LogLevel::Warning, line);
}

void Exception(std::string_view area, const std::exception& error) { Error("{}: {}", area, error.what()); }

void SetLowestLevel(LogLevel level) { lowest = level; }

Capture::Capture() : state_(new State) {
    std::lock_guard lock(guard);
    captures.push_back(&state_->lines);
}

Capture::~Capture() {
    {
        std::lock_guard lock(guard);
        // Unregistered before the delete, so that Write cannot append to a freed list.
        std::erase(captures, &state_->lines);
    }
    delete state_;
}

std::vector<std::string> Capture::Lines() const {
    std::lock_guard lock(guard);
    return state_->lines;
}

bool Capture::Has(std::string_view part) const {
    std::lock_guard lock(guard);
    return std::any_of(state_->lines.begin(), state_->lines.end(),
                       [&](const std::string& line) { return line.find(part) != std::string::npos; });
}

}  // namespace ZoMobile::Log
