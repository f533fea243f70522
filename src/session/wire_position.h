#pragma once

#include "base/bytes.h"
#include "base/numbers.h"
#include "base/vectors.h"

namespace ZoMobile {

// Positions travel as tenths of a unit in the order x, z, height, and only the height can be negative;
// facings as hundredths of a radian.

inline Vec3 ReadWirePosition(ByteReader& in) {
    float x = in.U16(), z = in.U16(), height = in.I16();
    return Vec3(x / 10, height / 10, z / 10);
}

inline std::uint16_t PackedCoordinate(float value) {
    return static_cast<std::uint16_t>(Clamp(RoundToInt(value * 10), 0, 65535));
}

inline float DegreesFromWire(std::int16_t facing) { return facing / 100.0f * 57.29578f; }
inline std::int16_t FacingToWire(float degrees) {
    return static_cast<std::int16_t>(RoundToInt(degrees * 0.017453292f * 100));
}

}  // namespace ZoMobile
