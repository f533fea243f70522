#pragma once

#include <cstddef>

namespace ZoMobile {

/// Has the processor fetch memory that is needed soon. A loop over scattered objects otherwise spends most of
/// its time waiting for each.
inline void Prefetch(const void* start, std::size_t bytes = 1) {
    constexpr std::size_t CacheLine = 64;
    for (std::size_t at = 0; at < bytes; at += CacheLine)
        __builtin_prefetch(static_cast<const char*>(start) + at);
}

}  // namespace ZoMobile
