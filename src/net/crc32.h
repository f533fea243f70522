#pragma once

#include "base/bytes.h"

namespace ZoMobile {

/// CRC-32 with the reflected polynomial 0xEDB88320 from a start value of the caller's, without a final
/// inversion.
struct Crc32 {
    static std::uint32_t Compute(ByteSpan bytes, std::uint32_t start);
};

}  // namespace ZoMobile
