#pragma once

#include <cstdint>

namespace ZoMobile {

/// The Ysgar classes have figures, motions, armour and grips of their own.
constexpr bool IsYsgar(std::uint16_t classId) { return classId % 100 >= 13 && classId % 100 <= 15; }

}  // namespace ZoMobile
