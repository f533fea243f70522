#pragma once

#include <cstdint>
#include <memory>
#include <span>

namespace ZoMobile {
inline namespace Engine {

/// Records one channel for as long as it lives. One thread at a time, not necessarily the main one.
class Microphone {
public:
    /// The system's own; null when there is none. May take a while.
    static std::unique_ptr<Microphone> Open(int rate);
    virtual ~Microphone() = default;

    /// The oldest samples; false, and nothing taken, while fewer have come.
    virtual bool Read(std::span<std::int16_t> samples) = 0;
};

}  // namespace Engine
}  // namespace ZoMobile
