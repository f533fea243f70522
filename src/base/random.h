#pragma once

#include <cstdint>

namespace ZoMobile {

/// Quick chance for what is only looked at; secrets come from crypto.h. Main thread only.
namespace Random {

inline std::uint32_t Bits() {
    static std::uint32_t state = 0x9E3779B9;
    state ^= state << 13;
    state ^= state >> 17;
    state ^= state << 5;
    return state;
}
/// From 0 to just below 1.
inline float Share() { return static_cast<float>(Bits() >> 8) / (1 << 24); }
inline float Between(float from, float to) { return from + (to - from) * Share(); }
/// From 0 to count - 1; 0 when there is no choice.
inline int Below(int count) {
    return count > 1 ? static_cast<int>(Bits() % static_cast<std::uint32_t>(count)) : 0;
}

}  // namespace Random

}  // namespace ZoMobile
